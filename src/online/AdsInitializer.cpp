#include "online/AdsInitializer.h"
#include "online/onIPhone.h"
#include "platform/services/adverts.h"

void AdsInitializer::created() {
    _gameId = onIPhone ? _iOsGameId : _androidGameId;
    if (!adverts().isInitialized()) adverts().initialize(_gameId, _testMode, _enablePerPlacementMode);
}
