#include "platform/host_window.h"
#include "shell/placeholder.h"

int main() { return runInWindow(playPlaceholder); }
