#pragma once
#include <string>

enum class keyCode;
class inputManager;

std::string wordsForKey(const std::string& label);  ///< What a player reads of it: "D-pad up" for "TopDPadY", "left mouse" for "Mouse0".
std::string wordsForKey(keyCode);             ///< By what stands on it.
std::string wordsOnScreen(const inputManager&, const std::string& action);  ///< What its button for fingers says; empty without one.
