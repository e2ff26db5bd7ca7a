#pragma once
#include "ai/character/TargetInfo.h"
#include "platform/scene/component.h"

namespace PlixVorhalAI {

class LookAt;

/// What a character who thinks by graphs knows and wants: his graphs read and write it, and his body follows. It hangs on
/// his object, behind his `Character`; the graphs hang with their `Ai` on a child called "mind", the last one.
class CharacterAi : public component,
                    public Cognet::IContext,
                    public Cognet::IContextProvider,
                    public IDangerPositionProvider,
                    public ICharacterAi {
public:
    static constexpr const char* playerTag = "Player";

    std::vector<Waypoint> waypoints;           ///< Where he goes when nothing else is to be done.
    ref<transform> moveTarget;                 ///< Whom he follows.
    bool useLocalPositionForWaypoints = true;  ///< They count from where he begins.
    bool animationEventBasedAttack = true;     ///< Blows fall when the clip calls `Attack`; otherwise after a time.
    ref<PlixVorhalAI::AiGroup> aiGroup;
    float courage = 50;
    layerMask fovMask = layerMask::all;  ///< What hides others from him, and those whom he can see.
    bool treatNeutralCharactersAsEnemies = false;
    bool useFieldOfView = false;     ///< He sees what lies before him; otherwise all around.
    float fovAngle = 90;             ///< Degrees, from edge to edge.
    bool useRaycastsForFov = false;  ///< And nothing behind walls.
    ref<transform> headTransform;    ///< None: his eyes are the animator's head.
    float detectionRange = 15;       ///< Metres.
    float alwaysVisibleRange = 2;    ///< So near he notices everybody.
    bool waypointsLoop = true, randomWaypoints = false;
    bool lookAtPlayerAndTarget = false;  ///< His head turns to them.
    bool neverFlee = false;              ///< Switches off what is called "Too dangerous?" in his graph.
    event<> onEnemySpotted, onFlee, onNoMoreVisibleEnemies;
    callbackList<PlixVorhalAI::CharacterState, PlixVorhalAI::CharacterState> onStateChanged;  ///< The old one and the new one.

    ref<Cognet::IContext> GetContext() override;  ///< For his graphs as they begin: they are told his settings.

    ref<Cognet::Ai> Ai() const override { return ai; }

    void Ai(ref<Cognet::Ai> value) { ai = value; }

    float Courage() const override { return courage; }

    void Courage(float value) override { courage = value; }

    ref<ICharacterAnimation> CharacterAnimation() const override { return characterAnimation; }

    void CharacterAnimation(ref<ICharacterAnimation> value) { characterAnimation = value; }

    PlixVorhalAI::CharacterState CharacterState() const override { return state; }

    void CharacterState(PlixVorhalAI::CharacterState) override;  ///< Speed, animation and events follow.

    PlixVorhalAI::MovementSpeed MovementSpeed() const override { return currentMovementSpeed; }

    void MovementSpeed(PlixVorhalAI::MovementSpeed) override;

    ref<IMovement> Movement() const override { return movement; }

    ref<Cognet::Content::Scanners::IMovementScanner> MovementScanner() const override { return movementScanner; }

    ref<Cognet::Content::Scanners::IEnvironmentScanner> EnvironmentScanner() const override { return environmentScanner; }

    ref<transform> FollowTarget() const override { return moveTarget; }

    void FollowTarget(ref<transform> value) override { moveTarget = value; }

    std::vector<Waypoint>& Waypoints() override { return waypoints; }

    int WaypointsCount() const override { return static_cast<int>(waypoints.size()); }

    vector3 GetWaypointPosition(int index) const override;

    std::vector<ref<objectBase>>& NearbyObjects() override { return nearbyObjects; }

    ref<ICharacter> Character() const override { return character; }

    ref<ITarget> Target() const override { return currentTarget ? currentTarget->target : ref<ITarget>(); }

    ref<PlixVorhalAI::TargetInfo> TargetInfo() const override { return currentTarget; }

    void TargetInfo(ref<PlixVorhalAI::TargetInfo> value) override { currentTarget = value; }

    std::vector<ref<PlixVorhalAI::TargetInfo>>& TargetInfos() override { return targets; }

    ref<PlixVorhalAI::TargetInfo> TargetInfosDict(const ref<ITarget>&) const override;
    bool IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const override;
    bool IsAlly(ref<IRelationshipProvider> other) const override;

    ref<PlixVorhalAI::AiGroup> AiGroup() const override { return aiGroup; }

    void AiGroup(ref<PlixVorhalAI::AiGroup> value) override { aiGroup = value; }

    layerMask FovMask() const override { return fovMask; }

    float DetectionRange() const override { return detectionRange; }

    vector3 FovPosition() const override { return eyeTransform()->position(); }

    ref<transform> HeadTransform() const override { return headTransform; }

    void HeadTransform(ref<transform> value) override { headTransform = value; }

    bool Enabled() const override { return isEnabled(); }

    void Enabled(bool value) override { setEnabled(value); }

    vector3 DangerPosition() const override { return dangerDirection; }

    void DangerPosition(vector3 value) override { dangerDirection = value; }

    virtual bool TreatNeutralCharactersAsEnemies() const { return treatNeutralCharactersAsEnemies; }

    virtual void TreatNeutralCharactersAsEnemies(bool value) { treatNeutralCharactersAsEnemies = value; }

    bool UseLocalPositionForWaypoints() const { return useLocalPositionForWaypoints; }

    bool NeverFlee() const { return neverFlee; }

    bool UseFieldOfView() const { return useFieldOfView; }

    float FovAngle() const { return fovAngle; }

    bool UseRaycastsForFov() const { return useRaycastsForFov; }

    float AlwaysVisibleRange() const { return alwaysVisibleRange; }

    bool WaypointsLoop() const { return waypointsLoop; }

    bool RandomWaypoints() const { return randomWaypoints; }

    bool LookAtPlayerAndTarget() const { return lookAtPlayerAndTarget; }

    callbackList<PlixVorhalAI::CharacterState, PlixVorhalAI::CharacterState>& OnStateChanged() { return onStateChanged; }

    event<>& OnFlee() { return onFlee; }

    event<>& OnNoMoreVisibleEnemies() { return onNoMoreVisibleEnemies; }

protected:
    virtual void FindReferences();
    virtual void FindAi();
    virtual void FindCharacterAnimation();
    virtual void FindCharacter();
    virtual void FindScanners();
    virtual void FindIMovement();
    virtual void LookAtLoop(float deltaTime);
    virtual void SetupGraphVariables();
    void created() override;
    void start() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    ref<transform> eyeTransform() const;
    bool isSelf(const ref<IRelationshipProvider>&) const;
    bool canLookAt(const ref<transform>& target, float maxAngle, float maxDistance) const;  // near enough, and before him

    ref<Cognet::Ai> ai;
    ref<ICharacter> character;
    ref<PlixVorhalAI::TargetInfo> currentTarget;
    std::vector<ref<PlixVorhalAI::TargetInfo>> targets;
    std::vector<ref<objectBase>> nearbyObjects;
    PlixVorhalAI::CharacterState state = PlixVorhalAI::CharacterState::None;
    ref<ICharacterAnimation> characterAnimation;
    vector3 dangerDirection;
    ref<LookAt> lookAt;
    PlixVorhalAI::MovementSpeed currentMovementSpeed = PlixVorhalAI::MovementSpeed::Walking;
    ref<IMovement> movement;
    ref<Cognet::Content::Scanners::IMovementScanner> movementScanner;
    ref<Cognet::Content::Scanners::IEnvironmentScanner> environmentScanner;
};

}
