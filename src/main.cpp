/*
 * Reads the command line and does one job with it: prints the help, checks the data, serves rooms
 * or runs a scene, asked for in that order. A scene runs in a window, or unseen in frames of 0.02
 * seconds, which is also what happens without a display. A report counts faults in the log from
 * before the scene is loaded, remembers where things are after the first frame, and tells after an
 * unseen run what has moved. Such a run ends with 2 if it could not be set up or filmed, with 1 if
 * faults were logged, else with 0.
 */
#include "online/MultiplayerManager.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/window.h"
#include "platform/input/recordedInput.h"
#include "platform/network/room.h"
#include "platform/network/roomServer.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/ui/canvas.h"
#include "ui/menuPause.h"
#include <chrono>
#include <csignal>
#include <cstdio>
#include <random>
#include <thread>

static constexpr char help[] = R"(antipode [options]
    --scene NAME|INDEX   begins there instead of in the first scene
    --input FILE         plays recorded keys, pointers and gamepads
    --frames N           plays so many frames of 0.02 seconds without a window and tells what happened
    --picture FILE       the same, and saves the last frame as a PNG file
    --film FOLDER        the same, and saves every frame there
    --check-data         reads every file of the game's data and names all faults
    --rooms [PORT]       is no game but the place where games meet: a server for all who can reach this machine
    --for-this-machine   it serves nobody else, and ends half a minute after its last guest
)";

struct options {
    std::string scene = "0", input, picture, film, frames, argumentError;
    bool checksData = false, wantsHelp = false, isServer = false;
    roomServer::settings serverSettings{7077, false, MultiplayerManager::newestVersion};

    options(int count, char** arguments) {
        const std::pair<std::string_view, std::string*> valueOptions[] = {
                {"--scene", &scene}, {"--input", &input}, {"--frames", &frames}, {"--picture", &picture}, {"--film", &film}};
        // Ends at the first error, so that one is told. The check for a missing value has already
        // stepped i onto the value: in "--frames 50" it goes from 1 to 2, and if count is 2 there
        // is no value.
        for (int i = 1; i < count && argumentError.empty(); ++i) {
            const std::string_view word = arguments[i];
            const auto valueOption =
                    std::find_if(std::begin(valueOptions), std::end(valueOptions), [word](auto& x) { return x.first == word; });
            if (word == "--check-data") checksData = true;
            else if (word == "--help") wantsHelp = true;
            else if (word == "--for-this-machine") serverSettings.forThisMachine = true;
            else if (word == "--rooms") {
                isServer = true;
                // The port may be left out: a next word that is no number stays where it is and is
                // read as an option in the next round.
                if (i + 1 < count && parseInteger(arguments[i + 1], serverSettings.port)) ++i;
            } else if (valueOption == std::end(valueOptions)) argumentError = "there is no option " + std::string(word);
            else if (++i == count) argumentError = std::string(word) + " needs a value";
            else *valueOption->second = arguments[i];
        }
    }
};

/// Remembers where everything is, to tell afterwards what has become of it.
class report : public logListener {
public:
    // Log lines above mere information; runHeadless makes its exit code of them.
    int faultCount = 0;

    void inspectScene() {
        for (transform* t : world().roots()) remember(*t);
        noteMissingCamera();
    }

    // Compares local places, so a child that its parent carried along counts as having stayed, and
    // so does whatever moved less than 0.1.
    void print() const {
        int stayedCount = 0;
        for (const auto& [object, name, place] : recorded_) {
            if (!object) std::printf("%s is gone\n", name.c_str());
            else if (const vector3 currentPlace = object->transform.localPosition(); distance(currentPlace, place) < 0.1f) ++stayedCount;
            else std::printf("%s went from %s to %s\n", name.c_str(), text(place).c_str(), text(currentPlace).c_str());
        }
        std::printf("%d things stayed where they were\n", stayedCount);
        printMisplaced();
    }

private:
    void onLogLine(const logLine& l) override {
        if (l.level != severity::information) ++faultCount;
    }

