/*
 * Reads Detour's float triples as vectors, and makes the matching free function part of an owner's
 * type, so that they can't be mixed up.
 */
#pragma once
#include "platform/math/math.h"
#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <memory>

inline vector3 fromDetour(const float* f) { return {f[0], f[1], f[2]}; }

/// Frees what Recast and Detour have allocated.
template <auto F>
struct freedBy {
    template <class T>
    void operator()(T* t) const {
        F(t);
    }
};
template <class T, auto F>
using owned = std::unique_ptr<T, freedBy<F>>;
