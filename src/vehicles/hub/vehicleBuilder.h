#pragma once
#include "core/builderSetting.h"
#include "platform/scene/component.h"

class vehicleHUDManager;

/// For tools: stands on a copy of a vehicle and makes another one of it: other parts and numbers, and a name of its own.
class vehicleBuilder : public component {
public:
    struct vehiclePartInfo {
        std::string Name;
        bool useVehiclePart = true;  ///< False: removed.
        bool moveMeshParentInsteadOfPart = false;
        ref<transform> vehicleMeshParent;
        ref<sceneObject> currentVehicleMesh, newVehicleMesh;
        bool objectAlwaysUsed = false;
        std::vector<ref<sceneObject>> extraVehiclePartMeshesList;
        bool temporalVehicleMeshInstantiated = false;  ///< One can see the new part before it is built in.
        ref<sceneObject> temporalVehicleMesh, temporalNewVehicleMesh;
        bool useEventOnUseVehiclePartEnabled = false, useEventOnUseVehiclePartDisabled = false;
        event<> eventOnUseVehiclePartEnabled, eventOnUseVehiclePartDisabled;
        vector3 newVehicleMeshPositionOffset, newVehicleMeshEulerOffset;
        vector3 originalMeshParentPosition, originalMeshParentEulerAngles;
    };

    using vehicleSettingsInfo = builderSetting;

    std::string vehicleName;
    layerMask layerToPlaceVehicle{1};
    float placeVehicleOffset = 2;
    ref<sceneObject> vehicle, vehicleCamera;  ///< Its body, and the rig of its camera.
    ref<transform> vehicleViewTransform;
    ref<vehicleHUDManager> mainVehicleHUDManager;
    std::vector<shared<vehiclePartInfo>> vehiclePartInfoList;
    std::vector<shared<vehicleSettingsInfo>> vehicleSettingsInfoList;
    bool placeVehicleInScene = false;
    std::string buildVehicleExplanation =
            "Add the colliders that the vehicle needs, put them on the layer \"vehicle\", give each a vehicle damage receiver, and then update the vehicle's parts";

    void buildVehicle();

    void adjustVehicleSettingsFromEditor() { adjustVehicleSettings(); }

    void removeTemporalVehicleParts();
    void getMeshParentTransformValues();
    void placeVehicleInCameraPosition();
    void alignViewWithVehicleCameraPosition();

    void setEditorCameraPosition(ref<transform> transformToUse) { vehicleViewTransform = transformToUse; }

private:
    void adjustVehicleParts();
    void completeVehicleBuild();
    void resetTemporalVehicleParts();
    void adjustVehicleSettings();
};