    static void noteMissingCamera() {
        if (!world().first<camera>()) logInformation("Nothing is to be seen: this scene has no camera.");
    }

    // Goes down the tree, parents before children. A canvas ends the descent, so nothing below it
    // is remembered either.
    void remember(const transform& t) {
        if (t.object().get<canvas>()) return;  // menus are no things
        recorded_.push_back({&t.object(), t.object().path(), t.localPosition()});
        for (transform* c : t.children()) remember(*c);
    }

    /// Whatever moves and has its middle inside of something that stands still, or outside of all that does.
    static void printMisplaced() {
        std::vector<ref<collider>> moving;
        bounds levelBounds;
        // This pass has to be complete before the next, which needs the final bounds. Triggers
        // count for neither, and kinematic bodies neither widen the level nor are tested.
        for (const ref<collider>& c : world().all<collider>())
            if (c->isTrigger) continue;
            else if (!c->body()) {
                if (raycastLayers.has(c->object().layer())) levelBounds.include(c->box());
            } else if (!c->body()->isKinematic) moving.push_back(c);
        for (const ref<collider>& c : moving) {
            if (length(c->box().halfSize) < 0.1f) continue;  // shells and arrows stick where they fell
            const vector3 center = c->box().center;
            const std::string who = c->object().path(), where = " at " + text(center);
            // Height is capped at the middle of the level, so being high above it is no fault, but
            // falling below it is. With a level from 0 to 10, a thing at height 30 is tested at 5
            // and passes; one at -2 is tested at -2 and is told.
            if (!levelBounds.has({center.x, std::min(center.y, levelBounds.center.y), center.z}))
                std::printf("%s is out of the world%s\n", who.c_str(), where.c_str());
            if (!raycastLayers.has(c->object().layer())) continue;  // bodies of players
            for (const ref<collider>& obstacle : overlapSphere(center, 0.001f, raycastLayers))
                if (!obstacle->isTrigger && !obstacle->body())
                    std::printf("%s is caught in %s%s\n", who.c_str(), obstacle->object().path().c_str(), where.c_str());
        }
    }

    static std::string text(vector3 v) { return "(" + toText(v.x, 2) + ", " + toText(v.y, 2) + ", " + toText(v.z, 2) + ")"; }

    struct recorded {
        ref<sceneObject> object;
        // Kept as a copy, because an object that is gone can no longer be asked for its path.
        std::string name;
        vector3 position;
    };

    std::vector<recorded> recorded_;
};

static int serveRooms(const roomServer::settings& how) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // who keeps the log in a file reads it while it runs
    roomServer server(how);
    // Port 0 means that there is nothing to serve at, and ends the program with 1.
    if (!server.port()) return 1;
    std::printf("players meet at port %d\n", server.port());
    while (!server.isDone()) server.serve(10);
    return 0;
}

/// Unseen frames go as fast as they can, but other players and their server live by the clock.
static void keepRealTimeOnline() {
    using namespace std::chrono;
    static steady_clock::time_point next;
    if (!room::isConnectingOrConnected()) return;
    // Moves on by one frame's 20 ms, but is never more than 100 ms late. After a stall of a
    // second, next is set to 100 ms ago, so about five frames run without a pause and the rest of
    // the delay is dropped. Sleeping until a moment, not for a span, keeps the time that a frame
    // took from adding up.
    next = std::max(next + milliseconds(20), steady_clock::now() - milliseconds(100));
    std::this_thread::sleep_until(next);
}

