#include "ai/support/common/InputManager.h"
#include "ai/support/loadBalancing/LB.h"
#include "ai/support/tools/DataLogger.h"
#include "ai/support/tools/EngineTime.h"
#include "ai/support/tools/Extensions.h"
#include "ai/support/tools/FileOperations.h"
#include "ai/support/tools/InterfaceReferenceSolver.h"
#include "ai/support/tools/ObserversHandler.h"
#include "ai/support/tools/ReflectionHelper.h"
#include "ai/support/tools/Utilities.h"
#include "platform/physics/boxCollider.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include "tests/support/wired.h"

using namespace PlixModules::PlixUtilities;
using namespace PlixModules::PlixUtilities::Extensions;
using Reflection::ReflectionHelper;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class supportTools : public testScene {
protected:
    const std::string folder = persistentFolder();

    std::string lines() const {
        std::string all;
        for (const logLine& l : logged()) all += l.text + "\n";
        return all;
    }
};

TEST_F(supportTools, haveOneManagerOfAKind) {
    using PlixModules::PlixCommonGameLibrary::Input::InputManager;
    const auto first = InputManager::Instance();
    EXPECT_TRUE(first && InputManager::Instance() == first && first->object().name == "InputManager");
    world().clear();
    EXPECT_TRUE(first && InputManager::Instance() == first) << "it outlives its scene";
    InputManager::DestroySingleton();
    EXPECT_TRUE(!first && !world().find("InputManager"));
    const auto placed = build(
            R"({ "name": "managers", "children": [ { "name": "first", "InputManager": { "isSingleton": false } }, { "name": "second", "InputManager": { "name": "keys" } }, { "name": "third" } ] })");
    const auto second = InputManager::Instance();
    EXPECT_TRUE(second && second->object().name == "keys" && !second->object().parent()) << "it left its place, which may go";
    EXPECT_EQ(placed->transform.childCount(), 2);
    const auto next = build(R"({ "InputManager": {} })")->get<InputManager>();
    EXPECT_TRUE(InputManager::Instance() == next && second);
}

TEST_F(supportTools, handleTexts) {
    using text = StringExtensions;
    EXPECT_EQ(text::FirstCharToUpper("door one"), "Door one");
    EXPECT_EQ(text::GetWithoutIllegal("a/b.txt"), "ab.txt");
    EXPECT_EQ(text::RemoveAfter("name(Clone)", "("), "name");
    EXPECT_EQ(text::RemoveMany("aabbab", {"", "ab"}), "");  // also what comes together
    EXPECT_THAT(text::GetWords("a, b;;c", {", ", ";"}), ElementsAre("a", "b", "c"));
    EXPECT_EQ(text::GetWordCount("  two   words "), 2);
    EXPECT_EQ(text::GetWordCount("   "), 0);
    EXPECT_EQ(Utilities::GetAfter("four|rest", "|") + Utilities::GetAfter("none", "|") + Utilities::GetAfter("|x", "|"), "four");
    std::vector<int> list{1, 2, 3};
    ListExtensions::Move(list, 2, MoveDirection::Down), ListExtensions::Move(list, 2, MoveDirection::Up),
            ListExtensions::Move(list, 0, MoveDirection::Up);
    EXPECT_THAT(list, ElementsAre(1, 3, 2));
    UpdateCounter sixth(10, 60), each(120, 60);
    int yes = 0;
    for (int i = 0; i < 60; ++i) {
        yes += sixth.Update();
        EXPECT_TRUE(each.Update());
    }
    EXPECT_EQ(yes, 10);
    EXPECT_EQ(VectorUtilities::ManhattanDistance2d({0, 5, 0}, {3, -7, 4}), 7);
    int hits = 0;
    for (int i = 0; i < 2000; ++i) {
        hits += RandomChance::Get(30);
        EXPECT_TRUE(RandomChance::Get(100) && !RandomChance::Get(0));
    }
    EXPECT_NEAR(hits, 600, 100);
}

TEST_F(supportTools, speakOnlyWhenItMatters) {
    PlixLogger quiet, group("tester", PlixLoggerLogLevel::Info);
    quiet.LogInfo("not this"), quiet.Log("nor this");
    group.LogInfo("secret", nullptr, "private");
    group.logGroups = {"private"};
    group.LogInfo("told", nullptr, "private");
    group.StartMeasure("walk", nullptr, PlixLoggerLogLevel::Log, "", "ways", true);
    group.StartMeasure("run", nullptr, PlixLoggerLogLevel::Log, "", "ways", false);
    group.StopMeasure("ways"), group.StopMeasure("ways");
    EXPECT_THAT(lines(), testing::MatchesRegex("tester: told\ntester: walk...\ntester: walk done: [0-9]+ms\ntester: run done: [0-9]+ms\n"));
    expectLog("PlixLogger: now");
    quiet.LogWarning("now");
}

TEST_F(supportTools, writeDownWhatTheyAreTold) {
    const auto log =
            build(R"({ "DataLogger": { "logFrames": true, "logFixedFrames": true, "saveRate": 1, "outputFilePath": "notes/log.txt" } })");
    frames(2);
    DataLogger::Log("one");
    frames(60);
    DataLogger::Log("two");
    world().destroyNow(log);
    EXPECT_EQ(readFile(folder + "/notes/log.txt"), "f2; ff2; one\nf62; ff62; two\n");
    DataLogger::Log("nobody hears this");
}

