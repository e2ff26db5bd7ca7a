#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/inside/batches.h"
#include "platform/graphics/inside/onCard.h"
#include "platform/graphics/inside/pictureLayer.h"
#include "platform/graphics/inside/spriteList.h"

class lightSource;
class surroundings;
class worldText;

/// Draws the scene at the end of each frame. Without a window it still keeps account of what is visible.
class pictureSystem : public frameSystem {
public:
    void readInput() override;                ///< The window's events; those of the devices go on to them.
    void animate(float seconds) override;
    void draw() override;
    void sceneCleared() override { meshes.sceneIsNew(); }

    batches meshes;
    memberList<renderer> sprites;             ///< Renderers without a mesh, but texts.
    /// All of a text that is read while it is out of sight: most are, and hardly any moves.
    struct sign { worldText* who; bounds box; };
    std::vector<sign> signs;
    static constexpr int signWatch = 3;       ///< Their number among those who watch transforms.
    memberList<camera> cameras;
    memberList<lightSource> lights;
    memberList<surroundings> surroundingsHere;
    void addLayer(pictureLayer& l) { layers_.push_back(&l); }
    void keepForAWhile(std::vector<ref<material>>);   ///< Materials whose renderer is gone.

    void drawCamera(camera&);                 ///< Into its own target, or over the picture of the screen.
    const drawTarget* shown() const { return shown_.get(); }   ///< The last picture; none before the first.
    int drawCalls() const { return drawCalls_; }      ///< Of the last frame, without the interface.
    void forgetCard();                        ///< The window closes.
    bool draws = true;                        ///< Otherwise the screen's picture stays as it is.

private:
    struct meshDraw { const batches::batch* of; int first, count; };  // first among `objects_`; -1: all of them
    struct sortedThing { int order; float distance; const batches::batch* of; int index; renderer* sprites = nullptr; };  // a mesh, or a run of sprites
    void look(const camera&);                 // also when nothing is drawn: whom it sees is posed
    void collect(const camera&, const matrix4& toClip);
    void drawScreen();
    void tellVisibility();
    void discardRetired();
    void setScene(const camera&, const matrix4& toClip);
    void lookFromSun(const camera&);
    void placeShadows(const camera&);          // and find what throws them
    void sendToCard();                        // what `collect` found
    void drawShadows();
    void drawSky();
    enum class passes { surface, shadow, line };
    static drawnAs formOf(const batches::batch&, passes);
    void drawMeshes(const std::vector<meshDraw>&, passes);
    void drawMesh(const meshDraw&, const batches::batch*& before, passes);
    void drawOutlined();
    void add(std::vector<meshDraw>&, const batches::batch&, visibleSpace::part);
    void drawSprites(const spriteList::run&);
    void drawSorted();
    void raiseImageDrawn(camera&, drawTarget&, const int part[4]);
    shared<drawTarget> smoothTarget(int width, int height);

    std::vector<pictureLayer*> layers_;
    struct retired { ref<material> what; double until; };
    std::vector<retired> retired_;
    struct watcher { ref<component> who; bool sees; };
    std::vector<watcher> watchers_, toTell_;  // components that want to know whether their object is visible
    int drawCalls_ = 0, callsSoFar_ = 0;

    // What the present camera sees; kept for their room.
    std::vector<meshDraw> solid_, outlined_, resting_, moving_;     // the last two throw shadows
    std::vector<sortedThing> sorted_;
    std::vector<batches::object> objects_;
    std::vector<const batches::batch*> order_;  // by material, so that little changes from call to call
    int orderOf_ = -1;
    unsigned jointsOf_ = 0;
    bool shadowsStand_ = false;               // the last ones still hold
    spriteList spriteList_;

    std::vector<shared<drawTarget>> smooth_, flat_;
    shared<drawTarget> screen_;      // while cameras draw on it
    std::vector<shared<class imagePair>> images_;    // for `imageDrawn`
    std::unique_ptr<drawTarget> shown_;
    struct onTheCard;
    shared<onTheCard> card_;
    scenery scenery_;
};
pictureSystem& picture();
