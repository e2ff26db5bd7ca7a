#pragma once
#include <string>

enum class keyCode;
class inputManager;

std::string keyDisplayName(const std::string& key);  ///< What a player reads of it: "D-pad up" for "TopDPadY", "left mouse" for "Mouse0".
std::string keyDisplayName(keyCode);                 ///< By the key's label.
std::string touchButtonCaption(const inputManager&, const std::string& action);  ///< What its button for fingers says; empty without one.
