#pragma once

/// Another number whenever a collider is switched on or off: for whoever remembers who is there.
extern int placings;
