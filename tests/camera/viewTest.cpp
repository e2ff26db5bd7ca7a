#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "tests/camera/viewTest.h"

void viewTest::makePlayer(std::string_view surroundings, const std::string& rigData) {
    playerScene::makePlayer("character", surroundings,
            R"("children": [ { "name": "body", "playerController": { "playerID": 1 } }, { "name": "rig", "playerCamera": )" + rigData
                    + " } ]");
    rig = part<playerCamera>();
    play(1.2f);  // until everything stands
}

bool viewTest::isInPicture(vector3 point) const {
    const vector3 place = seen(point);
    return place.z > 0 && place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1;
}

bool viewTest::isFree(vector3 from, vector3 to) const {
    rayHit wall;
    return !findSolid(from, to - from, wall, distance(from, to), rig->settings.layer);
}

bool viewTest::isClearOfWalls() const {
    const camera& c = *rig->mainCamera;
    for (const vector2 corner : {vector2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const vector3 place = c.viewportToWorld({corner.x, corner.y, c.nearest});
        for (const auto& c : overlapSphere(place, 0.001f, rig->settings.layer))
            if (!c->isTrigger) return false;
        if (!isFree(rig->pivotCameraTransform->position(), place)) return false;
    }
    return true;
}
