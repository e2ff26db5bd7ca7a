#pragma once
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "tests/support/playerScene.h"

/// The playground's player in a place of the test's own, seen with his eyes: what the camera shows, not where it is.
class viewTest : public playerScene {
protected:
    /// Stands at the origin and looks along z, on a wide floor; his `playerCamera` may differ.
    void makePlayer(std::string_view surroundings = "", const std::string& rigData = "{}");

    void play(float time) { seconds(time); }

    /// Frames of any length, as different machines have them.
    void play(float time, float framesPerSecond) { frames(roundToInt(time * framesPerSecond), 1 / framesPerSecond); }

    transform& body() const { return rig->playerControllerSceneObject->transform; }

    transform& eye() const { return rig->mainCamera->object().transform; }

    vector3 head() const { return body().pointToWorld({0, 1.6f, 0}); }

    /// Where in the picture a point is: 0 to 1 from the bottom left, and how far away.
    vector3 seen(vector3 point) const { return rig->mainCamera->worldToViewport(point); }

    bool isInPicture(vector3 point) const;

    bool nothingHides(vector3 point) const { return isFree(eye().position(), point); }

    bool isClearOfWalls() const;  ///< Nothing touches the near plane's corners.

    /// How far the picture is rolled against the character's own up, degrees.
    float roll() const { return signedAngle(projectOnPlane(body().up(), eye().forward()), eye().up(), eye().forward()); }

    float heading() const { return signedAngle(vector3::forward, projectOnPlane(eye().forward(), vector3::up), vector3::up); }

    bool isFree(vector3 from, vector3 to) const;

    ref<playerCamera> rig;
};
