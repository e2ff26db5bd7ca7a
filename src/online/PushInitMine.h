#pragma once
#include "platform/scene/component.h"

/// Starts push notifications; some bring a present when opened.
class PushInitMine : public component {
public:
    std::string applicationId;  ///< "7e1b0c93-2a6d-4f08-9c71-e3b52d0a8f46": the game's own at the service.

protected:
    void created() override;
};
