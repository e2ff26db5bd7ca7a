#include "ui/targets/damageNumberStyle.h"

color damageNumberStyle::colorOf(bool isDamage) const {
    if (!useRandomColor) return isDamage ? damageColor : healColor;
    const float red = randomFloat(0, 1), green = randomFloat(0, 1), blue = randomFloat(0, 1);
    return {red, green, blue, randomColorAlpha};
}

std::string damageNumberStyle::textOf(float amount, bool isDamage) const {
    const char* sign = !useRandomColor ? "" : isDamage ? "-" : "+";
    if (amount >= 0.95f) return sign + toText(std::floor(amount + 0.5f), 0);
    return sign + toText(amount > 0 ? std::max(amount, 0.1f) : amount, 1);
}
