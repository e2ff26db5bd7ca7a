#include "input/inputManager.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"

class keysInTextTests : public testScene {};

TEST_F(keysInTextTests, theLineNamesTheKeyThatTheActionHasNow) {
    const auto table = build(R"([ { "name": "actions", "template": "input/actions", "inputManager": { "loadOption": "loadEditorConfig" } },
        { "name": "screen", "canvas": {}, "children": [ { "name": "line", "uiRect": {}, "uiText": { "text": "[Use]  take     [Run]  run     mouse  look" }, "keysInText": {} } ] } ])")->get<inputManager>();
    const auto line = world().find("screen/line")->get<uiText>();
    frames(2);
    EXPECT_EQ(line->text(), "E  take     Shift  run     mouse  look");
    table->setEditInputMenuOpenedState(true);
    frames(2);
    table->changeKeyValue("PageDown", 2, 0);
    table->setEditInputMenuOpenedState(false);
    frames(2);
    EXPECT_EQ(line->text(), "Page down  take     Shift  run     mouse  look");
    line->setText("[Fire]  strike");           // the next step of a story
    frames(2);
    EXPECT_EQ(line->text(), "left mouse  strike");
}
