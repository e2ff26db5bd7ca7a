#pragma once
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/graphics/camera.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

/// A player beside a vehicle, on a wide floor.
class vehicleScene : public playerScene {
protected:
    float beside = 2.2f;

    /// `its` are settings that differ from the template.
    void makeVehicle(const std::string& kind, std::string_view more = "", std::string_view his = "", std::string_view its = "") {
        std::string objects = R"({ "name": "it", "template": "vehicles/)" + kind + R"(", "localPosition": [)" + toText(beside) + ", 0.7, 0]"
                + (its.empty() ? "" : ", ") + std::string(its) + " }";
        if (!more.empty()) objects += ", " + std::string(more);
        makePlayer("character", objects, his);
        car = world().find("it/body");
        hub = car->get<vehicleHUDManager>();
        seats = hub->IKDrivingManager;
        seconds(1);
    }

    void getIn() {
        tap(keyCode::E);
        seconds(1);
    }

    bool hasHisPicture() const {
        return part<playerCamera>()->mainCamera->object().transform.isSameOrBelow(part<playerCamera>()->playerCameraTransform);
    }

    /// He stands on his own feet, sees, walks, and nothing of the ride is left.
    void expectFree() {
        const playerController& him = *body->get<playerController>();
        EXPECT_FALSE(him.isPlayerDriving());
        EXPECT_TRUE(him.isEnabled());
        EXPECT_TRUE(him.isMainColliderEnabled());
        EXPECT_FALSE(him.mainRigidbody->isKinematic);
        EXPECT_FALSE(body->transform.isSameOrBelow(&car->transform));
        EXPECT_TRUE(hasHisPicture());
        EXPECT_FALSE(body->get<usingDevicesSystem>()->driving);
        const vector3 before = body->transform.position();
        hold({keyCode::W}, 0.6f);
        EXPECT_GT(distance(before, body->transform.position()), 0.7f);
    }

    ref<sceneObject> car;
    ref<vehicleHUDManager> hub;
    ref<IKDrivingSystem> seats;
};
