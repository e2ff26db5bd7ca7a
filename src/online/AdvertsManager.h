#pragma once
#include "platform/scene/component.h"
#include "platform/services/adverts.h"

class eventMachine;

/// Loads the three kinds of adverts of a scene, shows them when asked, and sends the results to event machines.
class AdvertsManager : public component, public advertListener {
public:
    bool genericBannerReady = false, genericInsterstitialReady = false, genericRewardedReady = false;
    bool isLoadingGenericBanner = false, isLoadingGenericInsterstitial = false, isLoadingGenericRewarded = false;
    bool showGenericBannerAtStart = false;
    ref<eventMachine> warningsManagerFSM;  ///< None: that of the object with `warningsManagerTag`.
    std::string warningsManagerTag;
    std::string _genericBannerAdUnitIdAndroid = "Generic_Banner_Android", _genericBannerAdUnitIdIOS = "Generic_Banner_iOS",
                _genericBannerAdUnitId;
    std::string _genericInterstitialAdUnitIdAndroid = "Generic_Interstitial_Android",
                _genericInterstitialAdUnitIdIOS = "Generic_Interstitial_iOS", _genericInterstitialAdUnitId;
    std::string _genericRewardedAdUnitIdAndroid = "Generic_Rewarded_Android", _genericRewardedAdUnitIdIOS = "Generic_Rewarded_iOS",
                _genericRewardedAdUnitId;
    ref<eventMachine> adResultFSM;  ///< Waits for the current reward.
    bool notifyFSM = false;

    // An advert that isn't ready starts loading; the caller must ask again.
    void ShowGenericBannerAd();
    void HideMainMenuBannerAd();
    void ShowGenericInterstitialAd();

    void ShowGenericInterstitialAdRoutine() { run(showInterstitialWhenLoaded()); }  ///< Waits until it is loaded.

    void ShowGenericInterstitialAdWithDelay(float delay) { run(showInterstitialLater(delay)); }

    void ShowGenericRewardedAd();
    void ShowGenericRewardedAdFSM(ref<eventMachine> toNotify);

    void ShowGenericRewardedAdWithDelay(float delay) { run(showRewardedLater(delay)); }

    void LoadGenericBanner();
    void LoadGenericInsterstitialAd();
    void LoadGenericRewardedAd();
    void OnGenericBannerLoaded();
    void OnGenericBannerError(const std::string& message);

    void advertLoaded(const std::string& unit) override;
    void advertNotLoaded(const std::string& unit, const std::string& error, const std::string& message) override;
    void advertEnded(const std::string& unit, advertResult) override;
    void advertNotShown(const std::string& unit, const std::string& error, const std::string& message) override;

protected:
    void created() override;
    void start() override;
    void removedFromScene() override;

private:
    /// What the three kinds have in common.
    struct advertKind {
        bool AdvertsManager::*ready;
        bool AdvertsManager::*loading;
        void (AdvertsManager::*load)();
    };

    static const advertKind banner, interstitial, rewarded;
    bool isReadyElseLoad(const advertKind&);
    void showRewarded(bool notify);
    bool isShowingRewarded = false;  // one reward at a time
    void loadNext(const std::string& unit);
    routine loadAll();
    routine loadUntilReady(advertKind);
    routine showInterstitialWhenLoaded();
    routine showInterstitialLater(float delay);
    routine showRewardedLater(float delay);
};
