#pragma once
#include <string>
class asset;

/// Fills the public fields of an asset from a file of data.
bool fillFromFile(asset&, const std::string& path);
