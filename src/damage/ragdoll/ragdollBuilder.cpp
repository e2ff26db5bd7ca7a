#include "damage/ragdoll/ragdollBuilder.h"
#include "blocks/named.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/animation/animator.h"
#include "platform/animation/bodyBone.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/frictionMaterial.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"

static float& axisComponent(vector3& v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }

static float axisComponent(const vector3& v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }

static void collectBodyParts(ragdollActivator& activator) {
    activator.setBodyColliderList();
    activator.setBodyRigidbodyList();
    activator.setBodyParts();
}

void ragdollBuilder::dataLoaded() {
    if (!animator || (ragdollAdded && builtProportions == *this)) return;
    const auto activator = std::exchange(mainRagdollActivator, {});  // so that it logs nothing
    createRagdoll();
    mainRagdollActivator = activator;
    if (activator) collectBodyParts(*activator);
}

// The bones

void ragdollBuilder::getCharacterBones() {
    if (!animator) return logWarning("WARNING: animator not assigned for the ragdoll builder\n", this);
    const std::pair<ref<transform>&, bodyBone> all[] = {{pelvis, bodyBone::hips}, {leftHips, bodyBone::leftUpperLeg},
            {rightHips, bodyBone::rightUpperLeg}, {leftKnee, bodyBone::leftLowerLeg}, {rightKnee, bodyBone::rightLowerLeg},
            {leftArm, bodyBone::leftUpperArm}, {rightArm, bodyBone::rightUpperArm}, {leftElbow, bodyBone::leftLowerArm},
            {rightElbow, bodyBone::rightLowerArm}, {middleSpine, bodyBone::chest}, {head, bodyBone::head}};
    for (const auto& [field, bone] : all) field = animator->bone(bone);
    bonesTransforms.clear();
    addBonesTransforms();
}

void ragdollBuilder::addBonesTransforms() {
    for (const auto& b : {pelvis, leftHips, leftKnee, rightHips, rightKnee, leftArm, leftElbow, rightArm, rightElbow, middleSpine, head})
        bonesTransforms.push_back(b);
}

bool ragdollBuilder::checkAllBonesFound() const {
    for (const auto& b : {head, rightElbow, leftElbow, rightArm, leftArm, middleSpine, pelvis, rightHips, leftHips, rightKnee, leftKnee})
        if (!b) return false;
    return true;
}

static void warnMissingBones(const component& who) {
    logWarning(
            "WARNING: not all bones necessary for the ragdoll of the new player has been found, assign them manually on the top part to make sure all of them are configured correctly\n",
            &who);
}

void ragdollBuilder::getCharacterBonesFromEditor() {
    getCharacterBones();
    if (checkAllBonesFound()) return;
    warnMissingBones(*this);
    bonesTransforms.clear();
}

// How they hang together

bool ragdollBuilder::createRagdoll() {
    canBeCreated = true;
    bonesTransforms.clear();
    if (!bones.empty()) removeRagdoll();
    bones.clear();
    if (animator) {
        if (assignBonesManually) addBonesTransforms();
        else getCharacterBones();
        if (!checkAllBonesFound()) {
            warnMissingBones(*this);
            bonesTransforms.clear();
            canBeCreated = false;
        } else {
            findBodyAxes();
            describeBones();
            buildRagdollComponents();
        }
    } else canBeCreated = false;
    updateRagdollActivatorParts();
    assignBonesManually = false;
    builtProportions = *this;
    return canBeCreated;
}

void ragdollBuilder::findBodyAxes() {
    vectorUp = getDirectionAxis(pelvis->pointToLocal(head->position()));
    const vector3 elbow = pelvis->pointToLocal(rightElbow->position());
    vectorRight = getDirectionAxis(elbow - vectorUp * dot(elbow, vectorUp));
    vectorForward = cross(vectorRight, vectorUp);
    worldUp = pelvis->directionToWorld(vectorUp);
    worldRight = pelvis->directionToWorld(vectorRight);
    worldForward = pelvis->directionToWorld(vectorForward);
}

/// About which an arm bends forward, whether it hangs or is spread out.
vector3 ragdollBuilder::bendingAxis(const transform& limb) const {
    const vector3 limbDirection = limb.childCount() ? limb.child(0)->position() - limb.position() : -worldUp;
    return cross(normalized(limbDirection), worldForward);
}

