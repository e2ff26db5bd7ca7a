#include "abilities/powers/powersListManager.h"
#include "core/playerStatesManager.h"
#include "platform/graphics/screen.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiRawImage.h"
#include "tests/support/playerScene.h"

class powerWheel : public playerScene {
protected:
    ref<powersListManager> its;
    ref<otherPowers> powers;

    void begin(const char* his = "") {
        makePlayer("character", R"({ "template": "slowMotion" })", his);
        seconds(0.5f);
        its = part<powersListManager>();
        powers = part<otherPowers>();
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        frames(2);
    }

    vector2 placeOf(const shared<powersListManager::powerSlotInfo>& slot) const {
        const vector3 place = slot->powerIconSlot->transform.position();
        return {place.x, place.y};
    }

    void drag(vector2 from, vector2 to) {
        hands.placeMouse(from), frames(2);
        hands.press(keyCode::Mouse0), seconds(0.2f);
        hands.placeMouse(to), frames(3);
        hands.release(keyCode::Mouse0), frames(3);
    }
};

TEST_F(powerWheel, choosesThePlaceOneHasPointedAt) {
    begin();
    EXPECT_EQ(its->powerSlotInfoList.size(), 9u);
    EXPECT_EQ(powers->currentPowerName, "Bolt");
    hands.press(keyCode::U);
    frames(3);
    ASSERT_TRUE(its->selectingPower && gameTime().scale < 1);
    hands.placeMouse(placeOf(its->powerSlotInfoList[2]));
    frames(3);
    EXPECT_EQ(powers->currentPowerName, "Bolt");
    hands.release(keyCode::U);
    frames(3);
    EXPECT_TRUE(!its->selectingPower && gameTime().scale == 1);
    EXPECT_EQ(powers->currentPowerName, "Push");
    hands.tap(keyCode::Alpha2);
    frames(3);
    EXPECT_EQ(powers->currentPowerName, "Swarm");
}

TEST_F(powerWheel, aRefusedPressOpensNothingAtItsRelease) {
    begin();
    hands.tap(keyCode::I);
    seconds(0.3f);
    hands.press(keyCode::U);
    frames(3);
    hands.tap(keyCode::I);
    seconds(0.3f);
    hands.release(keyCode::U);
    frames(3);
    EXPECT_FALSE(its->selectingPower);
    part<playerStatesManager>()->setPlayerModeByName("Weapons");
    hands.tap(keyCode::U);
    frames(3);
    EXPECT_TRUE(!its->selectingPower && gameTime().scale == 1);
}

TEST_F(powerWheel, isSortedByDragging) {
    begin();
    hands.tap(keyCode::J);
    frames(3);
    ASSERT_TRUE(its->editingPowers);
    const auto& slots = its->powerSlotInfoList;
    const auto names = [&] {
        std::string all;
        for (const auto& slot : slots) all += slot->Name.substr(0, 2);
        return all;
    };
    EXPECT_EQ(names(), "BoSwPuJoSwGrReCuOr");
    EXPECT_FALSE(its->powersListElements.back()->isActive()) << "what a spell throws costs nothing";
    drag(placeOf(slots[0]), {2, 2});
    EXPECT_EQ(names(), "SwPuJoSwGrReCuOr");
    EXPECT_TRUE(powers->currentPowerName == "Orb" && powers->shootsettings.powersList[0]->numberKey == -1
            && powers->amountPowersEnabled == 8);
    drag(placeOf(slots[1]), placeOf(slots[0]));
    EXPECT_TRUE(slots[0]->Name == "Swarm" && slots[1]->Name.empty() && powers->getPowerIndexByNumberKey(1) == 1);
    drag(placeOf(slots[2]), placeOf(slots[0]));
    EXPECT_TRUE(slots[0]->Name == "Push" && slots[2]->Name.empty() && powers->amountPowersEnabled == 7);
    const auto entry = its->powersListElements[0]->get<powerSlotElement>()->slotInfo;
    drag(placeOf(entry), placeOf(slots[1]));
    EXPECT_TRUE(slots[1]->Name == "Bolt" && powers->amountPowersEnabled == 8);
    drag(placeOf(entry), placeOf(slots[2]));
    EXPECT_TRUE(slots[2]->Name.empty()) << "it lies there already";
    EXPECT_TRUE(slots[1]->powerIcon->isEnabled() && !slots[2]->powerIcon->isEnabled()) << "an empty place shows no picture";
    hands.tap(keyCode::J);
    frames(3);
    EXPECT_TRUE(!its->editingPowers && !its->buttonToMove);
}

