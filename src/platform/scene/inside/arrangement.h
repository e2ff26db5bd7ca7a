#pragma once

/// Another number whenever something in the scene hangs elsewhere: for whoever remembers what lies above it.
extern unsigned arrangement;
