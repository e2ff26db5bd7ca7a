#pragma once
#include "platform/scene/component.h"

/// Initialises the advert service.
class AdsInitializer : public component {
public:
    std::string _androidGameId, _iOsGameId;
    bool _testMode = true, _enablePerPlacementMode = true;
    std::string _gameId;  ///< The one in use.

protected:
    void created() override;
};