TEST_F(supportTools, tellEveryObserverOnce) {
    auto& handler = ObserversHandler::Instance();
    const auto a = world().create("a")->add<wired>(), b = world().create("b")->add<wired>(), gone = world().create("c")->add<wired>();
    for (const auto& o : {gone, a, b, a}) handler.AddObserver(o);
    world().destroyNow(gone);
    a->throws = true;
    expectLog("no ears"), expectLog("no ears");
    handler.Broadcast("fire"), handler.Broadcast(3);
    EXPECT_EQ(b->heard, 2);
    EXPECT_EQ(a->heard, 2);
    handler.RemoveObserver(a), handler.RemoveObserver(b);
    handler.Broadcast("fire");
    EXPECT_EQ(b->heard, 2);
    auto& data = DataContainer::Instance();
    const shared first = std::make_shared<int>(1), second = std::make_shared<int>(2);
    data.AddData(first), data.AddData(second);
    EXPECT_TRUE(data.GetData<int>() == second && !data.GetData<float>());
    data.RemoveData(first);
    EXPECT_FALSE(data.GetData<int>());
    data.ResetAll();
}

TEST_F(supportTools, knowTheClasses) {
    const auto names = [](const ReflectionHelper::types& all) {
        std::vector<std::string> n;
        for (const auto* t : all) n.emplace_back(t->name);
        return n;
    };
    EXPECT_EQ(ReflectionHelper::GetTypeByName("LoadBalancerSingleton"), &classOf<PlixModules::PlixLoadBalancer::LoadBalancerSingleton>());
    EXPECT_THROW(ReflectionHelper::CreateObjectFromName("nobody"), std::invalid_argument);
    EXPECT_TRUE(ReflectionHelper::CreateObjectFromName("wired"));
    const auto colliders = names(ReflectionHelper::getSubTypes(classOf<collider>()));
    EXPECT_THAT(colliders, Contains("boxCollider"));
    EXPECT_THAT(colliders, Not(Contains("collider")));
    EXPECT_THAT(names(ReflectionHelper::GetDerivedTypes(classOf<IObserver>())), ElementsAre("wired"));
    EXPECT_TRUE(ReflectionHelper::getSubTypes(classOf<IObserver>()).empty());
    EXPECT_THAT(names(ReflectionHelper::getSubTypes(classOf<component>())), Not(Contains("hiddenFromSearch")));
    EXPECT_THAT(names(ReflectionHelper::GetDerivedGenericTypes("PlixModules::PlixUtilities::SceneSingleton")),
            Contains("PlixModules::PlixLoadBalancer::LoadBalancerSingleton"));
    EXPECT_EQ(ReflectionHelper::ExtractString("a<b>c</b>", "b") + ReflectionHelper::ExtractString("<b>", "b"), "c");
    EXPECT_EQ(ReflectionHelper::getFieldsOfType(classOf<wired>(), "component").size(), 1u);

    const auto from = world().create("from")->add<wired>();
    from->words = {"x", "y"}, from->friend_ = from;
    const auto to = world().create("to")->add<hiddenFromSearch>();
    ReflectionHelper::CopyFields(from, to, false);
    EXPECT_TRUE(to->words == from->words && to->heard == "no number");  // of another type
}

TEST_F(supportTools, giveEachWhatItNeeds) {
    const auto needer = world().create("needer")->add<wired>();
    const auto has = world().create("has")->add<hiddenFromSearch>();
    const auto plug = build(R"({ "socketForTests": {} })")->get<socketForTests>();
    has->inner = build(R"({ "socketForTests": {} })")->get<socketForTests>();
    PlixInterfaceSolver::InterfaceReferenceSolver solver({needer, plug, ref<objectBase>(), has});
    solver.PassInterfaces();
    EXPECT_TRUE(needer->passed.size() == 2 && needer->passed[0] == plug && needer->passed[1] == has->inner);
    EXPECT_THAT(lines(), testing::HasSubstr("Passed object '' is null!"));
}

TEST_F(supportTools, copyFolders) {
    using FilesManagement::FileOperations;
    for (const char* name : {"from/a.txt", "from/a.txt.meta", "from/plain", "from/tests/b.txt", "from/inner/c.txt"})
        writeFileSafely(folder + "/" + name, name);
    const FilesManagement::FoldersCopyConfig usual;
    const auto copy = [&] {
        FileOperations::CopyFolderContents(folder + "/from", folder + "/to", true, usual.matchPattern, usual.fileExcludes,
                usual.folderExcludes);
    };
    copy();
    EXPECT_THAT(filesBelow(folder + "/to"), testing::UnorderedElementsAre("a.txt", "plain", "inner/c.txt"));
    const std::size_t said = logged().size();
    copy();
    EXPECT_EQ(logged().size(), said) << "what is there is not copied again";
    expectLog("a folder cannot be copied into itself");
    FileOperations::CopyAll(folder + "/from", folder + "/from/inner", true, "*", {}, {});
    EXPECT_EQ(filesBelow(folder + "/from").size(), 5u);
}
