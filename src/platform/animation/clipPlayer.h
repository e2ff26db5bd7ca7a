#pragma once
#include "platform/scene/component.h"
#include <memory>

class animationClip;

/// Plays clips by name on plain objects: doors, chests, machines. Each clip has a speed and a time of its own;
/// at speed -1 it runs backward. At either end a clip that does not loop stops by itself.
/// A name that it does not have is skipped: not playing, speed 1, length 0.
class clipPlayer : public component {
public:
    clipPlayer();
    ~clipPlayer() override;

    std::vector<ref<animationClip>> clips;  ///< Called like their files.
    bool playAtStart = false;               ///< The first one.

    void play();  ///< The first clip.

    /// Goes on from its time; one that has reached its end starts over.
    void play(const std::string& clip) { crossFade(clip, 0); }

    void crossFade(const std::string& clip) { crossFade(clip, 0.3f); }

    void crossFade(const std::string& clip, float seconds);
    void stop();  ///< All clips, each back at its start; the objects stay as they are.
    void stop(const std::string& clip);
    void rewind();  ///< All clips back to their start, playing or not.

    bool isPlaying() const;  ///< Any clip.
    bool isPlaying(const std::string& clip) const;
    bool hasClip(const std::string& clip) const;
    float length(const std::string& clip) const;
    float speed(const std::string& clip) const;
    float time(const std::string& clip) const;
    float normalizedTime(const std::string& clip) const;
    void setSpeed(const std::string& clip, float);
    void setTime(const std::string& clip, float seconds);
    void setNormalizedTime(const std::string& clip, float);

private:
    friend class animationSystem;
    struct clipState;
    struct inner;
    clipState* find(const std::string& name) const;
    void advance(float seconds);
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    std::unique_ptr<inner> inner_;
};
