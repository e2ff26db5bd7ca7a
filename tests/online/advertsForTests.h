#pragma once
#include "platform/services/adverts.h"
#include <string>

/// Only for tests: does nothing by itself and writes down what is asked for.
class advertsForTests : public advertProvider {
public:
    bool ready = true;
    std::string asked;

    void initialize(const std::string& game, bool, bool) override { asked += "initialise " + game + " "; }

    bool isInitialized() const override { return ready; }

    void load(const std::string& unit, advertListener&) override { asked += "load " + unit + " "; }

    void show(const std::string& unit, advertListener&) override { asked += "show " + unit + " "; }

    void placeBannerAtTop() override {}

    void loadBanner(const std::string& unit, std::function<void()>, std::function<void(const std::string&)>) override {
        asked += "load " + unit + " ";
    }

    void showBanner(const std::string& unit) override { asked += "show " + unit + " "; }

    void hideBanner() override { asked += "hide "; }

    void forget(const advertListener&) override {}

    std::string take() { return std::exchange(asked, ""); }
};
