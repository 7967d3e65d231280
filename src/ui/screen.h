// A screen is whatever opens over the game and is left again: a menu, a page, a question, a card. The last
// one open has the touches, the focus, the keys, the wheel and "back"; nobody lists the others. A new one is
// a class in a file of its own, and one line that opens it:
//
//   class FriendsPage : public Menu {  // sandbox/menus/menu.h: a full page with a title and a way back
//    public:
//     explicit FriendsPage(SimView& sim) : Menu(sim) {}
//     std::string_view name() const override { return "friends"; }
//     void layOut() override {
//       top("Friends");
//       sim.btn(Cmd::ADD_FRIEND, Kind::ACTION, Icon::PLUS, "Add a friend", true, row);
//       sim.drawBtns(sheet);
//     }
//     bool command(int id) override { return id == Cmd::ADD_FRIEND ? (ask(), true) : Menu::command(id); }
//   };
//   sim.screens.open<FriendsPage>(sim);
//
// Every frame, drawn or not, each open screen runs, then those in sight are laid out from the lowest up. Only
// the controls of the topmost take touches, and those that it doesn't cover.
#pragma once

#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/controls.h"
#include "ui/sheet.h"
#include "ui/ui_kit.h"

class Screen {
 public:
  enum Cover {
    NOTHING,   // those below go on working, and get what this one leaves alone
    CONTROLS,  // they are seen, but take nothing
    ALL        // they aren't seen
  };
  enum Keys {
    BOUND,  // keys do what the player has bound them to
    CODES,  // key() gets them as they are
    TEXT    // likewise, and text() what is typed
  };

  explicit Screen(UiKit& kit) : kit(kit) {}
  Screen(const Screen&) = delete;
  virtual ~Screen() = default;

  // ---- what it is
  virtual std::string_view name() const = 0;  // of the page on show; the pad's focus is remembered by it
  virtual Cover cover() const { return CONTROLS; }
  virtual bool stopsGame() const { return false; }  // unless others share the world
  virtual bool over() const { return closed; }      // also once that which it is about has ended
  virtual Controls::Context context() const { return Controls::MENUS; }
  virtual Keys keys() const { return BOUND; }
  virtual float toastTop() const { return kit.topBarH + 10 * kit.density; }

  // ---- each frame
  virtual void frame() {}                         // whatever changes by itself, in sight or not
  virtual void layOut() = 0;                      // registers its controls and draws on the sheet
  virtual void drawBehind(Canvas&) const {}       // art below the sheet
  virtual bool leads(int id) const;               // away from the page: the pad's focus doesn't begin on it
  virtual bool undoes(const Btn& control) const;  // what is done: the focus stays on none that has become so

  // ---- what the player does. False: it was left alone.
  virtual bool command(int /*id*/) { return false; }  // of a control, whoever pressed it
  virtual bool act(Controls::Act) { return false; }   // a shortcut of keys or pad
  virtual bool back();                                // closes it
  virtual bool touch(const MotionEvent& event);       // presses controls, drags sliders, scrolls
  virtual bool wheel(float x, float y, float steps);  // away from the player positive: scrolls
  virtual void slide(int /*id*/, float /*share*/) {}  // a slider, 0 to 1
  virtual void slid(int /*id*/) {}                    // and let go
  virtual void key(int /*code*/) {}
  virtual void text(char32_t) {}

  // ---- a list that scrolls, for those that have one
  virtual bool scrolls() const { return listMost > 0; }
  virtual void scrollBy(float pixels);
  virtual void turnPage(int by);  // by most of what it shows, or as its buttons for that do

  virtual void close() { closed = true; }

  // A dimmed control commands all the same, so that a page can answer with the reason. Panels that have none
  // to give ask here, and leave it alone.
  bool dimmed(int id) const;

  Sheet sheet;
  RectF list;
  float listScroll = 0, listMost = 0;
  int previousPage = 0, nextPage = 0;  // buttons; the wheel and the pad press them

  static constexpr float WHEEL_STEP = 60;  // interface units

 protected:
  UiKit& kit;

 private:
  void slideTo(float x);

  bool closed = false;
  float wheelSum = 0;  // towards the next page
};

// The open screens. The lowest is never closed.
class ScreenStack {
 public:
  explicit ScreenStack(UiKit& kit) : kit(kit) {}

  template <class T, class... Arguments>
  T& open(Arguments&&... arguments) {
    const auto screen = std::make_shared<T>(std::forward<Arguments>(arguments)...);
    add(screen);
    return *screen;
  }
  // On top, in place of the one of its kind that is open or was.
  template <class T, class... Arguments>
  void raise(Arguments&&... arguments) {
    std::erase_if(all, [](const auto& screen) { return dynamic_cast<T*>(screen.get()); });
    open<T>(std::forward<Arguments>(arguments)...);
  }
  void add(std::shared_ptr<Screen> screen);
  template <class T>
  T* find() const {  // the open one of this kind, or null
    for (const auto& screen : all) {
      if (T* found = dynamic_cast<T*>(screen.get()); found && !found->over()) return found;
    }
    return nullptr;
  }
  template <class T>
  void close() {
    if (T* found = find<T>()) found->close();
  }
  void closeAll();  // down to the lowest
  Screen& top() const;
  bool stopsGame() const;

  // ---- each frame
  void frame();
  void layOut();
  void draw(Canvas& canvas) const;
  const Screen& covering() const;  // the highest that covers anything

  // ---- what the player does, for the topmost
  bool command(int id);
  bool act(Controls::Act act);
  bool back();
  bool touch(const MotionEvent& event);
  bool wheel(float x, float y, float steps);

 private:
  template <class Question>
  bool ask(Question question);

  UiKit& kit;
  std::vector<std::shared_ptr<Screen>> all;
  std::vector<std::shared_ptr<Screen>> seen;  // in this frame, from the lowest up
  std::weak_ptr<Screen> touched;              // on which the touch began: it alone gets the rest
};
