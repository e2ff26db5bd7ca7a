/*
 * Reads a controller's JSON together with the files in the folder of the same name and turns the
 * result into a stateMachine, where names have become ids and indexes. Order matters in the
 * constructor: parameters are sorted first, because motions and transitions find them by binary
 * search, and a layer's states all exist before its transitions are resolved. Names that lead
 * nowhere are logged, and a transition that needs one is dropped. The machine points into the
 * controller's layers and states, so these must outlive it.
 */
#include "platform/animation/animatorController.h"
#include "platform/animation/animator.h"
#include "platform/animation/inside/stateMachine.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

static const nameReferences triggerNames({"triggers"}, {"animator.setTrigger()"}), stateNames({"layers.states.name"}, {"animator.play()"});

// Both are defined here because the header only declares stateMachine, and unique_ptr needs the
// whole type to delete it.
animatorController::animatorController() = default;
animatorController::~animatorController() = default;

static std::string pathOf(const std::string& name) { return dataFolder() + "/controllers/" + name; }

// Parts go through asset::load directly and not through this override, so folders within the
// folder are not searched. A part only carries data to merge.
bool animatorController::load(const std::string&) {
    bool allLoaded = asset::load(pathOf(file()) + ".json");
    for (const std::string& name : filesIn(pathOf(file()), "*.json")) {
        const auto part = asset::make<animatorController>(file() + "/" + name);
        // The load stands left of && so that a part is still read after an earlier one has failed.
        allLoaded = part->asset::load(pathOf(part->file())) && allLoaded;
        merge(*part);
        asset::discard(part);
    }
    return allLoaded;
}

/// States join the layer of the same name, behind those that stand there.
void animatorController::merge(const animatorController& part) {
    const auto appendMissing = [](auto& to, const auto& from) {
        for (const auto& x : from)
            if (!contains(to, x)) to.push_back(x);
    };
    appendMissing(floats, part.floats);
    appendMissing(integers, part.integers);
    appendMissing(bools, part.bools);
    appendMissing(triggers, part.triggers);
    for (const auto& l : part.layers) {
        if (!l) continue;
        // Where the layer exists already, only states are taken over; bones and weight given in
        // the part have no effect.
        const auto sameLayer = std::find_if(layers.begin(), layers.end(), [&](const auto& x) { return x && x->name == l->name; });
        if (sameLayer == layers.end()) layers.push_back(l);
        else appendMissing((*sameLayer)->states, l->states);
    }
}

static const folderToCheck checkedControllers("controllers", [](const std::string& file) {
    // "controllers/" has 12 characters, so "controllers/guard.json" gives "guard".
    const std::string name = file.substr(12, file.rfind('.') - 12);
    if (name.find('/') == name.npos) assetNamed<animatorController>(name)->machine();  // the files in its folder are read with it
});

// also for a file in its folder
std::string animatorController::label() const { return "controllers/" + file() + (file().ends_with(".json") ? "" : ".json"); }

const stateMachine& animatorController::machine() const {
    if (!machine_) machine_ = std::make_unique<stateMachine>(*this);
    return *machine_;
}

stateMachine::stateMachine(const animatorController& c) : controller_(c) {
    for (auto* namedValues : {&c.floats, &c.integers, &c.bools}) addParameters(*namedValues, false);
    addParameters(c.triggers, true);
    // Sorting by id loses the order of the data; this copy gives it back as indexes into the
    // sorted list, with a repeated name entered once.
    const auto unsorted = parameters;
    std::sort(parameters.begin(), parameters.end(), [](auto& a, auto& b) { return a.id < b.id; });
    for (auto& p : unsorted)
        if (const int index = findParameterIndex(p.id); !contains(parametersInFileOrder, index)) parametersInFileOrder.push_back(index);
    for (auto& l : c.layers) {
        if (!l) continue;
        layer newLayer;
        newLayer.weight = l->weight;
        newLayer.name = &l->name;
        for (int b = 0; b < bodyBoneCount; ++b) {  // parents come first
            // A bone also takes part when its parent does, so one entry covers the whole branch
            // below it. Bone 0 is not asked for a parent.
            const bool isListed =
                    l->bones.empty() || std::find(l->bones.begin(), l->bones.end(), static_cast<bodyBone>(b)) != l->bones.end();
            newLayer.mask[b] = isListed || (b && newLayer.mask[indexOfParent(b)] > 0) ? 1 : 0;
        }
        for (auto& s : l->states)
            if (s) newLayer.states.push_back({animatorId(s->name), motionFrom(*s), {}, s.get(), false});
        for (state& s : newLayer.states) {
            for (auto& w : s.definition->ways)
                if (transition x = transitionFrom(w, newLayer); x.targetIndex >= 0) {
                    s.hasTimedTransition = s.hasTimedTransition || x.exitTime > 0;
                    s.transitions.push_back(std::move(x));
                }
            if (s.definition->whenever.empty()) continue;
            // `whenever` becomes an ordinary transition to the state itself, so its conditions are
            // read like those of `ways`. `after` stays at -1: it waits for no round.
            animatorController::transition fromAnyState;
            fromAnyState.to = s.definition->name;
            fromAnyState.when = s.definition->whenever;
            fromAnyState.over = s.definition->over;
            if (transition x = transitionFrom(fromAnyState, newLayer); x.targetIndex >= 0)
                newLayer.anyStateTransitions.push_back(std::move(x));
        }
        layers.push_back(std::move(newLayer));
    }
}

