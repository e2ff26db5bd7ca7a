#include "platform/graphics/window.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/screen.h"
#include "platform/input/cursor.h"
#include "platform/input/deviceEvents.h"
#include "platform/storage/files.h"
#include <SDL2/SDL.h>
#include <csignal>
#include <thread>

static struct {
    SDL_Window* handle = nullptr;
    SDL_GLContext context = nullptr;
    vector2 size{1280, 720};  // in pixels, which may be smaller than the window's own units
    bool fullScreen = false, wasMaximized = false, offscreen = false, closeRequested = false, wasClosed = false;
    int swapInterval = 1, rateLimit = 0;
    void (*onDisplayLost)() = nullptr;
} window;

SDL_Window* gameWindow() { return window.handle; }

bool isWindowOpen() { return window.handle; }

bool takeCloseRequest() { return !window.handle || std::exchange(window.closeRequested, false); }

bool hasGlContext() { return window.context; }

bool isWindowOffscreen() { return window.offscreen; }

bool usesReducedQuality() {
    static const std::string_view gpuName = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return !window.offscreen && (gpuName.find("llvmpipe") != gpuName.npos || gpuName.find("softpipe") != gpuName.npos);
}

static bool makeWindow(const std::string& title, bool hidden) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) return false;
    // a closed terminal is like ctrl-C, but for nohup
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    for (auto [attribute, value] : {std::pair{SDL_GL_CONTEXT_PROFILE_MASK, int(SDL_GL_CONTEXT_PROFILE_ES)},
                 {SDL_GL_CONTEXT_MAJOR_VERSION, 3}, {SDL_GL_CONTEXT_MINOR_VERSION, 0}, {SDL_GL_DOUBLEBUFFER, 1}, {SDL_GL_DEPTH_SIZE, 0}})
        SDL_GL_SetAttribute(attribute, value);
    int width = screenWidth(), height = screenHeight();
    if (SDL_Rect usable; !window.offscreen && !SDL_GetDisplayUsableBounds(0, &usable))
        width = std::min(width, usable.w * 19 / 20), height = std::min(height, usable.h * 19 / 20);
    window.handle = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (hidden ? SDL_WINDOW_HIDDEN : 0));
    if (window.handle && (window.context = SDL_GL_CreateContext(window.handle))) {
        // SDL falls back on it when no display answers
        window.offscreen |= SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
        return true;
    }
    const std::string why = SDL_GetError();
    if (window.handle) SDL_DestroyWindow(std::exchange(window.handle, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_SetError("%s", why.c_str());
    return false;
}

static void updateSize() {
    int w = 0, h = 0;
    SDL_GL_GetDrawableSize(window.handle, &w, &h);
    if (w > 0 && h > 0) window.size = {float(w), float(h)};
}

bool openWindow(const std::string& title, bool hidden) {
    if (window.handle) return true;
    if (window.wasClosed) {  // shaders, textures and meshes on the card went with it
        logWarning("a window that was closed cannot be opened again");
        return false;
    }
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());
    const bool anyDisplay = SDL_getenv("DISPLAY") || SDL_getenv("WAYLAND_DISPLAY") || SDL_getenv("SDL_VIDEODRIVER")
            || SDL_GetPlatform() != std::string_view("Linux");
    if (hidden || !anyDisplay || !makeWindow(title, false)) {  // in memory
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        window.offscreen = true;
        if (!makeWindow(title, hidden)) {
            logWarning(std::string("no window: ") + SDL_GetError());
            return false;
        }
    }
    updateSize();
    setVerticalSync(window.swapInterval);
    if (window.fullScreen) setFullScreen(true);
    rendering();
    setCursorWindow(window.handle);
    return true;
}

void closeWindow() {
    if (!window.handle) return;
    window.wasClosed = true;
    setCursorWindow(nullptr);
    rendering().releaseGpu();
    SDL_GL_DeleteContext(std::exchange(window.context, nullptr));
    SDL_DestroyWindow(std::exchange(window.handle, nullptr));
}

