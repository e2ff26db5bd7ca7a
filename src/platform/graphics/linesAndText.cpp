#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/textLines.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/graphics/worldText.h"

static ref<material> unlitMaterial() {
    static const ref<material> unlit = makeMaterial(shaderNamed("plain"));
    return unlit;
}

static std::vector<billboards::ribbonPoint>& clearedRibbonBuffer() {
    static std::vector<billboards::ribbonPoint> r;
    r.clear();
    return r;
}

void lineDrawer::setPointCount(int n) { points.resize(std::max(n, 0)); }

void lineDrawer::setPoint(int index, vector3 p) {
    if (index >= 0 && index < pointCount()) points[index] = p;
}

bounds lineDrawer::box() const {
    if (points.empty()) return {object().transform.position(), {}};
    const auto toWorld = [&](vector3 p) { return inWorld ? p : object().transform.pointToWorld(p); };
    bounds b{toWorld(points[0]), {}};
    for (vector3 p : points) b.include(toWorld(p));
    b.halfSize += vector3::one * std::max(startWidth, endWidth);
    return b;
}

ref<material> lineDrawer::defaultMaterial(int) const { return unlitMaterial(); }

void lineDrawer::addQuads(billboards& quads) const {
    if (points.size() < 2) return;
    auto& ribbon = clearedRibbonBuffer();
    const std::size_t count = points.size() + closed;
    for (std::size_t i = 0; i < count; ++i) {
        const float along = static_cast<float>(i) / static_cast<float>(count - 1);
        const vector3 p = points[i % points.size()];
        const ::color c = lerp(startColor, endColor, along), tint = color;
        ribbon.push_back({inWorld ? p : object().transform.pointToWorld(p), lerp(startWidth, endWidth, along), c * tint, along});
    }
    quads.addRibbon(ribbon.data(), static_cast<int>(ribbon.size()));
}

void trailDrawer::clear() { points_.clear(); }

void trailDrawer::switchedOn() {
    renderer::switchedOn();
    clear();
}

void trailDrawer::recordPosition() {
    const double now = gameTime().time;
    const vector3 here = object().transform.position();
    std::erase_if(points_, [&](const point& p) { return now - p.addedAt >= time; });
    if (emitting && time > 0 && (points_.empty() || distance(points_.back().position, here) >= closest)) points_.push_back({here, now});
}

bounds trailDrawer::box() const {
    bounds b{object().transform.position(), {}};
    for (const point& p : points_) b.include(p.position);
    b.halfSize += vector3::one * std::max(startWidth, endWidth);
    return b;
}

ref<material> trailDrawer::defaultMaterial(int) const { return unlitMaterial(); }

void trailDrawer::addQuads(billboards& quads) const {
    if (points_.empty() || time <= 0) return;
    auto& ribbon = clearedRibbonBuffer();
    const auto add = [&](vector3 at, double addedAt) {
        const float age = clamp01(static_cast<float>(gameTime().time - addedAt) / time);
        const ::color c = lerp(startColor, endColor, age), tint = color;
        ribbon.push_back({at, lerp(startWidth, endWidth, age), c * tint, age});
    };
    for (const point& p : points_) add(p.position, p.addedAt);
    if (emitting && !(points_.back().position == object().transform.position())) add(object().transform.position(), gameTime().time);
    quads.addRibbon(ribbon.data(), static_cast<int>(ribbon.size()));
}

// Text is drawn from large letters, so that it stays sharp from near.
static constexpr int fontPixels = 48;
static constexpr float maxApparentHeight = 0.07f;  // a line's height to its distance: a board beside the camera would cover the view
static constexpr float maxApparentWidth = 1.1f;    // a line's width: a long one would run out of the view
static constexpr float minApparentHeight = 0.01f;  // what nobody could read yet would only speckle the view

/// A dark outline around light letters, so that they can be read before sky, walls and snow; none around dark ones.
static color outlineColorFor(color c) { return color{0.05f, 0.07f, 0.1f, c.r + c.g + c.b > 1.5f ? c.a * 0.5f : 0}; }

worldText::worldText() : layout_(std::make_shared<textLines>()) {}

void worldText::setText(const std::string& t) {
    if (text.change(t)) onChanged();
}

void worldText::setSize(float s) {
    if (size.change(s)) onChanged();
}

void worldText::onChanged() {
    if (textIndex_ >= 0) rendering().texts[textIndex_] = {this, box()};
}

void worldText::switchedOn() {
    textIndex_ = static_cast<int>(rendering().texts.size());
    rendering().texts.emplace_back();
    if (transform& t = object().transform; !t.isWatchedBy(renderSystem::textWatcherIndex)) t.addWatcher(renderSystem::textWatcherIndex);
    onChanged();
}

void worldText::switchedOff() {
    auto& all = rendering().texts;
    all[textIndex_] = all.back();
    all[textIndex_].text->textIndex_ = textIndex_;
    all.pop_back();
    textIndex_ = -1;
}

bounds worldText::box() const {
    const float radius = size * static_cast<float>(text().size() + 1) * std::max(1.f, length(object().transform.pose().xAxis));
    return {object().transform.position(), {radius, radius, radius}};
}

ref<material> worldText::defaultMaterial(int) const { return unlitMaterial(); }