void ragdollBuilder::describeBones() {
    const auto makeParts = [](const char* type, vector3 axis, vector3 swingAxis, vector2 limits, float swing, float scale, float mass) {
        boneParts b;
        b.colliderType = type, b.axis = axis, b.swingAxis = swingAxis, b.limits = limits, b.swingLimit = swing, b.scale = scale,
        b.mass = mass;
        return b;
    };
    const auto addNamedPair = [&](const char* name, boneParts b, const ref<transform>& left, const ref<transform>& right,
                                      const char* parent) {
        b.name = name;
        addPair(b, left, right, parent);
    };
    addBone(makeParts("", {}, {}, {}, 0, 0, hipsMassPercentage), "pelvis", pelvis, "");
    addNamedPair("hips", makeParts("capsule", worldRight, worldForward, {-20, 70}, 30, upperLegsScale, upperLegsMassPercentage), leftHips,
            rightHips, "pelvis");
    addNamedPair("knee", makeParts("capsule", worldRight, worldForward, {-80, 0}, 0, lowerLegsScale, lowerLegsMassPercentage), leftKnee,
            rightKnee, "hips");
    addBone(makeParts("", worldRight, worldForward, {-20, 20}, 10, 0, spineMassPercentage), "middle Spine", middleSpine, "pelvis");
    addNamedPair("arm", makeParts("capsule", {}, worldForward, {-70, 10}, 50, upperArmsScale, upperArmsMassPercentage), leftArm, rightArm,
            "middle Spine");
    addNamedPair("elbow", makeParts("capsule", {}, worldUp, {-90, 0}, 0, lowerArmsScale, lowerArmsMassPercentage), leftElbow, rightElbow,
            "arm");
    addBone(makeParts("", worldRight, worldForward, {-40, 25}, 25, 0, headMassPercentage), "head", head, "middle Spine");
}

void ragdollBuilder::addPair(boneParts parts, ref<transform> left, ref<transform> right, const std::string& parentName) {
    const std::string name = parts.name;
    const bool isArm = parts.axis == vector3::zero;
    for (const auto& [side, bone] : {std::pair{"left ", left}, std::pair{"right ", right}}) {
        if (isArm) parts.axis = bendingAxis(*bone);
        addBone(parts, side + name, bone, parentName);
    }
}

void ragdollBuilder::addBone(const boneParts& parts, const std::string& name, ref<transform> bone, const std::string& parentName) {
    const auto b = std::make_shared<boneParts>(parts);
    b->name = name;
    b->boneTransform = bone;
    auto parent = getBoneParent(parentName);
    for (const char* side : {"left ", "right "})
        if (!parent && name.starts_with(side)) parent = getBoneParent(side + parentName);
    if (parent) {
        b->parent = parent->boneTransform;
        parent->children.push_back(bone);
    }
    bones.push_back(b);
}

shared<ragdollBuilder::boneParts> ragdollBuilder::getBoneParent(const std::string& boneName) const {
    return firstNamed(bones, boneName, &boneParts::name);
}

// Shapes, masses and joints

void ragdollBuilder::buildRagdollComponents() {
    removeRagdoll();  // what the bones have had before, whoever made it
    for (const auto& b : bones) {
        if (b->colliderType == "capsule") addCapsule(*b);
        b->boneRigidbody = b->boneTransform->object().add<rigidBody>();
    }
    addTrunkColliders();
    addHeadCollider();
    for (const auto& b : bones) {
        b->boneCollider = b->boneTransform->object().get<collider>();
        b->mass = setSameMassToEachBone ? totalMass : totalMass * b->mass / 100;
        b->boneRigidbody->setMass(b->mass);
        b->boneRigidbody->angularDrag = 1;  // flesh: limbs do not swing on
        if (!b->parent) continue;
        const transform& t = *b->boneTransform;
        b->joint = t.object().add<characterJoint>();
        b->joint->axis = getDirectionAxis(t.directionToLocal(b->axis));
        b->joint->swingAxis = getDirectionAxis(t.directionToLocal(b->swingAxis));
        b->joint->setLimits(b->limits.x, b->limits.y, b->swingLimit, 0);
        b->joint->connect(b->parent->object().get<rigidBody>());
    }
    ragdollAdded = true;
}

static void includeSubtree(bounds& box, const transform& bone, const transform& relativeTo) {
    box.include(relativeTo.pointToLocal(bone.position()));
    for (const transform* child : bone.children()) includeSubtree(box, *child, relativeTo);
}

/// From the bone to the next one; from the last one of a limb to the end of all that hangs on it.
void ragdollBuilder::addCapsule(const boneParts& b) {
    const transform& t = *b.boneTransform;
    if (b.children.size() == 1) getOrientation(t.pointToLocal(b.children[0]->position()));
    else {
        getOrientation(t.pointToLocal(t.position() * 2 - b.parent->position()));
        bounds limbBounds;
        includeSubtree(limbBounds, t, t);
        if (t.childCount()) distance = axisComponent(distance > 0 ? limbBounds.high() : limbBounds.low(), direction);
    }
    vector3 center;
    axisComponent(center, direction) = distance * 0.5f;
    const auto c = t.object().add<capsuleCollider>();
    c->setAxis(static_cast<capsuleCollider::axes>(direction));
    c->setCenter(center);
    c->setHeight(std::fabs(distance));
    c->setRadius(std::fabs(distance * b.scale));
    c->setMaterial(limbMaterial);
}

