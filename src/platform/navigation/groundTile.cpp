/*
 * Turns the triangles and links of one square of ground into the bytes of a Detour tile, and
 * judges whether given bytes are such a tile. buildDetourData has configFor lay out a grid and
 * walkableAreas::build run Recast on it, then packs the resulting polygons together with the
 * links. The grid reaches borderWidth() beyond the square on each side, so that walls and ledges
 * just outside still shape the ground inside. An empty string is a proper result, for a square
 * where nobody can walk, and isValidData accepts it as one. The fingerprint covers the input and
 * the main settings, not the output.
 */
#include "platform/navigation/inside/groundTile.h"
#include "platform/navigation/inside/detour.h"
#include "platform/navigation/inside/agentLimits.h"
#include "platform/storage/files.h"
#include <DetourNavMeshBuilder.h>
#include <Recast.h>
#include <cstring>
#include <span>

static constexpr float cellSize = 0.2f, cellHeight = 0.1f;
static constexpr int cellsPerSide = 64;
static_assert(cellSize * cellsPerSide == groundTile::size);
// ceil(0.4 / 0.2) + 3 = 5 cells, which is 1 metre. Erosion eats 2 cells inward from the grid's
// rim, and 3 are left over before the tile proper begins.
static const int borderCells = static_cast<int>(std::ceil(agentLimits::radius / cellSize)) + 3;

float groundTile::borderWidth() { return cellSize * static_cast<float>(borderCells); }

// Rounds down, not toward zero: -0.1 lies in row -1, where a plain cast would put it in row 0
// together with 0.1.
int groundTile::coordinateAt(float position) { return static_cast<int>(std::floor(position / size)); }

std::uint64_t groundTile::fingerprint() const {
    std::uint64_t hash = hashOf({});
    const auto add = [&hash](const void* data, std::size_t count) { hash = hashOf({static_cast<const char*>(data), count}, hash); };
    // The other numbers in configFor and the radius of links are not hashed, so a change to those
    // needs a higher version too.
    const float buildSettings[] = {2, cellSize, cellHeight, agentLimits::radius, agentLimits::height, agentLimits::stepHeight,
            agentLimits::maxSlope};  // the first is a version: raise it when tiles are built otherwise
    add(buildSettings, sizeof buildSettings);
    add(&x, sizeof x);
    add(&z, sizeof z);
    add(triangleVertices.data(), triangleVertices.size() * sizeof(vector3));
    // Hashed member by member, because the padding after `bothWays` has no fixed content and would
    // make equal links differ.
    for (const link& l : links) add(&l.start, sizeof l.start), add(&l.end, sizeof l.end), add(&l.bothWays, 1);
    return hash;
}

/// What Recast makes of the triangles: areas that one can walk on, and how high they lie.
struct walkableAreas {
    // The pointers are const but what they point to is not, so the const build() can fill both
    // meshes.
    const owned<rcPolyMesh, rcFreePolyMesh> polygons{rcAllocPolyMesh()};
    const owned<rcPolyMeshDetail, rcFreePolyMeshDetail> heights{rcAllocPolyMeshDetail()};
    bool build(const rcConfig&, const std::vector<vector3>& triangles) const;  ///< False when there are none.
};

