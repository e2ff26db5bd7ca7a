#pragma once
#include "platform/scene/asset.h"
#include <memory>

struct clipData;

/// A movement over time: of a body, bone by bone, or of any objects below the one that plays it.
/// Written by hand in data/animations; docs/animations.md shows how.
class animationClip : public asset {
public:
    animationClip();
    ~animationClip() override;
    std::string name() const;                 ///< Its file without folder and ending: "openDoor".
    float length() const;                     ///< Seconds.
    bool loops() const;
    const clipData& data() const { return *data_; }

protected:
    bool load(const std::string& path) override;

private:
    std::unique_ptr<clipData> data_;
};
