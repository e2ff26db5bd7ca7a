#pragma once
#include "platform/network/roomServer.h"
#include "platform/scene/scene.h"
#include <functional>

/// A second game, in a process of its own, with the server of both. They take turns, a frame each, and their clocks go by frames
/// from now on: however busy the machine is, the same happens. It ends with the first one.
class otherGame : public frameSystem {
public:
    static constexpr int rate = 30;  ///< Frames a second, of both.

    explicit otherGame(const std::function<void()>& play);  ///< What the second one does, frame after frame.

    bool isOver() const { return isOver_; }  ///< It has crashed.

private:
    void frameEnded() override;

    template <class T>
    void tell(T what);

    template <class T>
    T hear();

    int partner_ = -1;
    bool isSecond_ = false, isOver_ = false;
    std::unique_ptr<roomServer> server_;
};