void worldText::addQuads(billboards& quads) const {
    if (text().empty()) return;
    const auto& ownTransform = object().transform;
    const bounds& textBounds = rendering().texts[textIndex_].box;  // most are too far away to be read: their object need not be looked at
    const vector3 position = textBounds.center;
    const float eyeDistance = distance(quads.eye, position),
                worldLineHeight = textBounds.halfSize.x / static_cast<float>(text().size() + 1);
    const float legibility =
            facesCamera ? clamp01((worldLineHeight * quads.zoom / std::max(eyeDistance, 0.01f) / minApparentHeight - 1) * 2) : 1;
    const float opacity = reach > 0 ? std::min(legibility, clamp01((reach - eyeDistance) / (reach * 0.15f))) : legibility;
    if (opacity <= 0) return;
    const ::color textColor = color().withAlpha(color().a * opacity),
                  outlineColor = facesCamera ? outlineColorFor(textColor) : ::color{0, 0, 0, 0};

    layout_->layOut(text(), {&font::named("sans", bold), fontPixels, 0, 1, static_cast<int>(alignment)});
    const float metresPerPixel = size / layout_->lineHeight();
    const vector2 textSize = layout_->size() * metresPerPixel,
                  corner{-textSize.x * 0.5f * static_cast<float>(alignment), textSize.y * 0.5f};
    const vector3 scale = ownTransform.worldScale()
            * (facesCamera ? std::min({1.f, maxApparentHeight * eyeDistance / size,
                       maxApparentWidth * eyeDistance / std::max(textSize.x, 0.01f)})
                           : 1);
    const vector3 right = (facesCamera ? quads.right : ownTransform.right()) * scale.x,
                  up = (facesCamera ? quads.up : ownTransform.up()) * scale.y;
    // in front of the post that carries it
    const vector3 anchor = facesCamera ? position + normalized(quads.eye - position) * std::min(0.1f, eyeDistance / 2) : position;
    quads.quadRuns.back().isText = true;
    if (const float depth = dot(anchor - quads.eye, quads.forward); givesWay && depth > 0) {
        const vector2 extent(textSize.x * scale.x, textSize.y * scale.y);
        quads.labels.push_back({eyeDistance, vector2(dot(anchor - quads.eye, quads.right), dot(anchor - quads.eye, quads.up)) / depth,
                extent / (2 * depth), static_cast<int>(quads.quadRuns.size()) - 1});
    }
    // Its box has room for the widest letters, turned anywhere. This one fits closely, and leaves out many more texts.
    const vector3 halfRight = right * (textSize.x / 2), halfUp = up * (textSize.y / 2), center = anchor + right * corner.x + halfRight;
    const float margin = size * std::max(length(right), length(up));  // for outlines, and letters that reach beyond the line
    const vector3 halfSize{std::fabs(halfRight.x) + std::fabs(halfUp.x) + margin, std::fabs(halfRight.y) + std::fabs(halfUp.y) + margin,
            std::fabs(halfRight.z) + std::fabs(halfUp.z) + margin};
    if (quads.viewFrustum->test({center, halfSize}) == frustum::overlap::none) return;

    const std::array outlineDirections{vector2{1, -1}, vector2{-1, -1}, vector2{1, 1}, vector2{-1, 1}};
    const auto outlineOffset = [&](vector2 direction) { return (right * direction.x + up * direction.y) * (size * 0.05f); };
    const vector3 origin = anchor + (outlineColor.a > 0 ? outlineOffset(outlineDirections[0]) : vector3::zero);
    for (const auto& [letter, pen] : layout_->glyphs()) {
        if (letter.low.x >= letter.high.x) continue;
        const vector3 start = origin + right * (corner.x + (pen.x + letter.low.x) * metresPerPixel)
                + up * (corner.y + (pen.y + letter.low.y) * metresPerPixel);
        const vector3 toRight = right * ((letter.high.x - letter.low.x) * metresPerPixel),
                      toTop = up * ((letter.high.y - letter.low.y) * metresPerPixel);
        quads.addQuad(start, start + toTop, start + toRight + toTop, start + toRight, letter.uvLow, letter.uvHigh,
                outlineColor.a > 0 ? outlineColor : textColor);
    }
    if (const int letterCount = quads.quadRuns.back().quadCount; outlineColor.a > 0) {
        for (std::size_t i = 1; i < outlineDirections.size(); ++i)
            quads.repeatLastQuads(letterCount, outlineOffset(outlineDirections[i] - outlineDirections[i - 1]), outlineColor);
        quads.repeatLastQuads(letterCount, outlineOffset(-outlineDirections.back()), textColor);
    }
}

void lightSource::switchedOn() { rendering().lights.add(*this); }

void lightSource::switchedOff() { rendering().lights.remove(*this); }

void surroundings::switchedOn() { rendering().activeSurroundings.add(*this); }

void surroundings::switchedOff() { rendering().activeSurroundings.remove(*this); }

const componentList<camera>& switchedOnCameras() { return rendering().cameras; }

void camera::switchedOn() { rendering().cameras.add(*this); }

void camera::switchedOff() { rendering().cameras.remove(*this); }

void camera::drawNow() {
    if (!hasGlContext()) return;  // no picture, and the next frame decides anew who is visible
    rendering().sceneBatches.update(drawnLayers());
    rendering().drawCamera(*this);
}
