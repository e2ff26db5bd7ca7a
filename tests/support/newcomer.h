#pragma once
#include "platform/input/scriptedInput.h"
#include "platform/scene/sceneObject.h"
#include <random>

class camera;

/// Only for tests: somebody who plays for the first time, by keys and mouse alone. He knows what the screen shows, a moment
/// late, turns at a human's speed and misses a little. He goes where the light stands, takes what lies on his way, fights
/// whom he sees, and tries again when he has died.
class newcomer {
public:
    /// Skill 0 is slow and careless, 1 a good player.
    newcomer(ref<sceneObject> player, ref<sceneObject> light, float skill, unsigned seed);
    void play(float frameTime);  ///< Before each frame.

    std::string does;  ///< For who reads what happened.
    int deaths = 0;
    float stuckFor = 0;  ///< Seconds in which he has got nowhere.

private:
    // What he sees
    void look();
    bool sees(vector3 point, const sceneObject& whose) const;
    ref<sceneObject> nearestFoe() const;
    ref<sceneObject> nearestWanted() const;
    bool wants(const sceneObject& thing) const;
    static bool isStriking(const sceneObject& who);
    int slotOf(const std::string& thing) const;  // on the bar over the game; -1: he has none
    bool holdsGun() const;
    bool holdsBlade() const;
    bool isUpright() const;
    bool isFloating() const;
    const char* gun() const;
    bool mayShoot() const;
    bool isInReach(const sceneObject& who) const;

    // What he does
    void decide();
    void fight();
    void fetch();
    void follow();
    void fly();
    void tryAgain();
    void tryElse();
    vector3 beside(vector3 thing) const;
    void walkTo(vector3 place, bool runs);
    void draw(const std::string& weapon);

    void lookAt(vector3 point) { gaze = point; }

    void turn(float frameTime);
    void press(keyCode, float pause);           // not more often than that
    void hold(std::initializer_list<keyCode>);  // and lets go of all others

    bool by(float probability) { return std::uniform_real_distribution<float>(0, 1)(dice) < probability; }

    float better(float novice, float master) const { return novice + (master - novice) * skill; }

    vector3 place() const { return body->transform.position(); }

    vector3 up() const { return body->transform.up(); }

    float distanceTo(const ref<sceneObject>& what) const { return distance(place(), what->transform.position()); }

    ref<sceneObject> player, body, light;
    ref<camera> eye;
    float skill;
    std::mt19937 dice;
    scriptedInput hands;
    std::vector<keyCode> held;
    std::unordered_map<int, float> pressedAt;
    std::vector<ref<sceneObject>> givenUp;  // he could not get them
    ref<sceneObject> foe, wanted;
    vector3 gaze, miss, gotTo, lightWas;
    bool foeStrikes = false;
    float now = 0, nextLook = 0, life = 0, foeSeen = -100, hurt = -100, blocksUntil = 0, triesElseUntil = 0, walksUntil = 0, wantsSince = 0,
          readsUntil = 0, gunEmptyUntil = 0;
};
