#pragma once
#include "platform/scene/ref.h"
#include <functional>
#include <map>
#include <string>

// Messages that reach a player outside of the game. There is no provider here: the local one keeps its token in pushToken.txt, in
// the persistent folder, and takes pushOpened.txt there (a key on each line) for a message that the player has opened.

class pushProvider {
public:
    using payload = std::map<std::string, std::string>;
    virtual ~pushProvider() = default;
    virtual void begin(const std::string& applicationId, const std::map<std::string, bool>& settings) = 0;
    virtual void whenMessageOpened(std::function<void(const payload&)>) = 0;
    virtual void showAsSystemMessages(bool asSystemMessages) = 0;
    virtual void askPermission(std::function<void(bool)> answer) = 0;
};

pushProvider& pushMessages();
void setPushProvider(shared<pushProvider>);  ///< None: the local one.
