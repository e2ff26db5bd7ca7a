#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "platform/scene/loading.h"

void playedCourse::make(float framesPerSecond, float height, const std::string& surroundings) {
    world().clear(true);
    build(R"([ { "template": "input/actions" }, { "template": "playground/screen" }, { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player" },
            "children": [ { "name": "player", "template": "playgroundPlayer", "localPosition": [0, )"
            + toText(height) + R"(, 0] } ] },
        { "name": "game", "gameManager": { "charactersManager": "../players", "mainPlayerSceneObject": "../players/player/body", "mainPlayerCameraSceneObject": "../players/player/rig",
            "currentPlayerCamera": "../players/player/rig", "mainCamera": "../players/player/rig/pivot/holder/camera" } }, )"
            + surroundings + " ]");
    takePlayer(framesPerSecond);
}

void playedCourse::takePlayer(float framesPerSecond) {
    frames(2);
    playAt(framesPerSecond);
    player_ = world().first<playerCamera>()->playerControllerManager;
    play(0.5f);
}

void playedCourse::putAt(vector3 start, float heading) {
    start_ = start;
    for (transform* t : {&body(), &rig().object().transform}) t->setPose(start, rotation::fromEuler(0, heading, 0));
    play(0.8f);
}

void playedCourse::begin(std::string_view place, float framesPerSecond) {
    make(framesPerSecond, 0,
            R"({ "name": "yard", "children": [ { "name": "course", "template": "playground/course", "localPosition": [0, 0, -17] },
        { "name": "ground", "localPosition": [-25, -0.5, 0], "boxCollider": { "size": [130, 1, 80] } }, { "name": "sky", "localPosition": [-25, 61, 0], "boxCollider": { "size": [130, 0.2, 80] } },
        { "name": "left", "localPosition": [-90.1, 30, 0], "boxCollider": { "size": [0.2, 62, 80.4] } }, { "name": "right", "localPosition": [40.1, 30, 0], "boxCollider": { "size": [0.2, 62, 80.4] } },
        { "name": "back", "localPosition": [-25, 30, -40.1], "boxCollider": { "size": [130, 62, 0.2] } }, { "name": "front", "localPosition": [-25, 30, 40.1], "boxCollider": { "size": [130, 62, 0.2] } } ] })");
    putAt(world().find("yard/course/" + std::string(place) + "/start")->transform.position());
}

void playedCourse::beginAt(std::string_view start, float framesPerSecond) {
    loadScene(findOrListScene("playground"));
    takePlayer(framesPerSecond);
    putAt(world().find(start)->transform.position(), 0);
}

void playedCourse::beginOnPlain(float framesPerSecond) {
    make(framesPerSecond, 100, R"({ "localPosition": [0, 99.5, 0], "localScale": [100, 1, 100], "boxCollider": {} })");
    putAt({0, 100, 0});
}

void playedCourse::expectStanding() {
    play(1);
    const vector3 place = body().position();
    for (int i = 0; i < 25; ++i) {
        frames(1);
        ASSERT_TRUE(player().playerOnGround) << gone().x << " " << gone().y << " " << gone().z;
        ASSERT_LT(distance(place, body().position()), 0.005f);
    }
    EXPECT_LT(std::fabs(player().distanceToGround), 0.1f);  // on a slope the round end of the capsule keeps the feet a little off
}
