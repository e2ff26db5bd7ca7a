#include "character/locomotion/playerController.h"
#include "core/behaviours/changePlayerStateOnTriggerSystem.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "tests/camera/fixedViewTest.h"
#include "tests/support/witness.h"

/// Somebody with the aim point 1 m above his feet stands wherever a test wants him.
class lockOnTest : public fixedViewTest {
protected:
    ref<sceneObject> enemyAt(vector3 place, const std::string& name = "enemy") {
        const auto made = build(R"({ "name": ")" + name
                + R"(", "tag": "enemy", "outlineObjectSystem": {}, "health": { "objectIsCharacter": false, "placeToShoot": "chest" },
                                     "children": [ { "name": "chest", "localPosition": [0, 1, 0] } ] })");
        made->transform.setPosition(place);
        return made;
    }

    static ref<transform> chest(const ref<sceneObject>& enemy) { return enemy->transform.children().front(); }

    void lockOn() {
        hands.tap(keyCode::Tab);
        play(0.1f);
    }

    /// A fixed view is in use. How it came about, and how its camera moves, others try.
    cameraAxis& onFixedView() {
        rig->cameraType = playerCamera::typeOfCamera::locked;
        rig->currentLockedCameraAxisInfo = std::make_shared<cameraAxis>();
        rig->currentLockedCameraAxisInfo->canUseManualLockOn = true;
        return *rig->currentLockedCameraAxisInfo;
    }

    bool isMarked(const ref<sceneObject>& enemy) const { return enemy->get<outlineObjectSystem>()->isOutlineActive(); }

    float distanceFromMiddle(const ref<sceneObject>& enemy) const {
        const vector3 place = seen(chest(enemy)->position());
        return place.z < 0 ? 1 : std::hypot(place.x - 0.5f, place.y - 0.5f);
    }
};

TEST_F(lockOnTest, keepsTheTargetInTheMiddleOfThePicture) {
    atAllRates([&] {
        makePlayer();
        const auto enemy = enemyAt({3, 0, 8});
        play(0.1f);
        lockOn();
        EXPECT_EQ(rig->targetToLook, chest(enemy));
        EXPECT_TRUE(isMarked(enemy) && rig->lookAtTargetIcon->isActiveInScene());
        play(2);
        EXPECT_LT(distanceFromMiddle(enemy), 0.03f);
        enemy->transform.setPosition({-4, 2, 6});
        play(2);
        EXPECT_LT(distanceFromMiddle(enemy), 0.03f);

        lockOn();
        EXPECT_FALSE(rig->lookingAtTarget || rig->targetToLook || isMarked(enemy) || rig->lookAtTargetIcon->isActive());
    });
}

/// As it does for who lands on a wall.
TEST_F(lockOnTest, seesWhoStandsHighThoughTheViewWasToBecomeLevel) {
    makePlayer();
    const auto enemy = enemyAt({0, 5, 6});
    play(0.1f);
    rig->setLookAtTargetStateManual(true, chest(enemy));
    play(2);
    const float before = distanceFromMiddle(enemy);
    rig->setResetVerticalCameraRotationActiveState(true);
    play(2);
    EXPECT_LT(distanceFromMiddle(enemy), before + 0.01f);
}

TEST_F(lockOnTest, noPictureJumpsUnderWhoStandsHigh) {
    atAllRates([&] {
        makePlayer();
        rig->setLookAtTargetStateManual(true, chest(enemyAt({0, 21, 6})));
        play(1);
        for (const keyCode key : {keyCode::V, keyCode::V, keyCode::Space, keyCode::Tab}) {  // let go in the air
            hands.tap(key);
            for (float time = 0; time < 0.3f; time += realFrameTime()) {
                const vector3 before = eye().forward();
                frames(1);
                EXPECT_LT(angleBetween(before, eye().forward()), 350 * realFrameTime()) << keyName(key);
            }
        }
        EXPECT_FALSE(rig->lookingAtTarget || rig->onGround);
        EXPECT_NEAR(rig->lookAngle.y, -55, 0.1f);
    });
}

