/*
 * Draws a curve from shootPosition to the point a throw is aimed at, for as long as parableEnabled
 * is set. Before each drawing it finds the end anew, hides the line if there is none, and
 * otherwise places points along the curve and sets the width. The texture can move along the line,
 * with its scale and speed tied to the distance.
 */
#include "weapons/thrown/launchTrayectory.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/scene/rules.h"
#include "weapons/firing/shot.h"
#include "weapons/thrown/inside/throwerAimRay.h"

static const faults arcs[] = {{[](const launchTrayectory& trajectory) { return trajectory.width <= 0 || trajectory.numberOfPoints < 2; },
        "nobody sees its arc: say its width and numberOfPoints"}};

void launchTrayectory::created() {
    // A line set beforehand is kept; otherwise the one on the same object is used.
    if (!lineRenderer) lineRenderer = object().get<::lineDrawer>();
    changeParableState(false);
}

void launchTrayectory::changeParableState(bool state) {
    parableEnabled = state;
    if (lineRenderer) lineRenderer->setEnabled(state);
}

/// It ends where the shot would: both look the same way.
bool launchTrayectory::findArcEnd(vector3 start, vector3& end) const {
    const ray view = throwerAimRay(checkIfLockedCameraActive, mainPlayerCamera, *mainCameraTransform, start);
    rayHit hit;
    // Without raycastCheckingEnabled the cast reaches only as far as the distance used for an end
    // in the air.
    if (castLineOfFire(view, &character->object(), hit, raycastCheckingEnabled ? endless : maxDistanceWhenNoSurfaceFound, layer))
        end = hit.point;
    else if (useMaxDistanceWhenNoSurfaceFound) end = view.at(maxDistanceWhenNoSurfaceFound);
    else return false;
    return true;
}

void launchTrayectory::beforeDrawing() {
    if (!parableEnabled || !lineRenderer || !shootPosition) return;
    if (!mainCameraTransform || !character) return;
    const vector3 start = shootPosition->position();
    vector3 end;
    const bool found = findArcEnd(start, end);
    // Hides just the line and leaves parableEnabled alone, so it shows again as soon as an end is
    // found.
    lineRenderer->setEnabled(found);
    if (!found) return;
    // At least 1, since the loop divides by it. A value of 10 gives 11 points, with t going from 0
    // to 1 in steps of 0.1.
    const int segments = std::max(static_cast<int>(numberOfPoints), 1);
    lineRenderer->setPointCount(segments + 1);
    for (int i = 0; i <= segments; ++i)
        lineRenderer->setPoint(i, getParablePoint(start, end, static_cast<float>(i) / static_cast<float>(segments)));
    lineRenderer->setWidth(width);
    if (animateTexture) updateLineMaterial(distance(mainCameraTransform->position(), end));
}

void launchTrayectory::updateLineMaterial(float hitDistance) {
    const auto lineMaterial = lineRenderer->useOwnMaterial();
    if (!lineMaterial) return;
    // With a speed of 1 and a distance of 10, the texture moves by 0.5 a second.
    currentAnimationOffset -= animationSpeed * frameTime() * hitDistance * 0.05f;
    lineMaterial->setTextureScale({tillingOffset * hitDistance * 0.2f, 1});
    lineMaterial->setTextureOffset({currentAnimationOffset, lineMaterial->textureOffset().y});
    lineMaterial->setMainColor(textureColor);
}

/// Half a sine wave above the straight line, distance · g / 65 high. The throw
/// itself flies a parabola (blocks/throwVelocity.h): only the ends are the same.
vector3 launchTrayectory::getParablePoint(vector3 start, vector3 end, float t) const {
    // For a distance of 13 and gravity of 10 the arc rises 2 at its middle, where the sine is 1.
    const float height = distance(start, end) / 65 * length(worldGravity());
    return lerp(start, end, t) + arcUpAxis(&character->object(), character->up()) * (height * std::sin(pi * t));
}
