/*
 * Parts a triangle mesh by a plane into two meshes and closes both along the cut. The constructor
 * does all of it in a fixed order: it measures the height of each vertex over the plane, clips the
 * triangles once for each half, then joins the edges left along the cut into loops and fills them.
 * The edges are gathered from the upper half alone and serve both. The source mesh is held by
 * reference and must outlive the constructor; after that only the heights are still read.
 */
#include "melee/closecombat/meshHalves.h"

meshHalves::meshHalves(const meshShape& whole, vector3 point, vector3 normal, color insideColor)
    : whole_(whole),
      insideColor_(insideColor) {
    // These are true distances only if the normal has length 1, and areThickerThan compares them
    // with a thickness.
    for (const vector3& p : whole.positions) heights_.push_back(dot(p - point, normal));
    const std::size_t submeshCount = whole.submeshIndices.size();
    // The lower builder copies the map while it still holds nothing but -1, which means not yet
    // added.
    halfBuilder upperBuilder{upper, true, std::vector<int>(whole.positions.size(), -1)}, lowerBuilder{lower, false, upperBuilder.vertexMap};
    for (halfBuilder* builder : {&upperBuilder, &lowerBuilder}) {
        // One part more than the source has, for the cut face: with two parts, that is index 2. It
        // is there even if it stays empty.
        builder->half.submeshIndices.resize(submeshCount + 1);
        for (std::size_t submesh = 0; submesh < submeshCount; ++submesh)
            for (std::size_t i = 0; i + 2 < whole.submeshIndices[submesh].size(); i += 3)
                addClippedTriangle(*builder, &whole.submeshIndices[submesh][i], static_cast<int>(submesh));
    }
    capHoles(normal);
}

bool meshHalves::areThickerThan(float thickness) const {
    if (heights_.empty()) return false;
    const auto [low, high] = std::minmax_element(heights_.begin(), heights_.end());
    // Looks at the farthest vertex on either side: heights from -0.02 to 0.5 fail a thickness of
    // 0.05, as the lower half is too thin.
    return *low<-thickness&& * high> thickness;
}

/// A vertex on the way from one to another.
int meshHalves::addVertexBetween(const meshShape& whole, meshShape& half, int a, int b, float fraction) {
    half.positions.push_back(lerp(whole.positions[a], whole.positions[b], fraction));
    // What the source lacks is left out here too, so each list stays either empty or as long as
    // the positions.
    if (!whole.normals.empty()) half.normals.push_back(normalized(lerp(whole.normals[a], whole.normals[b], fraction)));
    if (!whole.uvs.empty()) half.uvs.push_back(lerp(whole.uvs[a], whole.uvs[b], fraction));
    if (!whole.colors.empty()) half.colors.push_back(lerp(whole.colors[a], whole.colors[b], fraction));
    return static_cast<int>(half.positions.size()) - 1;
}

int meshHalves::findOrAddVertex(halfBuilder& builder, int vertex) const {
    int& index = builder.vertexMap[vertex];
    // A blend of a vertex with itself at 0 is a plain copy. Triangles that share a corner get the
    // same index within a half.
    if (index < 0) index = addVertexBetween(whole_, builder.half, vertex, vertex, 0);
    return index;
}

int meshHalves::addCrossing(halfBuilder& builder, int a, int b) const {
    if (heights_[a] < heights_[b]) std::swap(a, b);  // neighbours come to exactly the same point
    // After the swap a is the higher end: heights 3 and -1 give 3 / 4, three quarters of the way
    // down. One end is at or above 0 and the other below it, so the divisor isn't zero.
    return addVertexBetween(whole_, builder.half, a, b, heights_[a] / (heights_[a] - heights_[b]));
}

/// Clips as Sutherland and Hodgman do, by one plane.
void meshHalves::addClippedTriangle(halfBuilder& builder, const int* triangle, int submesh) {
    // Four corners are the most a clipped triangle can have: with two corners in, these and two
    // crossings. Heights 1, 1 and -1 give the upper half four corners, so two triangles, and the
    // lower half three.
    int outline[4], count = 0, exitVertex = -1, entryVertex = -1;
    for (int i = 0; i < 3; ++i) {
        const int current = triangle[i], next = triangle[(i + 1) % 3];
        const bool isIn = (heights_[current] >= 0) == builder.isUpper, nextIsIn = (heights_[next] >= 0) == builder.isUpper;
        if (isIn) outline[count++] = findOrAddVertex(builder, current);
        if (isIn != nextIsIn) (isIn ? exitVertex : entryVertex) = outline[count++] = addCrossing(builder, current, next);
    }
    for (int i = 2; i < count; ++i)
        builder.half.submeshIndices[submesh].insert(builder.half.submeshIndices[submesh].end(), {outline[0], outline[i - 1], outline[i]});
    if (exitVertex >= 0 && builder.isUpper) cutEdges_.push_back({builder.half.positions[exitVertex], builder.half.positions[entryVertex]});
}

/// Each closed line around the cut gets its own face: a table is cut through four legs at once.
void meshHalves::capHoles(vector3 normal) {
    // Compared exactly, without tolerance. This works because addCrossing computes a shared edge
    // from the same end in both triangles.
    const auto key = [](vector3 p) { return std::tuple(p.x, p.y, p.z); };
    std::multimap<std::tuple<float, float, float>, edge> byStart;
    // A triangle with one corner on the plane and two below leaves an edge of no length, which is
    // passed over.
    for (const edge& e : cutEdges_)
        if (e.from != e.to) byStart.emplace(key(e.from), e);
    while (!byStart.empty()) {
        std::vector<edge> loop;
        // Follows each edge to one that starts where it ended, until none is left that does. Edges
        // are taken out as they are used, so both loops come to an end.
        for (auto next = byStart.begin(); next != byStart.end(); next = byStart.find(key(loop.back().to))) {
            loop.push_back(next->second);
            byStart.erase(next);
        }
        capLoop(loop, normal);
    }
}

void meshHalves::capLoop(const std::vector<edge>& loop, vector3 normal) {
    vector3 centroid;
    float perimeter = 0;
    // Each edge counts by its length, so a finely divided stretch doesn't pull the centre towards
    // it.
    for (const edge& e : loop) centroid += (e.from + e.to) * (0.5f * distance(e.from, e.to)), perimeter += distance(e.from, e.to);
    centroid = centroid / perimeter;
    const rotation toPlane = inverse(rotation::looking(normal));
    for (meshShape* half : {&upper, &lower}) {
        // The cap gets vertices of its own, since its normals, texture coordinates and colours
        // differ from those of the sides at the same points.
        const auto addCapVertex = [&](vector3 p) {
            const vector3 onFace = toPlane * (p - centroid);
            half->positions.push_back(p);
            if (!whole_.normals.empty()) half->normals.push_back(half == &upper ? -normal : normal);
            if (!whole_.uvs.empty()) half->uvs.push_back({onFace.x, onFace.y});
            if (!whole_.colors.empty()) half->colors.push_back(insideColor_);
            return static_cast<int>(half->positions.size()) - 1;
        };
        const int center = addCapVertex(centroid);
        for (const edge& e : loop) {
            const int from = addCapVertex(e.from), to = addCapVertex(e.to);
            // The edges run as the upper half's side faces do, so its cap goes along them
            // backwards. The lower cap faces the other way and takes them as they are.
            if (half == &upper) half->submeshIndices.back().insert(half->submeshIndices.back().end(), {center, to, from});
            else half->submeshIndices.back().insert(half->submeshIndices.back().end(), {center, from, to});
        }
    }
}