/// The nearest whom the camera can't bring into the middle, and the slowest pictures.
TEST_F(lockOnTest, turnsToHimOnceAndThenKeepsStill) {
    for (const float rate : {9.f, 20.f, 50.f})
        for (const vector3 place : {vector3{0, 0, 0.6f}, {3, 0, 8}}) {
            SCOPED_TRACE(toText(rate) + " " + toText(place.z));
            playAt(rate);
            makePlayer();
            enemyAt(place);
            lockOn();
            float turned = 0;
            for (int i = 0; i < 4 * rate; ++i) {
                const float before = heading();
                frames(1);
                turned += std::fabs(deltaAngle(before, heading()));
            }
            EXPECT_LT(turned, 60);
            const float settled = heading();
            play(0.5f);
            EXPECT_NEAR(heading(), settled, 1);
            world().clear(true);
        }
}

TEST_F(lockOnTest, findsWhoStandsBehindOrLooksAheadAtLeast) {
    makePlayer();
    const auto enemy = enemyAt({0, 0, -6});
    rig->findsTargetAtHand = false, lockOn();
    EXPECT_FALSE(rig->targetToLook) << "only who is in the picture";
    rig->findsTargetAtHand = true, lockOn();
    EXPECT_EQ(rig->targetToLook, chest(enemy));
    play(2);
    EXPECT_LT(distanceFromMiddle(enemy), 0.03f);
    enemy->setActive(false);
    play(0.1f);
    body().setRotation({});
    ASSERT_GT(std::fabs(heading()), 90);
    lockOn();
    play(2);
    EXPECT_LT(std::fabs(heading()), 5);
}

TEST_F(lockOnTest, leavesTheAimWhereItIsWhenNobodyIsNear) {
    makePlayer();
    rig->playerControllerManager->enableOrDisableAiminig(true);
    rig->setLookAngleValue({0, -30});
    play(1);
    const float height = eye().forward().y;
    ASSERT_GT(height, 0.2f);
    lockOn();
    play(1);
    EXPECT_NEAR(eye().forward().y, height, 0.01f);
}

TEST_F(lockOnTest, goesOnToWhoStillStands) {
    makePlayer();
    const auto foeAt = [&](float z) {
        return build(R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, )" + toText(z)
                + R"(], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    };
    const auto first = foeAt(4), second = foeAt(-4);
    play(0.5f);
    lockOn();
    ASSERT_TRUE(rig->targetToLook && rig->targetToLook->isSameOrBelow(&first->transform));
    first->get<ragdollActivator>()->pushCharacter({0, 0, 3});
    play(0.2f);
    EXPECT_TRUE(rig->targetToLook && rig->targetToLook->isSameOrBelow(&second->transform));
    second->get<health>()->killByButton();
    play(0.2f);
    EXPECT_TRUE(rig->targetToLook && rig->targetToLook->isSameOrBelow(&first->transform)) << "who lies there is going to rise";
    first->setTag("friend");
    play(0.1f);
    EXPECT_FALSE(rig->lookingAtTarget) << "who yields is left alone";
}

/// As he falls he is between them.
TEST_F(lockOnTest, goesOnToWhoStandsBehindTheBeaten) {
    makePlayer();
    const auto foeAt = [&](float z) {
        return build(R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, )" + toText(z)
                + R"(], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    };
    const auto first = foeAt(1.2f);
    play(0.5f);
    lockOn();
    const auto next = foeAt(2.6f);
    play(0.5f);
    hitInfo hit;
    hit.attacker = rig->playerControllerSceneObject;
    first->get<health>()->killCharacter(hit);
    play(0.2f);
    EXPECT_TRUE(rig->targetToLook && rig->targetToLook->isSameOrBelow(&next->transform));
}

/// Though somebody far away stands right under the cross.
TEST_F(lockOnTest, takesWhoCanStrikeFirst) {
    makePlayer();
    const auto far = enemyAt({0, 0, 20}), near = enemyAt({1, 0, 2});
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(near));
    hitInfo hit;
    hit.attacker = rig->playerControllerSceneObject;
    const auto next = enemyAt({-2, 0, 3});
    near->get<health>()->killCharacter(hit);
    play(0.1f);
    EXPECT_EQ(rig->targetToLook, chest(next)) << "the one he killed was not the last";
    EXPECT_TRUE(rig->lookintAtTargetByInput);
    lockOn();
    next->setActive(false);
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(far));
}

