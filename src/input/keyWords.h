#pragma once
#include <string>

class inputManager;

std::string wordsForKey(const std::string& key);  ///< What a player reads of it: "D-pad up" for "TopDPadY", "left mouse" for "Mouse0".
std::string wordsOnScreen(const inputManager&, const std::string& action);  ///< What its button for fingers says; empty without one.
