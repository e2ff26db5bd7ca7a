#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/animationClip.h"
#include "platform/animation/inside/monotoneCubic.h"
#include "platform/animation/inside/poseText.h"

static constexpr float framesPerSecond = 30;
using poseValues = std::array<float, poseValueCount>;

static float smoothstep(float t) {
    t = clamp01(t);
    return t * t * (3 - 2 * t);
}

/// Between two points that are passed with the given velocities.
static vector3 hermite(vector3 a, vector3 velocityA, vector3 b, vector3 velocityB, float t) {
    const float t2 = t * t, t3 = t2 * t;
    return a * (2 * t3 - 3 * t2 + 1) + velocityA * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) + velocityB * (t3 - t2);
}

/// The numbers of a clip's keys over time.
class poseCurves {
public:
    poseCurves(const animationClip& c, poseValues base) : base_(base), loops_(c.loops) {
        for (auto& k : c.keys) {
            std::string fault;
            for (auto [valueIndex, value] : readPose(k.pose, fault)) {
                setKey(valueIndex, k.at, value);
                if (!c.mirroredHalf) continue;
                float sign = 1;
                const int oppositeIndex = mirroredValueIndex(valueIndex, sign);
                setKey(oppositeIndex, k.at + 0.5f, value * sign);
            }
        }
        for (auto& t : tracks_) std::stable_sort(t.begin(), t.end(), [](auto& a, auto& b) { return a.time < b.time; });
    }

    bool hasKeys(int channel) const {
        return !tracks_[channel * 3].empty() || !tracks_[channel * 3 + 1].empty() || !tracks_[channel * 3 + 2].empty();
    }

    poseValues at(float t) const {
        poseValues all = base_;
        for (int n = 0; n < poseValueCount; ++n)
            if (const auto& keys = tracks_[n]; !keys.empty())
                all[n] = monotoneCubicAt(
                        static_cast<int>(keys.size()), [&](int i) { return keys[i]; }, t, loops_);
        return all;
    }

private:
    void setKey(int valueIndex, float time, float value) {
        time = loops_ ? wrap(time, 1) : time;
        // "foot 0, leftFoot 10": the last one holds
        std::erase_if(tracks_[valueIndex], [time](curvePoint k) { return std::fabs(k.time - time) < 1e-4f; });
        tracks_[valueIndex].push_back({time, value});
    }

    std::array<std::vector<curvePoint>, poseValueCount> tracks_;
    poseValues base_;
    bool loops_;
};

static poseValues basePoseOf(const animationClip& c, int depth = 0) {
    const ref<animationClip> base = c.base ? c.base : c.name() == "stand" ? ref<animationClip>() : assetNamed<animationClip>("stand");
    return base && depth < 5 ? poseCurves(*base, basePoseOf(*base, depth + 1)).at(0) : poseValues{};  // data may go in circles
}

/// One foot: where its joint would be if it stood flat, how far it is turned, and how far its heel or toes are lifted.
struct footPose {
    vector3 flatAnkle;
    float heading = 0, pitch = 0;
};

