#include "tests/camera/viewTest.h"
#include "platform/physics/queries.h"

void viewTest::makePlayer(std::string_view surroundings) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } }, )" + std::string(surroundings)
          + R"({ "template": "input/actions" }, { "name": "player", "template": "character",
          "children": [ { "name": "body", "playerController": { "playerID": 1 } } ] } ])");
    rig = world().first<playerCamera>();
    play(1.2f);                                // until everything stands
}
bool viewTest::isInPicture(vector3 point) const {
    const vector3 place = seen(point);
    return place.z > 0 && place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1;
}
bool viewTest::nothingHides(vector3 point) const { return !castLine(eye().position(), point, rig->settings.layer); }
bool viewTest::isClearOfWalls() const {
    const camera& c = *rig->mainCamera;
    for (const vector2 corner : {vector2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const vector3 place = c.viewportToWorld({corner.x, corner.y, c.nearest});
        if (touchesSphere(place, 0.001f, rig->settings.layer) || castLine(rig->pivotCameraTransform->position(), place, rig->settings.layer)) return false;
    }
    return true;
}
