#pragma once
#include "platform/scene/component.h"
#include "platform/video/video.h"

class soundSource;
class texture;

/// Plays a film into a texture, its sound from a source. It follows the clock of its sound, without one real time,
/// which a pause doesn't stop. A long frame skips pictures, not time; a damaged file ends the film, never the game.
class videoPlayer : public component {
public:
    ref<video> clip;
    ref<soundSource> sound;  ///< None: silent.
    bool loop = false;

    void prepare();           ///< Reads its beginning; done in one of the next frames.
    bool isPrepared() const;  ///< False: not yet, or never, if the file is damaged.

    bool hasFailed() const { return failed_; }

    void play();  ///< From the beginning.
    void stop();

    bool isPlaying() const { return playing_; }

    ref<texture> picture() const { return picture_; }  ///< The present one.

protected:
    void frame() override;

    void switchedOff() override { stop(); }

    void removedFromScene() override;

private:
    void fail();
    shared<class videoDecoder> decoder_;
    ref<texture> picture_;
    double time_ = 0;
    bool playing_ = false, failed_ = false, hasSound_ = false;
};
