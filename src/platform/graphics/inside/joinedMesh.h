#pragma once
#include "platform/graphics/material.h"
#include "platform/graphics/mesh.h"

/// Things that stand still close together and look alike, as a single mesh, so that one call draws them all. Its corners know
/// the number of their thing, and the shaders read from a list where that one stands. So whoever leaves leaves only a gap in
/// the list, and his corners wait there for him or for another one of his shape, until no other place is left.
class joinedMesh {
public:
    static constexpr int mostThings = 256;    ///< As many as the shaders' list has; see data/shaders/frame/vertex.glsl.
    int enter(const ref<mesh>&, int part, const ref<material>& itsLook);    ///< Its number.
    void leave(int number);
    bool hasRoomFor(const ref<mesh>& shape, int part) const { return numberFor(shape, part) < mostThings; }
    bool isEmpty() const { return !count_; }
    const meshOnCard& onCard();               ///< Made anew when a new shape has come.

    struct thing {
        ref<mesh> shape;
        int part = 0;
        unsigned changes = 0;
        ref<material> look;
        bool isThere = false;
        bool isOutdated() const { return !shape || changes != shape->changes(); }
        bool isLike(const ref<mesh>& other, int itsPart) const { return shape == other && part == itsPart && !isOutdated(); }
    };
    const std::vector<thing>& things() const { return things_; }
    const std::vector<ref<material>>& looks() const { return looks_; }    ///< Each that one of them has, or had.

private:
    int numberFor(const ref<mesh>&, int part) const;
    std::vector<thing> things_;
    std::vector<ref<material>> looks_;
    int count_ = 0;
    bool isComplete_ = false;                 // the card has all of them
    shared<meshOnCard> onCard_;
};
