/*
 * Turns one movement of a model file into the parts of a clip. The tracks are grouped by node, and
 * each node gets keys at all the times that any of its tracks has. Position, turn and size are
 * stored relative to the node's rest pose, with time as a share of the length. When the model or
 * the movement is not found, the clip is left untouched.
 */
#include "platform/animation/inside/modelClips.h"
#include "platform/animation/animationClip.h"
#include "platform/graphics/modelFile.h"
#include "platform/storage/files.h"
#include <map>

// Goes up to the root first, so the names come out from the top down, as in "gate/wing/bolt".
static std::string pathOf(const modelFile& m, int node) {
    const int parentIndex = m.nodes[node].parent;
    return (parentIndex < 0 ? "" : pathOf(m, parentIndex) + "/") + m.nodes[node].name;
}

/// The same turn, in angles near those before it, since a clip runs smoothly from one to the next.
static vector3 closestEuler(vector3 previous, rotation r) {
    // Two sets of angles give the same turn. After 85 degrees about x, a turn of 100 may be read
    // as (80, 180, 180); the second set makes it (100, 0, 0) again, which is nearer, so the curve
    // has no jump.
    const vector3 a = toEuler(r), equivalentAngles{180 - a.x, a.y + 180, a.z + 180};
    const auto nearPrevious = [&](vector3 v) {
        return vector3{previous.x + deltaAngle(previous.x, v.x), previous.y + deltaAngle(previous.y, v.y),
                previous.z + deltaAngle(previous.z, v.z)};
    };
    const vector3 one = nearPrevious(a), two = nearPrevious(equivalentAngles);
    return distance(one, previous) <= distance(two, previous) ? one : two;
}

template <class T>
static T sample(const modelFile::track& t, const std::vector<T>& values, float time) {
    // The first key later than `time`. Before the first key and from the last one on, the end
    // value holds; there must be at least one value.
    const auto nextIndex = static_cast<std::size_t>(std::upper_bound(t.times.begin(), t.times.end(), time) - t.times.begin());
    if (nextIndex == 0 || nextIndex == t.times.size()) return values[nextIndex ? nextIndex - 1 : 0];
    return lerp(values[nextIndex - 1], values[nextIndex], inverseLerp(t.times[nextIndex - 1], t.times[nextIndex], time));
}

bool loadFromModel(animationClip& clip, const std::string& file) {
    const std::size_t hashAt = file.find('#');
    const std::string name = hashAt == file.npos ? "" : file.substr(hashAt + 1);
    const auto model = modelFile::read(dataFolder() + "/" + file.substr(0, hashAt));
    if (!model) return false;
    const auto found =
            std::find_if(model->clips.begin(), model->clips.end(), [&](const auto& c) { return name.empty() || c.name == name; });
    if (found == model->clips.end()) {
        logWarning("the model " + file.substr(0, hashAt) + " has no movement '" + name + "'");
        return false;
    }
    // Key times are divided by this below, so it must not be zero.
    const float length = std::max(found->length, 0.001f);
    clip.length.change(length);
    std::map<int, std::vector<const modelFile::track*>> tracksByNode;  // a part has position, turn and size in one key
    for (const auto& t : found->tracks) tracksByNode[t.nodeIndex].push_back(&t);
    for (const auto& [node, tracks] : tracksByNode) {
        const auto& restPose = model->nodes[node];
        // With positions at 0 and 1 and orientations at 0, 0.5 and 1, the part gets three keys,
        // and the position at 0.5 is interpolated.
        std::vector<float> times;
        for (const auto* t : tracks) times.insert(times.end(), t->times.begin(), t->times.end());
        std::sort(times.begin(), times.end());
        times.erase(std::unique(times.begin(), times.end()), times.end());
        animationClip::part part{pathOf(*model, node), {}};
        vector3 lastTurn;
        for (float time : times) {
            // A channel without a track keeps these values, which mean the rest pose: no offset,
            // no turn, size one.
            animationClip::partKey k{time / length, {}, {}, vector3::one};
            for (const auto* t : tracks) {
                if (!t->positions.empty()) k.position = sample(*t, t->positions, time) - restPose.position;
                if (!t->orientations.empty())
                    k.turn = lastTurn = closestEuler(lastTurn, inverse(restPose.orientation) * sample(*t, t->orientations, time));
                if (!t->scales.empty()) {
                    const vector3 s = sample(*t, t->scales, time);
                    // A factor on the rest size: 3 over a rest of 2 gives 1.5. An axis with a rest
                    // size of zero is divided by 1 instead.
                    k.scale = {s.x / (restPose.scale.x ? restPose.scale.x : 1), s.y / (restPose.scale.y ? restPose.scale.y : 1),
                            s.z / (restPose.scale.z ? restPose.scale.z : 1)};
                }
            }
            part.keys.push_back(k);
        }
        clip.parts.push_back(std::move(part));
    }
    return true;
}
