#pragma once
#include "platform/scene/component.h"

/// A path of cubic curves in its object's own space, sampled from 0 to 1. Points 0, 3, 6 … are the ends of the curves,
/// the two between them their handles.
class BezierSpline : public component {
public:
    enum class BezierControlPointMode { Aligned, Free, Mirrored };

    struct splinePointInfo {
        std::string Name;
        vector3 point;
        BezierControlPointMode mode = BezierControlPointMode::Aligned;
    };

    std::vector<shared<splinePointInfo>> splinePointList;  ///< For tools.
    std::vector<ref<transform>> lookDirectionList;         ///< One a curve: the orientation of what follows the path.
    int selectedIndex = -1;
    float directionScale = 0.5f;
    float newPointOffset = 0.2f;
    float newPointBezierOffset = 0.2f;
    float handleSize = 0.04f, pickSize = 0.06f;
    bool showGizmo = false, showLookDirectionGizmo = false;
    float lookDirectionGizmoRadius = 0.05f, lookDirectionArrowLength = 1;
    std::vector<vector3> points;                ///< 3 × curves + 1.
    std::vector<BezierControlPointMode> modes;  ///< Of the curves' ends.
    bool loop = false;

    int ControlPointCount() const { return static_cast<int>(points.size()); }

    int CurveCount() const { return points.empty() ? 0 : (ControlPointCount() - 1) / 3; }

    // In the world; t below 0 counts as 0, above 1 as 1.
    vector3 GetPoint(float t) const;
    vector3 GetVelocity(float t) const;

    vector3 GetDirection(float t) const { return normalized(GetVelocity(t)); }

    int getPointIndex(float t) const;
    ref<transform> GetLookTransform(float t) const;
    vector3 GetLookDirection(float t) const;  ///< Its local angles.
    void setInitialSplinePoint(vector3 position);
    void setFinalSplinePoint(vector3 position);

    static vector3 GetPoint(vector3 p0, vector3 p1, vector3 p2, vector3 p3, float t);
    static vector3 GetFirstDerivative(vector3 p0, vector3 p1, vector3 p2, vector3 p3, float t);
    static vector3 GetPoint(vector3 p0, vector3 p1, vector3 p2, float t);
    static vector3 GetFirstDerivative(vector3 p0, vector3 p1, vector3 p2, float t);

    // Shaping the path, for tools.
    bool Loop() const { return loop; }

    void setLoop(bool value);

    vector3 GetControlPoint(int index) const { return points.at(index); }

    void SetControlPoint(int index, vector3 point);

    BezierControlPointMode GetControlPointMode(int index) const { return modes.at((index + 1) / 3); }

    void SetControlPointMode(int index, BezierControlPointMode mode);
    void AddCurve(int index, bool addingAtTheEnd);
    void removeCurve(int index);
    void Reset();
    void alignLookDirection(bool adjustPositionAndRotation);

    void setSelectedIndex(int index) { selectedIndex = index; }

private:
    // the curve's first point and how far along it
    struct curveParameter {
        int first;
        float t;
    };

    curveParameter curveAt(float t) const;
    void EnforceMode(int index);
};
