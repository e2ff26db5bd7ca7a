#pragma once
#include "platform/scene/ref.h"

class sceneObject;

/// A projectile or a blade is used again and again: each of its launches has a number of its own, so that it hurts once
/// each time, and again the next time.
unsigned launchOf(const ref<sceneObject>&);    ///< 0 until its first.
void beginLaunch(const ref<sceneObject>&);
