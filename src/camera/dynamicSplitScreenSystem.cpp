/*
 * Decides frame by frame whether two players fit in one view, and sets cameras, divider and
 * offsets to match. frame() measures their distance, turns the divider, and then either calls
 * updateSplitScreen() or ends a split still in force. maxDistanceReached holds the present state,
 * so that setScreenSplit() runs there on a change and not all the time. The angle functions divide
 * by currentDistance, which must therefore be set first, and updateHeightOffsets() needs the
 * distance and flags that updateSideDividerAngle() leaves behind.
 */
#include "camera/dynamicSplitScreenSystem.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/graphics/screen.h"
#include "platform/log.h"
#include "platform/math/text.h"

void dynamicSplitScreenSystem::start() {
    if (!dynamicSplitScreenActive) return;
    if (splitter)
        if (const auto divider = splitter->get<renderer>()) divider->sortingOrder = 2;
    if (camera1) camera1->drawOrder = 1;  // over the second one
    if (camera2) camera2->drawOrder = 0;
}

void dynamicSplitScreenSystem::setDynamicSplitScreenActiveState(bool state, ref<sceneObject> newPlayer1, ref<sceneObject> newPlayer2,
        bool) {
    setDynamicSplitScreenActiveState(state);
    if (state) setScreenSplit(false);  // those who had them may not be the next ones
    // A null player changes nothing, so the body, rig and camera of the former one stay assigned.
    const auto assignPlayer = [](const ref<sceneObject>& player, ref<transform>& body, ref<playerCamera>& rig, ref<camera>& eye) {
        if (!player) return;
        body = &player->transform;
        if (const auto parts = player->get<playerComponentsManager>()) rig = parts->getPlayerCamera();
        if (rig) eye = rig->getMainCamera();
    };
    assignPlayer(newPlayer1, player1, mainPlayerCameraManager1, camera1);
    assignPlayer(newPlayer2, player2, mainPlayerCameraManager2, camera2);
    // Once more for the rigs just assigned: with both players present they now follow the two
    // together.
    if (state) setScreenSplit(false);
    if (camera2) camera2->layers = state ? secondPlayerCameraCullingMask : regularCameraCullingMask;
    logInformation("Setting dynamic split camera state as " + toText(state), this);
}

void dynamicSplitScreenSystem::setDynamicSplitScreenActiveState(bool state) {
    dynamicSplitScreenActive = state;
    if (maxDistanceReached && !(player1 && player2)) setScreenSplit(false);
    setEnabled(state);
}

/// A half of the screen for each, or one view of both. Who is left alone has the whole screen to himself.
void dynamicSplitScreenSystem::setScreenSplit(bool state) {
    maxDistanceReached = state;
    if (splitter) splitter->setActive(state);
    // With both players in one view the first camera draws and the second rests. If only the
    // second player is left, it is the other way round.
    if (camera1) camera1->setEnabled(player1 || !player2);
    if (camera2) camera2->setEnabled(state || !player1);
    // The second camera gives up its texture, which it needs only during a split;
    // updateSecondPlayerTexture() sets it again.
    if (camera2 && !state) camera2->target = nullptr;
    for (const auto& rig : {mainPlayerCameraManager1, mainPlayerCameraManager2}) {
        if (!rig) continue;
        rig->setFollowingMultipleTargetsState(!state && player1 && player2, false);
        // Otherwise the shared view would stay shifted by the last offset of the split.
        if (!state) rig->extraPositionOffset = {};
    }
}

void dynamicSplitScreenSystem::frame() {
    const bool both = player1 && player2;
    if (both && dynamicSplitScreenActive) {
        currentDistance = distance(player1->position(), player2->position());
        currentScreenRotation = 0;
        if (usingTopDownView) currentScreenRotation = topDownDividerAngle();
        // The side view comes second, so its angle holds if both kinds of view are set.
        if (using2_5dView) currentScreenRotation = updateSideDividerAngle();
        if (splitter) {
            transform& divider = splitter->transform;
            // Turns by a share of the rest: a speed of 20 and a frame of 0.02 seconds give 0.4 of
            // it.
            divider.setLocalRotation(lerp(divider.localRotation(), rotation::fromEuler(0, 0, currentScreenRotation),
                    frameTime() * screenRotationSpeed));
        }
        if (currentDistance > splitDistance) return updateSplitScreen();
    }
    // Reached when the players are close again, or when one of them is gone.
    if (maxDistanceReached) setScreenSplit(false);
}

// The divider lies across the line from one player to the other

static float arcSineDegrees(float x) { return std::asin(clamp(x, -1, 1)) * radiansToDegrees; }

// Rounding can push a ratio slightly past 1, where the arc functions give no number; the clamp
// prevents that.
static float arcCosineDegrees(float x) { return std::acos(clamp(x, -1, 1)) * radiansToDegrees; }

float dynamicSplitScreenSystem::topDownDividerAngle() const {
    const vector3 apart = player1->position() - player2->position();
    return dividerAngle(apart.x, apart.z);
}

// The arc cosine yields only 0 to 180 degrees, so the sign comes from the side. An offset of -3
// and 4 at a distance of 5 gives about 36.9 degrees, and 3 and 4 gives -36.9. At distance 0 the
// angle is 90.
float dynamicSplitScreenSystem::dividerAngle(float horizontal, float vertical) const {
    const float angle = arcCosineDegrees(currentDistance > 0 ? vertical / currentDistance : 0);
    return horizontal <= 0 ? angle : -angle;
}

