#include "online/DieRespawn.h"
#include "online/AdvertsManager.h"
#include "online/MultiplayerManager.h"
#include "platform/ui/uiText.h"

void DieRespawn::showSeconds() const {
    if (textSeconds) textSeconds->setText(toText(respawnTime));
}

routine DieRespawn::respawnAfterCountdown() {
    const auto adverts = world().first<AdvertsManager>();
    const auto manager = world().first<MultiplayerManager>();
    if (adverts) adverts->ShowGenericInterstitialAdWithDelay(respawnAdsDelay);
    for (showSeconds(); respawnTime >= 1; co_await realSeconds(1)) {
        --respawnTime;
        showSeconds();
    }
    if (manager) manager->Respawn(templateToNetDestroy, ragdollToNetDestroy);
}
