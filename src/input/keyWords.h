#pragma once
#include <string>

std::string wordsForKey(const std::string& key);  ///< What a player reads of it: "D-pad up" for "TopDPadY", "left mouse" for "Mouse0".
