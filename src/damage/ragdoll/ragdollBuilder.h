#pragma once
#include "platform/math/shapes.h"
#include "platform/scene/component.h"

class animator;
class characterJoint;
class frictionMaterial;
class ragdollActivator;
class rigidBody;

/// What the limbs of a limp body are like.
struct ragdollProportions {
    bool setSameMassToEachBone = false;
    float totalMass = 70;                ///< Kilograms.
    ref<frictionMaterial> limbMaterial;  ///< Who falls on hands and knees that slide away doesn't stay propped up on them.
    bool assignBonesManually = false;    ///< The eleven bones as they are set here, once.
    float hipsScale = 1, upperLegsScale = 0.2f, lowerLegsScale = 0.2f, upperArmsScale = 0.25f, lowerArmsScale = 0.2f, spineScale = 1,
          headScale = 1;
    float hipsMassPercentage = 20, upperLegsMassPercentage = 9, lowerLegsMassPercentage = 8, upperArmsMassPercentage = 7,
          lowerArmsMassPercentage = 6, spineMassPercentage = 10, headMassPercentage = 10;

    bool operator==(const ragdollProportions&) const = default;
};

/// Makes a body able to fall limp: eleven of its bones get a shape, a mass and a joint to the bone they hang on. It works
/// when the body's data has been read, and anew when a scene says otherwise; copies have the outcome.
class ragdollBuilder : public component, public ragdollProportions {
public:
    struct boneParts {
        std::string name;
        ref<transform> boneTransform;
        ref<characterJoint> joint;
        ref<transform> parent;     ///< The bone that it hangs on; none for the pelvis.
        std::string colliderType;  ///< "capsule", or empty for the trunk and the head.
        vector3 axis, swingAxis;   ///< In the world, as the body stands when it is built.
        vector2 limits;            ///< Of the twist: low and high, degrees.
        float swingLimit = 0;
        float scale = 0;  ///< A capsule's radius as a share of its length.
        float mass = 0;   ///< First its percentage, then its kilograms.
        float childrenMass = 0;
        std::vector<ref<transform>> children;
        ref<collider> boneCollider;
        ref<rigidBody> boneRigidbody;
    };

    ref<::animator> animator;
    ref<ragdollActivator> mainRagdollActivator;
    ref<transform> head, rightElbow, leftElbow, rightArm, leftArm, middleSpine, pelvis, rightHips, leftHips, rightKnee, leftKnee;
    bool ragdollAdded = false;
    std::vector<shared<boneParts>> bones;
    std::vector<ref<transform>> bonesTransforms;

    bool createRagdoll();  ///< False when a bone is missing.
    bool removeRagdoll();
    bool removeRagdollFromEditor();
    void getCharacterBones();
    void getCharacterBonesFromEditor();
    bool checkAllBonesFound() const;
    void addBonesTransforms();

    void enableRagdollColliders() { setRagdollCollidersState(true); }

    void disableRagdollColliders() { setRagdollCollidersState(false); }

    void setRagdollCollidersState(bool state);
    void updateRagdollActivatorParts();

    void getAnimator(ref<::animator> anim) { animator = anim; }

    void setRagdollActivator(ref<ragdollActivator> newRagdollActivator) { mainRagdollActivator = newRagdollActivator; }

    shared<boneParts> getBoneParent(const std::string& boneName) const;

    // Axes of a bone's frame are numbered from 0; of equals the first one counts.
    static int getCorrectAxis(vector3 point, bool biggest);   ///< Along which the point lies farthest, or least far.
    static vector3 getDirectionAxis(vector3 point);           ///< The farthest one, toward the point.
    void getOrientation(vector3 point);                       ///< The farthest one and how far, into `direction` and `distance`.
    bounds getColliderSize(ref<transform> relativeTo) const;  ///< Of the trunk: as thick as half its longest side is long.
    /// Cut at the place of `clipTransform`: away goes what lies above it, or with `below` what lies below.
    bounds adjustColliderScale(bounds box, ref<transform> relativeTo, ref<transform> clipTransform, bool below) const;
    int direction = 0;
    float distance = 0;

private:
    void dataLoaded() override;

    void copiedFrom(const component& from) override { builtProportions = dynamic_cast<const ragdollBuilder&>(from).builtProportions; }

    void findBodyAxes();
    void addBone(const boneParts& parts, const std::string& name, ref<transform> bone, const std::string& parentName);
    void addPair(boneParts parts, ref<transform> left, ref<transform> right, const std::string& parentName);
    vector3 bendingAxis(const transform& limb) const;
    void describeBones();
    void buildRagdollComponents();
    void addCapsule(const boneParts&);
    void addTrunkColliders();
    void addHeadCollider();

    ragdollProportions builtProportions;
    bool canBeCreated = false;
    vector3 vectorRight = vector3::right, vectorUp = vector3::up, vectorForward = vector3::forward;  // in the pelvis' frame
    vector3 worldRight = vector3::right, worldUp = vector3::up, worldForward = vector3::forward;
};
