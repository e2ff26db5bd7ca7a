#include "platform/scene/installedSystem.h"
#include "platform/services/adverts.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

/// Shows what an advert would do, without any.
class localAdverts : public advertProvider, public frameSystem {
public:
    void initialise(const std::string&, bool, bool) override { later(0.5, [this] { isReady_ = true; }); }
    bool isInitialised() const override { return isReady_; }
    void load(const std::string& unit, advertListener& who) override {
        later(1, [this, unit, &who] {
            loaded_.push_back(unit);
            who.advertLoaded(unit);
        }, &who);
    }
    void show(const std::string& unit, advertListener& who) override {
        if (!contains(loaded_, unit) || sheet_) return later(0, [unit, &who] { who.advertNotShown(unit, "NOT_READY", "it has not been loaded, or another one runs"); }, &who);
        std::erase(loaded_, unit);
        sheet_ = panel("An advert could stand here", {0, 0, 0, 0.97f}, {0.5f, 0.1f}, {620, 260});       // below what a scene counts down meanwhile
        later(0, [unit, &who] { who.advertStarted(unit); }, &who);
        later(length, [this, unit, &who] {
            close(sheet_);
            who.advertEnded(unit, advertResult::completed);
        }, &who);
    }
    void placeBannerAtTop() override {}
    void loadBanner(const std::string&, std::function<void()> loaded, std::function<void(const std::string&)>) override { later(1, std::move(loaded)); }
    void showBanner(const std::string&) override { if (!banner_) banner_ = panel("A banner could stand here", {0, 0, 0, 0.6f}, {0.5f, 1}, {420, 40}); }
    void hideBanner() override { close(banner_); }
    void forget(const advertListener& who) override {
        std::erase_if(due_, [&](const step& s) { return s.who == &who; });
        close(sheet_);
    }

    void readInput() override {
        for (std::size_t i = 0; i < due_.size();) {
            if (due_[i].at > gameTime().realTime) { ++i; continue; }
            const auto act = std::move(due_[i].act);
            due_.erase(due_.begin() + static_cast<std::ptrdiff_t>(i));
            act();
            i = 0;                            // it may have changed the list
        }
    }
    void sceneCleared() override { due_.clear(); }   // their listeners are gone

private:
    static constexpr double length = 3;       // seconds
    struct step { double at; std::function<void()> act; const void* who; };
    void later(double after, std::function<void()> act, const void* who = nullptr) { due_.push_back({gameTime().realTime + after, std::move(act), who}); }
    static void close(ref<sceneObject>& panel) { if (panel) world().destroy(std::exchange(panel, {})); }
    static ref<sceneObject> panel(const std::string& text, color back, vector2 where, vector2 size) {
        const auto top = world().create("advert");
        if (!top) return {};
        top->add<canvas>()->drawOrder = 90;
        const auto sheet = world().create("sheet", top), words = world().create("words", sheet);
        const auto place = sheet->add<uiRect>();
        place->setAnchors(where, where);
        place->setPivot(where);
        place->setSize(size);
        sheet->add<uiImage>()->setColor(back);
        words->add<uiRect>()->setSize(size);
        words->add<uiText>()->setText(text);
        return top;
    }
    bool isReady_ = false;
    std::vector<std::string> loaded_;
    std::vector<step> due_;
    ref<sceneObject> sheet_, banner_;
};

static shared<advertProvider>& customProvider() { static auto& p = *new shared<advertProvider>; return p; }
void useAdverts(shared<advertProvider> p) { customProvider() = std::move(p); }
advertProvider& adverts() {
    if (customProvider()) return *customProvider();
    return installedSystem<localAdverts>();
}
