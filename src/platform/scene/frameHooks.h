#pragma once
#include <string_view>

/// Told whose turn begins in a frame, for whoever measures: a class of
/// components, the type of a system, or "routines"; empty when the frame ends.
extern void (*onProfilerSection)(std::string_view who);

class component;
/// Told who is switched on while its object is active already.
extern void (*onEnabledWhileActive)(component&);