TEST_F(powerWheel, closesWithWhoFalls) {
    begin();
    for (const keyCode key : {keyCode::U, keyCode::J}) {
        hands.tap(key);
        if (key == keyCode::U) hands.press(key);
        frames(3);
        part<playerStatesManager>()->letGoOfEverything();
        frames(2);
        EXPECT_TRUE(!its->selectingPower && !its->editingPowers && gameTime().scale == 1);
        hands.release(keyCode::U);
        frames(2);
    }
}

TEST_F(powerWheel, aPlaceThatHasNeverHeldAPowerShowsNone) {
    begin(R"("children": [ { "name": "body", "powersListManager": { "numberOfPowerSlots": 10 } } ])");
    EXPECT_TRUE(its->powerSlotInfoList[8]->powerIcon->isEnabled());
    EXPECT_FALSE(its->powerSlotInfoList[9]->powerIcon->isEnabled());
}

TEST_F(powerWheel, aWheelAsLargeAsNeededShowsAllThatLieOnIt) {
    begin(R"("children": [ { "name": "body", "powersListManager": { "numberOfPowerSlots": 8, "adjustSlotNumberToAmountOfPowers": true } } ])");
    const auto shown = [&] {
        hands.press(keyCode::U), frames(3);
        std::string all;
        for (const auto& slot : its->powerSlotInfoList)
            if (slot->slot->isActiveInScene()) all += slot->Name.substr(0, 2);
        hands.release(keyCode::U), frames(3);
        return all;
    };
    EXPECT_EQ(shown(), "BoSwPuJoSwGrReCu");
    powers->disableRegularPowerListElement("Orb");  // which had no place there
    EXPECT_EQ(shown(), "BoSwPuJoSwGrReCu");
    powers->disableRegularPowerListElement("Push");
    EXPECT_EQ(shown(), "BoSwJoSwGrReCu");
}

/// On a phone, in the playground.
class powerWheelByFingers : public testScene {
protected:
    scriptedInput hands;
    ref<otherPowers> powers;
    vector2 wheel;

    static ref<sceneObject> his(const std::string& part) { return world().find("players/Player 1/" + part); }

    void begin() {
        hands.setTouchPlatform(true);
        setScreenSize(1280, 720);
        loadScene(findOrListScene("playground"));
        seconds(1);
        powers = his("body")->get<otherPowers>();
        his("body")->get<playerStatesManager>()->setPlayerModeByName("Powers");
        seconds(0.3f);
        const vector3 place = his("controls/panel/actions/holdForWheel")->transform.position();
        wheel = {place.x, place.y};
    }

    void stroke(vector2 from, float way, int finger) {
        for (int i = 0; i <= 5; ++i) hands.placeFinger({from.x + way * i / 5, from.y}, finger), frames(1);
        hands.liftFinger(finger), seconds(0.15f);
    }
};

TEST_F(powerWheelByFingers, lookingAroundAfterTheWheelKeepsThePower) {
    begin();
    hands.placeFinger(wheel, 1), seconds(0.6f);
    ASSERT_TRUE(his("body")->get<powersListManager>()->selectingPower);
    hands.placeFinger({wheel.x, wheel.y + 60}, 1), seconds(0.2f);
    hands.liftFinger(1), seconds(0.5f);
    const std::string chosen = powers->currentPowerName;
    stroke({900, 400}, -150, 2);
    EXPECT_EQ(powers->currentPowerName, chosen);
}

TEST_F(powerWheelByFingers, twoQuickSwipesGoTwoPowersOn) {
    begin();
    stroke(wheel, -120, 1);
    stroke(wheel, -120, 1);
    EXPECT_FALSE(his("body")->get<powersListManager>()->editingPowers);
    EXPECT_EQ(powers->currentPowerName, "Push");
}
