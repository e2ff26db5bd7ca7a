#pragma once
#include "ai/character/TargetInfo.h"
#include "platform/scene/component.h"

class uiImage;
class uiText;

namespace PlixVorhalAI {

/// Makes a player a target for characters who think by graphs. What they do to him reaches the `health` of his body; while
/// that one is dead he is nobody's enemy. To them he always looks equally strong.
class Player : public component, public ICharacter {
public:
    ref<PlixVorhalAI::AiGroup> group;  ///< By it he knows friends and enemies.
    ref<transform> headTransform;      ///< Where others look and aim; none: his place.

    float Health() const override { return 100; }

    float MaxHealth() const override { return 0; }

    event<>& OnKilled() override { return onKilled; }

    float RunningSpeed() const override { return runningSpeed; }

    void RunningSpeed(float value) override { runningSpeed = value; }

    float WalkingSpeed() const override { return walkingSpeed; }

    void WalkingSpeed(float value) override { walkingSpeed = value; }

    /// What others see: `groupOverride`, once written.
    ref<PlixVorhalAI::AiGroup> AiGroup() const override { return groupOverride ? groupOverride : group; }

    void AiGroup(ref<PlixVorhalAI::AiGroup> value) override { groupOverride = value; }

    bool IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const override;
    bool IsAlly(ref<IRelationshipProvider> other) const override;

    ref<ITarget> Target() const override { return {}; }

    ref<PlixVorhalAI::TargetInfo> TargetInfo() const override { return targetInfo; }

    void TargetInfo(ref<PlixVorhalAI::TargetInfo> value) override { targetInfo = value; }

    ref<transform> Transform() const override;

    ref<transform> HeadTransform() const { return headTransform ? headTransform : Transform(); }

    ref<transform> AimTransform() const override;
    vector3 NearestPoint(vector3 from) const override;

    ref<transform> VisibilityCheckTransform() const override { return AimTransform(); }

    vector3 FovPosition() const;
    ref<objectBase> GetObject() override;  ///< Nobody, while he hides.

    float Danger() const override { return Health() + 40; }

    float DamagePerSecond() const { return 40; }

    float Armor() const { return 20; }

    float Courage() const { return 50; }

    float AttackRange() const { return 2; }

    float ReceiveDamage(float damage, ref<objectBase> damageSource = {}, DamageType = DamageType::Physical, vector3 = {}, vector3 = {},
            float = 0) override;

    void Heal(float) {}

private:
    ref<sceneObject> vehicle() const;  // in which he sits, and which they see and hit in his place
    event<> onKilled;
    float runningSpeed = 0, walkingSpeed = 0;
    ref<PlixVorhalAI::AiGroup> groupOverride;
    ref<PlixVorhalAI::TargetInfo> targetInfo;
};

/// Everybody's enemy, to try characters with.
class TargetTest : public component, public ITarget, public IRelationshipProvider, public IScannable {
public:
    ref<PlixVorhalAI::AiGroup> aiGroup;
    ref<transform> visibilityCheckTransform, aimTransform;  ///< None: its place.
    float danger = 0;

    ref<transform> Transform() const override;

    ref<transform> AimTransform() const override { return aimTransform ? aimTransform : Transform(); }

    ref<transform> VisibilityCheckTransform() const override { return visibilityCheckTransform ? visibilityCheckTransform : Transform(); }

    float Danger() const override { return danger; }

    bool IsEnemy(ref<IRelationshipProvider>, bool) const override { return true; }

    bool IsAlly(ref<IRelationshipProvider>) const override { return false; }

    ref<PlixVorhalAI::AiGroup> AiGroup() const override { return aiGroup; }

    void AiGroup(ref<PlixVorhalAI::AiGroup> value) override { aiGroup = value; }

    ref<objectBase> GetObject() override { return this; }
};

/// The bar over a character's head, on a canvas below him. Only who is near sees it.
class CharacterGuiCanvas : public component {
public:
    ref<uiImage> healthImage;                ///< Filled as far as he is healthy.
    ref<uiText> infoText, healthNumberText;  ///< His name, and "57/100HP".
    float visibilityDistance = 8;            ///< Metres.

    void Hide();
    void Show();

    bool Visible() const { return visible; }

    void characterKilled();  ///< It goes with him.

private:
    void created() override;
    void removedFromScene() override;
    void Tick(float);
    void CheckDistance(float);
    void updateCanvas();
    ref<ICharacter> character;
    bool visible = true;
};

}
