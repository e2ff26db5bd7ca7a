#include "platform/scene/asset.h"
#include "platform/log.h"
#include "platform/scene/inside/dataReader.h"
#include "platform/storage/files.h"
#include <map>

ref<objectBase> findAsset(const classInfo& type, const std::string& file) {
    static auto& all = *new std::map<std::pair<const classInfo*, std::string>, asset*>;  // they live as long as the program
    const std::string path = dataFolder() + "/" + file;
    asset*& known = all[{&type, path}];
    if (known) return known;
    asset* made = type.table.makeObject ? dynamic_cast<asset*>(type.table.makeObject()) : nullptr;
    if (!made) return {};
    made->file_ = file;
    made->type_ = &type;
    known = made;  // before it loads: it may name itself
    try {
        made->loaded_ = made->load(path);
    } catch (...) {
        made->loaded_ = false;
        logException(made);
    }
    return made;
}
asset& asset::make(const classInfo& type, std::string name) {
    auto* made = dynamic_cast<asset*>(type.table.makeObject());
    made->file_ = std::move(name);
    made->type_ = &type;
    return *made;
}
bool asset::failWith(const std::string& warning) {
    logWarning(warning);
    warning_ = warning;
    return false;
}
/// The file whose name is most like a missing one: "sounds/step.ogg", or "wood" where no folder is needed.
std::string asset::suggestedName() const {
    if (file_.find('.') != file_.npos) for (const std::string& f : filesBelow(dataFolder())) if (f.ends_with("/" + file_)) return f;
    const auto slash = file_.rfind('/');
    const std::string folder = slash == file_.npos ? std::string(type().name) + "s" : file_.substr(0, slash);
    const std::string path = dataFolder() + "/" + folder;
    const std::vector<std::string> files = slash == file_.npos ? stemsIn(path) : filesIn(path);
    const std::string near = closestName(std::string_view(file_).substr(slash + 1), {files.begin(), files.end()});
    return near.empty() || slash == file_.npos ? near : folder + "/" + near;
}
bool asset::load(const std::string& path) {
    dataReader r(label());
    if (const dataNode* top = r.read(path)) r.readFields(type(), dynamic_cast<void*>(this), *top);
    return r.faults() == 0;
}