void stateMachine::logFault(const std::string& what) { logError(what, &controller_); }

static std::string trimmed(std::string_view s) {
    // With blanks alone both searches find nothing: `from` becomes the size, the count wraps round
    // to a huge number, and substr cuts that to an empty string.
    const auto from = std::min(s.find_first_not_of(' '), s.size());
    return std::string(s.substr(from, s.find_last_not_of(' ') + 1 - from));
}

static float valueOf(const std::string& text) {
    float f = 0;
    if (text == "true") return 1;
    parseNumber(text, f);
    return f;
}

stateMachine::namedValue stateMachine::parseNamedValue(const std::string& text) {
    const auto cut = text.find('=');
    return {trimmed(text.substr(0, cut)), cut == text.npos ? 0 : valueOf(trimmed(text.substr(cut + 1)))};
}

void stateMachine::addParameters(const std::vector<std::string>& namedValues, bool areTriggers) {
    for (auto& n : namedValues) {
        const auto [name, value] = parseNamedValue(n);
        parameters.push_back({animatorId(name), value, areTriggers});
    }
}

int stateMachine::findParameterIndex(int id) const {
    const auto i = std::lower_bound(parameters.begin(), parameters.end(), id, [](auto& p, int x) { return p.id < x; });
    return i != parameters.end() && i->id == id ? static_cast<int>(i - parameters.begin()) : -1;
}

int stateMachine::findStateIndex(const layer& l, int id) {
    for (std::size_t i = 0; i < l.states.size(); ++i)
        if (l.states[i].id == id) return static_cast<int>(i);
    return -1;
}

int stateMachine::parameterIndexNamed(const std::string& name) {
    const int p = findParameterIndex(animatorId(name));
    if (p < 0) logFault("there is no parameter '" + name + "'");
    return p;
}

stateMachine::condition stateMachine::conditionFrom(const std::string& text) {
    // The blanks belong to the signs: "Forward > 0.5" is cut into "Forward" and 0.5, while
    // "Forward>0.5" matches none and is looked up whole as a parameter name.
    static constexpr struct {
        std::string_view sign;
        decltype(condition::test) test;
    } signs[] = {{" != ", condition::different}, {" = ", condition::equal}, {" > ", condition::above}, {" < ", condition::below}};

    for (auto& s : signs)
        if (const auto cut = text.find(s.sign); cut != text.npos)
            return {parameterIndexNamed(trimmed(text.substr(0, cut))), s.test, valueOf(trimmed(text.substr(cut + s.sign.size())))};
    const bool isNegated = text.starts_with("!");
    // "OnGround" is read as different from 0, "!OnGround" as equal to 0; the bool doubles as the
    // number of characters to skip.
    return {parameterIndexNamed(trimmed(text.substr(isNegated))), isNegated ? condition::equal : condition::different, 0};
}

stateMachine::transition stateMachine::transitionFrom(const animatorController::transition& w, const layer& l) {
    // Without conditions and without `after` the exit time is 1, a full round; with conditions
    // alone it stays at -1.
    transition newTransition{findStateIndex(l, animatorId(w.to)), {}, w.when.empty() && w.after < 0 ? 1 : w.after, w.over, w.startAt};
    if (newTransition.targetIndex < 0) logFault("there is no state '" + w.to + "' in its layer");
    // Goes on after a bad condition, so that each unknown parameter is logged in one run.
    for (auto& text : w.when) {
        newTransition.conditions.push_back(conditionFrom(text));
        if (newTransition.conditions.back().parameterIndex < 0)
            newTransition.targetIndex = -1;  // a condition that cannot be read never holds
    }
    return newTransition;
}

stateMachine::motion stateMachine::motionFrom(const animatorController::motion& m) {
    motion newMotion;
    newMotion.clip = m.clip;
    newMotion.speed = m.speed;
    newMotion.mirrored = m.mirrored;
    newMotion.blendPosition = {m.x, m.y};
    if (m.of.empty()) return newMotion;
    newMotion.xParameter = parameterIndexNamed(m.by);
    if (!m.and_.empty()) newMotion.yParameter = parameterIndexNamed(m.and_);
    for (auto& part : m.of)
        if (part) newMotion.children.push_back(motionFrom(*part));
    // With one parameter, sorting by x puts neighbours in value next to each other; an `and_` that
    // names no parameter ends up here too. With two, each child gets axes to the others, divided
    // by their squared length, so that an offset from a, multiplied by the axis, gives 0 at a and
    // 1 at b: for b at a distance of (2, 0) the axis is (0.5, 0), and halfway yields 0.5. Equal
    // positions are left out, as they would divide by 0.
    if (newMotion.yParameter < 0)
        std::stable_sort(newMotion.children.begin(), newMotion.children.end(),
                [](auto& a, auto& b) { return a.blendPosition.x < b.blendPosition.x; });
    else
        for (auto& a : newMotion.children)
            for (auto& b : newMotion.children)
                if (const vector2 difference = b.blendPosition - a.blendPosition; dot(difference, difference) > 0)
                    a.neighbourAxes.push_back(difference / dot(difference, difference));
    return newMotion;
}
