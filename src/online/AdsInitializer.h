#pragma once
#include "platform/scene/component.h"

/// Starts whoever brings the adverts.
class AdsInitializer : public component {
public:
    std::string _androidGameId, _iOsGameId;
    bool _testMode = true, _enablePerPlacementMode = true;
    std::string _gameId;                      ///< The one in use.

protected:
    void created() override;
};
