#pragma once

/// Another number whenever something in the scene hangs elsewhere: for whoever remembers what lies above it.
extern unsigned hierarchyVersion;
/// Another number whenever an active object gains or loses a callback: for whoever tells only what changes.
extern unsigned callbacksVersion;
