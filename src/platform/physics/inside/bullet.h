#pragma once
#include "platform/math/math.h"
#include <btBulletDynamicsCommon.h>

// Bullet's numbers mean the same as ours: x right, y up, z forward.
inline btVector3 toBullet(vector3 v) { return {v.x, v.y, v.z}; }

inline btQuaternion toBullet(rotation r) { return {r.x, r.y, r.z, r.w}; }

inline vector3 fromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

inline rotation fromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

/// How near to each other surfaces count as touching. The game's rules for ground go down to 0.02.
inline constexpr float shapeMargin = 0.002f;
