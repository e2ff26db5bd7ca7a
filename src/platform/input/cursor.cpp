#include "platform/input/cursor.h"
#include "platform/input/inside/deviceState.h"
#include <SDL2/SDL.h>
#include <utility>

static SDL_Window* window = nullptr;
static cursorMode mode = cursorMode::free;
static bool visible = true;
static bool mouseIgnored = false;
static bool isUnfocused = false;  // working in another window, the player has to see the pointer over this one, too
static int warpTarget[2] = {-1, -1};

static void applyCursorState() {
    if (mode == cursorMode::locked) devices().setMousePosition(devices().windowPixels / 2);
    if (!window) return;
    SDL_SetWindowMouseGrab(window, mode == cursorMode::confined ? SDL_TRUE : SDL_FALSE);
    SDL_SetRelativeMouseMode(mode == cursorMode::locked && !isUnfocused ? SDL_TRUE : SDL_FALSE);
    SDL_ShowCursor(visible || isUnfocused ? SDL_ENABLE : SDL_DISABLE);
}

void setCursorWindow(SDL_Window* to) {
    const bool wasUnfocused = std::exchange(isUnfocused, to && !(SDL_GetWindowFlags(to) & SDL_WINDOW_INPUT_FOCUS));
    if (std::exchange(window, to) != to || wasUnfocused != isUnfocused) applyCursorState();
}

bool takeWarpEcho(int x, int y) {
    const bool isWarp = x == warpTarget[0] && y == warpTarget[1];
    if (isWarp) warpTarget[0] = warpTarget[1] = -1;  // others may come before it: a pointer let go is first put back where it was caught
    return isWarp;
}

void setCursorMode(cursorMode m) {
    if (mode == m) return;
    const bool wasLocked = std::exchange(mode, m) == cursorMode::locked;
    applyCursorState();
    if (wasLocked) setCursorPositionYDown(cursorPositionYDown());  // the system puts it back where it was before
}

cursorMode currentCursorMode() { return mode; }

void setCursorVisible(bool state) {
    if (visible != state) visible = state, applyCursorState();
}

bool cursorIsVisible() { return visible; }

vector2 cursorPositionYDown() {
    const deviceState& d = devices();
    return {d.latestMousePosition.x, d.windowPixels.y - d.latestMousePosition.y};
}

void setCursorPositionYDown(vector2 p) {
    deviceState& d = devices();
    p = {clamp(p.x, 0, d.windowPixels.x - 1), clamp(p.y, 0, d.windowPixels.y - 1)};
    d.setMousePosition({p.x, d.windowPixels.y - p.y});
    if (!window || mode == cursorMode::locked) return;
    warpTarget[0] = static_cast<int>(p.x / d.pixelsPerWindowUnit.x);
    warpTarget[1] = static_cast<int>(p.y / d.pixelsPerWindowUnit.y);
    SDL_WarpMouseInWindow(window, warpTarget[0], warpTarget[1]);
}

void setUiIgnoresMouse(bool state) { mouseIgnored = state; }

bool uiIgnoresMouse() { return mouseIgnored; }

keyCode uiClickKey() { return mouseIgnored ? keyCode::Mouse6 : keyCode::Mouse0; }

void setMouseButton(int button, bool down) {
    if (button >= 0 && button <= 6) devices().setKey(static_cast<int>(keyCode::Mouse0) + button, down);
}