/// Of a foot that steps. While it stands it moves with the ground, against the body.
static footPose footPoseAt(const animationClip::stepping& s, float clipLength, vector3 standingAnkle, float phase) {
    const auto stanceFootAt = [&](float seconds) {  // `seconds` after the body has passed over it
        const float turned = (s.turn + s.turnBesides) * seconds;
        const vector3 travelled = rotation::about(vector3::up, turned / 2) * s.speed * seconds;
        return footPose{rotation::about(vector3::up, -turned) * (standingAnkle - travelled), -turned};
    };
    const bool backward = s.speed.z < 0;
    // a rolling foot reaches further back than forward
    const float stanceTime = s.ground * clipLength, shareAhead = backward ? 0.5f : 0.5f - 0.1f * s.roll, shareBehind = 1 - shareAhead;
    // toes lifted when the heel comes down, heel lifted when the toes leave
    const float heelStrikePitch = (s.ground > 0.5f ? 20.f : 7.f) * s.roll, toeOffPitch = -50 * s.roll;
    if (phase < s.ground) {
        footPose f = stanceFootAt(phase * clipLength - shareAhead * stanceTime);
        const float forwardProgress = backward ? 1 - phase / s.ground : phase / s.ground;
        f.pitch = forwardProgress < 0.2f
                ? heelStrikePitch * smoothstep(1 - forwardProgress / 0.2f)
                : toeOffPitch * smoothstep((forwardProgress - 0.5f) / 0.5f) * smoothstep((forwardProgress - 0.5f) / 0.5f);
        return f;
    }
    const float swingProgress = (phase - s.ground) / (1 - s.ground), swingTime = (1 - s.ground) * clipLength, epsilon = 0.01f;
    const footPose from = stanceFootAt(shareBehind * stanceTime), to = stanceFootAt(-shareAhead * stanceTime);
    const auto tangentAt = [&](float seconds) {
        return (stanceFootAt(seconds + epsilon).flatAnkle - stanceFootAt(seconds - epsilon).flatAnkle) / (2 * epsilon) * swingTime;
    };
    footPose f;
    f.flatAnkle = hermite(from.flatAnkle, tangentAt(shareBehind * stanceTime) * 0.6f, to.flatAnkle,
            tangentAt(-shareAhead * stanceTime) * 0.6f, swingProgress);
    f.flatAnkle.y += s.lift * std::sin(pi * std::pow(swingProgress, 0.8f));
    f.heading = lerp(from.heading, to.heading, smoothstep(swingProgress));
    const float forwardProgress = backward ? 1 - swingProgress : swingProgress;
    f.pitch = forwardProgress < 0.6f ? toeOffPitch * smoothstep(1 - forwardProgress / 0.6f)
                                     : heelStrikePitch * smoothstep((forwardProgress - 0.6f) / 0.4f);
    return f;
}

namespace {

/// Works out one frame: first the trunk and the arms from their angles, then the limbs that reach for a place.
class clipBaker {
public:
    clipBaker(const animationClip& c, const bodySkeleton& b) : clip_(c), skeleton_(b), curves_(c, basePoseOf(c)) {}

    bakedClip::rootPose rootPoseAt(float t) const {
        if (clip_.steps) {
            const auto& s = *clip_.steps;
            const float seconds = t * clip_.length, turned = s.turn * seconds;
            return {rotation::about(vector3::up, turned / 2) * s.speed * (seconds * skeleton_.scale), turned};
        }
        const poseValues values = curves_.at(t);
        return {vector3{values[rootValueIndex_], values[rootUp * 3], values[rootValueIndex_ + 1]} * skeleton_.scale,
                values[rootValueIndex_ + 2]};
    }

    bool hasRootMotion() const { return clip_.steps || curves_.hasKeys(rootValueIndex_ / 3) || curves_.hasKeys(rootUp); }

    /// Answers how much further than `hipsDrop` the hips must sink for the standing feet to reach the ground.
    float bakePose(float t, float hipsDrop, bodyPose& out) {
        const poseValues values = curves_.at(t);
        const auto vectorOf = [&](int channel) { return vector3{values[channel * 3], values[channel * 3 + 1], values[channel * 3 + 2]}; };
        for (int b = 0; b < bodyBoneCount; ++b)
            localRotations_[b] = skeleton_.hasBone[b] ? jointRotation(b, vectorOf(b)) : rotation::identity;
        out.hipsPosition = vector3{0, skeleton_.hipsHeight - hipsDrop, 0} + vectorOf(bodyAt) * skeleton_.scale;
        updateJoints(out.hipsPosition);
        float neededDrop = 0;
        for (int side = 0; side < 2; ++side) {
            const int leg = limbRootBone[side], arm = limbRootBone[side + 2];
            if (!curves_.hasKeys(leg) && skeleton_.hasBone[leg + 2])
                neededDrop = std::max(neededDrop, solveLeg(t, side, vectorOf(leftFootAt + side), vectorOf(leg + 2)));
            if (curves_.hasKeys(leftHandAt + side) && skeleton_.hasBone[arm + 2])
                solveArm(arm, vectorOf(leftHandAt + side) * skeleton_.scale);
        }
        if (clip_.touchesGround) {
            updateJoints(out.hipsPosition);
            out.hipsPosition.y -= lowestHeight();
        }
        for (int b = 0; b < bodyBoneCount; ++b)
            out.setLocalRotation(b, inverse(restOrientation(indexOfParent(b))) * localRotations_[b] * restOrientation(b));
        return neededDrop;
    }

private:
    static constexpr int rootValueIndex_ = ::rootAt * 3;

