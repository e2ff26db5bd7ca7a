#pragma once
#include "platform/scene/component.h"

class noiseMeshSystem;

/// Noises by name, for alarms and machines.
class customNoiseSystem : public component {
public:
    struct noiseStateInfo {
        std::string Name;
        bool stateEnabled = true;
        bool useNoise = false;
        float noiseRadius = 0, noiseExpandSpeed = 0;
        bool useNoiseDetection = false;  ///< Else it is only shown.
        layerMask noiseDetectionLayer = layerMask::all;
        bool showNoiseDetectionGizmo = false;
        float noiseDecibels = 1;
        bool useNoiseEvent = false;
        event<> noiseEvent;
    };

    std::vector<shared<noiseStateInfo>> noiseStateInfoList;
    std::string mainNoiseMeshManagerName = "Noise Mesh Manager";
    ref<transform> noiseOriginTransform;  ///< The object's own, if none is set.
    ref<noiseMeshSystem> noiseMeshManager;
    shared<noiseStateInfo> currentNoiseState;

    void setNoiseState(const std::string& stateName);  ///< And makes the noise.
    void activateNoise();                              ///< Makes the current noise again.
};
