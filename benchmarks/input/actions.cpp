#include "benchmarks/compare.h"
#include "input/playerInputManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/platform.h"

/// Five players whose 200 actions each are bound to keys, beside a bare loop over the same 1,000 keys. Nobody presses any.
/// With gamepads, each action is asked for on its button, too; every fifth is a trigger.
static void boundActions(benchmark::State& state) {
    scriptedInput hands;
    const int gamepads = static_cast<int>(state.range(0));
    for (int g = 1; g <= gamepads; ++g) hands.connectGamepad(g);
    constexpr int groups = 10, actionsInGroup = 20, players = 5;
    world().clear(true);
    const auto table = world().create("table")->add<inputManager>();
    table->loadOption = inputManager::loadType::loadEditorConfig;
    table->allowKeyboardAndGamepad = true;
    std::vector<keyCode> keys;
    for (int g = 0; g < groups; ++g) {
        const auto group = std::make_shared<inputManager::multiAxes>();
        for (int a = 0; a < actionsInGroup; ++a) {
            group->axes.push_back(std::make_shared<inputManager::Axes>());
            group->axes.back()->key = allKeys()[(g * actionsInGroup + a) % 100];
            group->axes.back()->joystickButton =
                    a % 5 ? static_cast<inputManager::joystickButtons>(a % 10) : inputManager::joystickButtons::LeftTrigger;
        }
        table->multiAxesList.push_back(group);
    }
    std::vector<ref<playerInputManager>> all;
    for (int p = 0; p < players; ++p) {
        const auto player = world().create("player")->add<playerInputManager>();
        player->input = table;
        player->playerID = p + 1;
        for (int g = 0; g < groups; ++g) {
            const auto group = std::make_shared<playerInputManager::multiAxes>();
            group->multiAxesStringIndex = g;
            group->axesCount = actionsInGroup;
            for (int a = 0; a < actionsInGroup; ++a) {
                group->axes.push_back(std::make_shared<playerInputManager::Axes>());
                group->axes.back()->axesStringIndex = a;
                group->axes.back()->buttonPressType = inputManager::buttonType::getKeyDown;
                keys.push_back(table->multiAxesList[g]->axes[a]->key);
            }
            player->multiAxesList.push_back(group);
        }
        all.push_back(player);
    }
    for (int i = 0; i < 60; ++i) world().runFrame(0.02f);  // until the gamepads are noticed
    // The yardstick asks the keyboard alone, so with gamepads half of the questions have nothing beside them.
    compare(
            state, gamepads ? 6.5 : 5,
            [&] {
                for (const auto& player : all) player->dispatchActions();
            },
            [&] {
                int down = 0;
                for (const keyCode key : keys) down += keyWentDown(key);
                benchmark::DoNotOptimize(down);
            });
    world().clear(true);
}

BENCHMARK(boundActions)->ArgName("gamepads")->Arg(0)->Arg(5)->UseManualTime();
