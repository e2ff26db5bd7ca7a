#include "online/AdsInitializer.h"
#include "online/onIPhone.h"
#include "platform/services/adverts.h"

void AdsInitializer::created() {
    _gameId = onIPhone ? _iOsGameId : _androidGameId;
    if (!adverts().isInitialised()) adverts().initialise(_gameId, _testMode, _enablePerPlacementMode);
}
