#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/inside/batches.h"
#include "platform/graphics/inside/billboards.h"
#include "platform/graphics/inside/gpuAssets.h"
#include "platform/graphics/overlay.h"

class lightSource;
class surroundings;
class worldText;

/// Draws the scene at the end of each frame. Without a window it still keeps account of what is visible.
class renderSystem : public frameSystem {
public:
    void startFrame() override;  ///< Handles the window's events and passes input on.
    void animate(float seconds) override;
    void present() override;

    void sceneCleared() override { sceneBatches.onNewScene(); }

    batches sceneBatches;
    componentList<renderer> meshlessRenderers;  ///< Renderers without a mesh, except texts.

    /// What culling reads of a text: most are unseen, and hardly any moves.
    struct textEntry {
        worldText* text;
        bounds box;
    };

    std::vector<textEntry> texts;
    static constexpr int textWatcherIndex = 3;  ///< For `addWatcher`.
    componentList<camera> cameras;
    componentList<lightSource> lights;
    componentList<surroundings> activeSurroundings;

    void addOverlay(overlay& l) { overlays_.push_back(&l); }

    void retireMaterials(std::vector<ref<material>>);  ///< Materials whose renderer is gone.

    void drawCamera(camera&);  ///< Into its own target, or over the picture of the screen.

    const renderTarget* screenPicture() const { return screenPicture_.get(); }  ///< The last picture; none before the first.

    int drawCalls() const { return drawCalls_; }  ///< Of the last frame, without the interface.

    void releaseGpu();             ///< The window closes.
    bool isDrawingEnabled = true;  ///< Otherwise the screen's picture stays as it is.

private:
    struct meshDraw {
        const batches::batch* batch;
        int firstInstance, count;  // among `instances_`; -1: the whole batch
    };

    // a mesh, or a run of sprites
    struct transparentDraw {
        int order;
        float distance;
        const batches::batch* batch;
        int instanceOrRun;
        renderer* quadRenderer = nullptr;
    };

    void prepareView(const camera&);  // also when nothing is drawn: whom it sees is posed
    void collectVisible(const camera&, const matrix4& toClip);
    void drawScreen();
    void notifyVisibility();
    void discardRetiredMaterials();
    void setSceneUniforms(const camera&, const matrix4& toClip);
    void addSunView(const camera&);
    void prepareShadows(const camera&);
    void uploadVisible();  // what `collectVisible` found
    void drawShadows();
    void drawSky();
    enum class renderPass { surface, shadow, outline };
    static shaderVariant variantOf(const batches::batch&, renderPass);
    void drawMeshes(const std::vector<meshDraw>&, renderPass);
    void drawMesh(const meshDraw&, const batches::batch*& previous, renderPass);
    void drawOutlined();
    void addDraw(std::vector<meshDraw>&, const batches::batch&, frustum::overlap);
    void drawCameraQuads(const billboards::quadRun&);
    void drawTransparent();
    void runImagePasses(camera&, renderTarget&, const int viewport[4]);
    shared<renderTarget> acquireTarget(int width, int height);

    std::vector<overlay*> overlays_;

    struct retiredMaterial {
        ref<material> mat;
        double until;
    };

    std::vector<retiredMaterial> retiredMaterials_;

    struct visibilityListener {
        ref<component> listener;
        bool isVisible;
    };

    // components that want to know whether their object is visible
    std::vector<visibilityListener> visibilityListeners_, visibilityChanges_;
    int drawCalls_ = 0, drawCallsSoFar_ = 0;

    // What the camera sees now; kept for their capacity.
    std::vector<meshDraw> opaque_, outlined_, staticCasters_, movingCasters_;  // the last two throw shadows
    std::vector<transparentDraw> transparentDraws_;
    std::vector<batches::instance> instances_;
    std::vector<const batches::batch*> batchesByMaterial_;  // by material, so that little changes from call to call
    int sortedBatchesVersion_ = -1;
    unsigned uploadedJointsVersion_ = 0;
    bool areShadowsUpToDate_ = false;  // needn't be drawn anew
    billboards cameraQuads_;

    std::vector<shared<renderTarget>> targetPool_, resolvedTargetPool_;
    shared<renderTarget> screenTarget_;                        // while cameras draw on it
    std::vector<shared<class pingPongTargets>> pingPongPool_;  // for `imageDrawn`
    std::unique_ptr<renderTarget> screenPicture_;
    struct gpuResources;
    shared<gpuResources> gpu_;
    sceneUniforms uniforms_;
};

renderSystem& rendering();
