#include "platform/storage/preferences.h"
#include "platform/log.h"
#include "platform/math/math.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/storage/dataTree.h"
#include "platform/storage/files.h"
#include <cfloat>
#include <climits>

preferences::preferences(std::string file) : file_(std::move(file)) {
    if (!fileExists(file_)) return;
    const auto content = readFile(file_);
    const dataTree tree(content.value_or(""));
    if (!tree.fault().empty() || tree.root().kind != dataNode::object) {
        logWarning("the preferences are damaged and begin anew; the old ones are kept as " + setFileAside(file_));
        return;
    }
    for (const dataNode& v : tree.root()) {
        std::string name(v.key);
        if (v.kind == dataNode::wholeNumber && v.integer >= INT_MIN && v.integer <= INT_MAX) values_[name] = static_cast<int>(v.integer);
        else if (v.kind == dataNode::realNumber && std::fabs(v.real) <= FLT_MAX) values_[name] = static_cast<float>(v.real);
        else if (v.kind == dataNode::text) values_[name] = std::string(v.asText());
    }
}

void preferences::change(const std::string& name, value v) {
    const auto [i, isNew] = values_.try_emplace(name, v);
    if (!isNew && i->second == v) return;
    i->second = std::move(v);
    changedNames_.insert(name);
}

void preferences::set(const std::string& name, int i) { change(name, i); }

void preferences::set(const std::string& name, float f) {
    if (std::isfinite(f)) change(name, f);
    else logWarning("the preference '" + name + "' keeps its value: the new one is not a number");
}

void preferences::set(const std::string& name, const std::string& s) { change(name, s); }

void preferences::remove(const std::string& name) {
    if (values_.erase(name)) changedNames_.insert(name);
}

void preferences::removeAll() {
    for (const auto& [name, v] : std::exchange(values_, {})) changedNames_.insert(name);
}

int preferences::integer(const std::string& name, int defaultValue) const {
    const auto i = values_.find(name);
    if (i == values_.end()) return defaultValue;
    if (const float* f = std::get_if<float>(&i->second)) return toInt(*f);
    const int* n = std::get_if<int>(&i->second);
    return n ? *n : defaultValue;
}

float preferences::number(const std::string& name, float defaultValue) const {
    const auto i = values_.find(name);
    if (i == values_.end()) return defaultValue;
    if (const int* n = std::get_if<int>(&i->second)) return static_cast<float>(*n);
    const float* f = std::get_if<float>(&i->second);
    return f ? *f : defaultValue;
}

std::string preferences::text(const std::string& name, const std::string& defaultValue) const {
    const auto i = values_.find(name);
    const std::string* s = i == values_.end() ? nullptr : std::get_if<std::string>(&i->second);
    return s ? *s : defaultValue;
}

bool preferences::write() {
    if (changedNames_.empty()) return true;
    auto all = std::move(preferences(file_).values_);  // what another window has written since stays
    if (all.empty()) all = values_;                    // the file has gone or is damaged
    for (const std::string& name : changedNames_) {
        all.erase(name);
        if (const auto mine = values_.find(name); mine != values_.end()) all.insert(*mine);
    }
    std::string out = "{";
    for (auto& [name, v] : all) {
        out += (out.size() > 1 ? ",\n  " : "\n  ") + quoted(name) + ": ";
        if (const int* n = std::get_if<int>(&v)) out += std::to_string(*n);
        else if (const float* f = std::get_if<float>(&v)) out += floatLiteral(*f);
        else out += quoted(std::get<std::string>(v));
    }
    const bool isRefused = !writeFileSafely(file_, out + "\n}\n");
    if (isRefused && !wasWriteRefused_)
        logError("the preferences could not be written to " + file_);  // once, though it is tried each second
    wasWriteRefused_ = isRefused;
    if (!isRefused) changedNames_.clear();
    return !isRefused;
}

/// Writes them between frames, at most once a second: a slider may change one in every frame.
class preferenceWriter : public frameSystem {
public:
    preferences values{persistentFolder() + "/preferences.json"};

private:
    void frameEnded() override {
        wait_ -= realFrameTime();
        if (wait_ > 0) return;
        wait_ = 1;
        values.write();
    }

    void sceneCleared() override { values.write(); }  // it may be the last one

    float wait_ = 0;
};

preferences& gamePreferences() { return ensureInstalled<preferenceWriter>().values; }
