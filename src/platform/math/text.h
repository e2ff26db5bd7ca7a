#pragma once
#include <string>
#include <string_view>

// Values as the game prints them, the same in every language of the system.
std::string toText(bool);  ///< "True" or "False".
std::string toText(int);
std::string toText(float);                          ///< The shortest form: 1.5, 2, up to 7 digits.
std::string toText(float, int decimals);            ///< Fixed decimals: 2.50.
bool parseNumber(std::string_view, float& result);  ///< The whole text is one number; otherwise false, and the result is left alone.
bool parseInteger(std::string_view, int& result);
std::string lowerCase(std::string_view);
std::string upperCase(std::string_view);
