#include "ai/character/Player.h"
#include "ai/support/common/LodHandler.h"
#include "ai/support/turns/LB.h"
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
ref<entity> Player::GetObject() {
    const auto body = object().get<playerController>();
    return body && !body->isCharacterVisibleToAI() ? ref<entity>() : ref<entity>(this);
}
ref<sceneObject> Player::vehicle() const {
    const auto body = object().get<::health>();
    return body && body->isInsideVehicle() ? object().get<playerController>()->getCurrentVehicle() : ref<sceneObject>();
}
ref<transform> Player::AimTransform() const {
    const auto middle = applyDamage::getPlaceToShoot(vehicle());
    return middle ? middle : HeadTransform();
}
vector3 Player::NearestPoint(vector3 to) const {
    const auto its = vehicle();
    const auto hull = its ? its->get<collider>() : ref<collider>();
    if (hull) for (const rayHit& met : castRayAll(to, hull->box().center - to, endless, layerMask::all)) if (met.collider == hull) return met.point;
    return Transform()->position();
}
vector3 Player::FovPosition() const { return HeadTransform()->position(); }
bool Player::IsEnemy(ref<IRelationshipProvider> other, bool contraCheck) const {
    if (!other || applyDamage::checkIfDead(&object())) return false;
    if (!contraCheck && other->IsEnemy(const_cast<Player*>(this), true)) return true;
    const auto theirs = other->AiGroup();
    if (!group || !theirs) return false;
    return theirs->enemyToAll || contains(group->enemies, theirs) || contains(theirs->enemies, group);
}
bool Player::IsAlly(ref<IRelationshipProvider> other) const { return group && other && group == other->AiGroup(); }
float Player::ReceiveDamage(float damage, ref<entity> damageSource, DamageType, vector3, vector3, float) {
    const auto* const by = dynamic_cast<component*>(damageSource.get());
    const auto its = vehicle();
    applyDamage::checkToDamageMVXCharacterExternally(damage, its ? its : ref<sceneObject>(&object()), by ? &by->object() : nullptr);
    return damage;
}
ref<transform> TargetTest::Transform() const { return &object().transform; }

void CharacterGuiCanvas::created() {
    const auto above = object().parent();
    character = above ? above->get<ICharacter>() : ref<ICharacter>();
    if (infoText && above) infoText->setText(above->name);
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
    update();
    object().setActive(true);
}
void CharacterGuiCanvas::CheckDistance(float) {
    const auto eyes = LodSettings::Instance();
    if (!eyes) return;
    const float d = eyes->distanceTo(object().transform.position());
    if (visible && d > visibilityDistance) Hide();
    else if (!visible && d < visibilityDistance) Show();
}
void CharacterGuiCanvas::Tick(float) { if (visible) update(); }
void CharacterGuiCanvas::update() {
    transform& sheet = object().transform;
    const auto eyes = LodSettings::Instance();
    if (const auto eye = eyes ? eyes->CameraTransform() : ref<transform>()) sheet.lookAt(sheet.position() * 2 - eye->position());
    if (!character) return;
    if (healthImage) healthImage->setFillAmount(numberOrZero(character->Health() / character->MaxHealth()));
    if (healthNumberText) healthNumberText->setText(toText(toInt(character->Health())) + "/" + toText(toInt(character->MaxHealth())) + "HP");
}

}
