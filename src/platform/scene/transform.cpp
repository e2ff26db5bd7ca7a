#include "platform/scene/versions.h"
#include "platform/scene/listSnapshot.h"
#include "platform/scene/scene.h"
#include <algorithm>
#include <cstring>

unsigned hierarchyVersion = 1;

[[gnu::always_inline]] static inline vector3 transformVector(const transform::worldPose& w, vector3 v) {
    return w.xAxis * v.x + w.yAxis * v.y + w.zAxis * v.z;
}

static float dividedSafely(float a, float b) { return std::isfinite(a / b) ? a / b : 0; }

void transform::refresh() const {
    static std::vector<const transform*> stale;  // from here up; no recursion, since hierarchies may be deep
    const std::size_t bottom = stale.size();
    for (const transform* t = this; t && !t->isFresh(); t = t->poseParent()) stale.push_back(t);
    for (; stale.size() > bottom; stale.pop_back()) stale.back()->refreshOne();
}

// Four floats at once; the fourth of a `vector3` is whatever follows it in memory.
using lanes __attribute__((vector_size(16), aligned(4), may_alias)) = float;

static lanes lanesOf(const vector3& v) { return *reinterpret_cast<const lanes*>(&v); }

static void store(lanes x, vector3& v) { *reinterpret_cast<lanes*>(&v) = x; }

/// Dozens a frame for each character. Each vector is written with a fourth
/// float, which spills into the next member: that is written after it.
void transform::refreshOne() const {
    const auto [a, b, c, w] = localRotation_;
    const vector3 x = vector3{1 - 2 * (b * b + c * c), 2 * (a * b + c * w), 2 * (a * c - b * w)} * localScale_.x,
                  y = vector3{2 * (a * b - c * w), 1 - 2 * (a * a + c * c), 2 * (b * c + a * w)} * localScale_.y,
                  z = vector3{2 * (a * c + b * w), 2 * (b * c - a * w), 1 - 2 * (a * a + b * b)} * localScale_.z;
    if (const transform* parent = poseParent()) {
        expects(parent->isFresh(), "a pose counts from one that is up to date");
        const worldPose& u = parent->pose_;
        const lanes ux = lanesOf(u.xAxis), uy = lanesOf(u.yAxis), uz = lanesOf(u.zAxis);
        const auto transformVector = [&](const vector3& v) { return ux * v.x + uy * v.y + uz * v.z; };
        store(transformVector(x), pose_.xAxis);
        store(transformVector(y), pose_.yAxis);
        store(transformVector(z), pose_.zAxis);
        store(lanesOf(u.position) + transformVector(localPosition_), pose_.position);
        const auto [i, j, k, r] = u.orientation;
        const lanes worldRotation = r * lanes{a, b, c, w} + i * lanes{w, -c, b, -a} + j * lanes{c, w, -a, -b} + k * lanes{-b, a, w, -c};
        pose_.orientation = {worldRotation[0], worldRotation[1], worldRotation[2], worldRotation[3]};
    } else pose_ = {x, y, z, localPosition_, localRotation_};
    *flags_ |= poseFlags::fresh;
}

void transform::invalidate() {
    if (!isFresh()) return;
    if (!packedFlagCount_) return invalidateByWalking();
    if (*flags_ ^= poseFlags::fresh) queueForWatchers(*flags_);
    if (packedFlagCount_ > 1)
        poseFlags::invalidate(flags_ + 1, packedFlagCount_ - 1,
                [this](std::uint8_t* flags) { sharedFlags_->ownerOf(flags).queueForWatchers(*flags); });
}

/// Trees whose flags lie scattered are walked. Large ones that stay as they are while they move get them into an array.
void transform::invalidateByWalking() {
    static constinit std::vector<transform*> pending;  // no recursion, since hierarchies may be deep
    pending.assign(1, this);
    for (std::size_t i = 0; i < pending.size(); ++i) {
        transform& t = *pending[i];
        if (t.packedFlagCount_) {
            t.invalidate();
            continue;
        }
        *t.flags_ ^= poseFlags::fresh;
        if (*t.flags_) t.queueForWatchers(*t.flags_);
        for (transform* c : t.children_)
            if (c->followsParent_ && c->isFresh()) pending.push_back(c);
    }
    constexpr int large = 16, enoughWalks = 8;
    if (pending.size() >= large && ++treeWalkCount_ == enoughWalks) gatherSubtreeFlags(pending.size() * enoughWalks);
}

