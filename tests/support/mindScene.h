#pragma once
#include "ai/character/Character.h"
#include "ai/character/CharacterAi.h"
#include "tests/support/testScene.h"

/// Characters who think by graphs, on a floor of 60 m. Blows cost exactly what
/// they are worth, less half of the armour, or what `BasicDamageSystem` says.
class mindScene : public testScene {
protected:
    void floor(const std::string& more = "") {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } },
            { "name": "manager", "VorhalAIManager": { "damageSystemObject": "." }, "BasicDamageSystem": {} })"
                + more + " ]");
    }

    /// One of the game's own, with `his` laid over the template.
    PlixVorhalAI::Character& someone(const std::string& name, vector3 at, const std::string& his = "") {
        const std::string place = "[" + toText(at.x) + ", " + toText(at.y) + ", " + toText(at.z) + "]";
        return *build("{ \"name\": \"" + name + "\", \"template\": \"graphs/character\", \"localPosition\": " + place + his + " }")
                        ->get<PlixVorhalAI::Character>();
    }

    static PlixVorhalAI::CharacterAi& mind(const PlixVorhalAI::Character& of) { return *of.object().get<PlixVorhalAI::CharacterAi>(); }

    static void stopThinking(const PlixVorhalAI::Character& who) { who.object().transform.find("mind")->object().setActive(false); }

    static std::string of(const char* group) { return std::string(R"(, "CharacterAi": { "aiGroup": "ai/)") + group + ".json\" }"; }
};
