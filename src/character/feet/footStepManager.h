#pragma once
#include "blocks/timestamp.h"
#include "character/feet/footStep.h"

class noiseMeshSystem;
class terrainCollider;

/// The sounds, prints, dust and noise of a character's steps. With an animator each foot's trigger tells when it touches
/// the ground; without one the steps are timed here and a short ray finds the surface. The controller names the state
/// ("Walking", "Running" …), which sets pace, volume and noise.
class footStepManager : public component {
public:
    enum class footStepType { triggers, raycast };

    struct footStepState {
        std::string Name;
        bool stateEnabled = true;
        float stepInterval = 0.3f;  ///< Seconds between timed steps.
        vector2 feetVolumeRange{0.8f, 1.2f};
        bool playSoundOnce = false, soundPlayed = false;  ///< One step as soon as it is current, also while standing.
        bool checkPlayerOnGround = true, ignoreOnGround = false;
        bool isCurrentState = false;
        bool useNoise = false;
        float noiseExpandSpeed = 0;
        bool useNoiseDetection = false;  ///< Others hear it.
        float noiseRadius = 0;
        bool setNewStateAfterDelay = false;  ///< After a landing: walking.
        float newStateDelay = 0;
        std::string newStateName;
        bool useNoiseMesh = true;
        float noiseDecibels = 1;
        bool playCustomSound = false;  ///< Instead of the surface's.
        ref<soundClip> customSound;
        bool useCustomSoundList = false;
        std::vector<ref<soundClip>> poolCustomSounds;
    };

    struct footStepsLayer {
        std::string Name;  ///< The surface that it is for.
        std::vector<ref<soundClip>> poolSounds;
        bool checkSurfaceSystem = true;
        std::string terrainTextureName;  ///< For the reader; the index counts.
        bool checkTerrain = false;
        int terrainTextureIndex = 0;
        bool randomPool = false;  ///< Off: one after the other.
        int poolIndex = 0;
        bool useFootPrints = false;
        ref<sceneObject> rightFootPrint, leftFootPrint;
        bool useFootParticles = false;
        ref<sceneObject> footParticles;
    };

    bool stepsEnabled = true, soundsEnabled = false;
    bool useFeetVolumeRangeClamps = false;
    vector2 feetVolumeRangeClamps{0.8f, 1.2f};
    bool useFootStepStateList = false;
    std::string currentFootStepStateName;  ///< In data: the state to begin with.
    std::vector<shared<footStepState>> footStepStateList;
    std::string defaultGroundFootStepState = "Walking";
    std::string defaultSurfaceName = "Concrete";
    footStepType typeOfFootStep = footStepType::triggers;
    layerMask layer{1};
    bool usePoolingSystemEnabled = true;  ///< Prints and dust come from a pool.

    bool useFootPrints = false;
    ref<sceneObject> rightFootPrint, leftFootPrint;
    bool useFootPrintsFromStates = false;  ///< Each surface has its own.
    bool useFootPrintMaxAmount = false;
    int footPrintMaxAmount = 0;
    bool removeFootPrintsInTime = false;
    float timeToRemoveFootPrints = 0;
    float maxFootPrintDistance = 0.3f;  ///< A foot higher above the ground leaves none.
    float distanceBetweenPrintsInFisrtPerson = 0.1f;
    bool vanishFootPrints = false;
    float vanishSpeed = 1;
    bool useFootParticles = false;
    ref<sceneObject> footParticles;
    onlyWith(useFootParticles) bool useFootParticlesFromStates = false;

    std::vector<shared<footStepsLayer>> footSteps;
    ref<sceneObject> leftFoot, rightFoot;  ///< The triggers.
    ref<footStep> leftFootStep, rightFootStep;
    ref<collider> leftFootCollider, rightFootCollider;
    ref<soundSource> cameraAudioSource;  ///< Plays the timed steps.
    ref<playerController> playerManager;

    layerMask noiseDetectionLayer = layerMask::all;
    bool useNoiseMesh = true, showNoiseDetectionGizmo = false;
    std::string mainNoiseMeshManagerName = "Noise Mesh Manager";
    bool delayToNewStateActive = false;

    void setFootStepState(const std::string& stateName);

    void setDefaultGroundFootStepState() { setFootStepState(defaultGroundFootStepState); }

    void setNewFootStepStateAfterDelay(const std::string& newState, float delayAmount);

    void stopSetNewFootStepStateAfterDelayRoutine() { setNewStateAfterDelayRoutine.stop(); }

    bool isDelayToNewStateActive() const { return delayToNewStateActive; }

    void changeFootStespType(bool state);  ///< True: the feet themselves, if they are to be used at all.
    void enableOrDisableFootSteps(bool state);
    void enableOrDisableFootStepsComponents(bool state);
    void enableOrDisableFootStepsWithDelay(bool state, float delayAmount);
    void setWallRunningState(bool wallRunningActiveState, bool wallRunningOnRightSideState);

    void setFootStepPausedState(bool state) { footStepPaused = state; }

    void setUseNoiseMeshState(bool state) { useNoiseMesh = state; }

    void setRightFootStep(ref<sceneObject> newFoot);
    void setLeftFootStep(ref<sceneObject> newFoot);

    void setDefaultFeelVolumeRange() { setFeetVolumeRange(feetVolumeRangeClamps); }

    /// The sound of a step there, if any; it leaves the print, the dust and the noise that belong to it.
    ref<soundClip> getSound(vector3 soundPosition, ref<sceneObject> ground, footStep::footSideType footSide);

    void removeSound(int, int) {}

private:
    void start() override;
    void frame() override;

    vector3 raycastDirection() const;
    void setFeetVolumeRange(vector2 range);
    bool usesTimedSteps(const footStepState&) const;
    void updateTimedSteps();
    ref<soundClip> chooseCustomSound(const footStepState&) const;
    routine changeStateLater(std::string newState, float delay);

    // Surfaces, prints, dust and noise (footStepEffects.cpp)
    void updateSurface(const ref<sceneObject>& ground);
    int chooseLayerAndSound(vector3 position);
    void placeFootPrint(const footStepsLayer&, footStep::footSideType);
    void placeParticles(const footStepsLayer&, footStep::footSideType);
    void makeNoise(vector3 position);
    ref<sceneObject> spawn(const ref<sceneObject>& original, vector3 position, rotation) const;
    void despawn(const ref<sceneObject>& print) const;
    void cleanUpFootPrints();

    shared<footStepState> currentFootStepState;
    bool usingAnimator = true;
    bool wallRunningActive = false, wallRunningOnRightSide = false, footStepPaused = false;
    timestamp lastFootstepTime;
    ref<sceneObject> currentSurface;  // of the timed steps
    routineSlot setNewStateAfterDelayRoutine;

    ref<sceneObject> currentObjectBelowPlayer;  // whose surface was looked up last
    ref<terrainCollider> currentTerrain;
    std::string currentSurfaceName;

    struct printedSurface {
        ref<sceneObject> surface;
        ref<transform> assignedParent;
    } lastPrintedSurfaces[2];

    ref<transform> footPrintsParent;
    std::vector<ref<sceneObject>> footPrints;
    float destroyFootPrintsTimer = 0;
    bool usingCenterSideToLeft = false;
    ref<noiseMeshSystem> noiseMeshManager;
};