/// In a brawl the nearest one is not always whom one means.
TEST_F(lockOnTest, takesWhomOneLooksAtOfTwoWhoCanStrike) {
    makePlayer();
    const auto ahead = enemyAt({0, 0, 3});
    enemyAt({1.5f, 0, 1.5f}, "nearer");
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(ahead));
}

TEST_F(lockOnTest, goesOnToTheNearestWhoCanStrikeEvenBehind) {
    makePlayer();
    const auto first = enemyAt({0, 0, 2});
    lockOn();
    play(1);
    enemyAt({0.5f, 0, 2.8f}, "ahead");
    const auto behind = enemyAt({0, 0, -1.6f}, "behind");
    hitInfo hit;
    hit.attacker = rig->playerControllerSceneObject;
    first->get<health>()->killCharacter(hit);
    play(0.1f);
    EXPECT_EQ(rig->targetToLook, chest(behind));
}

TEST_F(lockOnTest, takesWhoFightsBeforeWhoSleeps) {
    makePlayer();
    const auto asleep = enemyAt({0, 0, 8}), fighter = enemyAt({3, 0, 9});
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(asleep));
    lockOn();
    rig->playerControllerManager->object().get<matchPlayerToTargetSystem>()->addCharacterAround(fighter);
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(fighter));
}

/// He is out of the picture; somebody idle behind is nearer.
TEST_F(lockOnTest, findsWhoShootsFromAWallAbove) {
    makePlayer();
    enemyAt({0, 0, -6}, "idle");
    const auto above = enemyAt({0, 14, 10}, "above");
    rig->playerControllerManager->object().get<matchPlayerToTargetSystem>()->addCharacterAround(above);
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(above));
}

TEST_F(lockOnTest, lastsThroughAFallButNotThroughDeath) {
    makePlayer();
    const auto enemy = enemyAt({3, 0, 5});
    lockOn();
    const sceneObject& self = *rig->playerControllerSceneObject;
    self.get<ragdollActivator>()->pushCharacter({0, 0, -3});
    play(6);
    ASSERT_TRUE(self.get<ragdollActivator>()->canMove);
    EXPECT_EQ(rig->targetToLook, chest(enemy));
    EXPECT_LT(distanceFromMiddle(enemy), 0.05f);
    self.get<health>()->killByButton();
    play(0.1f);
    EXPECT_FALSE(rig->lookingAtTarget);
}

TEST_F(lockOnTest, takesWhoIsInViewAndBehindNothing) {
    makePlayer(
            R"({ "name": "wall", "localPosition": [0, 1, 5], "boxCollider": { "size": [1.4, 4, 0.2] } }, { "name": "gate", "localPosition": [4, 1, 5], "boxCollider": { "size": [4, 4, 0.2], "isTrigger": true } }, )");
    for (const vector3 place : {vector3{0, 0, 9}, {0, 0, -12}, {1, 0, 60}}) enemyAt(place);
    lockOn();
    EXPECT_FALSE(rig->lookingAtTarget);
    const auto side = enemyAt({4, 0, 9});
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(side));
    EXPECT_THAT(rig->targetsListToLookTransform, testing::ElementsAre(ref<transform>(&side->transform)));
}

/// However it goes, nothing is left of the lock.
TEST_F(lockOnTest, endsWithItsTarget) {
    void (*const ends[])(playerCamera&, sceneObject&) = {[](playerCamera&, sceneObject& enemy) { enemy.setActive(false); },
            [](playerCamera&, sceneObject& enemy) { world().destroy(&enemy); },
            [](playerCamera& c, sceneObject& enemy) {
                hitInfo hit;
                hit.attacker = c.playerControllerSceneObject;
                enemy.get<health>()->killCharacter(hit);
            },
            [](playerCamera&, sceneObject& enemy) { enemy.get<health>()->killCharacter({}); },  // by somebody else
            [](playerCamera& c, sceneObject&) { c.death(true, false); },
            [](playerCamera& c, sceneObject&) { c.object().setActive(false); }};
    for (const auto end : ends) {
        makePlayer();
        const auto heard = build(R"({ "witness": {} })")->get<witness>();
        rig->useEventsOnLockOn = true;
        rig->eventOnLockOnStart.bindWithArgument(heard, "hear", std::string("begun"));
        rig->eventOnLockOnEnd.bindWithArgument(heard, "hear", std::string("over"));
        const auto enemy = enemyAt({1, 0, 8});
        lockOn();
        EXPECT_EQ(heard->take(), "begun");
        EXPECT_TRUE(rig->lookingAtTarget);
        end(*rig, *enemy);
        play(0.1f);
        EXPECT_FALSE(rig->lookingAtTarget || rig->targetToLook || rig->currentOutlineObjectSystem
                || rig->lookAtTargetIcon->isActiveInScene());
        EXPECT_EQ(heard->take(), "over");
        world().clear(true);
    }
}

