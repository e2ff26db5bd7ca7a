#include "platform/graphics/inside/spriteList.h"
#include <algorithm>

void spriteList::clear() {
    corners.clear();
    runs.clear();
}
void spriteList::begin(const renderer& r, bool letters) { runs.push_back({&r, r.materialOf(0), static_cast<int>(corners.size()) / 4, 0, letters}); }
void spriteList::add(vector3 at, vector2 place, color c) {
    const auto byte = [](float f) { return static_cast<std::uint32_t>(clamp01(f) * 255 + 0.5f); };
    corners.push_back({at, place, byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24});
}
void spriteList::quad(vector3 a, vector3 b, vector3 c, vector3 d, vector2 from, vector2 to, color tint) {
    add(a, from, tint);
    add(b, {from.x, to.y}, tint);
    add(c, to, tint);
    add(d, {to.x, from.y}, tint);
    ++runs.back().count;
}
void spriteList::band(const bandPoint* p, int count) {
    vector3 before;
    for (int i = 0; i < count; ++i) {
        const vector3 way = p[std::min(i + 1, count - 1)].at - p[std::max(i - 1, 0)].at;
        vector3 side = normalized(cross(way, p[i].at - eye)) * (p[i].width / 2);
        if (side == vector3::zero) side = before;
        if (i) {
            const auto& l = p[i - 1];
            add(l.at - before, {l.along, 0}, l.tint);
            add(l.at + before, {l.along, 1}, l.tint);
            add(p[i].at + side, {p[i].along, 1}, p[i].tint);
            add(p[i].at - side, {p[i].along, 0}, p[i].tint);
            ++runs.back().count;
        }
        before = side;
    }
}
