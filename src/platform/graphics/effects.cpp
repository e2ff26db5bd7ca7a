/*
 * Builds the shapes of lines, trails and texts that stand in the world, and keeps lights,
 * surroundings and cameras listed while they are switched on. Each renderer offers a box for the
 * visibility test and an `addSprites` that writes bands or quads into a `spriteList`. Lines and
 * trails share one scratch buffer. Each text also keeps its box in `picture().signs` at the index
 * `sign_`, which has to be renewed whenever the text or its size changes.
 */
#include "platform/graphics/inside/picture.h"
#include "platform/graphics/inside/textLines.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/graphics/worldText.h"

static ref<material> unlit() {
    static const ref<material> made = makeMaterial(shaderNamed("plain"));
    return made;
}
// One buffer for all bands, emptied at each call but keeping its memory. Its content must be
// handed on before anyone calls this again.
static std::vector<spriteList::bandPoint>& room() {
    static std::vector<spriteList::bandPoint> r;
    r.clear();
    return r;
}

void lineDrawer::setPointCount(int n) { points.resize(std::max(n, 0)); }
void lineDrawer::setPoint(int i, vector3 p) { if (i >= 0 && i < pointCount()) points[i] = p; }
// Without points the box has no extent and sits at the object.
bounds lineDrawer::box() const {
    if (points.empty()) return {object().transform.position(), {}};
    const auto at = [&](vector3 p) { return inWorld ? p : object().transform.pointToWorld(p); };
    bounds b{at(points[0]), {}};
    for (vector3 p : points) b.include(at(p));
    // The band may face any way, so the larger width is added on all three axes.
    b.halfSize += vector3::one * std::max(startWidth, endWidth);
    return b;
}
ref<material> lineDrawer::usualMaterial(int) const { return unlit(); }
void lineDrawer::addSprites(spriteList& to) const {
    if (points.size() < 2) return;
    auto& band = room();
    // A closed line gets its first point once more at the end: 4 points make 5 entries, with
    // `along` running 0, 0.25, 0.5, 0.75, 1. At least two entries are certain here, so the
    // division below is never by zero.
    const std::size_t count = points.size() + closed;
    for (std::size_t i = 0; i < count; ++i) {
        const float along = static_cast<float>(i) / static_cast<float>(count - 1);
        const vector3 p = points[i % points.size()];
        // The member `color` hides the type of that name, hence the `::`.
        const ::color c = lerp(startColor, endColor, along), tint = color;
        band.push_back({inWorld ? p : object().transform.pointToWorld(p), lerp(startWidth, endWidth, along), c * tint, along});
    }
    to.band(band.data(), static_cast<int>(band.size()));
}

void trailDrawer::clear() { way_.clear(); }
// Starts empty, otherwise a band would stretch from where the object was before to where it is
// now.
void trailDrawer::switchedOn() {
    renderer::switchedOn();
    clear();
}
// Old places go first, then the present one is added if it is at least `closest` away from the
// newest. An object standing still adds none, so its trail runs out. Places stay ordered from old
// to new.
void trailDrawer::follow() {
    const double now = gameTime().time;
    const vector3 here = object().transform.position();
    std::erase_if(way_, [&](const place& p) { return now - p.since >= time; });
    if (emitting && time > 0 && (way_.empty() || distance(way_.back().position, here) >= closest)) way_.push_back({here, now});
}
bounds trailDrawer::box() const {
    bounds b{object().transform.position(), {}};
    for (const place& p : way_) b.include(p.position);
    b.halfSize += vector3::one * std::max(startWidth, endWidth);
    return b;
}
ref<material> trailDrawer::usualMaterial(int) const { return unlit(); }
void trailDrawer::addSprites(spriteList& to) const {
    if (way_.empty() || time <= 0) return;
    auto& band = room();
    const auto add = [&](vector3 at, double since) {
        // The age runs from 0 at the object to 1 at the end: with a `time` of 2, a place half a
        // second old gets 0.25.
        const float age = clamp01(static_cast<float>(gameTime().time - since) / time);
        const ::color c = lerp(startColor, endColor, age), tint = color;
        band.push_back({at, lerp(startWidth, endWidth, age), c * tint, age});
    };
    for (const place& p : way_) add(p.position, p.since);
    // Closes the gap between the last stored place and the object, which can be almost `closest`
    // wide. If both are the same, the point would only be doubled.
    if (emitting && !(way_.back().position == object().transform.position())) add(object().transform.position(), gameTime().time);
    to.band(band.data(), static_cast<int>(band.size()));
}