/// One drag, one target; the next drag counts once the hand has rested.
TEST_F(lockOnTest, aDragLeadsToTheNextTarget) {
    atAllRates([&] {
        makePlayer();
        const auto left = enemyAt({-3, 0, 9}, "left"), middle = enemyAt({0, 0, 9}, "middle"), right = enemyAt({3, 0, 9}, "right");
        lockOn();
        EXPECT_EQ(rig->targetToLook, chest(middle));
        const auto drag = [&](float speed, float time) {
            const float rate = 1 / frameTime();
            for (int i = 0; i < time * rate; ++i) {
                hands.moveMouse({speed / rate, 0});
                frames(1);
            }
        };
        play(0.5f);
        drag(3000, 1.2f);
        EXPECT_EQ(rig->targetToLook, chest(right));
        play(0.2f);
        drag(-3000, 0.1f);
        EXPECT_EQ(rig->targetToLook, chest(middle));
        play(0.6f);
        drag(-3000, 0.1f);
        EXPECT_EQ(rig->targetToLook, chest(left));
    });
}

TEST_F(lockOnTest, aStickLeadsToTheNextTarget) {
    atAllRates([&] {
        hands.connectGamepad();
        makePlayer();
        play(1.5f);  // until it is noticed
        enemyAt({0, 0, 9}, "middle");
        const auto right = enemyAt({3, 0, 9}, "right");
        hands.tap(keyCode::Joystick1Button9);
        play(0.5f);
        hands.setAxis("Mouse X1", 1);
        play(0.3f);
        hands.setAxis("Mouse X1", 0);
        EXPECT_EQ(rig->targetToLook, chest(right));
    });
}

/// It spun the view round to whoever stood behind one's back, and passed over who had come later.
TEST_F(lockOnTest, aFlickLeadsToWhomOneSees) {
    hands.connectGamepad();
    makePlayer();
    play(1.5f);
    const auto near = enemyAt({0, 0, 2.5f}, "near"), left = enemyAt({-2, 0, 6}, "left");
    enemyAt({1.5f, 0, -8}, "behind");
    hands.tap(keyCode::Joystick1Button9);
    play(1);
    const auto right = enemyAt({2, 0, 6}, "right");
    for (const auto& [way, meant] : {std::pair{-1.f, left}, {1.f, near}, {1.f, right}}) {
        hands.setAxis("Mouse X1", way), play(0.2f), hands.setAxis("Mouse X1", 0), play(1);
        EXPECT_EQ(rig->targetToLook, chest(meant)) << meant->name;
    }
}

/// He who can strike is found another way than he who is far.
TEST_F(lockOnTest, looksAtTheSamePartOfAFoeNearAndFar) {
    makePlayer("", R"({ "lookAtBodyPartsOnCharacters": true, "bodyPartsToLook": ["Head"] })");
    const auto foe = build(
            R"({ "template": "characterBody", "tag": "enemy", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    for (const float away : {8.f, 2.5f}) {
        foe->transform.setPosition({0, 0, away});
        play(0.3f);
        lockOn();
        ASSERT_TRUE(rig->targetToLook);
        EXPECT_EQ(rig->targetToLook->object().name, "head") << away;
        lockOn();
    }
}

TEST_F(lockOnTest, prefersWhatItsSettingsSay) {
    makePlayer();
    const auto close = enemyAt({2, 0, 4}), central = enemyAt({0.5f, 0, 12});

    struct {
        bool central;
        float limit;
        ref<sceneObject> expected;
    } const cases[] = {{true, 0, central}, {false, 0, close}, {true, 20, {}}, {true, 1000, central}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.limit);
        rig->getClosestToCameraCenter = c.central;
        rig->setMaxDistanceToCameraCenter(c.limit > 0, c.limit);
        rig->setLookAtTargetState(true, nullptr);
        EXPECT_EQ(rig->targetToLook, c.expected ? chest(c.expected) : ref<transform>());
        rig->setLookAtTargetState(false, nullptr);
        EXPECT_FALSE(rig->useMaxDistanceToCameraCenter);  // borrowed for one lock
    }
}

