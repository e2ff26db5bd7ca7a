#include "online/DieRespawn.h"
#include "blocks/on.h"
#include "online/AdvertsManager.h"
#include "online/MultiplayerManager.h"
#include "platform/ui/uiText.h"

void DieRespawn::show() const { if (textSeconds) textSeconds->setText(toText(respawnTime)); }
routine DieRespawn::countDown() {
    const auto adverts = on<AdvertsManager>(world().findByName("AdvertsManager"));
    const auto manager = on<MultiplayerManager>(world().findByName("MultiplayerManager"));
    if (adverts) adverts->ShowGenericInterstitialAdWithDelay(respawnAdsDelay);
    for (show(); respawnTime >= 1; co_await realSeconds(1)) {
        --respawnTime;
        show();
    }
    if (manager) manager->Respawn(templateToNetDestroy, ragdollToNetDestroy);
}