/// The trunk's two boxes meet at the spine.
void ragdollBuilder::addTrunkColliders() {
    for (const auto& bone : {pelvis, middleSpine}) {
        const bounds part = adjustColliderScale(getColliderSize(bone), bone, middleSpine, bone == middleSpine);
        const auto c = bone->object().add<boxCollider>();
        c->setCenter(part.center);
        c->setSize(part.halfSize * 2 * spineScale);
    }
}

void ragdollBuilder::addHeadCollider() {
    const float radius = ::distance(leftArm->position(), rightArm->position()) * 0.25f;
    getOrientation(head->pointToLocal(pelvis->position()));
    vector3 center;
    axisComponent(center, direction) = distance > 0 ? -radius : radius;
    const auto c = head->object().add<sphereCollider>();
    c->setRadius(radius);
    c->setCenter(center);
}

int ragdollBuilder::getCorrectAxis(vector3 point, bool biggest) {
    const auto size = [&](int axis) { return std::fabs(axisComponent(point, axis)); };
    int best = 0;
    for (int i = 1; i < 3; ++i)
        if (biggest ? size(i) > size(best) : size(i) < size(best)) best = i;
    return best;
}

vector3 ragdollBuilder::getDirectionAxis(vector3 point) {
    const int axis = getCorrectAxis(point, true);
    vector3 result;
    axisComponent(result, axis) = axisComponent(point, axis) > 0 ? 1 : -1;
    return result;
}

void ragdollBuilder::getOrientation(vector3 point) {
    direction = getCorrectAxis(point, true);
    distance = axisComponent(point, direction);
}

bounds ragdollBuilder::getColliderSize(ref<transform> relativeTo) const {
    bounds box;
    for (const auto& corner : {leftHips, rightHips, leftArm, rightArm}) box.include(relativeTo->pointToLocal(corner->position()));
    axisComponent(box.halfSize, getCorrectAxis(box.halfSize, false)) =
            axisComponent(box.halfSize, getCorrectAxis(box.halfSize, true)) * 0.5f;
    return box;
}

bounds ragdollBuilder::adjustColliderScale(bounds box, ref<transform> relativeTo, ref<transform> clipTransform, bool below) const {
    const int axis = getCorrectAxis(box.halfSize, true);
    vector3 low = box.low(), high = box.high(), axisDirection;
    axisComponent(axisDirection, axis) = 1;
    const bool highIsUp = dot(relativeTo->directionToWorld(axisDirection), worldUp) > 0;
    axisComponent(highIsUp == below ? low : high, axis) = axisComponent(relativeTo->pointToLocal(clipTransform->position()), axis);
    bounds clipped{low, {}};
    clipped.include(high);
    return clipped;
}

template <class T>
static void destroyFirst(sceneObject& o) {
    if (const auto c = o.get<T>()) world().destroyNow(c);
}

bool ragdollBuilder::removeRagdoll() {
    if (!animator) return false;
    if (bones.empty())
        for (const auto& b : bonesTransforms)
            if (b) {
                for (const auto& j : b->object().all<::joint>()) world().destroyNow(j);
                for (const auto& r : b->object().all<rigidBody>()) world().destroyNow(r);
                for (const auto& c : b->object().all<collider>()) world().destroyNow(c);
            }
    for (const auto& b : bones)
        if (b->boneTransform) {
            destroyFirst<::joint>(b->boneTransform->object());
            destroyFirst<rigidBody>(b->boneTransform->object());
            destroyFirst<collider>(b->boneTransform->object());
        }
    ragdollAdded = false;
    return true;
}

bool ragdollBuilder::removeRagdollFromEditor() {
    if (!removeRagdoll()) return false;
    bones.clear();
    bonesTransforms.clear();
    updateRagdollActivatorParts();
    return true;
}

void ragdollBuilder::setRagdollCollidersState(bool state) {
    if (animator)
        for (const auto& b : bones)
            if (b->boneCollider) b->boneCollider->setEnabled(state);
}

void ragdollBuilder::updateRagdollActivatorParts() {
    if (!mainRagdollActivator) return;
    collectBodyParts(*mainRagdollActivator);
    logInformation("Ragdoll Activator components assigned and updated", this);
}
