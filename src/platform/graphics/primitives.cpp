/*
 * Turns a short text such as "box 2 1 3" into a mesh shape. The first word picks a branch of
 * makePrimitive, and up to three numbers after it size the body. Flat bodies are put together from
 * quads and single triangles, round ones by turning an outline of rings about the y axis. Both
 * ways append vertices first and then indices that point at them, all into one shape with a single
 * submesh. Triangles run clockwise seen from the front, and faces that meet at a sharp edge get
 * vertices of their own.
 */
#include "platform/graphics/inside/primitives.h"
#include <sstream>

namespace {

/// Adds faces with flat normals and UVs in metres.
class primitiveBuilder {
public:
    meshShape shape;

    primitiveBuilder() { shape.submeshIndices.resize(1); }

    /// Corners clockwise from the bottom left, seen from the front.
    void addQuad(vector3 a, vector3 b, vector3 c, vector3 d) {
        // With the corners in that order the product points toward the viewer: for the back face
        // of addBox it is up times right, (0, 1, 0) x (1, 0, 0) = (0, 0, -1). Reversed corners
        // would flip both normal and winding.
        const vector3 n = normalized(cross(b - a, d - a));
        const float width = distance(a, d), height = distance(a, b);
        const int first = addVertex(a, n, {0, 0});
        addVertex(b, n, {0, height});
        addVertex(c, n, {width, height});
        addVertex(d, n, {width, 0});
        addTriangle(first, first + 1, first + 2);
        addTriangle(first, first + 2, first + 3);
    }

    void addFlatTriangle(vector3 a, vector3 b, vector3 c) {
        // `side` is the horizontal direction within the face, so u is measured along it and v is
        // plain height. The face must not be level, or up and its normal would be parallel and
        // leave no such direction.
        const vector3 n = normalized(cross(b - a, c - a)), side = normalized(cross(vector3::up, n));
        const int first = addVertex(a, n, {0, 0});
        addVertex(b, n, {dot(b - a, side), b.y - a.y});
        addVertex(c, n, {dot(c - a, side), c.y - a.y});
        addTriangle(first, first + 1, first + 2);
    }

    void addBox(vector3 low, vector3 high) {
        const vector3 l = low, h = high;
        addQuad({l.x, l.y, l.z}, {l.x, h.y, l.z}, {h.x, h.y, l.z}, {h.x, l.y, l.z});  // back
        addQuad({h.x, l.y, h.z}, {h.x, h.y, h.z}, {l.x, h.y, h.z}, {l.x, l.y, h.z});  // front
        addQuad({l.x, l.y, h.z}, {l.x, h.y, h.z}, {l.x, h.y, l.z}, {l.x, l.y, l.z});  // left
        addQuad({h.x, l.y, l.z}, {h.x, h.y, l.z}, {h.x, h.y, h.z}, {h.x, l.y, h.z});  // right
        addQuad({l.x, h.y, l.z}, {l.x, h.y, h.z}, {h.x, h.y, h.z}, {h.x, h.y, l.z});  // top
        addQuad({l.x, l.y, h.z}, {l.x, l.y, l.z}, {h.x, l.y, l.z}, {h.x, l.y, h.z});  // bottom
    }

    // Keeps the three arrays equally long and returns the new vertex's index, from which the
    // callers build their triangles.
    int addVertex(vector3 p, vector3 n, vector2 uv) {
        shape.positions.push_back(p);
        shape.normals.push_back(n);
        shape.uvs.push_back(uv);
        return static_cast<int>(shape.positions.size()) - 1;
    }

    void addTriangle(int a, int b, int c) { shape.submeshIndices[0].insert(shape.submeshIndices[0].end(), {a, b, c}); }

    /// Of a body turned about y, its outline counterclockwise. `normal`: away from y, and up.
    struct ring {
        float radius, y;
        vector2 normal;
    };

