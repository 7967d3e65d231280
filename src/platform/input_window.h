// Turns what happens at the window into input records. Lives on the window's thread.
#pragma once

#include <SDL.h>

#include <array>
#include <map>
#include <vector>

// The program's code for a key, by what it says on the current layout; 0 for keys that the game doesn't know.
int keyCode(SDL_Keycode key);

class WindowInput {
 public:
  ~WindowInput();

  void setSize(int windowWidth, int windowHeight, int drawableWidth, int drawableHeight);
  void handle(const SDL_Event& event);
  void applyModes();  // text input and the pointer as the game last asked for them

 private:
  struct Key {
    int code = 0;  // as it was pressed: the layout may change before it is let go
    int repeats = 0;
  };
  struct Finger {
    SDL_FingerID id;
    float x, y;
  };

  void mouseButton(const SDL_MouseButtonEvent& event);
  void mouseMoved(const SDL_MouseMotionEvent& event);
  void wheel(const SDL_MouseWheelEvent& event);
  void keyDown(const SDL_KeyboardEvent& event);
  void keyUp(const SDL_KeyboardEvent& event);
  void finger(const SDL_TouchFingerEvent& event);
  void pushFingers(int action);
  void padAdded(int index);
  void padRemoved(SDL_JoystickID id);
  void focusLost();

  float scaleX = 1, scaleY = 1;  // window units to drawable pixels
  float width = 1, height = 1;   // drawable pixels
  Uint32 heldButtons = 0;        // of the mouse, as SDL_BUTTON masks
  int hiddenMotion = 0;          // of the mouse while the pointer is hidden
  std::array<Key, SDL_NUM_SCANCODES> keys{};
  std::vector<Finger> fingers;
  std::map<SDL_JoystickID, SDL_GameController*> pads;
};
