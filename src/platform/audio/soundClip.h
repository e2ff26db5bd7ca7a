#pragma once
#include "platform/scene/asset.h"

struct soundFile;

/// A sound from a .wav or .ogg file. Short ones are decoded in the background, long ones while they play.
class soundClip : public asset {
public:
    /// A file that the player of the game owns, by its path; the clip is called like the file.
    static ref<soundClip> fromFile(const std::string& path);
    float length() const;  ///< Seconds; 0 for a file that cannot be read.
    bool isReady() const;  ///< Loaded, or given up.

    bool hasFailed() const { return !soundFile_; }

private:
    friend class soundSource;
    bool load(const std::string& path) override;
    shared<soundFile> soundFile_;
};
