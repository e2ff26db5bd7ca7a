#include "online/AdvertsManager.h"
#include "blocks/eventMachine.h"
#include "blocks/getFrom.h"
#include "online/AdsInitializer.h"
#include "online/isIPhone.h"
#include "platform/scene/rules.h"

static const faults ads[] = {
        {[](const AdvertsManager&) { return !checkedScene::find<AdsInitializer>(); }, "no advert comes without an AdsInitializer"}};

const AdvertsManager::advertKind AdvertsManager::banner{
        &AdvertsManager::genericBannerReady, &AdvertsManager::isLoadingGenericBanner, &AdvertsManager::LoadGenericBanner};
const AdvertsManager::advertKind AdvertsManager::interstitial{&AdvertsManager::genericInsterstitialReady,
        &AdvertsManager::isLoadingGenericInsterstitial, &AdvertsManager::LoadGenericInsterstitialAd};
const AdvertsManager::advertKind AdvertsManager::rewarded{
        &AdvertsManager::genericRewardedReady, &AdvertsManager::isLoadingGenericRewarded, &AdvertsManager::LoadGenericRewardedAd};

static std::string trim(std::string_view s) {
    const std::size_t first = s.find_first_not_of(" \t\r\n");
    return first == s.npos ? "" : std::string(s.substr(first, s.find_last_not_of(" \t\r\n") - first + 1));
}

void AdvertsManager::created() {
    _genericBannerAdUnitId = isIPhone ? _genericBannerAdUnitIdIOS : _genericBannerAdUnitIdAndroid;
    _genericInterstitialAdUnitId = isIPhone ? _genericInterstitialAdUnitIdIOS : _genericInterstitialAdUnitIdAndroid;
    _genericRewardedAdUnitId = isIPhone ? _genericRewardedAdUnitIdIOS : _genericRewardedAdUnitIdAndroid;
    adverts().placeBannerAtTop();
}

void AdvertsManager::start() {
    if (!warningsManagerFSM && !warningsManagerTag.empty())
        warningsManagerFSM = getFrom<eventMachine>(world().findByTag(warningsManagerTag));
    run(loadAll());
}

void AdvertsManager::removedFromScene() {
    adverts().hideBanner();
    adverts().forget(*this);
}

// Loading

void AdvertsManager::LoadGenericBanner() {
    const ref<AdvertsManager> me = this;  // it may be destroyed before the answer
    adverts().loadBanner(
            _genericBannerAdUnitId,
            [me] {
                if (me) me->OnGenericBannerLoaded();
            },
            [me](const std::string& message) {
                if (me) me->OnGenericBannerError(message);
            });
}

void AdvertsManager::LoadGenericInsterstitialAd() { adverts().load(_genericInterstitialAdUnitId, *this); }

void AdvertsManager::LoadGenericRewardedAd() { adverts().load(_genericRewardedAdUnitId, *this); }

/// Real time: loading continues in a pause.
routine AdvertsManager::loadAll() {
    while (!adverts().isInitialized()) co_await realSeconds(1);
    LoadGenericBanner();
    LoadGenericInsterstitialAd();
    LoadGenericRewardedAd();
}

routine AdvertsManager::loadUntilReady(advertKind advert) {
    while (!(this->*advert.ready)) {
        (this->*advert.load)();
        co_await realSeconds(1);
    }
    this->*advert.loading = false;
}

bool AdvertsManager::isReadyElseLoad(const advertKind& advert) {
    if (this->*advert.ready) return true;
    if (!std::exchange(this->*advert.loading, true)) run(loadUntilReady(advert));
    return false;
}

void AdvertsManager::OnGenericBannerLoaded() {
    genericBannerReady = true;
    if (showGenericBannerAtStart) ShowGenericBannerAd();
}

void AdvertsManager::OnGenericBannerError(const std::string& message) { logInformation("Banner Error: " + message, this); }

void AdvertsManager::advertLoaded(const std::string& unit) {
    const std::string loadedUnit = trim(unit);
    if (loadedUnit == trim(_genericBannerAdUnitId)) genericBannerReady = true;
    if (loadedUnit == trim(_genericInterstitialAdUnitId)) genericInsterstitialReady = true;
    if (loadedUnit == trim(_genericRewardedAdUnitId)) genericRewardedReady = true;
}

void AdvertsManager::advertNotLoaded(const std::string& unit, const std::string& error, const std::string& message) {
    logInformation("Error loading Ad Unit " + unit + ": " + error + " - " + message, this);
}

// Showing

void AdvertsManager::ShowGenericBannerAd() {
    if (isReadyElseLoad(banner)) adverts().showBanner(_genericBannerAdUnitId);
}

void AdvertsManager::HideMainMenuBannerAd() { adverts().hideBanner(); }

void AdvertsManager::ShowGenericInterstitialAd() {
    if (isReadyElseLoad(interstitial)) adverts().show(_genericInterstitialAdUnitId, *this);
}

void AdvertsManager::showRewarded(bool notify) {
    if (isShowingRewarded) return;
    notifyFSM = notify;
    if (!isReadyElseLoad(rewarded)) return;
    isShowingRewarded = true;
    adverts().show(_genericRewardedAdUnitId, *this);
}

void AdvertsManager::ShowGenericRewardedAd() { showRewarded(false); }

void AdvertsManager::ShowGenericRewardedAdFSM(ref<eventMachine> toNotify) {
    if (!isShowingRewarded) adResultFSM = toNotify;
    else if (toNotify && !(notifyFSM && toNotify == adResultFSM)) toNotify->sendEvent("AdError");
    showRewarded(true);
}

routine AdvertsManager::showInterstitialLater(float delay) {
    co_await seconds(delay);
    ShowGenericInterstitialAd();
}

routine AdvertsManager::showRewardedLater(float delay) {
    if (!isShowingRewarded) notifyFSM = false;
    co_await seconds(delay);
    showRewarded(false);
}

routine AdvertsManager::showInterstitialWhenLoaded() {
    while (!genericInsterstitialReady) {
        LoadGenericInsterstitialAd();
        co_await realSeconds(0.5);
    }
    isLoadingGenericInsterstitial = false;
    co_await seconds(0.5);
    ShowGenericInterstitialAd();
}

// Results

/// Each advert is shown once.
void AdvertsManager::loadNext(const std::string& unit) {
    const advertKind* const advert = unit == _genericRewardedAdUnitId ? &rewarded
            : unit == _genericInterstitialAdUnitId                    ? &interstitial
                                                                      : nullptr;
    if (!advert) return;
    this->*advert->ready = false;
    (this->*advert->load)();
}

void AdvertsManager::advertEnded(const std::string& unit, advertResult result) {
    if (unit == _genericRewardedAdUnitId) isShowingRewarded = false;
    logInformation("qua devo ancora programmare lo script.. calma dai.. daiiiii", this);
    if (unit == _genericRewardedAdUnitId && std::exchange(notifyFSM, false) && result == advertResult::completed && adResultFSM)
        adResultFSM->sendEvent("AdSuccess");
    loadNext(unit);
}

void AdvertsManager::advertNotShown(const std::string& unit, const std::string& error, const std::string& message) {
    logInformation("Error showing Ad Unit " + unit + ": " + error + " - " + message, this);
    if (unit == _genericRewardedAdUnitId) isShowingRewarded = false;
    const bool isWaitedFor = unit == _genericRewardedAdUnitId && std::exchange(notifyFSM, false);
    if (const auto& machine = isWaitedFor ? adResultFSM : warningsManagerFSM)
        machine->sendEvent(isWaitedFor ? "AdError" : "ShowWarningAdsNotReady");
    loadNext(unit);
}
