#pragma once
#include "platform/graphics/inside/font.h"
#include "platform/graphics/renderer.h"

/// What is made anew for each camera: quads in the world that turn toward it.
class spriteList {
public:
    vector3 eye, right, up, forward;          ///< The camera's place and axes.
    const class visibleSpace* space = nullptr;  ///< What it sees, while sprites are added.
    float closeness = 1;                      ///< How much larger than to a usual eye all looks through it.

    struct corner { vector3 at; vector2 place; std::uint32_t tint; };
    struct run { ref<material> look; int first, count; bool letters = false; };
    std::vector<corner> corners;
    std::vector<run> runs;
    /// A run of letters that gives way to nearer ones: its middle and half its size as the view sees them, one metre ahead.
    struct headline { float away; vector2 middle, halfSize; int run; };
    std::vector<headline> headlines;

    void clear();
    int begin(const renderer&);               ///< Its quads follow, drawn together: the number of their run.
    void quad(vector3 bottomLeft, vector3 topLeft, vector3 topRight, vector3 bottomRight, vector2 from, vector2 to, color);
    /// The last quads once more, so far aside and in another colour.
    void again(int count, vector3 aside, color);
    /// The next piece of a band through the world, turned toward the camera; the first point only begins it.
    struct bandPoint { vector3 at; float width; color tint; float along; };
    void band(const bandPoint* points, int count);

    void fadeCoveredHeadlines();

private:
    void add(const std::array<corner, 4>&);
};
