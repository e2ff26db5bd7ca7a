#pragma once
#include "camera/externalShakeInfo.h"
#include "platform/scene/component.h"

class externalShakeListManager;
class playerCamera;
class playerController;
struct weaponShotShakeInfo;

/// Moves the camera a little with what its character does, and shakes it when something happens. It sits on the camera's
/// own object and moves nothing but that, so it adds to whatever the rig does. Others ask for a state by name; a shake is
/// a state of its own that holds off all others until it ends.
class headBob : public component {
public:
    enum class bobTransformType { onlyPosition, onlyRotation, both, none };  ///< None: back to rest.
    enum class viewTypes { firstPerson, thirdPerson, both };

    struct bobStates {
        std::string Name;
        bobTransformType bobTransformStyle = bobTransformType::onlyPosition;
        viewTypes enableBobIn = viewTypes::firstPerson;
        vector3 posAmount, posSpeed;  ///< Metres; radians a second.
        float posSmooth = 0;          ///< How closely it follows the wave, a second.
        vector3 eulAmount, eulSpeed;  ///< Degrees; radians a second.
        float eulSmooth = 0;
        bool isCurrentState = false;
        bool repeatShake = false;  ///< These three of the running shake.
        int numberOfRepeats = 0;
        float delayBetweenRepeats = 0;
        bool useUnscaledTime = false;  ///< Slow motion does not slow it down.
    };

    ref<playerController> playerControllerManager;
    ref<playerCamera> playerCameraManager;
    bool headBobEnabled = false;
    bool firstPersonMode = false;
    bool externalShakeEnabled = false, externalShakingActive = false;
    bool headBobCanBeUsed = true;        ///< Off while something else has the camera.
    std::string currentState;            ///< In data: the state to begin with.
    std::string externalForceStateName;  ///< The state that shakes fill.
    bool useDynamicIdle = false;         ///< Who stands still for long begins to sway.
    std::string staticIdleName, dynamicIdleName;
    float timeToActiveDynamicIdle = 0;
    std::string jumpStartStateName = "Jump Start", jumpEndStateName = "Jump End";
    bool shakeCameraInLockedMode = false;
    std::vector<shared<bobStates>> bobStatesList;
    std::vector<shared<externalShakeInfoListElement>> externalShakeInfoList;  ///< The scene's when empty.
    float resetSpeed = 0;                                                     ///< Back to rest; 0 is at once, as with all speeds here.
    vector3 jumpStartMaxIncrease;                                             ///< The tilt at a jump's start, in first person.
    float jumpStartSpeed = 0;
    vector3 jumpEndMaxDecrease;  ///< The dip on landing.
    float jumpEndSpeed = 0, jumpResetSpeed = 0;
    bool headBobPaused = false;  ///< By such a tilt.
    shared<bobStates> playerBobState;
    bool damageShakeActive = false;  ///< The shake that runs was asked for by name.
    ref<externalShakeListManager> externalShakeManager;
    std::string mainManagerName = "External Shake List Manager";
    bool stopHeadMovementsActive = false;
    bool dead = false;
    std::string defaultState;

    // States
    void setState(const std::string& stateName);
    void setDefaultState();

    void setFirstOrThirdHeadBobView(bool isFirstPerson) { firstPersonMode = isFirstPerson; }

    void setFirstOrThirdMode(bool state) { firstPersonMode = state; }

    void playerAliveOrDead(bool isDead);

    void playOrPauseHeadBob(bool state) { headBobCanBeUsed = state; }

    void stopAllHeadbobMovements();
    void pauseHeadBodWithDelay(float delayAmount);
    void stopBobTransform();  ///< Back to rest.
    void stopBobRotation();
    void jumpStarted();
    void jumpEnded();
    bool canBeUsed() const;  ///< The state fits the view.
    bool cameraLockedAllowsShake() const;

    // Shakes
    void setShotShakeState(const weaponShotShakeInfo& shotShakeInfo);
    void setExternalShakeState(shared<externalShakeInfo> shakeInfo);
    void setExternalShakeStateByIndex(int index, bool isFirstPerson);
    void setExternalShakeStateByName(const std::string& shakeName, float multiplier);
    void setExternalShakeStateToRepeat(shared<externalShakeInfo> shakeInfo);
    void setExternalShakeDuration();
    void checkDecreaseShake();
    void stopExternalShake();
    void setCurrentExternalCameraShakeSystemEvents(event<> eventAtStart, event<> eventAtEnd);

    void disableUseShakeEventState() { useShakeEvent = false; }

    void setShakeInManagerList(int index);

    void updateExternalShakeInfoList(std::vector<shared<externalShakeInfoListElement>> newExternalShakeInfoList) {
        externalShakeInfoList = std::move(newExternalShakeInfoList);
    }

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    bool canBob() const;
    void movementBob(const bobStates&);
    bool isInFirstPerson() const;
    routine returnToRest(bool positionToo);
    routine turnTo(rotation target, float speed);
    routine tiltOnJump();
    routine dipOnLanding();
    routine pauseFor(float time);
    routineSlot resetRoutine, jumpStartRoutine, jumpEndRoutine, pauseRoutine;

    bool tryEnterShakeState(vector3 positionAmount, float positionSmooth, vector3 rotationAmount, float turnSmooth);

    bool hasRepeatsLeft() const { return playerBobState->repeatShake && currentNumberOfRepeatShake < playerBobState->numberOfRepeats; }

    routine shakeForItsDuration();
    routine fadeShake();
    routineSlot shakeRoutine, fadeRoutine;

    bool stateChanged = false;  // nothing moves the eye any more, and its return has begun
    bool headBobCanBePlayed = false;
    shared<externalShakeInfo> currentExternalShakeInfo;  // what repeats do again
    shared<externalShakeInfo> fadeSettings;              // how the present one fades
    int currentNumberOfRepeatShake = 0;
    float externalShakeDuration = 0, externalShakeDelay = 0;
    event<> currentEventAtStart, currentEventAtEnd;
    bool useShakeEvent = false;
};
