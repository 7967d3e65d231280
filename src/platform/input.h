// The queue of input records that the window (or a script) fills and the game reads once a frame.
#pragma once

#include <cstdint>
#include <span>

struct InputEvent {
  enum Type : int32_t {
    PAD_CONNECTED = 1,  // id device, a controller family
    PAD_DISCONNECTED,   // id device
    BUTTON,             // id device, a button code, b 1 pressed or 0 released
    AXIS,               // id device, a axis, b value
    POINTER,            // a action (0 down, 1 up, 2 move, 3 cancel), b x, c y
    TOUCH,              // id finger, a action | count << 8 | last record of the event << 12, b x, c y
    SCROLL,             // id amount × 1000, away from the player positive, b x, c y; 0: the mouse, hidden
                        // while a pad was in use, has moved again
    KEY,                // a key code, b 1 down or 0 up, id repeat count
    BACK,
    TEXT,  // a code point, 8 for Backspace
  };
  int32_t type = 0, id = 0, a = 0;
  float b = 0, c = 0;
};

// Any thread. Successive moves of one pointer merge, so the queue never has to drop a record.
void kx_iq_push(const InputEvent& event);

// Game thread, once a frame: the records since the last call, valid until the next one.
std::span<const InputEvent> kx_input_poll();

// Typed text (records of type TEXT) is delivered only while this is on.
void kx_input_text_mode(bool on);
bool kx_input_text_mode();
// Hides the system's pointer while a pad is in use.
void kx_input_show_pointer(bool shown);
bool kx_input_pointer_shown();
