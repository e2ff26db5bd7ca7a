#pragma once
#include <string_view>

/// Told whose turn begins in a frame, for whoever measures: a class of
/// components, the type of a system, or "routines"; empty when the frame ends.
extern void (*onProfilerSection)(std::string_view who);

class component;
/// Told who was switched on while its object was awake already.
extern void (*onEnabledWhileAwake)(component&);
