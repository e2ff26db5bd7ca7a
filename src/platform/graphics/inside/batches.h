#pragma once
#include "platform/graphics/inside/joinedMesh.h"
#include "platform/graphics/inside/scenery.h"
#include "platform/graphics/skinnedRenderer.h"
#include "platform/scene/scene.h"
#include <span>
#include <unordered_set>

inline constexpr int pictureWatch = 1;         ///< The picture's number among those who watch transforms.

/// What a camera or the sun's shadow sees.
class visibleSpace {
public:
    explicit visibleSpace(const matrix4& toClip);
    enum class part { none, some, all };
    part sees(const bounds&) const;           ///< "Some" may also be said of a box just outside.

private:
    friend class batches;
    scenery::four rows_[4], reach_[4];        // of the matrix; the same without signs
};

bounds placed(const bounds&, const transform&);   ///< A box that was turned, scaled and moved, along the world's axes again.

/// The boxes around objects and the objects' layers, eight at a time side by side, so that culling runs through them quickly.
class boxList {
public:
    using floats __attribute__((vector_size(32), aligned(16))) = float;
    using bits __attribute__((vector_size(32), aligned(16))) = unsigned;
    struct eight { floats x{}, y{}, z{}, halfX{}, halfY{}, halfZ{}; bits layers{}; };
    void setSize(int count) { all.resize((count + 7) / 8); }
    void set(int i, const bounds& b, unsigned layer) {
        eight& e = all[i / 8];
        i %= 8;
        e.x[i] = b.center.x, e.y[i] = b.center.y, e.z[i] = b.center.z, e.halfX[i] = b.halfSize.x, e.halfY[i] = b.halfSize.y, e.halfZ[i] = b.halfSize.z;
        e.layers[i] = layer;
    }
    bounds at(int i) const {
        const eight& e = all[i / 8];
        i %= 8;
        return {{e.x[i], e.y[i], e.z[i]}, {e.halfX[i], e.halfY[i], e.halfZ[i]}};
    }
    unsigned layer(int i) const { return all[i / 8].layers[i % 8]; }
    std::vector<eight> all;
};

/// All meshes of the scene, ready to be drawn: parts with the same mesh and material lie together, so that one call
/// draws them all. Only what changed since the last frame is touched. What has looked the same for a second is joined even
/// with other meshes: if it rests, with those of its material on the same piece of ground, else with all that move.
class batches {
public:
    struct alignas(64) object { scenery::four x, y, z; color tint; };   ///< The rows of its matrix, as the shaders take them.
    /// A square of ground and the layer of what rests there; or all of it, for what moves. What a full joined mesh has no room for
    /// gets the next one.
    struct ground {
        int x = 0, z = 0, layer = -1, crowd = 0;
        bool moves = false;
        bool operator==(const ground&) const = default;
    };
    /// What all in a batch have in common.
    struct kind {
        ref<mesh> shape;                      ///< None for different ones, which are joined.
        ref<material> look;
        int part = 0;
        bool casts = true, joints = false, mirrored = false;
        ground on{};                          ///< Where joined ones are.
        bool operator==(const kind&) const = default;
    };
    struct alignas(64) batch : kind {
        // All of it that is read when it is out of sight: its boxes, and what is worked out for all of them together when somebody asks.
        boxList boxes;                        // one for each object
        unsigned version = 0;                 ///< Another number after each change.
        mutable unsigned measured = ~0u, anyLayer = 0, everyLayer = 0;
        mutable bounds whole;
        std::unique_ptr<joinedMesh> joined;   ///< In place of `shape`.
        std::vector<object> objects;
        std::vector<int> owners;              // -1 where a thing has left the joined mesh
        mutable shared<class batchOnCard> onCard;
        int size() const { return static_cast<int>(objects.size()); }
        void resize(int count) {
            for (int i = count; i < size(); ++i) boxes.set(i, {}, 0);     // eight are tested at once, and nobody may pass there
            boxes.setSize(count);
            objects.resize(count), owners.resize(count);
        }
        bool hasShape() const { return shape || joined; }
        bool rests() const { return joined && !on.moves; }
    };

