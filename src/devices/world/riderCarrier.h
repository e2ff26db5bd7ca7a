#pragma once
#include "platform/scene/transform.h"
#include <vector>

class playerController;
class vehicleHUDManager;

/// Who rides on a moving thing, for lifts and platforms to derive from. The physics takes along whatever stands there;
/// characters and vehicles hang on it as well, with their cameras. Who has hold of something else by then, a seat, a ledge,
/// is left to that.
struct riderCarrier {
    struct passengersInfo {
        ref<transform> playerTransform;
        ref<playerController> playerControllerManager;
        ref<transform> attachedParent;  ///< What it hangs on …
        bool isAttached = false;        ///< … if it does.
    };

    struct vehiclesInfo {
        ref<transform> vehicleTransform;
        ref<vehicleHUDManager> HUDManager;
        ref<transform> attachedParent;
        bool isAttached = false;
    };

    std::vector<shared<passengersInfo>> passengersInfoList;
    std::vector<shared<vehiclesInfo>> vehiclesInfoList;

    void addPassenger(ref<transform> newPassenger);
    void removePassenger(ref<transform> passenger);                         ///< And empty refs.
    void setPlayerParent(ref<transform> parent, ref<transform> passenger);  ///< None: back to the world.
    void setAllPlayersParent(ref<transform> parent);
    void addVehicle(ref<transform> newVehicle);
    void removeVehicle(ref<transform> vehicle);
    void setVehicleParent(ref<transform> parent, ref<transform> vehicle);
    void setAllVehiclesParent(ref<transform> parent);

    /// For each frame of a ride: whoever has stood up from a seat or climbed on from a ledge hangs on it again.
    void reattachPassengers(ref<transform> parent);
};
