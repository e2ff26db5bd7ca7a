#pragma once
#include "platform/scene/ref.h"
#include <functional>
#include <string>

// Whoever brings adverts into the game. There is no provider here: the local one takes a second to load, shows a panel of its
// own and ends after a few seconds, so that one sees the whole way. A real one takes its place by `setAdvertProvider`.

enum class advertResult { skipped, completed };

/// Hears how it went with a unit, between frames.
class advertListener {
public:
    virtual ~advertListener() = default;
    virtual void advertLoaded(const std::string& unit) = 0;
    virtual void advertNotLoaded(const std::string& unit, const std::string& error, const std::string& message) = 0;

    virtual void advertStarted(const std::string&) {}

    virtual void advertClicked(const std::string&) {}

    virtual void advertEnded(const std::string& unit, advertResult) = 0;
    virtual void advertNotShown(const std::string& unit, const std::string& error, const std::string& message) = 0;
};

/// Listeners say when they go: `forget`.
class advertProvider {
public:
    virtual ~advertProvider() = default;
    virtual void initialize(const std::string& gameID, bool testMode, bool perPlacementMode) = 0;
    virtual bool isInitialized() const = 0;
    virtual void load(const std::string& unit, advertListener&) = 0;
    virtual void show(const std::string& unit, advertListener&) = 0;
    virtual void placeBannerAtTop() = 0;  ///< Centred.
    virtual void loadBanner(const std::string& unit, std::function<void()> loaded,
            std::function<void(const std::string& message)> failed) = 0;
    virtual void showBanner(const std::string& unit) = 0;
    virtual void hideBanner() = 0;  ///< It stays loaded.
    virtual void forget(const advertListener&) = 0;
};

advertProvider& adverts();
void setAdvertProvider(shared<advertProvider>);  ///< None: the local one.