TEST_F(lockOnTest, leavesTheDeadAndWhoIsBehindTheCamera) {
    makePlayer();
    rig->lookOnlyIfTargetOnScreen = false;
    const auto dead = enemyAt({0, 0, 6}), front = enemyAt({3, 0, 9});
    enemyAt({0, 0.4f, -12});
    dead->get<health>()->killCharacter({});
    lockOn();
    EXPECT_EQ(rig->targetToLook, chest(front));
}

/// On a fixed view with a cursor every second press lets go; the next one looks at who is there now.
TEST_F(lockOnTest, theKeyFindsWhoIsNearOnAFixedView) {
    makePlayer();
    const auto view = makeView({}, {0, 20, 0}, 90);
    view->useTopDownView = view->showCameraCursorWhenNotAiming = view->canUseManualLockOn = true;
    lock(view);
    play(0.1f);
    const auto near = enemyAt({0, 0, 4}), next = enemyAt({0, 0, -6}), far = enemyAt({60, 0, 3});
    const auto press = [&] {
        lockOn();
        return rig->targetToLook;
    };
    EXPECT_EQ(press(), chest(near));
    EXPECT_EQ(press(), nullptr);
    EXPECT_EQ(press(), chest(next));
    EXPECT_EQ(press(), nullptr);
    body().setPosition({60, 0, 0});
    play(0.1f);
    EXPECT_EQ(press(), chest(far));
}

/// A weapon's help with aiming ends by itself, the player's own lock does not.
TEST_F(lockOnTest, aimAssistEndsAfterItsTime) {
    makePlayer();
    rig->useTimeToStopAimAssist = true;
    rig->timeToStopAimAssist = 0.5f;
    enemyAt({0, 0, 9});
    rig->setLookAtTargetState(true, nullptr);
    play(0.4f);
    EXPECT_TRUE(rig->lookingAtTarget);
    play(0.2f);
    EXPECT_FALSE(rig->lookingAtTarget);
    lockOn();
    play(1);
    EXPECT_TRUE(rig->lookingAtTarget);
}

/// On a fixed view the key takes a target and gives it up again; who aims, or has a cursor there, goes on aiming.
TEST_F(lockOnTest, onAFixedViewTheKeyTakesAndDropsATarget) {
    struct {
        bool aims, cursor;
    } const cases[] = {{false, false}, {true, false}, {false, true}, {true, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.aims) + " " + toText(c.cursor));
        makePlayer();
        onFixedView().showCameraCursorWhenNotAiming = c.cursor;
        const auto enemy = enemyAt({0, 0, -9});  // behind the player, where no free view would find him
        if (c.aims) {
            rig->playerControllerManager->enableOrDisableAiminig(true);
            rig->setLookAtTargetState(true, nullptr);
            play(0.1f);
        }
        for (int i = 0; i < 5; ++i) {
            lockOn();
            EXPECT_EQ(rig->targetToLook, i % 2 ? ref<transform>() : chest(enemy)) << i;
            EXPECT_EQ(rig->lookingAtFixedTarget, i % 2 == 0) << i;
            EXPECT_EQ(rig->lookingAtPoint, i % 2 && (c.aims || c.cursor)) << i;
            EXPECT_EQ(rig->lookingAtTarget, rig->lookingAtFixedTarget || rig->lookingAtPoint) << i;
        }
        enemy->setActive(false);
        play(0.1f);
        EXPECT_EQ(rig->lookingAtPoint, c.aims || c.cursor);
        EXPECT_FALSE(rig->targetToLook);
        rig->setLookAtTargetState(false, nullptr);
        EXPECT_FALSE(rig->lookingAtTarget || rig->lookingAtPoint || rig->searchingToTargetOnLockedCamera);
        world().clear(true);
    }
}

