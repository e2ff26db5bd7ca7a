#pragma once
#include "platform/graphics/meshRenderer.h"
#include "platform/scene/component.h"

/// Shows on the ground what somebody sees: a fan that ends where obstacles hide the rest, and may turn to the colour of alarm.
class fieldOfViewMeshSystem : public component {
public:
    struct viewCastInfo {
        bool hit = false;
        vector3 point;
        float dst = 0;
        float angle = 0;  ///< About the object's up; standing upright, its heading in the world.
    };

    /// Both sides of an obstacle's edge; zero where none was found.
    struct edgeInfo {
        vector3 pointA, pointB;
    };

    bool fieldOfViewActive = false;
    color originalColor, alertColor = color::red;
    float viewRadius = 0;
    float viewAngle = 0;
    layerMask obstacleMask{1};
    float meshResolution = 0;         ///< Rays for each degree.
    int edgeResolveIterations = 0;    ///< Each halves the error at edges.
    float edgeDstThreshold = 0;       ///< Two obstacles, when one is that much farther away.
    float maskCutawayDst = 0.1f;      ///< How far the outline reaches into obstacles.
    bool useObstacleRaycast = false;  ///< Off: nothing hides anything.
    ref<meshRenderer> mainMeshRenderer;
    int stepCount = 0;
    float stepAngleSize = 0;
    std::vector<vector3> viewPoints;  ///< The outline, in the world.

    void setActiveState(bool state);

    void setRegularColor() { setMaterialColor(originalColor); }

    void setAlertColor() { setMaterialColor(alertColor); }

    void setMaterialColor(color newColor);
    viewCastInfo ViewCast(float globalAngle) const;
    edgeInfo FindEdge(const viewCastInfo& minViewCast, const viewCastInfo& maxViewCast) const;

private:
    void created() override;
    void start() override;
    void lateFrame() override;
    void findOutline();
    void buildMesh();
    bool isSimilarDepth(const viewCastInfo&, const viewCastInfo&) const;

    rotation ownTilt() const { return rotation::between(vector3::up, object().transform.up()); }  // from the world's to its own
};
