/*
 * Stands in for an advert service as long as no other provider is set. Requests put their answers
 * as calls with a due time into one list, and startFrame runs those that are due, so a listener
 * hears nothing from within load or show. A unit is loaded, then shown, which uses the load up; a
 * panel stands for the advert until the end is told. Waiting calls hold their listener by address,
 * so it must call forget before it goes.
 */
#include "platform/scene/ensureInstalled.h"
#include "platform/services/adverts.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

/// Shows what an advert would do, without any.
class localAdverts : public advertProvider, public frameSystem {
public:
    void initialize(const std::string&, bool, bool) override {
        schedule(0.5, [this] { isInitialized_ = true; });
    }

    bool isInitialized() const override { return isInitialized_; }

    void load(const std::string& unit, advertListener& listener) override {
        schedule(
                1,
                [this, unit, &listener] {
                    // Noted before the listener hears of it, so that it can call show from within
                    // advertLoaded.
                    loadedUnits_.push_back(unit);
                    listener.advertLoaded(unit);
                },
                &listener);
    }

    void show(const std::string& unit, advertListener& listener) override {
        // Needs a finished load and no other advert on screen. The refusal is scheduled too, with
        // a delay of 0, so it comes from startFrame like the other answers.
        if (!contains(loadedUnits_, unit) || advert_)
            return schedule(
                    0, [unit, &listener] { listener.advertNotShown(unit, "NOT_READY", "it has not been loaded, or another one runs"); },
                    &listener);
        std::erase(loadedUnits_, unit);
        // low: a scene may count down above it
        advert_ = createPanel("An advert could stand here", {0, 0, 0, 0.97f}, {0.5f, 0.1f}, {620, 260});
        schedule(
                0, [unit, &listener] { listener.advertStarted(unit); }, &listener);
        // Stands behind the start in the list, so if one long frame makes both due, the start is
        // still told first.
        schedule(
                advertSeconds,
                [this, unit, &listener] {
                    // Empties advert_ before the listener is told, so that it can show another
                    // loaded unit from within advertEnded.
                    close(advert_);
                    listener.advertEnded(unit, advertResult::completed);
                },
                &listener);
    }

    void placeBannerAtTop() override {}

    void loadBanner(const std::string&, std::function<void()> loaded, std::function<void(const std::string&)>) override {
        schedule(1, std::move(loaded));
    }

    void showBanner(const std::string&) override {
        if (!banner_) banner_ = createPanel("A banner could stand here", {0, 0, 0, 0.6f}, {0.5f, 1}, {420, 40});
    }

    void hideBanner() override { close(banner_); }

    void forget(const advertListener& listener) override {
        std::erase_if(scheduledCalls_, [&](const scheduledCall& s) { return s.listener == &listener; });
        close(advert_);
    }

    void startFrame() override {
        for (std::size_t i = 0; i < scheduledCalls_.size();) {
            if (scheduledCalls_[i].dueAt > gameTime().realTime) {
                ++i;
                continue;
            }
            // Taken out of the list before it runs: the action may schedule more or call forget,
            // either of which can move the entries or destroy this one.
            const auto action = std::move(scheduledCalls_[i].action);
            scheduledCalls_.erase(scheduledCalls_.begin() + static_cast<std::ptrdiff_t>(i));
            action();
            i = 0;  // it may have changed the list
        }
    }

    void sceneCleared() override { scheduledCalls_.clear(); }  // their listeners are gone

private:
    static constexpr double advertSeconds = 3;

    struct scheduledCall {
        double dueAt;
        std::function<void()> action;
        // Only compared, in forget, and never followed. It is null for calls that belong to no
        // listener, which forget leaves waiting.
        const void* listener;
    };

    void schedule(double delay, std::function<void()> action, const void* listener = nullptr) {
        scheduledCalls_.push_back({gameTime().realTime + delay, std::move(action), listener});
    }

    static void close(ref<sceneObject>& panel) {
        if (panel) world().destroy(std::exchange(panel, {}));
    }

    static ref<sceneObject> createPanel(const std::string& text, color background, vector2 anchor, vector2 size) {
        const auto root = world().create("advert");
        if (!root) return {};
        root->add<canvas>()->drawOrder = 90;
        const auto box = world().create("sheet", root), label = world().create("words", box);
        const auto rect = box->add<uiRect>();
        rect->setAnchors(anchor, anchor);
        // The anchor is the pivot too: with {0.5, 1} the banner's own top centre lies on the top
        // centre of the canvas, so it hangs inside.
        rect->setPivot(anchor);
        rect->setSize(size);
        box->add<uiImage>()->setColor(background);
        label->add<uiRect>()->setSize(size);
        label->add<uiText>()->setText(text);
        return root;
    }

    bool isInitialized_ = false;
    std::vector<std::string> loadedUnits_;
    std::vector<scheduledCall> scheduledCalls_;
    ref<sceneObject> advert_, banner_;
};

static shared<advertProvider>& customProvider() {
    static auto& p = *new shared<advertProvider>;
    return p;
}

void setAdvertProvider(shared<advertProvider> p) { customProvider() = std::move(p); }

advertProvider& adverts() {
    if (customProvider()) return *customProvider();
    return ensureInstalled<localAdverts>();
}
