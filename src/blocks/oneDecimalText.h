#pragma once
#include "platform/math/text.h"

/// What runs down is shown with one decimal and without a leading zero: "2.3", ".5".
inline std::string oneDecimalText(float amount) {
    std::string text = toText(amount, 1);
    if (const auto zero = text.find("0."); zero == 0 || (zero == 1 && text[0] == '-')) text.erase(zero, 1);
    return text;
}