    void updateJoints(vector3 hips) {  // all joints in the body's frame
        bodyFrameRotations_[0] = localRotations_[0];
        jointPositions_[0] = hips;
        for (int b = 1; b < bodyBoneCount; ++b) {
            const int p = indexOfParent(b);
            bodyFrameRotations_[b] = bodyFrameRotations_[p] * localRotations_[b];
            jointPositions_[b] = jointPositions_[p] + bodyFrameRotations_[p] * (restOrientation(p) * skeleton_.offsets[b]);
        }
    }

    float lowestHeight() const {
        static constexpr struct {
            bodyBone bone;
            vector3 middle;
            float radius;
        } spheres[] = {{bodyBone::hips, {0, 0, -0.01f}, 0.11f}, {bodyBone::spine, {0, 0.05f, 0}, 0.09f},
                {bodyBone::chest, {0, 0.12f, 0}, 0.12f}, {bodyBone::head, {0, 0.1f, 0}, 0.1f}, {bodyBone::leftUpperArm, {}, 0.05f},
                {bodyBone::rightUpperArm, {}, 0.05f}, {bodyBone::leftLowerArm, {}, 0.04f}, {bodyBone::rightLowerArm, {}, 0.04f},
                {bodyBone::leftHand, {}, 0.03f}, {bodyBone::rightHand, {}, 0.03f}, {bodyBone::leftFingerTips, {0, 0, 0.02f}, 0.01f},
                {bodyBone::rightFingerTips, {0, 0, 0.02f}, 0.01f}, {bodyBone::leftLowerLeg, {}, 0.05f},
                {bodyBone::rightLowerLeg, {}, 0.05f}, {bodyBone::leftFoot, {0, -0.045f, -0.02f}, 0.04f},
                {bodyBone::rightFoot, {0, -0.045f, -0.02f}, 0.04f}, {bodyBone::leftToes, {}, 0.02f}, {bodyBone::rightToes, {}, 0.02f},
                {bodyBone::leftToes, {0, -0.005f, 0.06f}, 0.014f}, {bodyBone::rightToes, {0, -0.005f, 0.06f}, 0.014f}};

        float low = 1e9f;
        for (auto& sphere : spheres)
            if (skeleton_.hasBone[boneIndex(sphere.bone)])
                low = std::min(low,
                        (jointPositions_[boneIndex(sphere.bone)]
                                + bodyFrameRotations_[boneIndex(sphere.bone)] * (restOrientation(boneIndex(sphere.bone)) * sphere.middle)
                                        * skeleton_.scale)
                                        .y
                                - sphere.radius * skeleton_.scale);
        return low;
    }

