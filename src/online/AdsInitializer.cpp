#include "online/AdsInitializer.h"
#include "online/isIPhone.h"
#include "platform/services/adverts.h"

void AdsInitializer::created() {
    _gameId = isIPhone ? _iOsGameId : _androidGameId;
    if (!adverts().isInitialized()) adverts().initialize(_gameId, _testMode, _enablePerPlacementMode);
}
