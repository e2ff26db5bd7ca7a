#pragma once
#include "platform/scene/ref.h"

/// How fast the game's time goes: a pause holds it at 0, slow motion and menus at what they need. 0 beats all, else the
/// newest holder counts; the last one to let go leaves it as it is in life. Nobody else writes the clock.
void holdTime(float scale, const ref<entity>& by);   ///< Again: another scale, and the newest from now on.
void letTimeGo(const ref<entity>& by);
bool holdsTime(const ref<entity>& who);
/// Those that are gone hold nothing any more; a new scene begins with this.
void settleTime();