// Text is drawn from large letters, so that it stays sharp from near.
static constexpr int letterSize = 48;
static constexpr float largestSeen = 0.07f;   // a line's height to its distance: a board beside the camera would cover the view
static constexpr float widestSeen = 1.1f;     // a line's width: a long one would run out of the view
static constexpr float smallestSeen = 0.01f;  // what nobody could read yet would only speckle the view
/// What stands before anything can be read on anything: sky, walls, snow.
static color rimAround(color c) { return color{0.05f, 0.07f, 0.1f, c.r + c.g + c.b > 1.5f ? c.a * 0.5f : 0}; }

worldText::worldText() : lines_(std::make_shared<textLines>()) {}
void worldText::setText(const std::string& t) { if (text.change(t)) changed(); }
void worldText::setSize(float s) { if (size.change(s)) changed(); }
// While switched off `sign_` is -1 and nothing is stored; `switchedOn` calls this again and so
// catches up.
void worldText::changed() { if (sign_ >= 0) picture().signs[sign_] = {this, box()}; }
void worldText::switchedOn() {
    sign_ = static_cast<int>(picture().signs.size());
    picture().signs.emplace_back();
    // Several texts may sit on one object, so the watch is set only if it is not there yet.
    if (transform& t = object().transform; !t.isWatchedBy(pictureSystem::signWatch)) t.watch(pictureSystem::signWatch);
    changed();
}
// The last entry fills the gap, and its text learns the new index: of A, B, C without A remain C,
// B, with C at 0. `sign_` becomes -1 only at the end, because the last entry may be this text
// itself.
void worldText::switchedOff() {
    auto& all = picture().signs;
    all[sign_] = all.back();
    all[sign_].who->sign_ = sign_;
    all.pop_back();
    sign_ = -1;
}
bounds worldText::box() const {
    // A generous guess without laying out the letters: size 0.2 with 4 characters gives 0.2 * 5 =
    // 1. It is equal on all axes, as the text may be turned anywhere.
    const float reach = size * static_cast<float>(text().size() + 1) * std::max(1.f, length(object().transform.world().x));
    return {object().transform.position(), {reach, reach, reach}};
}
ref<material> worldText::usualMaterial(int) const { return unlit(); }
void worldText::addSprites(spriteList& to) const {
    if (text().empty()) return;
    const auto& own = object().transform;
    const bounds& room = picture().signs[sign_].box;              // most are too far away to be read: their object need not be looked at
    const vector3 place = room.center;
    // Divides the stored box by the same count that `box` multiplied with, which gives the size
    // including scale. The two formulas must stay in step.
    const float away = distance(to.eye, place), scaledSize = room.halfSize.x / static_cast<float>(text().size() + 1);
    // At a ratio of 0.01 the text is invisible, from 0.015 on it is fully there. Texts that do not
    // face the camera skip this.
    const float large = facesCamera ? clamp01((scaledSize * to.closeness / std::max(away, 0.01f) / smallestSeen - 1) * 2) : 1;
    // Fades over the last 15 percent of `reach`: with 20 it is full up to 17, half at 18.5 and
    // gone at 20. A `reach` of 0 sets no limit.
    const float seen = reach > 0 ? std::min(large, clamp01((reach - away) / (reach * 0.15f))) : large;
    if (seen <= 0) return;
    // Only bright text gets a rim; for others its alpha is 0, which below means that no rim is
    // drawn.
    const ::color shown = color().withAlpha(color().a * seen), rim = facesCamera ? rimAround(shown) : ::color{0, 0, 0, 0};

    lines_->lay(text(), {&font::named("sans", bold), letterSize, 0, 1, static_cast<int>(alignment)});
    const float unit = size / lines_->lineHeight();
    // The alignment serves as a factor: 0 starts the text at its place, 1 centres it and 2 ends it
    // there.
    const vector2 area = lines_->size() * unit, corner{-area.x * 0.5f * static_cast<float>(alignment), area.y * 0.5f};
    // Seen from 2 away, a line may be 0.14 high at most, so a size of 0.2 shrinks to 0.7 of
    // itself.
    const vector3 scale = own.worldScale() * (facesCamera ? std::min({1.f, largestSeen * away / size, widestSeen * away / std::max(area.x, 0.01f)}) : 1);
    const vector3 right = (facesCamera ? to.right : own.right()) * scale.x, up = (facesCamera ? to.up : own.up()) * scale.y;
    const vector3 middle = facesCamera ? place + normalized(to.eye - place) * std::min(0.1f, away / 2) : place;  // before the post that it stands on
    to.runs.back().letters = true;
    // Position and extent are divided by the depth, as the eye sees them: 1 to the right at depth
    // 4 gives 0.25. Behind the eye this would make no sense. The run index tells which quads the
    // headline belongs to.
    if (const float depth = dot(middle - to.eye, to.forward); givesWay && depth > 0) {
        const vector2 extent(area.x * scale.x, area.y * scale.y);
        to.headlines.push_back({away, vector2(dot(middle - to.eye, to.right), dot(middle - to.eye, to.up)) / depth, extent / (2 * depth), static_cast<int>(to.runs.size()) - 1});
    }
    // Its box has room for the widest letters, turned anywhere: many texts of which it is in view are not.
    const vector3 wide = right * (area.x / 2), high = up * (area.y / 2), center = middle + right * corner.x + wide;
    const float over = size * std::max(length(right), length(up));               // rims, and letters that hang over
    // The absolute parts of both half axes add up to an upright box that encloses the turned
    // rectangle.
    const vector3 reach{std::fabs(wide.x) + std::fabs(high.x) + over, std::fabs(wide.y) + std::fabs(high.y) + over, std::fabs(wide.z) + std::fabs(high.z) + over};
    if (to.space->sees({center, reach}) == visibleSpace::part::none) return;

    const std::array rims{vector2{1, -1}, vector2{-1, -1}, vector2{1, 1}, vector2{-1, 1}};
    const auto aside = [&](vector2 way) { return (right * way.x + up * way.y) * (size * 0.05f); };
    // With a rim, the first copy of the letters already is a rim, shifted to the first corner.
    const vector3 first = middle + (rim.a > 0 ? aside(rims[0]) : vector3::zero);
    for (const auto& [l, pen] : lines_->letters()) {
        // Letters without width, such as spaces, need no quad.
        if (l.low.x >= l.high.x) continue;
        const vector3 start = first + right * (corner.x + (pen.x + l.low.x) * unit) + up * (corner.y + (pen.y + l.low.y) * unit);
        const vector3 along = right * ((l.high.x - l.low.x) * unit), above = up * ((l.high.y - l.low.y) * unit);
        to.quad(start, start + above, start + along + above, start + along, l.fromPlace, l.toPlace, rim.a > 0 ? rim : shown);
    }
    // The count is read before copies are added. Each copy is shifted from the one before, hence
    // the differences, and the last shift leads back to the middle. There the text itself is drawn
    // on top of its four rims, so 5 letters take 25 quads.
    if (const int letters = to.runs.back().count; rim.a > 0) {
        for (std::size_t i = 1; i < rims.size(); ++i) to.again(letters, aside(rims[i] - rims[i - 1]), rim);
        to.again(letters, aside(-rims.back()), shown);
    }
}

void lightSource::switchedOn() { picture().lights.enter(*this); }
void lightSource::switchedOff() { picture().lights.leave(*this); }
void surroundings::switchedOn() { picture().surroundingsHere.enter(*this); }
void surroundings::switchedOff() { picture().surroundingsHere.leave(*this); }
void camera::switchedOn() { picture().cameras.enter(*this); }
void camera::switchedOff() { picture().cameras.leave(*this); }
void camera::drawNow() {
    if (!cardIsThere()) return;                // whom it sees is forgotten when the frame is drawn
    // The meshes must be brought up to date for this camera's layers first, since drawing culls
    // from them.
    picture().meshes.update(drawnLayers());
    picture().drawCamera(*this);
}