// Needs at least one vertex, since the height range starts from the first; buildDetourData returns
// before this when there is none.
static rcConfig configFor(const groundTile& tile) {
    rcConfig c{};
    c.cs = cellSize;
    c.ch = cellHeight;
    c.walkableSlopeAngle = agentLimits::maxSlope;
    // Each rounding errs on the strict side: 18 cells of headroom and 2 of radius are rounded up,
    // 4 cells of step are rounded down.
    c.walkableHeight = static_cast<int>(std::ceil(agentLimits::height / cellHeight));
    c.walkableClimb = static_cast<int>(agentLimits::stepHeight / cellHeight);
    c.walkableRadius = static_cast<int>(std::ceil(agentLimits::radius / cellSize));
    c.maxEdgeLen = 60;
    c.maxSimplificationError = 1.3f;
    // Both areas count cells of 0.2 by 0.2 metres: 64 are 2.56 square metres, 400 are 16.
    c.minRegionArea = 64;
    c.mergeRegionArea = 400;
    c.maxVertsPerPoly = DT_VERTS_PER_POLYGON;
    c.tileSize = cellsPerSide;
    c.borderSize = borderCells;
    // 64 + 2 * 5 = 74 cells, or 14.8 metres. The bounds below must span the same: for x = 1 they
    // run from 11.8 to 26.6.
    c.width = c.height = cellsPerSide + 2 * borderCells;
    c.detailSampleDist = 1.2f;
    c.detailSampleMaxError = cellHeight;
    float low = tile.triangleVertices[0].y, high = low;
    for (vector3 v : tile.triangleVertices) low = std::min(low, v.y), high = std::max(high, v.y);
    c.bmin[0] = static_cast<float>(tile.x) * tile.size - tile.borderWidth();
    // With the lowest ground at 0 the grid starts at -0.098; the ground is 0.98 cells up, is
    // rounded to 1 and ends at 0.002.
    c.bmin[1] = low - cellHeight + 0.002f;  // heights are rounded up to whole cells: the lowest ground just fills one, so nobody floats
    c.bmin[2] = static_cast<float>(tile.z) * tile.size - tile.borderWidth();
    c.bmax[0] = static_cast<float>(tile.x + 1) * tile.size + tile.borderWidth();
    c.bmax[1] = high + agentLimits::height;
    c.bmax[2] = static_cast<float>(tile.z + 1) * tile.size + tile.borderWidth();
    return c;
}

// Runs Recast's stages in their fixed order, each on the result of the one before. A failed stage
// and a result without contours or polygons both give false; the intermediate fields free
// themselves on every way out. The list must not be empty.
bool walkableAreas::build(const rcConfig& c, const std::vector<vector3>& triangles) const {
    rcContext silentContext(false);
    const int triangleCount = static_cast<int>(triangles.size() / 3);
    std::vector<int> indices(triangles.size());
    // The corners are listed triangle by triangle and not shared, so each index is just its own
    // position.
    for (std::size_t i = 0; i < indices.size(); ++i) indices[i] = static_cast<int>(i);
    std::vector<unsigned char> triangleAreas(static_cast<std::size_t>(triangleCount));
    const float* vertices = &triangles[0].x;
    // Triangles that are too steep or face down keep the 0 they start with. They are still
    // rasterized below, and so stand in the way as walls and ceilings.
    rcMarkWalkableTriangles(&silentContext, c.walkableSlopeAngle, vertices, static_cast<int>(triangles.size()), indices.data(),
            triangleCount, triangleAreas.data());
    const owned<rcHeightfield, rcFreeHeightField> heightfield(rcAllocHeightfield());
    const owned<rcCompactHeightfield, rcFreeCompactHeightfield> compact(rcAllocCompactHeightfield());
    const owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
    if (!rcCreateHeightfield(&silentContext, *heightfield, c.width, c.height, c.bmin, c.bmax, c.cs, c.ch)
            || !rcRasterizeTriangles(&silentContext, vertices, static_cast<int>(triangles.size()), indices.data(), triangleAreas.data(),
                    triangleCount, *heightfield, c.walkableClimb))
        return false;
    // This filter makes low kerbs walkable, the next two take ledges and low passages away. Run
    // later, it could give back what the ledge filter had removed.
    rcFilterLowHangingWalkableObstacles(&silentContext, c.walkableClimb, *heightfield);
    rcFilterLedgeSpans(&silentContext, c.walkableHeight, c.walkableClimb, *heightfield);
    rcFilterWalkableLowHeightSpans(&silentContext, c.walkableHeight, *heightfield);
    // Erosion pulls the walkable area back by the radius from walls and drops. What remains is
    // where an agent's centre may be, so paths can treat it as a point.
    if (!rcBuildCompactHeightfield(&silentContext, c.walkableHeight, c.walkableClimb, *heightfield, *compact)
            || !rcErodeWalkableArea(&silentContext, c.walkableRadius, *compact))
        return false;
    if (!rcBuildDistanceField(&silentContext, *compact)
            || !rcBuildRegions(&silentContext, *compact, c.borderSize, c.minRegionArea, c.mergeRegionArea))
        return false;
    if (!rcBuildContours(&silentContext, *compact, c.maxSimplificationError, c.maxEdgeLen, *contours) || contours->nconts == 0)
        return false;
    if (!rcBuildPolyMesh(&silentContext, *contours, c.maxVertsPerPoly, *polygons) || polygons->npolys == 0) return false;
    if (!rcBuildPolyMeshDetail(&silentContext, *polygons, *compact, c.detailSampleDist, c.detailSampleMaxError, *heights)) return false;
    // Recast leaves the flags to its caller, and a dtQueryFilter passes only polygons that share a
    // flag with it: with 0 no path would cross them.
    std::fill_n(polygons->flags, polygons->npolys, static_cast<unsigned short>(1));
    return true;
}

