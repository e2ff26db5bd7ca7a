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
static float lineWidth(font& f, std::string_view line, float unit) { return f.width(line, letterSize) * unit; }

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
    const vector3 middle = own.position();
    const float seen = reach > 0 ? clamp01((reach - distance(to.eye, middle)) / (reach * 0.15f)) : 1;
    if (seen <= 0) return;
    const ::color shown = color().withAlpha(color().a * seen);
    const vector3 scale = own.worldScale() * (facesCamera ? std::min(1.f, largestSeen * distance(to.eye, middle) / size) : 1);
    const vector3 right = (facesCamera ? to.right : own.right()) * scale.x, up = (facesCamera ? to.up : own.up()) * scale.y;
    const auto lines = 1 + std::count(text.begin(), text.end(), '\n');
    float y = size * (static_cast<float>(lines) / 2) - f.ascent(letterSize) * unit;
    to.begin(*this, true);
    for (std::string_view rest = text; !rest.empty(); y -= size) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        float x = alignment == alignments::left ? 0 : -lineWidth(f, line, unit) * (alignment == alignments::right ? 1 : 0.5f);
        while (const char32_t c = takeLetter(line)) {
            const auto& l = f.at(c, letterSize);
            const auto at = [&](float lx, float ly) { return middle + right * (x + lx * unit) + up * (y + ly * unit); };
            if (l.low.x < l.high.x) to.quad(at(l.low.x, l.low.y), at(l.low.x, l.high.y), at(l.high.x, l.high.y), at(l.high.x, l.low.y), l.fromPlace, l.toPlace, shown);
            x += l.advance * unit;
        }
    }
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
