#pragma once
#include "platform/scene/sceneObject.h"

class mesh;

/// The marks that sliding tyres leave, of all vehicles of a scene. It remembers so many pieces, and forgets the oldest.
class skidsManager : public component {
public:
    struct markSection {
        vector3 position, normal, positionLeft, positionRight;
        vector3 tangent;
        float intensity = 0;
        int lastIndex = -1;  ///< The piece before it; -1: it begins a mark.
    };

    bool skidsEnabled = true;
    int maxMarks = 1000;
    float markWidth = 0.3f, groundOffset = 0.02f;
    ref<sceneObject> originalMesh;  ///< Shows them, by the material of its `meshRenderer`.

    int numMarks = 0;  ///< That there have ever been.
    /// Lays a piece that goes on from `lastIndex`. Answers its number; -1: none was laid.
    int AddSkidMark(vector3 pos, vector3 normal, float intensity, int lastIndex);

    void setSkidsEnabledState(bool state) { skidsEnabled = state; }

protected:
    void created() override;
    void lateFrame() override;

private:
    markSection& sectionByNumber(int number) { return skidmarks[number % skidmarks.size()]; }

    std::vector<markSection> skidmarks;
    bool updated = false;
    ref<mesh> currentMesh;
};