// Walks through the sections in the order in which Detour stores them, first checking that they
// fit, then that the indices in them stay in range. The later tests rely on the earlier ones.
bool groundTile::isValidData(std::string_view detourData) const {
    dtMeshHeader header;
    if (detourData.size() < sizeof header) return detourData.empty();
    std::memcpy(&header, detourData.data(), sizeof header);
    std::size_t bytesRead = sizeof header;
    // Detour ends its list of free links at the last one, index maxLinkCount - 1, so there must be
    // at least one.
    const bool isTile = header.magic == DT_NAVMESH_MAGIC && header.version == DT_NAVMESH_VERSION && header.maxLinkCount > 0;
    bool isValid = isTile && header.x == x && header.y == z && header.layer == 0;
    // Once a section does not fit, isValid stays false and this and all later spans are empty.
    // bytesRead never passes the end, so the subtraction can't wrap.
    const auto readSection = [&]<class T>(int count, T) {
        const std::size_t start = bytesRead, size = sizeof(T) * static_cast<std::size_t>(std::max(count, 0));
        isValid = isValid && count >= 0 && size <= detourData.size() - start;
        if (isValid) bytesRead += size;
        return std::span(reinterpret_cast<const T*>(detourData.data() + start), isValid ? static_cast<std::size_t>(count) : 0);
    };
    using corner = std::array<float, 3>;
    const auto corners = readSection(header.vertCount, corner());
    const auto polygons = readSection(header.polyCount, dtPoly());
    readSection(header.maxLinkCount, dtLink());  // made anew when it is put in
    const auto details = readSection(header.detailMeshCount, dtPolyDetail());
    const auto detailVertices = readSection(header.detailVertCount, corner());
    const auto triangles = readSection(header.detailTriCount, std::array<unsigned char, 4>());
    const auto tree = readSection(header.bvNodeCount, dtBVNode());
    const auto connections = readSection(header.offMeshConCount, dtOffMeshConnection());
    const std::size_t groundPolygonCount = details.size();
    // Ground polygons come first, one detail mesh each, then one polygon per link: 10 and 2 give
    // an offMeshBase of 10 and a polyCount of 12.
    if (!isValid || bytesRead != detourData.size() || header.offMeshBase != header.detailMeshCount
            || groundPolygonCount + connections.size() != polygons.size())
        return false;

    // Comparisons with NaN are false, so NaN fails here just as infinity does.
    const auto isPosition = [](const corner& c) { return std::ranges::all_of(c, [](float f) { return std::fabs(f) < 1e9f; }); };
    const auto isPolygon = [&](const dtPoly& p) {
        const bool isGround = &p < &polygons[0] + groundPolygonCount;
        if (p.getType() != (isGround ? DT_POLYTYPE_GROUND : DT_POLYTYPE_OFFMESH_CONNECTION)) return false;
        if (isGround ? p.vertCount < 3 || p.vertCount > DT_VERTS_PER_POLYGON : p.vertCount != 2) return false;
        // Neighbours are numbered from 1, with 0 for none, hence `>` and not `>=`. With
        // DT_EXT_LINK set the value names a side of the tile instead of a polygon.
        for (int i = 0; i < p.vertCount; ++i)
            if (p.verts[i] >= corners.size() || (!(p.neis[i] & DT_EXT_LINK) && p.neis[i] > groundPolygonCount)) return false;
        return true;
    };
    const auto isDetail = [&](const dtPolyDetail& d) {
        // Widened before adding, as a large 32-bit base plus a count could wrap round to a small
        // sum.
        if (std::size_t{d.vertBase} + d.vertCount > detailVertices.size() || std::size_t{d.triBase} + d.triCount > triangles.size())
            return false;
        // Detail triangles number the polygon's own corners first, then its extra vertices: 5 and
        // 3 allow indices 0 to 7.
        const int vertexCount = polygons[static_cast<std::size_t>(&d - &details[0])].vertCount + d.vertCount;
        const auto detailTriangles = triangles.subspan(d.triBase, d.triCount);
        // The bits 0x15 mark outer edges, one for each side of the triangle. Detour looks for the
        // closest point among such edges and needs to find one.
        return std::ranges::all_of(detailTriangles, [vertexCount](auto& t) {
            return std::max({t[0], t[1], t[2]}) < vertexCount;
        }) && std::ranges::any_of(detailTriangles, [](auto& t) { return t[3] & 0x15; });  // an edge of the polygon
    };
    // A leaf holds the index of a polygon; a negative value says how many nodes to skip when the
    // box is missed.
    const auto isTreeNode = [&](const dtBVNode& n) {
        return n.i < 0 ? n.i >= -header.bvNodeCount : static_cast<std::size_t>(n.i) < groundPolygonCount;
    };
    const auto isConnection = [&](const dtOffMeshConnection& w) {
        return w.poly == groundPolygonCount + static_cast<std::size_t>(&w - &connections[0]);
    };
    if (!std::ranges::all_of(corners, isPosition) || !std::ranges::all_of(detailVertices, isPosition)
            || !std::ranges::all_of(polygons, isPolygon))
        return false;
    return std::ranges::all_of(details, isDetail) && std::ranges::all_of(tree, isTreeNode)
            && std::ranges::all_of(connections, isConnection);
}

