#pragma once
#include "platform/graphics/frustum.h"
#include "platform/graphics/inside/joinedMeshes.h"
#include "platform/graphics/inside/sceneUniforms.h"
#include "platform/graphics/skinnedRenderer.h"
#include "platform/scene/scene.h"
#include <span>
#include <unordered_set>

inline constexpr int renderWatcherIndex = 1;  ///< The picture's number among those who watch transforms.

bounds worldBounds(const bounds&, const transform&);  ///< A box that was turned, scaled and moved, along the world's axes again.

/// The boxes around objects and the objects' layers, eight at a time side by side, so that culling runs through them quickly.
class boxList {
public:
    using float8 __attribute__((vector_size(32), aligned(16))) = float;
    using uint32x8 __attribute__((vector_size(32), aligned(16))) = unsigned;

    struct eightBoxes {
        float8 x{}, y{}, z{}, halfX{}, halfY{}, halfZ{};
        uint32x8 layers{};
    };

    void setSize(int count) { groups.resize((count + 7) / 8); }

    void set(int i, const bounds& b, unsigned layerBit) {
        eightBoxes& e = groups[i / 8];
        i %= 8;
        e.x[i] = b.center.x, e.y[i] = b.center.y, e.z[i] = b.center.z, e.halfX[i] = b.halfSize.x, e.halfY[i] = b.halfSize.y,
        e.halfZ[i] = b.halfSize.z;
        e.layers[i] = layerBit;
    }

    bounds at(int i) const {
        const eightBoxes& e = groups[i / 8];
        i %= 8;
        return {{e.x[i], e.y[i], e.z[i]}, {e.halfX[i], e.halfY[i], e.halfZ[i]}};
    }

    unsigned layerBit(int i) const { return groups[i / 8].layers[i % 8]; }

    std::vector<eightBoxes> groups;
};

/// All meshes of the scene, ready to be drawn: parts with the same mesh and material lie together, so that one call
/// draws them all. Only what changed since the last frame is touched. What has looked the same for a second is joined even
/// with other meshes: if it rests, with those of its material on the same piece of ground, else with all that move.
class batches {
public:
    /// For the shaders: matrix rows, or its first joint.
    struct alignas(64) instance {
        sceneUniforms::vec4 x, y, z;
        color tint;
    };

    /// A square of ground and the layer of what rests there; or all of it, for what moves. What a full joined mesh has no room for
    /// gets the next one.
    struct cell {
        int x = 0, z = 0, layer = -1, meshIndex = 0;
        bool isDynamic = false;
        bool operator==(const cell&) const = default;
    };

    /// What all in a batch have in common.
    struct batchKey {
        ref<mesh> batchMesh;  ///< None for different ones, which are joined.
        ref<material> batchMaterial;
        int part = 0;
        bool castsShadow = true, isSkinned = false, mirrored = false;
        cell batchCell{};  ///< Where joined ones are.
        bool operator==(const batchKey&) const = default;
    };

    struct alignas(64) batch : batchKey {
        // Out of sight only these are read: the boxes, and what is computed for all of them together on demand.
        boxList boxes;         // one for each object
        unsigned version = 0;  ///< Another number after each change.
        mutable unsigned boundsVersion = ~0u, layerUnion = 0, layerIntersection = 0;
        mutable bounds totalBounds;
        std::unique_ptr<joinedMeshes> joinedMesh;  ///< In place of `batchMesh`.
        std::vector<instance> instances;
        std::vector<int> entryIndices;  // entries; -1 where one has left the joined mesh
        mutable shared<class gpuBatch> gpuCopy;

        int size() const { return static_cast<int>(instances.size()); }

        void resize(int count) {
            for (int i = count; i < size(); ++i) boxes.set(i, {}, 0);  // eight are tested at once, and nobody may pass there
            boxes.setSize(count);
            instances.resize(count), entryIndices.resize(count);
        }

        bool hasMesh() const { return batchMesh || joinedMesh; }

        bool isStatic() const { return joinedMesh && !batchCell.isDynamic; }
    };

    enum viewers : unsigned char { byCamera = 1, bySun = 2 };

