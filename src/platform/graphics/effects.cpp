#include "platform/graphics/lightSource.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/renderedImage.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/graphics/worldText.h"
#include "platform/scene/sceneObject.h"

void lineDrawer::setPointCount(int n) { points.resize(std::max(n, 0)); }
void lineDrawer::setPoint(int i, vector3 p) { if (i >= 0 && i < pointCount()) points[i] = p; }
bounds lineDrawer::box() const { return {object().transform.position(), vector3::one}; }

void trailDrawer::clear() { way_.clear(); }
bounds trailDrawer::box() const { return {object().transform.position(), vector3::one}; }
void trailDrawer::switchedOn() { clear(); }

void particles::play() { playing_ = true; }
void particles::stop() { playing_ = false; }
void particles::clear() { specks_.clear(); }
int particles::alive() const { return static_cast<int>(specks_.size()); }
bounds particles::box() const { return {object().transform.position(), vector3::one}; }
void particles::switchedOn() { if (playsAtOnce) play(); }
void particles::switchedOff() { stop(); }

bounds worldText::box() const { return {object().transform.position(), vector3::one}; }

void lightSource::switchedOn() {}
void lightSource::switchedOff() {}

void drawImage(ref<texture>, ref<texture>, ref<material>) {}
