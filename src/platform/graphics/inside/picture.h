#pragma once
#include "platform/graphics/inside/card.h"
#include "platform/graphics/inside/pictureLayer.h"
#include "platform/scene/scene.h"

/// Draws the scene at the end of each frame.
class pictureSystem : public frameSystem {
public:
    void readInput() override;                ///< The window's events; those of the devices go on to them.
    void draw() override;
    void frameEnded() override;
    void addLayer(pictureLayer& l) { layers_.push_back(&l); }
    const drawTarget* shown() const { return shown_.get(); }   ///< The last picture; none before the first.
    void forgetCard();                        ///< The window closes.

private:
    std::vector<pictureLayer*> layers_;
    bool closing_ = false;
    std::unique_ptr<drawTarget> smooth_, shown_;
};
pictureSystem& picture();
