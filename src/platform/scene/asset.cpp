#include "platform/scene/asset.h"
#include "platform/log.h"
#include "platform/scene/dataReader.h"
#include "platform/storage/files.h"
#include <map>

ref<objectBase> loadAsset(const classInfo& type, const std::string& file) {
    static auto& cache = *new std::map<std::pair<const classInfo*, std::string>, asset*>;  // they live as long as the program
    const std::string path = dataFolder() + "/" + file;
    asset*& cachedAsset = cache[{&type, path}];
    if (cachedAsset) return cachedAsset;
    asset* newAsset = type.table.makeObject ? dynamic_cast<asset*>(type.table.makeObject()) : nullptr;
    if (!newAsset) return {};
    newAsset->file_ = file;
    newAsset->type_ = &type;
    cachedAsset = newAsset;  // before it loads: it may name itself
    try {
        newAsset->loaded_ = newAsset->load(path);
    } catch (...) {
        newAsset->loaded_ = false;
        logException(newAsset);
    }
    return newAsset;
}

asset& asset::makePermanent(const classInfo& type, std::string name) {
    auto* newAsset = dynamic_cast<asset*>(type.table.makeObject());
    newAsset->file_ = std::move(name);
    newAsset->type_ = &type;
    return *newAsset;
}

bool asset::failWith(const std::string& warning) {
    logWarning(warning);
    fault_ = warning;
    return false;
}

/// The file whose name is most like a missing one: "sounds/step.ogg", or "wood" where no folder is needed.
std::string asset::closestExistingName() const {
    if (file_.find('.') != file_.npos)
        for (const std::string& f : filesBelow(dataFolder()))
            if (f.ends_with("/" + file_)) return f;
    const auto slash = file_.rfind('/');
    const std::string folder = slash == file_.npos ? std::string(type().name) + "s" : file_.substr(0, slash);
    const std::string path = dataFolder() + "/" + folder;
    const std::vector<std::string> files = slash == file_.npos ? stemsIn(path) : filesIn(path);
    const std::string near = similarName(std::string_view(file_).substr(slash + 1), {files.begin(), files.end()});
    return near.empty() || slash == file_.npos ? near : folder + "/" + near;
}

bool asset::load(const std::string& path) {
    dataReader r(label());
    if (const dataNode* top = r.read(path)) r.readFields(type(), dynamic_cast<void*>(this), *top);
    return r.faultCount() == 0;
}