/// Not if there are more than so many: arrays that lie below already cost little,
/// and a tree may change again at once. It is tried again after 256 moves.
void transform::gatherSubtreeFlags(std::size_t maxFlags) {
    struct entry {
        transform* node;
        std::size_t parentIndex;
    };

    static constinit std::vector<entry> pending;
    static constinit std::vector<transform*> tree;
    static constinit std::vector<std::size_t> parentIndices;
    pending.assign(1, {this, 0});
    tree.clear();
    parentIndices.clear();
    while (!pending.empty()) {
        const entry p = pending.back();
        pending.pop_back();
        for (std::size_t i = p.node->children_.size(); i--;)
            if (transform* c = p.node->children_[i]; c->followsParent_) pending.push_back({c, tree.size()});
        tree.push_back(p.node);
        parentIndices.push_back(p.parentIndex);
        if (tree.size() > maxFlags) return;
    }
    auto* array = new poseFlags(tree);
    for (std::size_t i = 0; i < tree.size(); ++i) {
        transform& t = *tree[i];
        *array->at(i) = *t.flags_;
        if (t.sharedFlags_) t.sharedFlags_->releaseReference();
        array->addReference();
        t.sharedFlags_ = array;
        t.flags_ = array->at(i);
        t.packedFlagCount_ = 1;
        t.treeWalkCount_ = 0;
    }
    for (std::size_t i = tree.size(); --i;) tree[parentIndices[i]]->packedFlagCount_ += tree[i]->packedFlagCount_;
}

/// What lies above has its flags scattered now. Trees below keep theirs together.
void transform::onSubtreeChanged() {
    for (auto* t = this; t && t->packedFlagCount_; t = const_cast<transform*>(t->poseParent()))
        t->packedFlagCount_ = 0, t->treeWalkCount_ = 0;
}

transform::~transform() {
    *flags_ = 0;
    if (sharedFlags_) sharedFlags_->releaseReference();
}

void transform::queueForWatchers(unsigned systemBits) {
    for (int system = 0; systemBits; ++system, systemBits >>= 1)
        if (systemBits & 1) ::world().movedByWatcher_[system].push_back(this);
}

void transform::addWatcher(unsigned system) {
    expects(1u << system < poseFlags::fresh, "a watcher's number fits beside the flag of fresh poses");
    *flags_ |= static_cast<std::uint8_t>(1u << system | poseFlags::fresh);
    invalidate();  // so that the watcher learns where it is
}

bool transform::rejectUnless(bool finite) {
    if (finite) return false;
    if (!std::exchange(hasRefusedPose_, true)) logWarning("a pose that is not a number was refused", this);
    return true;
}

static rotation renormalized(rotation r) { return std::fabs(lengthSquared(r) - 1) < 1e-6f ? r : normalized(r); }

/// An equal value is no move: else what hangs on one who stands and aims would be placed anew in each step.
template <class field>
void transform::assign(field& own, const field& given) {
    if (rejectUnless(isFinite(given)) || !std::memcmp(&own, &given, sizeof own)) return;
    own = given;
    invalidate();
}

void transform::setLocalPosition(vector3 p) { assign(localPosition_, p); }

void transform::setLocalRotation(::rotation r) { assign(localRotation_, isFinite(r) ? renormalized(r) : r); }

void transform::setLocalScale(vector3 s) { assign(localScale_, s); }

void transform::setLocalPose(vector3 position, ::rotation r) {
    setLocalPosition(position);
    setLocalRotation(r);
}

void transform::setPosition(vector3 p) { setLocalPosition(poseParent() ? poseParent()->pointToLocal(p) : p); }

void transform::setRotation(::rotation r) { setLocalRotation(poseParent() ? inverse(poseParent()->rotation()) * r : r); }

void transform::setPose(vector3 position, ::rotation r) {
    setPosition(position);
    setRotation(r);
}

vector3 transform::worldScale() const {
    const worldPose& w = pose();
    return {dot(w.xAxis, w.orientation * vector3::right), dot(w.yAxis, w.orientation * vector3::up),
            dot(w.zAxis, w.orientation * vector3::forward)};
}

vector3 transform::pointToWorld(vector3 local) const { return pose().position + transformVector(pose(), local); }

vector3 transform::vectorToWorld(vector3 local) const { return transformVector(pose(), local); }