TEST_F(lockOnTest, onAFixedViewAimAssistGoesFromOneToTheNext) {
    makePlayer();
    onFixedView();
    const auto third = enemyAt({0, 0, 9}), first = enemyAt({3, 0, 0}), second = enemyAt({0, 0, -6}), fourth = enemyAt({0, 0, 12});
    rig->setLookAtTargetOnLockedCameraState();
    rig->setLookAtTargetState(true, nullptr);
    EXPECT_TRUE(rig->lookingAtPoint);  // it only begins there; the player steers
    EXPECT_EQ(rig->targetToLook, chest(first));
    world().destroyNow(fourth);
    for (const auto& next : {second, third, first, second}) {
        rig->setLookAtTargetStateInput(true);
        EXPECT_EQ(rig->targetToLook, chest(next));
        EXPECT_TRUE(isMarked(next));
    }
}

/// A place may draw the player's eyes, whether or not he may lock on; afterwards he may what he might before.
TEST_F(lockOnTest, aTriggerLeavesTheKeyAsItWas) {
    for (const bool may : {true, false}) {
        makePlayer();
        const auto trigger = build(
                R"({ "name": "view", "changePlayerStateOnTriggerSystem": { "setLookAtPointState": true, "lookAtPointState": true, "pointToLook": "." } })")
                                     ->get<changePlayerStateOnTriggerSystem>();
        trigger->object().transform.setPosition({5, 1, 5});
        rig->lookAtTargetEnabled = may;
        trigger->setCurrentPlayer(rig->playerControllerSceneObject);
        trigger->changePlayerState();
        EXPECT_EQ(rig->lookAtTargetEnabled, may);
        hands.moveMouse({400, 0});
        play(1);
        EXPECT_EQ(rig->targetToLook, &trigger->object().transform);

        trigger->useDurationToLookAtPoint = true;
        trigger->durationToLookAtPoint = 0.5f;
        for (int i = 0; i < 2; ++i) {  // walked through twice
            trigger->changePlayerState();
            play(0.3f);
            EXPECT_TRUE(rig->lookingAtTarget);
            EXPECT_FALSE(rig->lookAtTargetEnabled);
        }
        play(0.4f);
        EXPECT_FALSE(rig->lookingAtTarget);
        EXPECT_EQ(rig->lookAtTargetEnabled, may);
        world().clear(true);
    }
}

TEST_F(lockOnTest, showsOneReticleAtATime) {
    makePlayer();
    const auto own = rig->cameraReticleSceneObject;
    EXPECT_FALSE(own->isActive());
    rig->changeCameraToThirdOrFirstView(true);
    EXPECT_TRUE(own->isActive());
    rig->useCameraReticleThirdPerson = true;
    lock(makeView({}, {0, 3, -8}, 10));
    EXPECT_FALSE(own->isActive());
    leave(makeView({}, {}));
    EXPECT_TRUE(own->isActive());
    for (const char* name : {"bow", "staff"}) {
        const auto& reticle = rig->customReticleInfoList.emplace_back(std::make_shared<playerCamera::customReticleInfo>());
        reticle->Name = name;
        reticle->customReticleObject = world().create(name);
        reticle->customReticleObject->setActive(false);
    }
    const auto &bow = *rig->customReticleInfoList.end()[-2], &staff = *rig->customReticleInfoList.back();  // beside that of powers

    struct {
        bool state;
        const char* name;
        bool bow, staff;
    } const cases[] = {{true, "bow", true, false}, {true, "staff", false, true}, {false, "sling", false, true},
            {true, "sling", false, true}, {false, "staff", false, false}, {true, "bow", true, false}, {false, "", false, false}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        rig->enableOrDisableCustomReticle(c.state, c.name);
        EXPECT_EQ(bow.isCurrentReticle && bow.customReticleObject->isActive(), c.bow);
        EXPECT_EQ(staff.isCurrentReticle && staff.customReticleObject->isActive(), c.staff);
        EXPECT_NE(own->isActive(), c.bow || c.staff);
    }
}

/// The switch is for beginning only.
TEST_F(lockOnTest, anOwnLockCanAlwaysBeEnded) {
    makePlayer();
    build(R"({ "name": "enemy", "tag": "enemy", "localPosition": [0, 1, 9], "health": { "objectIsCharacter": false } })");
    hands.tap(keyCode::Tab);
    play(0.1f);
    EXPECT_TRUE(rig->lookingAtTarget);
    rig->setCanActivateLookAtTargetEnabledState(false);
    hands.tap(keyCode::Tab);
    play(0.1f);
    EXPECT_FALSE(rig->lookingAtTarget);
}
