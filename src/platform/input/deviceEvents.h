#pragma once
union SDL_Event;

/// The window hands over every event it receives; those of keys, mouse, fingers, gamepads and focus are taken.
/// It asks for gamepads at its first call, so SDL must be running.
void handleDeviceEvent(const SDL_Event&);
