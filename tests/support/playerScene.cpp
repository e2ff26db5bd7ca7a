#include "tests/support/playerScene.h"

void playerScene::makePlayer(std::string_view templateName, std::string_view more, std::string_view his) {
    const auto listed = [](std::string_view text) {  // whether it begins or ends with a comma or not
        const auto from = text.find_first_not_of(", \n"), to = text.find_last_not_of(", \n");
        return from == text.npos ? "" : ", " + std::string(text.substr(from, to - from + 1));
    };
    build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" })"
            + listed(more) + R"(, { "name": "player", "template": ")" + std::string(templateName) + '"' + listed(his) + " } ]");
    player = world().find("player");
    body = world().find("player/body");
}

void playerScene::hold(const std::vector<keyCode>& keys, float time) {
    for (const keyCode k : keys) hands.press(k);
    seconds(time);
    for (const keyCode k : keys) hands.release(k);
}
