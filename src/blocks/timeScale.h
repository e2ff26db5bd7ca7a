#pragma once
#include "platform/scene/ref.h"
#include <string_view>

/// How fast the game's time goes: a pause holds it at 0, slow motion and menus at what they need. 0 beats all, else the
/// newest holder counts; without one it is 1. Nobody else writes the clock. Who holds it for
/// several reasons says what for.
/// A new call for the same reason replaces the old.
void holdTimeScale(float scale, const ref<objectBase>& holder, std::string_view reason = {});
void letGoTimeScale(const ref<objectBase>& holder, std::string_view reason);
void letGoTimeScale(const ref<objectBase>& holder);  ///< Whatever for.
bool holdsTimeScale(const ref<objectBase>& holder);  ///< For any reason.
/// Sets the clock anew, without holders that are gone; called when a scene begins.
void updateTimeScale();
