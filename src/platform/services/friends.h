#pragma once
#include "platform/scene/ref.h"
#include <functional>
#include <string>
#include <vector>

// The player's friends at some social service. Without one the local provider writes an invitation into invitation.txt,
// in the persistent folder.

class friendsProvider {
public:
    virtual ~friendsProvider() = default;
    virtual bool isInitialized() const = 0;
    virtual void initialize(std::function<void()> done, std::function<void(bool shown)> onGameVisibilityChanged) = 0;
    virtual void reportAppStart() = 0;
    virtual void invite(const std::string& message, std::function<void(const std::string& result)> answer) = 0;
    virtual bool isLoggedIn() const = 0;
    virtual std::string userId() const = 0;
    virtual std::vector<std::string> permissions() const = 0;
};

friendsProvider& friends();
void setFriendsProvider(shared<friendsProvider>);  ///< None: the local one.