std::string groundTile::buildDetourData() const {
    if (triangleVertices.empty()) return {};
    const rcConfig c = configFor(*this);
    const walkableAreas areas;
    if (!areas.build(c, triangleVertices)) return {};

    std::vector<float> linkEnds;
    std::vector<float> radii(links.size(), 0.6f);
    std::vector<unsigned short> flags(links.size(), 1);
    std::vector<unsigned char> areaTypes(links.size(), 0), directions;
    std::vector<unsigned int> userIDs(links.size(), 0);
    for (const link& l : links) {
        linkEnds.insert(linkEnds.end(), {l.start.x, l.start.y, l.start.z, l.end.x, l.end.y, l.end.z});
        directions.push_back(l.bothWays ? DT_OFFMESH_CON_BIDIR : 0);
    }
    // What is not set below stays 0, among it the layer, which isValidData expects to be 0.
    dtNavMeshCreateParams p{};
    p.verts = areas.polygons->verts;
    p.vertCount = areas.polygons->nverts;
    p.polys = areas.polygons->polys;
    p.polyAreas = areas.polygons->areas;
    p.polyFlags = areas.polygons->flags;
    p.polyCount = areas.polygons->npolys;
    p.nvp = areas.polygons->nvp;
    p.detailMeshes = areas.heights->meshes;
    p.detailVerts = areas.heights->verts;
    p.detailVertsCount = areas.heights->nverts;
    p.detailTris = areas.heights->tris;
    p.detailTriCount = areas.heights->ntris;
    p.offMeshConVerts = linkEnds.data();
    p.offMeshConRad = radii.data();
    p.offMeshConFlags = flags.data();
    p.offMeshConAreas = areaTypes.data();
    p.offMeshConDir = directions.data();
    p.offMeshConUserID = userIDs.data();
    p.offMeshConCount = static_cast<int>(links.size());
    p.walkableHeight = agentLimits::height;
    p.walkableRadius = agentLimits::radius;
    p.walkableClimb = agentLimits::stepHeight;
    p.tileX = x;
    p.tileY = z;
    // Recast has already taken the border off these bounds: for x = 1 they start at 12.8, while
    // those in `c` start at 11.8.
    rcVcopy(p.bmin, areas.polygons->bmin);
    rcVcopy(p.bmax, areas.polygons->bmax);
    p.cs = c.cs;
    p.ch = c.ch;
    p.buildBvTree = true;
    unsigned char* data = nullptr;
    int bytes = 0;
    if (!dtCreateNavMeshData(&p, &data, &bytes)) return {};
    // Detour allocated the bytes, so dtFree must release them; that happens after the return value
    // has copied them.
    const owned<void, dtFree> dataOwner(data);
    return {reinterpret_cast<char*>(data), static_cast<std::size_t>(bytes)};
}
