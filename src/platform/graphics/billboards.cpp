#include "platform/graphics/inside/billboards.h"
#include "platform/graphics/inside/gpu.h"

void billboards::clear() { vertices.clear(), quadRuns.clear(), labels.clear(); }

/// A label fades by how much of it a nearer one covers; a slight overlap doesn't count.
void billboards::fadeCoveredLabels() {
    std::sort(labels.begin(), labels.end(), [](const label& a, const label& b) { return a.eyeDistance < b.eyeDistance; });
    for (std::size_t i = 1; i < labels.size(); ++i) {
        const label& behind = labels[i];
        float opacity = 1;
        for (std::size_t k = 0; k < i; ++k) {
            const label& nearer = labels[k];
            const vector2 offset = behind.center - nearer.center,
                          overlap = behind.halfSize + nearer.halfSize - vector2(std::fabs(offset.x), std::fabs(offset.y));
            opacity = std::min(opacity, clamp01(1.2f - std::min(overlap.x, overlap.y) / behind.halfSize.y));
        }
        const quadRun& letters = quadRuns[behind.runIndex];
        for (int c = letters.firstQuad * 4; opacity < 1 && c < (letters.firstQuad + letters.quadCount) * 4; ++c) {
            std::uint32_t& tint = vertices[c].tint;
            tint = (tint & 0xffffff) | static_cast<std::uint32_t>(static_cast<float>(tint >> 24) * opacity) << 24;
        }
    }
}

int billboards::beginRun(const renderer& r) {
    quadRuns.push_back({r.materialOf(0), static_cast<int>(vertices.size()) / 4, 0});
    return static_cast<int>(quadRuns.size()) - 1;
}

void billboards::add(const std::array<vertex, 4>& quad) {
    for (const vertex& c : quad) vertices.push_back(c);
    ++quadRuns.back().quadCount;
}

void billboards::addQuad(vector3 bottomLeft, vector3 topLeft, vector3 topRight, vector3 bottomRight, vector2 uvLow, vector2 uvHigh,
        color ink) {
    const std::uint32_t tint = packColor(ink);
    add({vertex{bottomLeft, uvLow, tint}, {topLeft, {uvLow.x, uvHigh.y}, tint}, {topRight, uvHigh, tint},
            {bottomRight, {uvHigh.x, uvLow.y}, tint}});
}

void billboards::repeatLastQuads(int count, vector3 offset, color ink) {
    const std::size_t oldSize = vertices.size(), added = static_cast<std::size_t>(count) * 4;
    const std::uint32_t tint = packColor(ink);
    vertices.resize(oldSize + added);
    for (std::size_t i = oldSize; i < oldSize + added; ++i)
        vertices[i] = {vertices[i - added].position + offset, vertices[i - added].uv, tint};
    quadRuns.back().quadCount += count;
}

void billboards::addRibbon(const ribbonPoint* points, int count) {
    vector3 previousSide;
    for (int i = 0; i < count; ++i) {
        const vector3 direction = points[std::min(i + 1, count - 1)].position - points[std::max(i - 1, 0)].position;
        vector3 side = normalized(cross(direction, points[i].position - eye)) * (points[i].width / 2);
        if (side == vector3::zero) side = previousSide;
        if (i) {
            const auto& previous = points[i - 1];
            const std::uint32_t fromTint = packColor(previous.tint), toTint = packColor(points[i].tint);
            add({vertex{previous.position - previousSide, {previous.u, 0}, fromTint},
                    {previous.position + previousSide, {previous.u, 1}, fromTint}, {points[i].position + side, {points[i].u, 1}, toTint},
                    {points[i].position - side, {points[i].u, 0}, toTint}});
        }
        previousSide = side;
    }
}
