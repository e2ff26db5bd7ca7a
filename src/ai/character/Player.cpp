#include "ai/character/Player.h"
#include "ai/support/common/LodHandler.h"
#include "ai/support/loadBalancing/LB.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

namespace PlixVorhalAI {

using PlixModules::PlixCommonGameLibrary::Rendering::LodSettings;
using namespace PlixModules::PlixLoadBalancer;

ref<transform> Player::Transform() const { return &object().transform; }

ref<objectBase> Player::GetObject() {
    const auto controller = object().get<playerController>();
    return controller && !controller->isCharacterVisibleToAI() ? ref<objectBase>() : ref<objectBase>(this);
}

ref<sceneObject> Player::vehicle() const {
    const auto mainHealth = object().get<::health>();
    return mainHealth && mainHealth->isInsideVehicle() ? object().get<playerController>()->getCurrentVehicle() : ref<sceneObject>();
}

ref<transform> Player::AimTransform() const {
    const auto vehicleAimPoint = applyDamage::getPlaceToShoot(vehicle());
    return vehicleAimPoint ? vehicleAimPoint : HeadTransform();
}

vector3 Player::NearestPoint(vector3 from) const {
    const auto currentVehicle = vehicle();
    const auto hull = currentVehicle ? currentVehicle->get<collider>() : ref<collider>();
    if (hull)
        for (const rayHit& hit : castRayAll(from, hull->box().center - from, endless, layerMask::all))
            if (hit.collider == hull) return hit.point;
    return Transform()->position();
}

vector3 Player::FovPosition() const { return HeadTransform()->position(); }

bool Player::IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const {
    if (!other || applyDamage::checkIfDead(&object())) return false;
    if (!ownSideOnly && other->IsEnemy(const_cast<Player*>(this), true)) return true;
    const auto otherGroup = other->AiGroup();
    if (!group || !otherGroup) return false;
    return otherGroup->enemyToAll || contains(group->enemies, otherGroup) || contains(otherGroup->enemies, group);
}

bool Player::IsAlly(ref<IRelationshipProvider> other) const { return group && other && group == other->AiGroup(); }

float Player::ReceiveDamage(float damage, ref<objectBase> damageSource, DamageType, vector3, vector3, float) {
    const auto* const attacker = dynamic_cast<component*>(damageSource.get());
    const auto currentVehicle = vehicle();
    applyDamage::checkToDamageMVXCharacterExternally(damage, currentVehicle ? currentVehicle : ref<sceneObject>(&object()),
            attacker ? &attacker->object() : nullptr);
    return damage;
}

ref<transform> TargetTest::Transform() const { return &object().transform; }

void CharacterGuiCanvas::created() {
    const auto parent = object().parent();
    character = parent ? parent->get<ICharacter>() : ref<ICharacter>();
    if (infoText && parent) infoText->setText(parent->name);
    if (character) character->OnKilled().bind(this, "characterKilled");
    LB::Register(this, balancedCall::to<&CharacterGuiCanvas::CheckDistance>(this), 5, false, true);
    LB::Register(this, balancedCall::to<&CharacterGuiCanvas::Tick>(this), 20, false, true);
    Hide();
}

void CharacterGuiCanvas::removedFromScene() { LB::Unregister(this); }

void CharacterGuiCanvas::characterKilled() { world().destroy(&object()); }

void CharacterGuiCanvas::Hide() {
    visible = false;
    object().setActive(false);
}

void CharacterGuiCanvas::Show() {
    visible = true;
    updateCanvas();
    object().setActive(true);
}

void CharacterGuiCanvas::CheckDistance(float) {
    const auto lodSettings = LodSettings::Instance();
    if (!lodSettings) return;
    const float d = lodSettings->distanceFromCamera(object().transform.position());
    if (visible && d > visibilityDistance) Hide();
    else if (!visible && d < visibilityDistance) Show();
}

void CharacterGuiCanvas::Tick(float) {
    if (visible) updateCanvas();
}

void CharacterGuiCanvas::updateCanvas() {
    transform& canvasTransform = object().transform;
    const auto lodSettings = LodSettings::Instance();
    if (const auto cameraTransform = lodSettings ? lodSettings->CameraTransform(canvasTransform.position()) : ref<transform>())
        canvasTransform.lookAt(canvasTransform.position() * 2 - cameraTransform->position());
    if (!character) return;
    if (healthImage) healthImage->setFillAmount(finiteOrZero(character->Health() / character->MaxHealth()));
    if (healthNumberText)
        healthNumberText->setText(toText(toInt(character->Health())) + "/" + toText(toInt(character->MaxHealth())) + "HP");
}

}
