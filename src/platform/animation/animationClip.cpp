#include "platform/animation/animationClip.h"
#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/inside/modelClips.h"
#include "platform/animation/inside/poseText.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

animationClip::animationClip() = default;
animationClip::~animationClip() = default;

std::string animationClip::name() const { return file(); }

static bool isOfModel(const std::string& file) { return file.find(".glb") != file.npos || file.find(".gltf") != file.npos; }

std::string animationClip::label() const { return isOfModel(file()) ? file() : "animations/" + file() + ".json"; }

std::string animationClip::closestExistingName() const {
    const std::vector<std::string> all = stemsIn(dataFolder() + "/animations");
    return similarName(file(), {all.begin(), all.end()});
}

bool animationClip::load(const std::string&) {
    if (isOfModel(file())) return loadFromModel(*this, file());
    const bool read = asset::load(dataFolder() + "/animations/" + file() + ".json");
    if (length() <= 0) length.change(1);
    for (auto& k : keys) {
        std::string fault;
        readPose(k.pose, fault);
        if (!fault.empty()) logError(fault, this);
    }
    const auto checkTimes = [this](const auto& list) {
        for (const auto& entry : list)
            if (entry.at < 0 || entry.at > 1)
                logError("nothing can be at " + toText(entry.at) + ": it is a part of the length, from 0 to 1", this);
    };
    checkTimes(keys), checkTimes(calls);
    for (const part& p : parts) checkTimes(p.keys);
    return read;
}

static const folderToCheck checkedClips("animations",
        [](const std::string& file) { assetNamed<animationClip>(file.substr(11, file.rfind('.') - 11)); });

const bakedClip& animationClip::bakedFor(const bodySkeleton& b, bool mirrored) const {
    for (auto& known : baked_)
        if (&known->skeleton == &b && known->mirrored == mirrored) return *known;
    baked_.push_back(std::make_unique<bakedClip>(*this, b, mirrored));
    return *baked_.back();
}
