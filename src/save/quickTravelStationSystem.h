#pragma once
#include "platform/math/shapes.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class clipPlayer;
class mapCreator;
class mapObjectInformation;
class setGravity;
class soundClip;
class soundSource;

/// A place in the scene to which one can travel by the map, once one has been there.
class quickTravelStationSystem : public component {
public:
    ref<transform> quickTravelTransform;  ///< Where one arrives, and looks.
    layerMask layer{1};                   ///< Onto what one is set down …
    float maxDistanceToCheck = 4;         ///< … if it is that near, along the station's own down.
    std::string animationName;
    ref<soundClip> enterAudioSound;
    bool stationActivated = false, activateAtStart = false;
    bool setGravityDirection = false;
    ref<setGravity> setGravityManager;  ///< A zone that takes in who arrives.
    bool callEventOnTeleport = false, callEventOnEveryTeleport = false;
    event<> eventOnTeleport;
    bool eventCalled = false;
    ref<clipPlayer> stationAnimation;
    ref<soundSource> audioSource;
    ref<mapObjectInformation> mapObjectInformationManager;
    ref<mapCreator> mapCreatorManager;
    rayHit hit;

    void activateStation();
    void travelToThisStation(ref<transform> objectToMove);

protected:
    void start() override;
    void triggerEntered(ref<collider>) override;
};
