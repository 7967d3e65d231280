// What the program shows until its root view is built.
#pragma once

void playPlaceholder();