    void revolve(const std::vector<ring>& rings, int sides) {
        // Every ring has one vertex more than sides. The last lies where the first does but
        // carries the u of a full turn; sharing one vertex would squeeze the whole texture
        // backward into the last side.
        const int first = static_cast<int>(shape.positions.size()), ringVertices = sides + 1;
        float widest = 0, outlineLength = 0;
        for (const ring& r : rings) widest = std::max(widest, r.radius);
        for (std::size_t i = 0; i < rings.size(); ++i) {
            const ring& r = rings[i];
            if (i) outlineLength += distance(vector2{r.radius, r.y}, vector2{rings[i - 1].radius, rings[i - 1].y});
            for (int k = 0; k <= sides; ++k) {
                const float angle = 2 * pi * k / sides, c = std::cos(angle), s = std::sin(angle);
                addVertex({c * r.radius, r.y, s * r.radius}, normalized(vector3{c * r.normal.x, r.normal.y, s * r.normal.x}),
                        {angle * widest, outlineLength});
            }
        }
        for (int i = 0; i + 1 < static_cast<int>(rings.size()); ++i)
            for (int k = 0; k < sides; ++k) {
                const int a = first + i * ringVertices + k, b = a + ringVertices;
                // A ring of radius 0 is a single point, so a and a + 1 coincide and this triangle
                // would have no area. The other one is left out likewise when the next ring is a
                // point.
                if (rings[i].radius > 0) addTriangle(a, b, a + 1);
                if (rings[i + 1].radius > 0) addTriangle(b, b + 1, a + 1);
            }
    }
};

using ring = primitiveBuilder::ring;

void addArc(std::vector<ring>& rings, float radius, float centerY, float fromDegrees, float toDegrees, int steps) {
    // Both ends are included, so 6 steps give 7 rings. In floats the cosine of 90 degrees is a
    // tiny number other than 0; it is snapped to 0 so that revolve recognises a pole.
    for (int i = 0; i <= steps; ++i) {
        const float a = lerp(fromDegrees, toDegrees, float(i) / steps) * degreesToRadians,
                    c = std::fabs(std::cos(a)) < 1e-5f ? 0 : std::cos(a);
        rings.push_back({radius * c, centerY + radius * std::sin(a), {std::cos(a), std::sin(a)}});
    }
}

}