    void add(meshRenderer&);
    void remove(meshRenderer&);
    void invalidate(meshRenderer&);  ///< Its mesh, materials, colour or shadow.
    void invalidate(const mesh&);
    static void invalidate(const material&);  ///< Costs nothing later on if no mesh is drawn with it.
    /// Takes in all that happened since its last call. Skeletons wait if nobody looks at their layers.
    void update(layerMask seenLayers = layerMask::all);
    void onNewScene();  ///< What comes with a scene is at rest until it moves.

    const std::vector<std::unique_ptr<batch>>& all() const { return batches_; }

    /// Whoever is visible from there is seen until `clearViews`.
    void addView(const frustum& volume, layerMask layers, viewers viewer = byCamera) { views_.push_back({volume, layers, viewer}); }

    /// How much of a batch the last view sees; `visibleInBatch` then has that, unless it is all, or drawn as a whole.
    frustum::overlap cull(const batch&);

    const std::vector<int>& visibleInBatch() const { return visibleInBatch_; }

    void clearViews() { views_.clear(); }

    bool isSeen(int entryIndex, int viewerMask) const;  ///< By any of these viewers.

    int batchListVersion() const { return batchListVersion_; }  ///< Rises when a batch comes or goes.

    unsigned version() const { return version_; }  ///< Rises when anything changes.

    unsigned staticVersion() const { return staticVersion_; }  ///< Rises when something comes to rest or leaves it.

    meshRenderer& rendererOf(int entry) const { return *renderers_[entry]; }

    static constexpr int texelsPerRow = 192;  ///< A texel holds four numbers.

    const std::vector<sceneUniforms::vec4>& jointTexels() const { return jointTexels_; }  ///< In whole rows.

    unsigned jointsVersion() const { return jointsVersion_; }  ///< Rises with each update.

private:
    struct batchSlot {
        int batch, index;
    };

    struct view {
        frustum volume;
        layerMask layers;
        viewers viewer;
    };

    /// What a moved mesh needs, in one cache line.
    struct alignas(64) entry {
        sceneObject* object = nullptr;
        int firstSlot = 0, slotCount = 0, slotCapacity = 0;  // of its parts' places, which all lie together
        bounds meshBounds;                                   // of its mesh
        int nextOnObject = -1;                               // another one on the same object
        bool isQueued = false, isSkinned = false;            // those with joints are posed in each frame
        enum class joinKind : unsigned char { none, resting, moving } joinedAs = joinKind::none;

        enum : unsigned char { moved = 1, edited = 2 };

        unsigned char recentChanges = 0;
    };

    struct batchKeyHash {
        std::size_t operator()(const batchKey&) const;
    };

    std::span<batchSlot> slotsOf(int entry) {
        return {slots_.data() + entries_[entry].firstSlot, static_cast<std::size_t>(entries_[entry].slotCount)};
    }

    void rebatch(int entryIndex);
    void removeFromBatches(int entryIndex);
    void updateInstance(int entryIndex);
    int findOrAddBatch(int entryIndex, int part, const ref<material>& mat);
    void updateJoinKinds();
    void queueRebatch(int entryIndex);
    void handleMaterialChanges();
    ref<material> findOrAddCommonMaterial(const material&);
    void updateJoints();
    int& firstEntryOn(handle transform);

    std::vector<std::unique_ptr<batch>> batches_;
    std::unordered_map<batchKey, int, batchKeyHash> batchByKey_;
    std::vector<int> emptyBatches_, emptyEntries_, rebatchQueue_;
    componentList<skinnedRenderer> skinned_;
    std::vector<entry> entries_;
    std::vector<batchSlot> slots_;
    std::vector<meshRenderer*> renderers_;    // for each entry; null where it is free
    std::vector<int> firstEntryByTransform_;  // slot of the transform: its first entry, or -1
    std::vector<handle> changedMeshes_;
    std::vector<ref<material>> commonMaterials_;  // of joined meshes
    int batchListVersion_ = 0;
    unsigned version_ = 0, staticVersion_ = 0, handledMaterialVersion_ = 0;
    double nextJoinTime_ = 0;
    unsigned jointsVersion_ = 0;
    std::vector<sceneUniforms::vec4> jointTexels_;
    inline static std::unordered_set<unsigned> drawnMaterialSlots_;  // slots: other materials may change all the time
    inline static bool materialsChanged_ = false;
    std::vector<view> views_;
    std::vector<int> visibleInBatch_, visibilityFlags_;  // the latter by object: 1 or 0
};
