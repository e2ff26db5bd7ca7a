#pragma once
#include "platform/network/inside/packets.h"
#include <deque>
#include <map>

class animator;
class transform;

namespace network {

/// Where something is and how it moves, in some thirty bytes: its length, its number, place, turn, then what has changed of
/// the animator's parameters and states.
struct pose {
    std::uint16_t objectNumber = 0;
    vector3 position;
    rotation orientation;
    std::vector<std::pair<std::uint8_t, std::int32_t>> animatorValues;  ///< Parameter, hundredths; from `firstLayerKey` on a layer's state.
    static constexpr int firstLayerKey = 240;
    /// Instead of a layer: counts states that began once more without a pause; its last four bits are the layer.
    static constexpr int restartKey = 254;

    void write(packetWriter&) const;
    static pose read(packetReader&);
    /// For who only passes it on: the number, and all its bytes.
    static std::uint16_t objectNumberOf(std::string_view bytes);
    static std::string_view takeBytes(packetReader&);

    /// The rest stays.
    static void copyTransformBytes(std::string& target, std::string_view source) {
        std::copy_n(source.begin() + 3, 13, target.begin() + 3);
    }
};

/// Notices what moves, for its owner.
class poseSampler {
public:
    /// What to tell of it now, if anything; with `hasComeToRest` it has to arrive.
    bool sampleUnlessResting(const transform& body, const animator* anim, double time, pose& out, bool& hasComeToRest);

    void reset() { *this = {}; }  ///< Everything, as if it were new.

private:
    vector3 position_;
    rotation orientation_;

    struct trackedValue {
        std::int32_t reported = 0;
        double changedAt = -100, sentAt = -100;
        bool inTransition = false;
    };

    std::vector<trackedValue> animatorValues_;
    double lastChangeAt_ = -100, fullPoseSentAt_ = -100, stateChangedAt_ = -100;
    std::int32_t restartCode_ = 0;
    bool hasSampled_ = false, isResting_ = true;
};

/// Interpolates another player's body between two poses, a little behind time.
class poseTrack {
public:
    void add(const pose&, double sentAt, double arrivedAt, bool isResting = false);
    void applyTo(transform& body, animator* anim, double now, float interpolationDelay);

    void reset() {  ///< Somebody else tells of it from now on.
        const double gap = longestGap_;
        *this = {};
        longestGap_ = gap;
    }

    bool isOverdue(double now, float interpolationDelay) const;  ///< He was on his way, and for a while nobody has told of it.

    double longestGap() const { return longestGap_; }  ///< Seconds for which nobody knew where somebody who moved was.

private:
    struct snapshot {
        double sentAt;
        pose value;
    };

    void advance();
    void storeAnimatorValues(const pose&);
    void driveAnimator(animator&, double now);
    std::deque<snapshot> snapshots_;
    std::map<std::uint8_t, std::int32_t> parameters_;  // as they should be by now

    struct wantedState {
        std::int32_t state = 0;
        double differsSince = -1;
        bool wasShown = false, mustRestart = false;
    };

    std::map<std::uint8_t, wantedState> states_;  // by layer
    std::int32_t restartCode_ = -1;
    double clockOffset_ = 1e9;  // of the quickest packets
    vector3 velocity_;
    double longestGap_ = 0, interpolationDelay_ = 0;
    bool parametersChanged_ = false, hasBeenApplied_ = false, isResting_ = true;
};

}