// Gives nothing for an unknown or missing kind.
std::optional<meshShape> makePrimitive(const std::string& description) {
    std::istringstream words(description);
    std::string kind;
    words >> kind;
    float size[3] = {1, 1, 1};
    int givenCount = 0;
    while (givenCount < 3 && words >> size[givenCount]) ++givenCount;
    // Goes by the count of numbers read, since a word that is no number may leave 0 in `size`.
    // Signs are dropped and 0 becomes 0.0001, so a given size can neither flatten a body
    // completely nor turn it inside out.
    const auto sizeOr = [&](int i, float otherwise) { return i < givenCount ? std::max(std::fabs(size[i]), 1e-4f) : otherwise; };
    primitiveBuilder b;
    // One number alone makes a cube: "box 2" is 2 x 2 x 2. With two the depth stays 1, so "box 2
    // 3" is 2 wide, 3 high and 1 deep.
    const float halfWidth = sizeOr(0, 1) / 2, height = sizeOr(1, givenCount == 1 ? halfWidth * 2 : 1),
                halfDepth = sizeOr(2, givenCount == 1 ? halfWidth * 2 : 1) / 2;
    // Round bodies get more sides as they grow: radius 0.5 gives 24, radius 2 gives 48, and radius
    // 4 would give 67 but is held at 64. The count is a multiple of 4, so that a quarter turn is a
    // whole number of steps.
    const int sides = clamp(static_cast<int>(24 * std::sqrt(sizeOr(0, 0.5f) * 2)), 16, 64) / 4 * 4;
    // A box is centred on the origin, while ramp and stairs stand on y = 0 and climb toward +z. A
    // plane lies at y = 0 and takes its second number as depth.
    if (kind == "box") b.addBox({-halfWidth, -height / 2, -halfDepth}, {halfWidth, height / 2, halfDepth});
    else if (kind == "plane")
        b.addQuad({-halfWidth, 0, -sizeOr(1, halfWidth * 2) / 2}, {-halfWidth, 0, sizeOr(1, halfWidth * 2) / 2},
                {halfWidth, 0, sizeOr(1, halfWidth * 2) / 2}, {halfWidth, 0, -sizeOr(1, halfWidth * 2) / 2});
    else if (kind == "ramp") {
        b.addQuad({-halfWidth, 0, -halfDepth}, {-halfWidth, height, halfDepth}, {halfWidth, height, halfDepth}, {halfWidth, 0, -halfDepth});
        b.addQuad({halfWidth, 0, halfDepth}, {halfWidth, height, halfDepth}, {-halfWidth, height, halfDepth}, {-halfWidth, 0, halfDepth});
        b.addQuad({-halfWidth, 0, halfDepth}, {-halfWidth, 0, -halfDepth}, {halfWidth, 0, -halfDepth}, {halfWidth, 0, halfDepth});
        b.addFlatTriangle({-halfWidth, 0, halfDepth}, {-halfWidth, height, halfDepth}, {-halfWidth, 0, -halfDepth});
        b.addFlatTriangle({halfWidth, 0, -halfDepth}, {halfWidth, height, halfDepth}, {halfWidth, 0, halfDepth});
    } else if (kind == "stairs") {
        // Steps are about 0.2 high: height 1 gives 5 of them. Height 50 would need 250, so it gets
        // 200 steps of 0.25.
        const int steps = clamp(roundToInt(height / 0.2f), 1, 200);
        for (int i = 0; i < steps; ++i) {
            const float nearZ = -halfDepth + 2 * halfDepth * i / steps, low = height * i / steps, high = height * (i + 1) / steps;
            b.addQuad({-halfWidth, low, nearZ}, {-halfWidth, high, nearZ}, {halfWidth, high, nearZ}, {halfWidth, low, nearZ});
            // The same expression as nearZ one step later, so neighbouring steps meet in exactly
            // the same corners.
            const float farZ = -halfDepth + 2 * halfDepth * (i + 1) / steps;
            b.addQuad({-halfWidth, high, nearZ}, {-halfWidth, high, farZ}, {halfWidth, high, farZ}, {halfWidth, high, nearZ});
            // they share corners with the step before, or who slides along stumbles
            b.addQuad({-halfWidth, 0, farZ}, {-halfWidth, high, farZ}, {-halfWidth, high, nearZ}, {-halfWidth, low, nearZ});
            b.addQuad({halfWidth, low, nearZ}, {halfWidth, high, nearZ}, {halfWidth, high, farZ}, {halfWidth, 0, farZ});
            // The side quads slant from `low` down to the ground, and the triangles fill what is
            // left beneath. On the first step `low` is 0, so they would have no area and no
            // normal.
            if (i == 0) continue;
            b.addFlatTriangle({-halfWidth, 0, farZ}, {-halfWidth, low, nearZ}, {-halfWidth, 0, nearZ});
            b.addFlatTriangle({halfWidth, 0, nearZ}, {halfWidth, low, nearZ}, {halfWidth, 0, farZ});
        }
        b.addQuad({halfWidth, 0, halfDepth}, {halfWidth, height, halfDepth}, {-halfWidth, height, halfDepth}, {-halfWidth, 0, halfDepth});
        b.addQuad({-halfWidth, 0, halfDepth}, {-halfWidth, 0, -halfDepth}, {halfWidth, 0, -halfDepth}, {halfWidth, 0, halfDepth});
    } else if (kind == "sphere" || kind == "capsule") {
        // A capsule's second number is its whole length, caps included: radius 0.5 and length 2
        // leave a straight part of 1. A length below the diameter gives a sphere.
        const float r = sizeOr(0, 0.5f), straightLength = kind == "capsule" ? std::max(sizeOr(1, 2) - 2 * r, 0.f) : 0;
        std::vector<ring> rings;
        addArc(rings, r, -straightLength / 2, -90, 0, sides / 4);
        // Without a straight part both arcs hold the equator, and keeping both rings would add a
        // band of no height. With one, revolve joins the two equators into the wall.
        if (straightLength == 0) rings.pop_back();
        addArc(rings, r, straightLength / 2, 0, 90, sides / 4);
        b.revolve(rings, sides);
    } else if (kind == "cylinder" || kind == "cone") {
        const float r = sizeOr(0, 0.5f), halfHeight = sizeOr(1, 1) / 2;
        // Perpendicular to the cone's slanted line from (r, -halfHeight) to (0, halfHeight).
        // Radius 0.5 and height 1 give (1, 0.5), normalized about (0.89, 0.45).
        const vector2 sideNormal = kind == "cone" ? normalized(vector2{2 * halfHeight, r}) : vector2{1, 0};
        // Bottom, side and top are turned separately, so the rim has vertices for each normal and
        // its edge stays sharp.
        b.revolve({{0, -halfHeight, {0, -1}}, {r, -halfHeight, {0, -1}}}, sides);
        b.revolve({{r, -halfHeight, sideNormal}, {kind == "cone" ? 0 : r, halfHeight, sideNormal}}, sides);
        if (kind == "cylinder") b.revolve({{r, halfHeight, {0, 1}}, {0, halfHeight, {0, 1}}}, sides);
    } else if (kind == "tube") {
        // The third number is the wall's thickness. If it reaches the radius, the inner wall gets
        // no triangles and both ends become full discs.
        const float r = sizeOr(0, 0.5f), halfHeight = sizeOr(1, 1) / 2, innerRadius = std::max(r - sizeOr(2, 0.1f), 0.f);
        // The outline goes up outside, inward over the top, down inside and outward below; the
        // other way round the faces would look into the wall.
        b.revolve({{r, -halfHeight, {1, 0}}, {r, halfHeight, {1, 0}}}, sides);
        b.revolve({{r, halfHeight, {0, 1}}, {innerRadius, halfHeight, {0, 1}}}, sides);
        b.revolve({{innerRadius, halfHeight, {-1, 0}}, {innerRadius, -halfHeight, {-1, 0}}}, sides);
        b.revolve({{innerRadius, -halfHeight, {0, -1}}, {r, -halfHeight, {0, -1}}}, sides);
    } else return {};
    // The shape is a member of a local, so without the move its arrays would be copied.
    return std::move(b.shape);
}
