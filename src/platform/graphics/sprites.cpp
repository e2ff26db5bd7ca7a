#include "platform/graphics/inside/card.h"
#include "platform/graphics/inside/spriteList.h"

void spriteList::clear() { corners.clear(), runs.clear(), headlines.clear(); }
/// The farther one, the more of it the nearer one covers; a little doesn't matter yet.
void spriteList::fadeCoveredHeadlines() {
    std::sort(headlines.begin(), headlines.end(), [](const headline& a, const headline& b) { return a.away < b.away; });
    for (std::size_t i = 1; i < headlines.size(); ++i) {
        const headline& behind = headlines[i];
        float seen = 1;
        for (std::size_t k = 0; k < i; ++k) {
            const headline& before = headlines[k];
            const vector2 way = behind.middle - before.middle, covered = behind.halfSize + before.halfSize - vector2(std::fabs(way.x), std::fabs(way.y));
            seen = std::min(seen, clamp01(1.2f - std::min(covered.x, covered.y) / behind.halfSize.y));
        }
        const run& letters = runs[behind.run];
        for (int c = letters.first * 4; seen < 1 && c < (letters.first + letters.count) * 4; ++c) {
            std::uint32_t& tint = corners[c].tint;
            tint = (tint & 0xffffff) | static_cast<std::uint32_t>(static_cast<float>(tint >> 24) * seen) << 24;
        }
    }
}
int spriteList::begin(const renderer& r) {
    runs.push_back({r.materialOf(0), static_cast<int>(corners.size()) / 4, 0});
    return static_cast<int>(runs.size()) - 1;
}
void spriteList::add(const std::array<corner, 4>& quad) {
    for (const corner& c : quad) corners.push_back(c);
    ++runs.back().count;
}
void spriteList::quad(vector3 a, vector3 b, vector3 c, vector3 d, vector2 from, vector2 to, color ink) {
    const std::uint32_t tint = packed(ink);
    add({corner{a, from, tint}, {b, {from.x, to.y}, tint}, {c, to, tint}, {d, {to.x, from.y}, tint}});
}
void spriteList::again(int count, vector3 aside, color ink) {
    const std::size_t all = corners.size(), added = static_cast<std::size_t>(count) * 4;
    const std::uint32_t tint = packed(ink);
    corners.resize(all + added);
    for (std::size_t i = all; i < all + added; ++i) corners[i] = {corners[i - added].at + aside, corners[i - added].place, tint};
    runs.back().count += count;
}
void spriteList::band(const bandPoint* p, int count) {
    vector3 before;
    for (int i = 0; i < count; ++i) {
        const vector3 way = p[std::min(i + 1, count - 1)].at - p[std::max(i - 1, 0)].at;
        vector3 side = normalized(cross(way, p[i].at - eye)) * (p[i].width / 2);
        if (side == vector3::zero) side = before;
        if (i) {
            const auto& l = p[i - 1];
            const std::uint32_t from = packed(l.tint), to = packed(p[i].tint);
            add({corner{l.at - before, {l.along, 0}, from}, {l.at + before, {l.along, 1}, from}, {p[i].at + side, {p[i].along, 1}, to}, {p[i].at - side, {p[i].along, 0}, to}});
        }
        before = side;
    }
}
