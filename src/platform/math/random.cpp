#include "platform/math/random.h"
#include <random>

static std::mt19937 generator;

void seedRandom(unsigned seed) { generator.seed(seed); }

float randomFloat(float low, float high) { return low + (high - low) * (static_cast<float>(generator() >> 8) / 16777215.f); }

int randomIntBelow(int low, int high) {
    if (high <= low) return low;
    const auto range = static_cast<std::uint64_t>(static_cast<std::int64_t>(high) - low);
    return static_cast<int>(low + static_cast<std::int64_t>(generator() * range >> 32));
}

vector2 randomInUnitCircle() {
    const float angle = randomFloat(0, 2 * pi), r = std::sqrt(randomFloat(0, 1));
    return {r * std::cos(angle), r * std::sin(angle)};
}

vector3 randomInUnitSphere() {
    const float y = randomFloat(-1, 1), angle = randomFloat(0, 2 * pi), r = std::cbrt(randomFloat(0, 1)), ringRadius = std::sqrt(1 - y * y);
    return vector3{ringRadius * std::cos(angle), y, ringRadius * std::sin(angle)} * r;
}
