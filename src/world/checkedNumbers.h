#pragma once
#include "platform/scene/rules.h"
#include <set>

/// Saved games know a mission or a conversation by two numbers: who has those of another one would be taken for it, also
/// where a way leads from one scene into the other. One for each kind; the rule of its component asks.
class checkedNumbers {
public:
    /// Who has them already, in words. Another scene may take up on purpose what is called alike.
    std::string takenBy(const component& whose, int scene, int id, const std::string& name = "");

private:
    struct owner {
        identity who;                          // gone, once the next scene is asked about
        std::string path, name;
    };
    struct sceneNumbers {
        std::set<std::string> goals;           // scenes to which ways lead
        std::map<std::pair<int, int>, owner> owners;
    };
    std::map<std::string, sceneNumbers> scenes;
};
