#pragma once
#include "character/locomotion/playerController.h"
#include "tests/support/playerScene.h"

/// The playground's player, put at the start of a place of its course and moved by keys alone, at any frame rate.
class playedCourse : public playerScene {
protected:
    /// He stands there and looks along -z, where the place goes on. Of the playground there is nothing but its course.
    void begin(std::string_view place, float framesPerSecond = 60);
    void beginAt(std::string_view start, float framesPerSecond);  ///< Anywhere in the playground, looking along +z.
    void beginOnPlain(float framesPerSecond = 60);                ///< A wide floor with nothing on it.
    /// The same player with other things around him: "{ … }, { … }".
    void make(float framesPerSecond, float height, const std::string& surroundings);

    void play(float time) { seconds(time); }

    /// He has come to rest: he stands on something, and neither moves nor trembles.
    void expectStanding();

    playerController& player() const { return *player_; }

    transform& body() const { return player_->object().transform; }

    playerCamera& rig() const { return *player_->playerCameraManager; }

    vector3 gone() const { return body().position() - start_; }  ///< Since the start.

private:
    void takePlayer(float framesPerSecond);
    void putAt(vector3 start, float heading = 180);
    ref<playerController> player_;
    vector3 start_;
};
