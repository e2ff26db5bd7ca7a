#pragma once

/// Another number whenever something in the scene hangs elsewhere: for whoever remembers what lies above it.
extern unsigned hierarchyVersion;
/// Another number whenever an object that is awake begins to hear something or ceases to: for whoever tells only what changes.
extern unsigned callbacksVersion;
