/*
 * Reads poses written as text into a list of numbered values. readPose splits the text into
 * entries of a name and numbers; addEntry tries the name as a chain of joints, then as a bone or
 * position, and at last as one side of a pair, where the other side gets mirrored values. The
 * tables and index arithmetic here depend on the order of bodyBone and poseChannel, so a change to
 * either must be followed here.
 */
#include "platform/animation/inside/poseText.h"
#include <sstream>

/// Names for three joints in a row: one number each, how far they bend. The last one given serves the whole hand.
static const struct {
    const char* name;
    bodyBone firstBone;
} chains[] = {{"arm", bodyBone::rightUpperArm}, {"leg", bodyBone::rightUpperLeg}, {"grip", bodyBone::rightFingers}};

// In the order of poseChannel after the bones, since the index is added to bodyBoneCount.
static constexpr const char* positionNames[] = {"bodyAt", "leftFootAt", "rightFootAt", "leftHandAt", "rightHandAt", "rootAt", "rootUp"};

static int channelNamed(std::string_view name) {
    for (int b = 0; b < bodyBoneCount; ++b)
        if (name == boneNames[b]) return b;
    for (int i = 0; i < poseChannelCount - bodyBoneCount; ++i)
        if (name == positionNames[i]) return bodyBoneCount + i;
    return -1;
}

static int mirroredChannel(int channel) {
    using b = bodyBone;
    // An arm has seven bones in a row and a leg four, the left side before the right, so the
    // partner is a fixed step away. Channels in the middle are their own partners.
    if (channel >= boneIndex(b::leftShoulder) && channel < boneIndex(b::rightShoulder)) return channel + 7;
    if (channel >= boneIndex(b::rightShoulder) && channel < boneIndex(b::leftUpperLeg)) return channel - 7;
    if (channel >= boneIndex(b::leftUpperLeg) && channel < boneIndex(b::rightUpperLeg)) return channel + 4;
    if (channel >= boneIndex(b::rightUpperLeg) && channel < bodyBoneCount) return channel - 4;
    if (channel == leftFootAt || channel == leftHandAt) return channel + 1;
    if (channel == rightFootAt || channel == rightHandAt) return channel - 1;
    return channel;
}

int mirroredValueIndex(int valueIndex, float& sign) {
    const int channel = valueIndex / 3, axis = valueIndex % 3, oppositeChannel = mirroredChannel(channel);
    const bool isPosition = channel >= bodyBoneCount;  // x, y, z instead of bend, side, twist
    // Positions change the sign of x, rootAt also that of z, and rootUp none. Among the rotations
    // only bones in the middle change, in side and twist: "spine" with a twist of 10 gets -10,
    // while an arm's numbers are the same on both sides.
    if (isPosition ? channel != rootUp && (axis == 0 || (channel == rootAt && axis == 2)) : oppositeChannel == channel && axis > 0)
        sign = -sign;
    return oppositeChannel * 3 + axis;
}

// Makes "leftArm" from "arm". The name must not be empty.
static std::string withSide(const char* side, std::string name) {
    name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return side + name;
}

static bool addChain(const std::string& name, const std::vector<float>& numbers, std::vector<poseValue>& out) {
    bool found = false;
    for (auto& c : chains)
        for (const char* side : {"left", "right"}) {
            if (name != c.name && name != withSide(side, c.name)) continue;
            // The table has the right side's bones; the left ones are found by mirroring.
            const int firstChannel = *side == 'l' ? mirroredChannel(boneIndex(c.firstBone)) : boneIndex(c.firstBone);
            // "arm 20 30" bends the first two joints and leaves the third out, whereas "grip 40"
            // gives all three 40. `numbers` must not be empty, or size() - 1 would wrap around.
            for (std::size_t i = 0; i < 3; ++i)
                if (i < numbers.size() || c.firstBone == bodyBone::rightFingers)
                    out.push_back({(firstChannel + static_cast<int>(i)) * 3, numbers[std::min(i, numbers.size() - 1)]});
            found = true;
        }
    return found;
}

static void addEntry(const std::string& name, const std::vector<float>& numbers, std::vector<poseValue>& out, std::string& fault) {
    if (numbers.empty() || numbers.size() > 3) {
        fault = "'" + name + "' needs one to three numbers";
        return;
    }
    if (addChain(name, numbers, out)) return;
    // The exact name comes first, so "leftHandAt" sets one side only. A name without a side is
    // read as the right one, and its numbers count for that side.
    int channel = channelNamed(name);
    const bool bothSides = channel < 0;
    if (bothSides) channel = channelNamed(withSide("right", name));
    if (channel < 0) {
        std::vector<std::string_view> known(boneNames, boneNames + bodyBoneCount);
        known.insert(known.end(), std::begin(positionNames), std::end(positionNames));
        const std::string near = similarName(name, known);
        fault = "a pose has no '" + name + "'" + (near.empty() ? "" : ", did you mean " + near + "?");
        return;
    }
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const int valueIndex = channel * 3 + static_cast<int>(i);
        // Set anew for each number, because mirroredValueIndex flips the sign it is given.
        float sign = 1;
        out.push_back({valueIndex, numbers[i]});
        if (!bothSides) continue;
        const int oppositeIndex = mirroredValueIndex(valueIndex, sign);
        out.push_back({oppositeIndex, numbers[i] * sign});
    }
}

std::vector<poseValue> readPose(const std::string& text, std::string& fault) {
    std::vector<poseValue> out;
    std::istringstream entries(text);
    for (std::string entry; std::getline(entries, entry, ',');) {
        std::istringstream words(entry);
        std::string name, word;
        std::vector<float> numbers;
        words >> name;
        // Skips what a trailing or doubled comma leaves.
        if (name.empty()) continue;
        for (float f = 0; words >> word;) {
            // A word that is no number takes no place: in "spine x 10" the 10 becomes the first
            // number. `fault` keeps only the latest problem and is not touched when there is none.
            if (parseNumber(word, f)) numbers.push_back(f);
            else fault = "'" + word + "' after '" + name + "' is no number";
        }
        addEntry(name, numbers, out, fault);
    }
    return out;
}
