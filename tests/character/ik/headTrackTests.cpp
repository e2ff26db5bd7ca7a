#include "tests/character/testCharacter.h"
#include "character/ik/headTrack.h"
#include "character/ik/headTrackTarget.h"

class heads : public characterScene {
protected:
    void SetUp() override {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        character = build(
                R"({ "template": "characterBody", "tag": "friend", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true } })")
                            ->get<playerController>();
        seconds(1.5f);
    }

    headTrack& head() { return *character->object().get<headTrack>(); }

    float lookAside() const {
        return signedAngle(character->object().transform.forward(), character->animator->bone(bodyBone::head)->forward(), vector3::up);
    }

    ref<headTrackTarget> thing(vector3 place) {
        const auto o = build(
                R"({ "sphereCollider": { "isTrigger": true, "radius": 4 }, "headTrackTarget": { "tagsToLocate": ["friend"], "minDistanceToLook": 9, "visibilityTypes": "Raycast" } })");
        o->transform.setPosition(place);
        return o->get<headTrackTarget>();
    }
};

TEST_F(heads, lookAtTheNearestOfThoseTheyCanSee) {
    thing({-2, 1.5f, 2});
    const auto nearer = thing({1, 1.5f, 1});
    const std::pair<const char*, std::function<void()>> reasons[] = {{"switched off", [&] { nearer->disableState(); }},
            {"behind their back",
                    [&] {
                        nearer->setEnableState(true), nearer->object().transform.setPosition({0.3f, 1.5f, -1});
                    }},
            {"behind a wall", [&] {
                 nearer->object().transform.setPosition({1, 1.5f, 1}), makeBox({0.5f, 1.5f, 0.6f}, {0.8f, 3, 0.1f}, {0, 45, 0});
             }}};
    for (const auto& [why, hide] : reasons) {
        hide();
        seconds(3);
        EXPECT_LT(lookAside(), -25) << "the nearer one is " << why;
    }
}

TEST_F(heads, comeToRestInAPauseWithoutRanges) {
    thing({2, 1.5f, 2});
    head().useHeadRangeRotation = false;
    seconds(2);
    ASSERT_GT(lookAside(), 25);
    head().setHeadTrackSmoothPauseState(true);
    seconds(4);
    EXPECT_NEAR(lookAside(), 0, 8);
}

TEST_F(heads, forgetWhatTheyHaveLeft) {
    const std::pair<const char*, std::function<void(headTrackTarget&, bool)>> meanwhile[] = {{"it no longer asks for them",
                                                                                                     [&](headTrackTarget& t, bool on) {
                                                                                                         if (on)
                                                                                                             t.removeTagToLocate("friend");
                                                                                                     }},
            {"they looked at nothing", [&](headTrackTarget&, bool on) { head().setHeadTrackEnabledState(!on); }}};
    for (const auto& [what, set] : meanwhile) {
        const auto t = thing({2, 1.5f, 2});
        seconds(2);
        ASSERT_GT(lookAside(), 25);
        set(*t, true);
        t->object().transform.setPosition({5, 1.5f, 5});  // still near enough to be looked at by who knows of it
        frames(5);
        set(*t, false);
        seconds(3);
        EXPECT_NEAR(lookAside(), 0, 8) << what;
        t->object().setActive(false);
        seconds(1);
    }
}

TEST_F(heads, lookAsFarAsTheirRangesSay) {
    struct {
        vector2 upAndDown, aside;
        vector3 place;
        bool looks;
    } cases[] = {// up is negative
            {{-30, 30}, {-75, 75}, {2, 1.6f, 2}, true}, {{-60, 20}, {-75, 75}, {0, 3.7f, 3}, true},
            {{-60, 20}, {-75, 75}, {0, 0.2f, 2}, false}, {{-50, 60}, {-75, 20}, {-2, 1.6f, 2}, true},
            {{-50, 60}, {-75, 20}, {2, 1.6f, 2}, false}};

    for (const auto& c : cases) {
        head().rangeAngleX = c.upAndDown;
        head().rangeAngleY = c.aside;
        const auto t = thing(c.place);
        seconds(3);
        const transform& face = *character->animator->bone(bodyBone::head);
        EXPECT_EQ(angleBetween(face.forward(), c.place - face.position()) < 15, c.looks) << &c - cases;
        t->object().setActive(false);
        seconds(1);
    }
}

TEST_F(heads, seeASolidThing) {
    const std::string
            seen = R"("sphereCollider": { "isTrigger": true, "radius": 6 }, "headTrackTarget": { "tagsToLocate": ["friend"], "minDistanceToLook": 9, "visibilityTypes": "Raycast")",
            solid = R"("boxCollider": { "size": [0.4, 0.4, 0.4] })";
    for (const std::string& one : {solid + R"(, "children": [ { "name": "seen", )" + seen + " } } ]",
                 seen + R"(, "targetToLook": "face" }, "children": [ { "name": "face", )" + solid + " } ]"}) {
        const auto o = build(R"({ "localPosition": [2, 1.5, 2], )" + one + " }");
        seconds(2);
        EXPECT_GT(lookAside(), 25) << one;
        o->setActive(false);
        seconds(1);
    }
}

TEST_F(heads, lookAheadOnceEitherIsSwitchedOff) {
    const auto t = thing({2, 1.5f, 2});
    for (const auto& [what, its] : {std::pair<const char*, ref<component>>{"the thing", t}, {"the head", &head()}}) {
        seconds(2);
        ASSERT_GT(lookAside(), 25);
        its->setEnabled(false);
        seconds(3);
        EXPECT_NEAR(lookAside(), 0, 8) << what;
        its->setEnabled(true);
        t->object().setActive(false), frames(2), t->object().setActive(true);  // it comes anew
    }
}
