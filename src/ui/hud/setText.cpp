/*
 * Copies a text into a world text once at the start, then shows it only while a player is among
 * the readers in the trigger.
 */
#include "ui/hud/setText.h"
#include "blocks/assignMissing.h"
#include "platform/graphics/worldText.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiText.h"

void setText::start() {
    assignMissing(object(), text, textMesh);
    if (!textMesh) return;
    if (text) {
        std::string lines = text->text;
        std::replace(lines.begin(), lines.end(), '|', '\n');
        textMesh->setText(lines);
    }
    // Without a collider nobody could ever enter, so such a sign is visible from the start.
    textMesh->setEnabled(!object().get<collider>() || !readers.empty());
}

void setText::triggerEntered(ref<collider> other) {
    if (!other->object().hasTag("Player")) return;
    readers.enter(other);
    if (textMesh) textMesh->setEnabled(true);
}

void setText::triggerLeft(ref<collider> other) {
    if (readers.leave(other)) hideIfNobodyReads();
}

void setText::step() {
    // Readers that were switched off are taken out here, without waiting for them to leave.
    if (!readers.removeInactive(&object()).empty()) hideIfNobodyReads();
}

void setText::switchedOff() {
    if (readers.empty()) return;
    readers.clear();  // who still stands there comes in anew
    hideIfNobodyReads();
}

void setText::hideIfNobodyReads() {
    if (textMesh && readers.empty()) textMesh->setEnabled(false);
}