    enum viewers : unsigned char { byCamera = 1, bySun = 2 };

    void enter(meshRenderer&);
    void leave(meshRenderer&);
    void changed(meshRenderer&);              ///< Its mesh, materials, colour or shadow.
    void changed(const mesh&);
    static void changed(const material&);     ///< Costs nothing later on if no mesh is drawn with it.
    /// Takes in all that happened since its last call. Skeletons wait if nobody looks at their layers.
    void update(layerMask seen = layerMask::all);
    void sceneIsNew();                        ///< What comes with a scene is at rest until it moves.

    const std::vector<std::unique_ptr<batch>>& all() const { return batches_; }
    /// Whoever is visible from there is seen until `forgetSeen`.
    void lookFrom(const visibleSpace& space, layerMask layers, viewers by = byCamera) { views_.push_back({space, layers, by}); }
    /// How much of a batch is visible from there; `visible` then has the places of what is, unless it is all, or drawn as a whole.
    visibleSpace::part look(const batch&);
    const std::vector<int>& visible() const { return visible_; }
    void forgetSeen() { views_.clear(); }
    bool isSeen(int entry, int by) const;     ///< By any of these viewers.
    int changes() const { return changes_; }  ///< Rises when a batch comes or goes.
    unsigned version() const { return version_; }     ///< Rises when anything changes.
    unsigned restVersion() const { return restVersion_; }     ///< Rises when something comes to rest or leaves it.
    meshRenderer& owner(int entry) const { return *who_[entry]; }
    static constexpr int jointsInRow = 192;   ///< A texel holds four numbers.
    const std::vector<scenery::four>& joints() const { return joints_; }     ///< In whole rows.
    unsigned poses() const { return poses_; }  ///< Rises with each update.

private:
    struct place { int batch, index; };
    struct view { visibleSpace space; layerMask layers; viewers by; };
    /// All that a move needs of it, in one cache line.
    struct alignas(64) entry {
        sceneObject* object = nullptr;
        int first = 0, parts = 0, room = 0;   // of its parts' places, which all lie together
        bounds shape;                         // of its mesh
        int next = -1;                        // another one on the same object
        bool changed = false, hasJoints = false;  // those with joints are posed in each frame
        enum class company : unsigned char { none, resting, moving } in = company::none;
        enum : unsigned char { moved = 1, written = 2 };
        unsigned char since = 0;              // things were last joined
    };
    struct kindHash { std::size_t operator()(const kind&) const; };
    std::span<place> partsOf(int entry) { return {places_.data() + entries_[entry].first, static_cast<std::size_t>(entries_[entry].parts)}; }
    void build(int entry);
    void remove(int entry);
    void pose(int entry);
    int batchFor(int entry, int part, const ref<material>& look);
    void join();
    void buildLater(int entry);
    void wakeChangedLooks();
    ref<material> commonLook(const material&);
    void poseJoints();
    int& firstOn(identity transform);

    std::vector<std::unique_ptr<batch>> batches_;
    std::unordered_map<kind, int, kindHash> byKind_;
    std::vector<int> emptyBatches_, emptyEntries_, changed_;
    memberList<skinnedRenderer> skinned_;
    std::vector<entry> entries_;
    std::vector<place> places_;
    std::vector<meshRenderer*> who_;          // for each entry; null where it is free
    std::vector<int> byTransform_;            // slot of the transform: its first entry, or -1
    std::vector<identity> changedMeshes_;
    std::vector<ref<material>> commonLooks_;  // of joined meshes
    int changes_ = 0;
    unsigned version_ = 0, restVersion_ = 0, looks_ = 0;
    double joinDue_ = 0;
    unsigned poses_ = 0;
    std::vector<scenery::four> joints_;
    inline static std::unordered_set<unsigned> drawnLooks_;     // slots: other materials may change all the time
    inline static bool looksChanged_ = false;
    std::vector<view> views_;
    std::vector<int> visible_, passes_;       // the latter by object: 1 or 0
};
