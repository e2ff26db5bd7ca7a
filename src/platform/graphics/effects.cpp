#include "platform/graphics/inside/picture.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/graphics/worldText.h"
#include "platform/scene/sceneObject.h"

static ref<material> unlit() {
    static const ref<material> made = makeMaterial(shaderNamed("plain"));
    return made;
}
static std::vector<spriteList::bandPoint>& room() {
    static std::vector<spriteList::bandPoint> r;
    r.clear();
    return r;
}

void lineDrawer::setPointCount(int n) { points.resize(std::max(n, 0)); }
void lineDrawer::setPoint(int i, vector3 p) { if (i >= 0 && i < pointCount()) points[i] = p; }
bounds lineDrawer::box() const {
    if (points.empty()) return {object().transform.position(), {}};
    const auto at = [&](vector3 p) { return inWorld ? p : object().transform.pointToWorld(p); };
    bounds b{at(points[0]), {}};
    for (vector3 p : points) b.include(at(p));
    b.halfSize += vector3::one * std::max(startWidth, endWidth);
    return b;
}
ref<material> lineDrawer::usualMaterial(int) const { return unlit(); }
void lineDrawer::addSprites(spriteList& to) const {
    if (points.size() < 2) return;
    auto& band = room();
    const std::size_t count = points.size() + closed;
    for (std::size_t i = 0; i < count; ++i) {
        const float along = static_cast<float>(i) / static_cast<float>(count - 1);
        const vector3 p = points[i % points.size()];
        const ::color c = lerp(startColor, endColor, along), tint = color;
        band.push_back({inWorld ? p : object().transform.pointToWorld(p), lerp(startWidth, endWidth, along), {c.r * tint.r, c.g * tint.g, c.b * tint.b, c.a * tint.a}, along});
    }
    to.begin(*this);
    to.band(band.data(), static_cast<int>(band.size()));
}

void trailDrawer::clear() { way_.clear(); }
void trailDrawer::switchedOn() {
    renderer::switchedOn();
    clear();
}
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
        const float age = clamp01(static_cast<float>(gameTime().time - since) / time);
        const ::color c = lerp(startColor, endColor, age), tint = color;
        band.push_back({at, lerp(startWidth, endWidth, age), {c.r * tint.r, c.g * tint.g, c.b * tint.b, c.a * tint.a}, age});
    };
    for (const place& p : way_) add(p.position, p.since);
    if (emitting && !(way_.back().position == object().transform.position())) add(object().transform.position(), gameTime().time);
    to.begin(*this);
    to.band(band.data(), static_cast<int>(band.size()));
}

// Text is drawn from large letters, so that it stays sharp from near.
static constexpr int letterSize = 48;
static constexpr float largestSeen = 0.07f;   // a line's height to its distance: a board beside the camera would cover the view
static constexpr float widestSeen = 1.1f;     // a line's width: a long one would run out of the view
static constexpr float smallestSeen = 0.01f;  // what nobody could read yet would only speckle the view
static float lineWidth(font& f, std::string_view line, float unit) { return f.width(line, letterSize) * unit; }
static float widestLine(font& f, std::string_view text, float unit) {
    float widest = 0;
    for (std::size_t from = 0; from <= text.size(); from = std::min(text.find('\n', from), text.size()) + 1)
        widest = std::max(widest, lineWidth(f, text.substr(from, text.find('\n', from) - from), unit));
    return widest;
}
/// What stands before anything can be read on anything: sky, walls, snow.
static color rimAround(color c) { return color{0.05f, 0.07f, 0.1f, c.r + c.g + c.b > 1.5f ? c.a * 0.5f : 0}; }

bounds worldText::box() const {
    const float reach = size * static_cast<float>(text.size() + 1) * std::max(1.f, std::fabs(object().transform.worldScale().x));
    return {object().transform.position(), {reach, reach, reach}};
}
ref<material> worldText::usualMaterial(int) const { return unlit(); }
void worldText::addSprites(spriteList& to) const {
    if (text.empty()) return;
    font& f = font::named("sans", bold);
    const float unit = size / f.lineHeight(letterSize);
    const auto& own = object().transform;
    const vector3 place = own.position();
    const float away = distance(to.eye, place), large = facesCamera ? clamp01((size * to.closeness / std::max(away, 0.01f) / smallestSeen - 1) * 2) : 1;
    const float seen = reach > 0 ? std::min(large, clamp01((reach - away) / (reach * 0.15f))) : large;
    if (seen <= 0) return;
    const ::color shown = color().withAlpha(color().a * seen), rim = facesCamera ? rimAround(shown) : ::color{0, 0, 0, 0};
    const vector3 scale = own.worldScale() * (facesCamera ? std::min({1.f, largestSeen * away / size, widestSeen * away / std::max(widestLine(f, text, unit), 0.01f)}) : 1);
    const vector3 right = (facesCamera ? to.right : own.right()) * scale.x, up = (facesCamera ? to.up : own.up()) * scale.y;
    const vector3 middle = facesCamera ? place + normalized(to.eye - place) * std::min(0.1f, away / 2) : place;  // before the post that it stands on
    const auto lines = 1 + std::count(text.begin(), text.end(), '\n');
    const auto write = [&](vector3 from, ::color ink) {
        float y = size * (static_cast<float>(lines) / 2) - f.ascent(letterSize) * unit;
        for (std::string_view rest = text; !rest.empty(); y -= size) {
            std::string_view line = rest.substr(0, rest.find('\n'));
            rest.remove_prefix(std::min(line.size() + 1, rest.size()));
            float x = alignment == alignments::left ? 0 : -lineWidth(f, line, unit) * (alignment == alignments::right ? 1 : 0.5f);
            while (const char32_t c = takeLetter(line)) {
                const auto& l = f.at(c, letterSize);
                const auto at = [&](float lx, float ly) { return from + right * (x + lx * unit) + up * (y + ly * unit); };
                if (l.low.x < l.high.x) to.quad(at(l.low.x, l.low.y), at(l.low.x, l.high.y), at(l.high.x, l.high.y), at(l.high.x, l.low.y), l.fromPlace, l.toPlace, ink);
                x += l.advance * unit;
            }
        }
    };
    to.begin(*this, true);
    if (rim.a > 0) for (const vector2 way : {vector2{1, -1}, vector2{-1, -1}, vector2{1, 1}, vector2{-1, 1}}) write(middle + (right * way.x + up * way.y) * (size * 0.05f), rim);
    write(middle, shown);
    const float depth = dot(middle - to.eye, to.forward);
    if (!givesWay || depth <= 0) return;
    const vector2 extent(widestLine(f, text, unit) * scale.x, size * static_cast<float>(lines) * scale.y);
    to.headlines.push_back({away, vector2(dot(middle - to.eye, to.right), dot(middle - to.eye, to.up)) / depth, extent / (2 * depth), static_cast<int>(to.runs.size()) - 1});
}

void lightSource::switchedOn() { picture().lights.enter(*this); }
void lightSource::switchedOff() { picture().lights.leave(*this); }
void surroundings::switchedOn() { picture().surroundingsHere.enter(*this); }
void surroundings::switchedOff() { picture().surroundingsHere.leave(*this); }
void camera::switchedOn() { picture().cameras.enter(*this); }
void camera::switchedOff() { picture().cameras.leave(*this); }
void camera::drawNow() {
    picture().meshes.update();
    picture().drawCamera(*this);
}
