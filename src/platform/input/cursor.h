#pragma once
struct SDL_Window;

/// The window that the player looks at: the cursor's mode and visibility apply there.
void setCursorWindow(SDL_Window*);
/// Whether this position is the echo of a pointer that the game itself moved.
bool takeWarpEcho(int x, int y);