    float solveLeg(float t, int side, vector3 footOffset, vector3 footAngles) {
        const int leg = limbRootBone[side], foot = leg + 2;
        const float apart = clip_.steps ? clip_.steps->apart : 1;
        const vector3 standingAnkle{skeleton_.offsets[leg].x * apart, skeleton_.ankleHeight, 0};
        footPose f{standingAnkle};
        if (clip_.steps) {
            animationClip::stepping s = *clip_.steps;
            s.speed *= skeleton_.scale;
            s.lift *= skeleton_.scale;
            f = footPoseAt(s, clip_.length, standingAnkle, wrap(t + (side ? 0.5f : 0), 1));
        } else if (hasRootMotion()) {  // it stays where it stands, whatever the body does
            const auto r = rootPoseAt(t);
            f.flatAnkle = rotation::about(vector3::up, -r.heading) * (standingAnkle - r.position);
            f.heading = -r.heading;
        }
        f.flatAnkle += rotation::about(vector3::up, f.heading) * footOffset * skeleton_.scale;
        f.pitch += footAngles.x;

        const float liftHeight = f.flatAnkle.y - skeleton_.ankleHeight, groundContact = clamp01(1 - liftHeight / 0.06f);
        vector3 pivot = skeleton_.offsets[leg + 3];  // the foot rolls over its toes or its heel
        if (f.pitch > 0) pivot = {0, -skeleton_.ankleHeight, -0.05f * skeleton_.scale};
        else localRotations_[leg + 3] = jointRotation(leg + 3, {-f.pitch * groundContact, 0, 0}) * localRotations_[leg + 3];
        const rotation heading = rotation::about(vector3::up, f.heading),
                       footRotation = heading * jointRotation(foot, {f.pitch, footAngles.y, footAngles.z});
        const vector3 ankle = f.flatAnkle + heading * (jointRotation(foot, {0, 0, footAngles.z}) * pivot) - footRotation * pivot;

        const float upperLength = length(skeleton_.offsets[leg + 1]), lowerLength = length(skeleton_.offsets[leg + 2]);
        const vector3 start = jointPositions_[leg], kneeDirection = footRotation * vector3::forward;
        const auto limb = solveTwoBoneIk(start, upperLength, lowerLength, ankle,
                (start + ankle) * 0.5f + vector3{kneeDirection.x, 0.2f, std::max(kneeDirection.z, 0.3f)}, 1);
        localRotations_[leg] = inverse(bodyFrameRotations_[0]) * limb.upperOrientation;
        localRotations_[leg + 1] = inverse(limb.upperOrientation) * limb.lowerOrientation;
        localRotations_[foot] = inverse(limb.lowerOrientation) * footRotation;

        const vector3 toAnkle = ankle - start;
        const float longest = (upperLength + lowerLength) * 0.998f, horizontalSquared = toAnkle.x * toAnkle.x + toAnkle.z * toAnkle.z;
        return liftHeight > 0.03f || horizontalSquared > longest * longest ? 0
                                                                           : -toAnkle.y - std::sqrt(longest * longest - horizontalSquared);
    }

    void solveArm(int arm, vector3 target) {
        const vector3 start = jointPositions_[arm], elbowHint = start + vector3{start.x * 2, -0.6f, -0.5f};
        const auto limb =
                solveTwoBoneIk(start, length(skeleton_.offsets[arm + 1]), length(skeleton_.offsets[arm + 2]), target, elbowHint, -1);
        localRotations_[arm] = inverse(bodyFrameRotations_[indexOfParent(arm)]) * limb.upperOrientation;
        localRotations_[arm + 1] = inverse(limb.upperOrientation) * limb.lowerOrientation;
    }

    const animationClip& clip_;
    const bodySkeleton& skeleton_;
    const poseCurves curves_;
    std::array<rotation, bodyBoneCount> localRotations_, bodyFrameRotations_;
    std::array<vector3, bodyBoneCount> jointPositions_;
};

}

