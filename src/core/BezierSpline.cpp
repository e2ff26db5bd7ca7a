/*
 * Samples and edits a chain of cubic curves whose points lie in the spline's local space.
 * Neighbours share an end, so two curves take 7 points, and each end has a mode for the handles
 * beside it. Sampling turns t from 0 to 1 into a curve and a place on it, then converts the result
 * to world space. SetControlPoint and SetControlPointMode finish with EnforceMode, which brings
 * the opposite handle in line, and in a loop they write the first and last entries together.
 */
#include "core/BezierSpline.h"

vector3 BezierSpline::GetPoint(vector3 p0, vector3 p1, vector3 p2, vector3 p3, float t) {
    t = clamp01(t);
    const float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

// At t = 0 this is 3 * (p1 - p0), so the handle sets both direction and speed at its end.
vector3 BezierSpline::GetFirstDerivative(vector3 p0, vector3 p1, vector3 p2, vector3 p3, float t) {
    t = clamp01(t);
    const float u = 1 - t;
    return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
}

vector3 BezierSpline::GetPoint(vector3 p0, vector3 p1, vector3 p2, float t) {
    t = clamp01(t);
    const float u = 1 - t;
    return u * u * p0 + 2 * u * t * p1 + t * t * p2;
}

vector3 BezierSpline::GetFirstDerivative(vector3 p0, vector3 p1, vector3 p2, float t) {
    return 2 * (1 - t) * (p1 - p0) + 2 * t * (p2 - p1);
}

// Sampling

BezierSpline::curveParameter BezierSpline::curveAt(float t) const {
    // An index of -1 means that there is no curve; GetPoint then gives the object's position and
    // GetVelocity zero.
    if (CurveCount() == 0) return {-1, 0};
    t = clamp01(t);
    // The very end belongs to the last curve. Going on would yield a start index beyond it, with
    // no points to read.
    if (t >= 1) return {ControlPointCount() - 4, 1};
    // With 7 points, t = 0.75 gives 1.5: the second curve, which starts at point 3, halfway along.
    const float along = t * static_cast<float>(CurveCount());
    const int curve = toInt(along);
    return {curve * 3, along - static_cast<float>(curve)};
}

vector3 BezierSpline::GetPoint(float t) const {
    const auto [i, curveT] = curveAt(t);
    const ::transform& ownTransform = object().transform;
    return i < 0 ? ownTransform.position()
                 : ownTransform.pointToWorld(GetPoint(points[i], points[i + 1], points[i + 2], points[i + 3], curveT));
}

vector3 BezierSpline::GetVelocity(float t) const {
    const auto [i, curveT] = curveAt(t);
    return i < 0 ? vector3::zero
                 : object().transform.vectorToWorld(GetFirstDerivative(points[i], points[i + 1], points[i + 2], points[i + 3], curveT));
}

// Counts curve ends passed, not control points: with two curves, 0.4 gives 0, 0.5 gives 1 and 1
// gives 2. Entries of lookDirectionList are counted the same way.
int BezierSpline::getPointIndex(float t) const { return toInt(clamp01(t) * static_cast<float>(CurveCount())); }

ref<transform> BezierSpline::GetLookTransform(float t) const {
    if (lookDirectionList.empty()) return {};
    // A list shorter than the number of ends repeats its last entry.
    return lookDirectionList[clamp(getPointIndex(t), 0, static_cast<int>(lookDirectionList.size()) - 1)];
}

vector3 BezierSpline::GetLookDirection(float t) const {
    const auto look = GetLookTransform(t);
    return look ? look->localEulerAngles() : vector3::zero;
}

void BezierSpline::setInitialSplinePoint(vector3 position) {
    if (!points.empty()) points.front() = object().transform.pointToLocal(position);
}

void BezierSpline::setFinalSplinePoint(vector3 position) {
    if (!points.empty()) points.back() = object().transform.pointToLocal(position);
}

// Shaping

void BezierSpline::setLoop(bool value) {
    loop = value;
    if (!loop || points.empty() || modes.empty()) return;
    modes.back() = modes.front();
    // Writing the first point to itself copies it to the last one and aligns the handles across
    // the seam.
    SetControlPoint(0, points.front());
}

void BezierSpline::SetControlPoint(int index, vector3 point) {
    const int count = ControlPointCount();
    const vector3 delta = point - points.at(index);
    if (index % 3 == 0) {  // an end takes its handles along
        int before = index - 1, after = index + 1;
        // In a loop the first and last points are one place, so the twin moves too, and the handle
        // on its side comes along.
        if (loop && index == 0) before = count - 2, points[count - 1] = point;
        if (loop && index == count - 1) after = 1, points[0] = point;
        if (before >= 0) points[before] += delta;
        if (after < count) points[after] += delta;
    }
    points[index] = point;
    EnforceMode(index);
}

void BezierSpline::SetControlPointMode(int index, BezierControlPointMode mode) {
    // An end and the handles on both sides share a mode: points 2, 3 and 4 all give 1.
    const int modeIndex = (index + 1) / 3, last = static_cast<int>(modes.size()) - 1;
    modes.at(modeIndex) = mode;
    if (loop && modeIndex == 0) modes[last] = mode;
    if (loop && modeIndex == last) modes[0] = mode;
    EnforceMode(index);
}

/// The handle on the far side of a curve's end follows the near one, as the end's mode says.
void BezierSpline::EnforceMode(int index) {
    const int modeIndex = (index + 1) / 3, last = static_cast<int>(modes.size()) - 1, count = ControlPointCount();
    if (index < 0 || modeIndex > last || modes[modeIndex] == BezierControlPointMode::Free) return;
    // The ends of an open spline have one handle each, so there is nothing to align.
    if (!loop && (modeIndex == 0 || modeIndex == last)) return;
    const int middle = modeIndex * 3;
    // Steps over the seam of a loop: before the first point comes the last curve's second handle,
    // after the last point the first curve's first.
    const auto wrap = [count](int i) { return i < 0 ? count - 2 : i >= count ? 1 : i; };
    // The handle that was touched stays: for index 4 around end 3, point 4 is fixed and 2 follows.
    // If the end itself was given, the handle before it is the fixed one.
    const int fixed = wrap(index <= middle ? middle - 1 : middle + 1), enforced = wrap(index <= middle ? middle + 1 : middle - 1);
    vector3 tangent = points[middle] - points[fixed];
    // Aligned keeps the far handle's own length, otherwise it mirrors the near one. With the end
    // at 0, the near handle at -2 and the far one at 5, the far one stays at 5 or moves to 2.
    if (modes[modeIndex] == BezierControlPointMode::Aligned) tangent = normalized(tangent) * distance(points[middle], points[enforced]);
    points[enforced] = points[middle] + tangent;
}

void BezierSpline::Reset() {
    points.clear();
    for (int i = 1; i <= 4; ++i) points.push_back(vector3::forward * (newPointOffset * static_cast<float>(i)));
    modes = {BezierControlPointMode::Aligned, BezierControlPointMode::Aligned};
    selectedIndex = 0;
}

void BezierSpline::AddCurve(int index, bool addingAtTheEnd) {
    if (points.empty()) return Reset();
    // At least 1, because the new points continue from the one before index.
    index = clamp(index, 1, ControlPointCount());
    vector3 point = points[index - 1];
    for (int i = 0; i < 3; ++i) {
        point += vector3::forward * newPointOffset;
        points.insert(points.begin() + index + i, point);
    }
    // One more curve means one more end, which takes over the last mode.
    modes.push_back(modes.back());
    EnforceMode(index - 4);
    selectedIndex = addingAtTheEnd ? ControlPointCount() - 1 : index + 2;
    // The last point may be a new one, so the loop is closed again.
    if (loop) setLoop(true);
}

void BezierSpline::removeCurve(int index) {
    if (index < 0 || index >= ControlPointCount() || index % 3 != 0) return logInformation("This point can't be removed", this);
    if (ControlPointCount() < 5) return logInformation("At least two points must be configured for the spline", this);
    const bool isLast = index == ControlPointCount() - 1;
    // Removes an end together with its handles. Of 7 points, index 3 takes out 2 to 4; the first
    // end takes 0 to 2 and the last 4 to 6, so that whole curves remain.
    const int from = isLast ? index - 2 : std::max(index - 1, 0);
    points.erase(points.begin() + from, points.begin() + from + 3);
    if (index / 3 < static_cast<int>(modes.size())) modes.erase(modes.begin() + index / 3);
    selectedIndex = isLast ? index - 3 : index;
    // A single remaining curve is not kept as a loop.
    if (ControlPointCount() == 4) loop = false;
}

void BezierSpline::alignLookDirection(bool adjustPositionAndRotation) {
    for (std::size_t k = 0; k < lookDirectionList.size(); ++k) {
        if (!lookDirectionList[k]) continue;
        // Entry k belongs to the curve end at point k * 3; entries beyond the last end go to the
        // local origin.
        lookDirectionList[k]->setLocalPosition(k * 3 < points.size() ? points[k * 3] : vector3::zero);
        if (adjustPositionAndRotation) lookDirectionList[k]->setLocalRotation(rotation::identity);
    }
}
