#include "npc/brain/findObjectivesSystem.h"
#include "tests/character/testCharacter.h"

class partings : public characterScene {};
TEST_F(partings, leadARaiderWithoutRoundsBackToHisPlace) {
    makeBox({0, -0.5f, 0}, {80, 1, 80});
    build(R"({ "template": "managers/factions" })");
    const auto root = build(R"({ "template": "npc/raider", "children": [ { "name": "body", "characterFactionManager": { "factionName": "Player" }, "findObjectivesSystem": {
        "returnToPositionWhenPartnerRemoved": true, "positionToReturnAfterPartnerRemoved": "../home", "removePartnerIfTooFarFromAI": true, "minDistanceToRemovePartner": 15 } } ] })");
    const auto brain = root->transform.find("body")->object().get<findObjectivesSystem>();
    const auto partner = build(R"({ "template": "characterBody", "localPosition": [0, 0.05, 8], "playerController": { "usedByAI": true }, "characterFactionManager": { "characterTransform": ".", "factionName": "Player" } })");
    seconds(0.5f);
    brain->addPlayerAsPartner(partner);
    seconds(5);
    ASSERT_GT(brain->AITransform->position().z, 4);
    partner->transform.setPosition({0, 0.05f, 35});
    seconds(8);
    EXPECT_FALSE(brain->isPartnerFound());
    EXPECT_LT(length(brain->AITransform->position()), 1.5f);
}