/// A smooth curve that is nowhere below the values.
static std::vector<float> upperEnvelope(const std::vector<float>& a, bool loops) {
    const int n = static_cast<int>(a.size()) - 1, radius = 2;
    const auto at = [&](const std::vector<float>& v, int i) { return v[loops ? (i % n + n) % n : clamp(i, 0, n)]; };
    std::vector<float> maxima(a.size()), out(a.size());
    for (int i = 0; i <= n; ++i)
        for (int k = -radius; k <= radius; ++k) maxima[i] = std::max(maxima[i], at(a, i + k));
    for (int i = 0; i <= n; ++i)
        for (int k = -radius; k <= radius; ++k) out[i] += at(maxima, i + k) / (2 * radius + 1);
    return out;
}

static bodyPose mirroredPose(const bodyPose& p) {
    bodyPose m;
    m.hipsPosition = {-p.hipsPosition.x, p.hipsPosition.y, p.hipsPosition.z};
    m.ankleHeights[0] = p.ankleHeights[1], m.ankleHeights[1] = p.ankleHeights[0];
    for (int b = 0; b < bodyBoneCount; ++b) {
        float sign = 1;
        const rotation r = p.localRotation(mirroredValueIndex(b * 3, sign) / 3);
        m.setLocalRotation(b, {r.x, -r.y, -r.z, r.w});
    }
    return m;
}

bakedClip::bakedClip(const animationClip& c, const bodySkeleton& b, bool mirror) : skeleton(b), mirrored(mirror) {
    const int frameCount = clamp(toInt(std::ceil(c.length * framesPerSecond)), 1, 10000) + 1;
    const auto timeOf = [&](int i) { return static_cast<float>(i) / static_cast<float>(frameCount - 1); };
    clipBaker baker(c, b);
    std::vector<float> drops(frameCount);
    frames.resize(frameCount);
    for (int i = 0; i < frameCount; ++i) drops[i] = std::max(0.f, baker.bakePose(timeOf(i), 0, frames[i]));
    drops = upperEnvelope(drops, c.loops);
    for (int i = 0; i < frameCount; ++i) baker.bakePose(timeOf(i), drops[i], frames[i]);
    for (auto& f : frames) {  // bones take finite numbers only
        bool isValid = isFinite(f.hipsPosition);
        for (int k = 0; k < bodyBoneCount; ++k) isValid = isValid && isFinite(f.localRotation(k));
        if (isValid) continue;
        f.hipsPosition = {0, b.hipsHeight, 0};
        for (int k = 0; k < bodyBoneCount; ++k) f.setLocalRotation(k, inverse(restOrientation(indexOfParent(k))) * restOrientation(k));
    }
    for (auto& f : frames)
        for (int foot : {0, 1}) f.ankleHeights[foot] = bonePoseOf(f, b, limbRootBone[foot] + 2).position.y;
    if (baker.hasRootMotion())
        for (int i = 0; i < frameCount; ++i) rootPoses.push_back(baker.rootPoseAt(timeOf(i)));
    if (mirrored) {
        for (auto& f : frames) f = mirroredPose(f);
        for (auto& r : rootPoses) r.position.x = -r.position.x, r.heading = -r.heading;
    }
    for (int i = 1; i < frameCount; ++i)  // neighbouring quaternions in one hemisphere blend component by component
        for (int k = 0; k < bodyBoneCount; ++k)
            if (const rotation r = frames[i].localRotation(k), q = frames[i - 1].localRotation(k);
                    r.x * q.x + r.y * q.y + r.z * q.z + r.w * q.w < 0)
                frames[i].setLocalRotation(k, {-r.x, -r.y, -r.z, -r.w});
}

bakedClip::rootPose bakedClip::rootPoseAt(float normalizedTime) const {
    if (rootPoses.empty()) return {};
    const float frame = clamp01(normalizedTime) * static_cast<float>(rootPoses.size() - 1);
    const int i = std::min(static_cast<int>(frame), static_cast<int>(rootPoses.size()) - 2);
    const float fraction = frame - static_cast<float>(i);
    return {lerp(rootPoses[i].position, rootPoses[i + 1].position, fraction),
            lerp(rootPoses[i].heading, rootPoses[i + 1].heading, fraction)};
}