/// X ends the program without its display, and calls one last function before. SDL has its library open.
void setDisplayLostHandler(void (*handler)()) {
    window.onDisplayLost = handler;
    void* setHandler = SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XSetIOErrorHandler");
    if (setHandler)
        reinterpret_cast<void (*)(int (*)(void*))>(setHandler)([](void*) -> int {
            window.handle = nullptr, window.context = nullptr;
            setCursorWindow(nullptr);
            window.onDisplayLost();
            std::exit(0);
        });
}

void renderSystem::startFrame() {
    if (!window.handle) return;
    for (SDL_Event e; SDL_PollEvent(&e);) {
        if (e.type == SDL_QUIT) window.closeRequested = true;
        else if (e.type == SDL_WINDOWEVENT && e.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) updateSize();
        if (e.type != SDL_KEYDOWN || e.key.keysym.scancode != SDL_SCANCODE_F11) handleDeviceEvent(e);
        else if (!e.key.repeat) setFullScreen(!window.fullScreen);  // in each menu and scene, so no action has this key
    }
}

vector2 screenSize() { return window.size; }

/// Menus are laid out for a phone of 6 inches, whose short side is 75 mm; only larger screens need less of it.
float minTouchSize() {
    const float sizeOnPhone = std::min(window.size.x, window.size.y) * 9 / 75;
    float dotsPerInch = 0;
    const bool isMeasured = window.handle && !window.offscreen
            && !SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window.handle), nullptr, nullptr, &dotsPerInch);
    return isMeasured && dotsPerInch > 0 ? std::min(sizeOnPhone, dotsPerInch * 9 / 25.4f) : sizeOnPhone;
}

void setScreenSize(int width, int height) {
    window.size = {float(std::clamp(width, 1, 16384)), float(std::clamp(height, 1, 16384))};
    if (!window.handle) return;
    int widthInUnits = 0, widthInPixels = 0;  // which differ on screens with small pixels
    SDL_GetWindowSize(window.handle, &widthInUnits, nullptr);
    SDL_GL_GetDrawableSize(window.handle, &widthInPixels, nullptr);
    const float unitsPerPixel = widthInUnits > 0 && widthInPixels > 0 ? float(widthInUnits) / float(widthInPixels) : 1;
    SDL_SetWindowSize(window.handle, std::max(roundToInt(window.size.x * unitsPerPixel), 1),
            std::max(roundToInt(window.size.y * unitsPerPixel), 1));
    updateSize();
}

void setFullScreen(bool on) {
    window.fullScreen = on;
    if (!window.handle) return;
    if (on) window.wasMaximized = SDL_GetWindowFlags(window.handle) & SDL_WINDOW_MAXIMIZED;
    SDL_SetWindowFullscreen(window.handle, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!on && window.wasMaximized) SDL_MaximizeWindow(window.handle);  // SDL forgets it
    updateSize();
}

void setVerticalSync(int refreshesPerFrame) {
    window.swapInterval = refreshesPerFrame;
    if (window.context) SDL_GL_SetSwapInterval(std::clamp(refreshesPerFrame, 0, 4));
}

void setFrameRateLimit(int framesPerSecond) { window.rateLimit = framesPerSecond; }

int frameRateLimit() { return window.rateLimit; }

void setDrawing(bool on) { rendering().isDrawingEnabled = on; }

float waitForFrame() {
    using clock = std::chrono::steady_clock;
    static clock::time_point last = clock::now();
    int limit = window.rateLimit;
    const bool isMinimised = window.handle && SDL_GetWindowFlags(window.handle) & SDL_WINDOW_MINIMIZED;
    if (isMinimised && (limit <= 0 || limit > 30)) limit = 30;  // no screen holds it back then
    if (limit > 0)
        std::this_thread::sleep_until(last + std::chrono::duration_cast<clock::duration>(std::chrono::duration<double>(1.0 / limit)));
    const auto now = clock::now();
    return std::chrono::duration<float>(now - std::exchange(last, now)).count();
}

image screenshot() { return rendering().screenPicture() ? rendering().screenPicture()->read() : image{}; }

bool saveScreenshot(const std::string& pngFile) {
    const auto png = encodePng(screenshot());
    return !png.empty() && writeFileSafely(pngFile, {reinterpret_cast<const char*>(png.data()), png.size()});
}