/// Nobody watches: frames of equal length, as fast as they go, with the same result each time.
static int runHeadless(const options& o, report& sceneReport) {
    // Ten seconds, for when a picture or film is wanted without --frames, or there is no display.
    int frames = 500;
    if (!o.frames.empty() && (!parseInteger(o.frames, frames) || frames < 1)) {
        logError("--frames needs a number above 0");
        return 2;
    }
    // Needed for pictures alone. When main comes here for want of a display, both names are empty,
    // so no window is asked for again.
    if (!o.picture.empty() || !o.film.empty()) openWindow("Antipode", true);
    setDrawing(!o.film.empty());
    // Comes on top of the frames asked for, and inspectScene must wait for it, or it would find
    // nothing to remember.
    world().runFrame(0.02f);  // the scene comes at its end
    sceneReport.inspectScene();
    for (int i = 1; i <= frames && !isQuitting(); ++i) {
        // Without a film, drawing was off until now; the last frame is drawn for the picture.
        if (i == frames) setDrawing(true);
        keepRealTimeOnline();
        world().runFrame(0.02f);
        // Counting from 100000 gives names of equal length, so they sort in the order of time:
        // frame 1 is 100001.png, frame 500 is 100500.png.
        if (o.film.empty() || saveScreenshot(o.film + "/" + std::to_string(100'000 + i) + ".png")) continue;
        logError("the pictures could not be saved in " + o.film);
        return 2;
    }
    std::printf("after %s seconds:\n", toText(static_cast<float>(frames) * 0.02f, 2).c_str());
    sceneReport.print();
    std::fputs(room::statusReport().c_str(), stdout);
    // Has to come before the return: the error goes through the log, raises faultCount and so
    // makes the exit code 1.
    if (!o.picture.empty() && !saveScreenshot(o.picture)) logError("the picture could not be saved as " + o.picture);
    return sceneReport.faultCount ? 1 : 0;
}

/// Closing the window loses no more than "Quit", and hears as much.
static void requestExit() {
    const auto menus = world().first<menuPause>();
    menus ? menus->confirmExit() : quitGame();
}

int main(int count, char** arguments) {
    std::signal(SIGPIPE, SIG_IGN);  // whoever read what it tells may have gone
    const options o(count, arguments);
    if (!o.argumentError.empty()) {
        std::fprintf(stderr, "%s\n%s", o.argumentError.c_str(), help);
        return 2;
    }
    if (o.wantsHelp) {
        std::fputs(help, stdout);
        return 0;
    }
    if (o.checksData) return findDataFaults() ? 1 : 0;
    if (o.isServer) return serveRooms(o.serverSettings);

    // A name comes first; what is not found as one is read as an index, as the default "0" may be.
    int index = findOrListScene(o.scene);
    if (index < 0 && !parseInteger(o.scene, index)) {
        const std::vector<std::string> scenes = stemsIn(dataFolder() + "/scenes");
        const std::string near = similarName(o.scene, {scenes.begin(), scenes.end()});
        logError("there is no scene named " + o.scene + (near.empty() ? "" : ", did you mean " + near + "?"));
        return 2;
    }
    // Must exist before loadScene, or faults logged while loading would not be counted.
    report sceneReport;
    loadScene(index);
    if (!o.input.empty()) replayInput(o.input);
    if (sceneReport.faultCount) return 2;

    int exitCode = 0;
    if (!o.frames.empty() || !o.picture.empty() || !o.film.empty()) exitCode = runHeadless(o, sceneReport);
    else if (!openWindow("Antipode") || isWindowOffscreen()) {
        std::puts("There is no display, so the scene goes on unseen.");
        exitCode = runHeadless(o, sceneReport);
    } else {
        setDisplayLostHandler([] {
            if (!world().isClearing()) requestExit();  // else all is saved that shall be
            world().clear(true);
        });
        openLoudspeakers();
        // Done for a game in a window alone; an unseen run is left unseeded, since it shall end
        // the same each time.
        seedRandom(std::random_device()());  // no game is like the last one, and two that open a room at once name it differently
        world().runFrame(waitForFrame());
        // Nothing prints the places here; what counts is the note about a missing camera.
        sceneReport.inspectScene();
        while (!isQuitting()) {
            world().runFrame(waitForFrame());
            // With a pause menu this may just ask the player, so the loop goes on until isQuitting
            // says so.
            if (takeCloseRequest()) requestExit();
        }
    }
    // Unseen runs that failed halfway come through here too, since runHeadless returns its code
    // instead of exiting.
    world().clear(true);
    closeWindow();
    return exitCode;
}