float dynamicSplitScreenSystem::updateSideDividerAngle() {
    const vector3 apart = player1->position() - player2->position();
    closeVerticalPosition = apart.y < 0.5f;
    player1OnLowerPosition = apart.y <= 0;
    currentHorizontalDistance = movingOnXAxis ? apart.x : apart.z;
    // Players exactly level with each other count as the first being on the left, in either
    // direction of movement.
    player1OnLeftSide = positionCompare = reverseMovementDirection ? currentHorizontalDistance >= 0 : currentHorizontalDistance <= 0;
    const float ratio = currentDistance > 0 ? currentHorizontalDistance / currentDistance : 0;
    const vector2 limits =
            currentDistance > maxHorizontalDistanceForVerticalSplit ? farScreenRotationClampValues : closeScreenRotationClampValues;
    // Without limits the angle is free, and a reversed direction just mirrors the horizontal
    // offset.
    if (limits == vector2())
        return dividerAngle(reverseMovementDirection ? -currentHorizontalDistance : currentHorizontalDistance, apart.y);
    // On the right the angle and its limits are turned by 180 degrees. With limits of -60 and 60
    // and no reversal, a ratio of -1 gives -90, held at -60; a ratio of 1 gives 90, held at 120,
    // which is the same tilt half a turn on.
    return player1OnLeftSide ? clamp(arcSineDegrees(ratio), limits.x, limits.y)
                             : clamp(arcCosineDegrees(ratio) + 90, limits.x + 180, limits.y + 180);
}

/// Each camera goes from its own character toward the middle of both, by half the split distance at most.
void dynamicSplitScreenSystem::updateSplitScreen() {
    // With a split distance of 5, players 5 apart along one axis get offsets of 2.5, which is just
    // the middle, so the view doesn't jump when the split begins. At 12 apart the half would be 6
    // and is held at 2.5. The limit applies to each axis by itself.
    const float maxOffset = splitDistance / 2;
    const vector3 place1 = player1->position(), place2 = player2->position(), toMiddle = (place2 - place1) * 0.5f;
    const vector3 offset{
            clamp(toMiddle.x, -maxOffset, maxOffset), clamp(toMiddle.y, -maxOffset, maxOffset), clamp(toMiddle.z, -maxOffset, maxOffset)};
    if (!maxDistanceReached) setScreenSplit(true);
    updateSecondPlayerTexture();
    if (usingTopDownView) {
        currentExtraPositionOffset1 = extraPositionOffset1TopDown;
        currentExtraPositionOffset2 = extraPositionOffset2TopDown;
    }
    if (using2_5dView && movingOnXAxis) updateHeightOffsets();
    vector3 cameraOffset1 = offset + currentExtraPositionOffset1, cameraOffset2 = currentExtraPositionOffset2 - offset;
    // From the side, the height comes from the extra offsets alone; the way to the middle counts
    // only horizontally.
    if (using2_5dView) {
        cameraOffset1.y = currentExtraPositionOffset1.y;
        cameraOffset2.y = currentExtraPositionOffset2.y;
    }
    // on a fixed view the rig stands where its player is
    if (mainPlayerCameraManager1) mainPlayerCameraManager1->extraPositionOffset = cameraOffset1;
    if (mainPlayerCameraManager2) mainPlayerCameraManager2->extraPositionOffset = cameraOffset2;
}

/// Seen from the side, whoever is above the other gets more of what lies between them.
void dynamicSplitScreenSystem::updateHeightOffsets() {
    float &y1 = currentExtraPositionOffset1.y, &y2 = currentExtraPositionOffset2.y;
    // An offset of 2 that fades over 10 metres is 1 at a distance of 5. A fading distance of 0
    // gives no height, and avoids dividing by it.
    const float height = lerp(horizontaAxisOffset2_5d, 0,
            minHorizontalAxisDistanceToOffset2_5d > 0 ? currentHorizontalDistance / minHorizontalAxisDistanceToOffset2_5d : 1);
    y1 = y2 = height;
    if (closeVerticalPosition) y1 = y2 = lerp(height, 0, 3 * frameTime());
    else (player1OnLeftSide == player1OnLowerPosition ? y2 : y1) = -height;
}

/// The second camera draws a picture as large as the screen, and the divider's one side shows its part of it.
void dynamicSplitScreenSystem::updateSecondPlayerTexture() {
    const auto splitRenderer = split ? split->get<renderer>() : nullptr;
    if (!splitRenderer || !camera2) return;
    if (!secondPlayerTexture) secondPlayerTexture = asset::make<texture>("second player");
    // Made anew only when the screen's size differs, which also covers the first time.
    if (secondPlayerTexture->width() != screenWidth() || secondPlayerTexture->height() != screenHeight())
        secondPlayerTexture->makeRenderTarget(screenWidth(), screenHeight());
    camera2->target = secondPlayerTexture;
    if (const auto splitMaterial = splitRenderer->useOwnMaterial(); splitMaterial->mainTexture() != secondPlayerTexture)
        splitMaterial->setMainTexture(secondPlayerTexture);
}

// The texture was made by this component, so it goes with it.
void dynamicSplitScreenSystem::removedFromScene() { asset::discard(secondPlayerTexture); }