vector3 transform::pointToLocal(vector3 world) const {
    const worldPose& w = pose();
    const vector3 d = world - w.position, yz = cross(w.yAxis, w.zAxis);
    const float volume = dot(w.xAxis, yz);
    if (std::fabs(volume) > 1e-12f) return vector3{dot(d, yz), dot(d, cross(w.zAxis, w.xAxis)), dot(d, cross(w.xAxis, w.yAxis))} / volume;
    const vector3 unrotated = inverse(w.orientation) * d, s = worldScale();  // flat: an axis of no length has no inverse
    return {dividedSafely(unrotated.x, s.x), dividedSafely(unrotated.y, s.y), dividedSafely(unrotated.z, s.z)};
}

void transform::rotateAround(vector3 point, vector3 axis, float degrees) {
    const auto r = ::rotation::about(axis, degrees);
    setPose(point + r * (position() - point), r * rotation());
}

void transform::lookAt(vector3 point, vector3 up) {
    if (const vector3 direction = point - position(); !(direction == vector3::zero)) setRotation(::rotation::looking(direction, up));
}

ref<transform> transform::parent() const { return parent_; }

ref<transform> transform::child(int index) const {
    return index >= 0 && index < childCount() ? ref<transform>(children_[index]) : ref<transform>();
}

ref<transform> transform::root() const {
    const transform* t = this;
    while (t->parent_) t = t->parent_;
    return const_cast<transform*>(t);
}

bool transform::isSameOrBelow(ref<transform> other) const {
    for (const transform* t = this; t; t = t->parent_)
        if (other == t) return true;
    return false;
}

void transform::setParent(ref<transform> to, bool keepWorldPose) {
    transform* p = to.get();
    if (p == parent_ || object().removed_ || (p && p->object().removed_)) return;
    if (p && p->isSameOrBelow(this)) return logWarning("an object cannot hang below itself", this);
    if (p && p->object().isTemplate() != object().isTemplate()) return logWarning("a template and the scene cannot share a tree", this);
    const vector3 place = position(), scale = worldScale();
    const ::rotation orientation = rotation();
    auto& oldSiblings = parent_ ? parent_->children_ : ::world().roots_;
    const auto leftCount = std::erase(oldSiblings, this);
    expects(leftCount == 1 || (!parent_ && object().isTemplate()), "an object hangs where it says, and once");
    if (poseParent()) parent_->onSubtreeChanged();
    if (sharedFlags_ && packedFlagCount_ == 1) {  // else thousands that leave one by one would keep as many arrays alive
        ownFlags_ = *std::exchange(flags_, &ownFlags_);
        std::exchange(sharedFlags_, nullptr)->releaseReference();
    }
    parent_ = p;
    ++hierarchyVersion;
    if (p) p->children_.push_back(this), p->onSubtreeChanged();
    else if (!object().isTemplate()) ::world().roots_.push_back(this);
    if (keepWorldPose) {
        const vector3 parentScale = poseParent() ? poseParent()->worldScale() : vector3::one;
        // nothing can make up for a scale of 0
        if (const vector3 own{scale.x / parentScale.x, scale.y / parentScale.y, scale.z / parentScale.z}; isFinite(own)) localScale_ = own;
        setPose(place, orientation);
    }
    invalidate();
    object().updateActiveOrDefer();
}

void transform::setFollowsParent(bool state) {
    if (std::exchange(followsParent_, state) == state) return;
    if (parent_) parent_->onSubtreeChanged();
    invalidate();
}

void transform::setOutlivesParent(bool state) {
    auto& all = ::world().outlivingTransforms_;
    std::erase_if(all, [this](const ref<transform>& t) { return !t || t == this; });
    if (state) all.push_back(this);
}

int transform::siblingIndex() const {
    const auto& siblings = parent_ ? parent_->children_ : ::world().roots_;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void transform::setSiblingIndex(int i) {
    if (object().removed_) return;
    auto& siblings = parent_ ? parent_->children_ : ::world().roots_;
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + clamp(i, 0, static_cast<int>(siblings.size())), this);
    invalidate();  // the interface draws siblings in their order
}

void transform::moveToLast() { setSiblingIndex(static_cast<int>((parent_ ? parent_->children_ : ::world().roots_).size())); }

ref<transform> transform::find(std::string_view path) const {
    const transform* t = this;
    while (t && !path.empty()) {
        const auto cut = std::min(path.find('/'), path.size());
        const auto part = path.substr(0, cut);
        path.remove_prefix(std::min(cut + 1, path.size()));
        if (part == ".") continue;
        if (part == "..") {
            t = t->parent_;
            continue;
        }
        const auto i = std::find_if(t->children_.begin(), t->children_.end(), [&](transform* c) { return c->object().name == part; });
        t = i == t->children_.end() ? nullptr : *i;
    }
    return const_cast<transform*>(t);
}
