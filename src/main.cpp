/*
 * Runs the console inside a host window and returns its result.
 */
#include "platform/host_window.h"
#include "shell/console_main.h"

int main() {
  return runInWindow([] { ConsoleMain().run(); });
}
