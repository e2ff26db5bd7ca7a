#include "platform/scene/loading.h"
#include "platform/log.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/inside/loader.h"
#include "platform/storage/files.h"
#include <chrono>
#include <future>

static int load(sceneLoader& l, const dataNode* top) {
    if (top) l.begin(*top);
    l.finish();
    l.addToScene();
    return l.faultCount();
}

/// As messages name it: "hall.json".
static std::string shortName(const std::string& file) { return file.starts_with("scenes/") ? file.substr(7) : file; }

int addSceneFile(const std::string& file) {
    sceneLoader l(shortName(file));
    return load(l, l.read(dataFolder() + "/" + file));
}

int buildFromText(std::string_view text) {
    sceneLoader l("text");
    return load(l, &l.parse(text));
}

static const std::vector<std::string>& sceneFiles() { return assetNamed<gameSettings>("game.json")->scenes; }

int sceneCount() { return static_cast<int>(sceneFiles().size()); }

int findOrListScene(std::string_view name) {
    const std::string file = std::string(name) + ".json";
    for (int i = 0; i < sceneCount(); ++i)
        if (shortName(sceneFiles()[i]) == file) return i;
    if (name.empty() || !fileExists(dataFolder() + "/scenes/" + file)) return -1;
    assetNamed<gameSettings>("game.json")->scenes.push_back("scenes/" + file);
    return sceneCount() - 1;
}

/// Makes the next scene beside the present one and exchanges them between two frames.
class sceneExchange : public frameSystem {
public:
    int currentIndex = -1;

    void begin(int index, bool inBackground) {
        if (index < 0 || index >= sceneCount())
            return logError("there is no scene " + std::to_string(index) + ": game.json lists " + std::to_string(sceneCount()));
        nextIndex_ = index;
        isBlocking_ = !inBackground;
        isReady_ = false;
        loader_ = std::make_unique<sceneLoader>(shortName(sceneFiles()[index]));
        loader_->setReplacesScene();
        // The worker only reads and parses; objects are made between frames, since nobody else may touch the scene.
        const std::string path = dataFolder() + "/" + sceneFiles()[index];
        pendingTree_ = std::async(isBlocking_ ? std::launch::deferred : std::launch::async, [path] {
            const auto text = readFile(path);
            return text ? std::make_unique<dataTree>(*text) : nullptr;
        });
    }

    float progress() const { return !loader_ ? 1 : isReady_ ? 0.9f : pendingTree_.valid() ? 0 : 0.05f + 0.8f * loader_->progress(); }

    void frameEnded() override {
        if (!loader_) return;
        if (isReady_) return enterNextScene();
        if (pendingTree_.valid()) {
            if (!isBlocking_ && pendingTree_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
            auto tree = pendingTree_.get();
            if (!tree) {
                loader_->reportFault("cannot be read");
                loader_ = nullptr;
                return;
            }
            loader_->begin(loader_->adoptTree(std::move(tree)));
        }
        const auto begun = std::chrono::steady_clock::now();
        while (loader_->advance())
            if (!isBlocking_ && std::chrono::steady_clock::now() - begun > frameBudget) return;
        isReady_ = true;
        if (isBlocking_) enterNextScene();
    }

private:
    void enterNextScene() {
        const auto loader = std::move(loader_);  // a creation callback may begin the next one
        currentIndex = nextIndex_;
        world().clear();
        loader->addToScene();
    }

    static constexpr std::chrono::milliseconds frameBudget{3};
    std::unique_ptr<sceneLoader> loader_;
    std::future<std::unique_ptr<dataTree>> pendingTree_;
    int nextIndex_ = -1;
    bool isBlocking_ = false, isReady_ = false;
};

static sceneExchange& sceneExchanger() { return ensureInstalled<sceneExchange>(); }

void loadScene(int index) { sceneExchanger().begin(index, false); }

void loadSceneInBackground(int index) { sceneExchanger().begin(index, true); }

float loadingProgress() { return sceneExchanger().progress(); }

int currentSceneIndex() { return sceneExchanger().currentIndex; }

static bool quitting = false;

void quitGame() { quitting = true; }

bool isQuitting() { return quitting; }
