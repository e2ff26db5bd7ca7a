#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class material;
class meshRenderer;
class renderer;
class rigidBody;
class shader;
class soundClip;

/// What all that breaks has in common: pieces that lie about, fade and vanish, and the whole with them.
class breakableObject : public component {
public:
    ref<shader> transparentShader;             ///< That the pieces fade with; none: the usual one.
    std::vector<ref<material>> rendererParts;  ///< Of the pieces.
    ref<rigidBody> mainRigidbody;              ///< None: its own.

    /// Free of what it was a part of, with a body of its own.
    static ref<rigidBody> detachPiece(sceneObject&);
    static void prepareFade(renderer&, ref<shader>& fadeShader,
            std::vector<ref<material>>& materials);  ///< Its materials join `materials`.
    /// A bit less of each in each frame, nothing after five seconds. Answers how many can still be seen.
    static std::size_t fadeAndCountVisible(const std::vector<ref<material>>& materials);

protected:
    void start() override;

    float ownImpactSpeed(const collision&) const;  ///< Its own, metres a second.
    void disableOriginal();                        ///< Neither seen nor felt any more, once its pieces are there.
    /// Of a template, where the whole was.
    std::vector<ref<meshRenderer>> spawnPieces(const ref<sceneObject>& piecesTemplate, const ref<soundClip>&);
    void flyApart(vector3 center, float force, float radius, forceMode);  ///< Each visible part, made ready to fade.
    void fadeAndDestroy(float& timeToRemove);                             ///< Then its pieces fade, and it is gone.
    void dieAndDropFromHands();
};
