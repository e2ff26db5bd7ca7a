/*
 * Plays the part of a push service with two files in the persistent folder. begin leaves a token
 * there, and startFrame looks for a file that stands for an opened message and hands its lines to
 * the handler. Permission is granted in the next startFrame after it was asked for.
 */
#include "platform/scene/ensureInstalled.h"
#include "platform/services/pushMessages.h"
#include "platform/storage/files.h"

class localPushMessages : public pushProvider, public frameSystem {
public:
    void begin(const std::string& application, const std::map<std::string, bool>&) override {
        writeFileSafely(persistentFolder() + "/pushToken.txt", "local token of " + application + "\n");
    }

    void whenMessageOpened(std::function<void(const payload&)> handler) override { onOpened_ = std::move(handler); }

    void showAsSystemMessages(bool) override {}

    void askPermission(std::function<void(bool)> answer) override { onPermission_ = std::move(answer); }

    void startFrame() override {
        // Emptied before the call, so each question is answered once and one asked from within the
        // answer is kept for the next frame.
        if (const auto answer = std::exchange(onPermission_, nullptr)) answer(true);
        timeToNextCheck_ -= realFrameTime();
        // The time runs on without a handler, so the first frame that has one can check at once.
        if (!onOpened_ || timeToNextCheck_ > 0) return;
        timeToNextCheck_ = 2;
        const std::string file = persistentFolder() + "/pushOpened.txt";
        const auto text = readFile(file);
        // Deleted before it is delivered: a file that stayed would be delivered again every 2
        // seconds.
        if (!text || !deleteFile(file)) return;
        payload data;
        for (std::size_t from = 0; from < text->size();) {
            // A last line without a line break ends with the text. "a\n\nb" gives the keys a and
            // b, each with an empty value; the empty line is skipped.
            const std::size_t end = std::min(text->find('\n', from), text->size());
            if (end > from) data.emplace(text->substr(from, end - from), "");
            from = end + 1;
        }
        onOpened_(data);
    }

private:
    std::function<void(const payload&)> onOpened_;
    std::function<void(bool)> onPermission_;
    float timeToNextCheck_ = 0;  // seconds until it looks again
};

static shared<pushProvider>& customProvider() {
    static auto& p = *new shared<pushProvider>;
    return p;
}

void setPushProvider(shared<pushProvider> p) { customProvider() = std::move(p); }

pushProvider& pushMessages() {
    if (customProvider()) return *customProvider();
    return ensureInstalled<localPushMessages>();
}
