/*
 * Answers for the friends of a player without any social service: nobody is logged in, and an
 * invitation becomes a text file. Both done and answer are called before the method that took them
 * returns.
 */
#include "platform/services/friends.h"
#include "platform/storage/files.h"

class localFriends : public friendsProvider {
public:
    bool isInitialized() const override { return isReady_; }

    void initialize(std::function<void()> done, std::function<void(bool)>) override {
        isReady_ = true;
        // The flag is set first, so done already finds isInitialized true. It is called unchecked
        // and must not be empty.
        done();
    }

    void reportAppStart() override {}

    void invite(const std::string& message, std::function<void(const std::string&)> answer) override {
        answer(writeFileSafely(persistentFolder() + "/invitation.txt", message + "\n") ? "Invitation written: invitation.txt"
                                                                                       : "The invitation could not be written");
    }

    bool isLoggedIn() const override { return false; }

    std::string userId() const override { return {}; }

    std::vector<std::string> permissions() const override { return {}; }

private:
    bool isReady_ = false;
};

static shared<friendsProvider>& customProvider() {
    // Never deleted, so it can still be used while other statics are destroyed at exit.
    static auto& p = *new shared<friendsProvider>;
    return p;
}

void setFriendsProvider(shared<friendsProvider> p) { customProvider() = std::move(p); }

friendsProvider& friends() {
    if (customProvider()) return *customProvider();
    static localFriends local;
    return local;
}
