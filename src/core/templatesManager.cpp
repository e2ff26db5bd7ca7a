#include "core/templatesManager.h"
#include "blocks/named.h"

template <class F>
templatesManager::entryLocation templatesManager::findEntry(F&& fits) const {
    for (std::size_t c = 0; c < templateCategoryInfoList.size(); ++c) {
        const auto& entries = templateCategoryInfoList[c]->templateInfoList;
        for (std::size_t e = 0; e < entries.size(); ++e)
            if (fits(*entries[e])) return {static_cast<int>(c), static_cast<int>(e)};
    }
    return {};
}

templatesManager::entryLocation templatesManager::findByName(const std::string& templateName) const {
    return findEntry([wanted = lowerCase(templateName)](const templateInfo& t) { return lowerCase(t.Name) == wanted; });
}

ref<sceneObject> templatesManager::getTemplateSceneObject(const std::string& templateName) const {
    const entryLocation found = findByName(templateName);
    return found.entry < 0 ? nullptr : templateCategoryInfoList[found.category]->templateInfoList[found.entry]->templateSceneObject;
}

float templatesManager::getTemplateSpawnOffset(const std::string& templateName) const {
    const entryLocation found = findByName(templateName);
    return found.entry < 0 ? 0 : templateCategoryInfoList[found.category]->templateInfoList[found.entry]->positionToSpawnOffset;
}

void templatesManager::spawnTemplateByName(const std::string& templateName) {
    if (const entryLocation found = findByName(templateName); found.entry >= 0) return placeTemplateInScene(found.category, found.entry);
    logWarning("WARNING: No template found with the name " + lowerCase(templateName)
                    + ". Make sure to configure one with that name to use it",
            this);
}

void templatesManager::placeTemplateInSceneBySceneObject(ref<sceneObject> original) {
    if (const entryLocation found = findEntry([&](const templateInfo& t) { return original && t.templateSceneObject == original; });
            found.entry >= 0)
        placeTemplateInScene(found.category, found.entry);
}

void templatesManager::placeTemplateInScene(int categoryIndex, int templateIndex) {
    const auto entry = templateCategoryInfoList.at(categoryIndex)->templateInfoList.at(templateIndex);
    if (!entry->templateSceneObject) return logWarning("WARNING: template object is empty, make sure it is assigned correctly", this);
    const auto newObject = world().copy(entry->templateSceneObject, vector3::up * entry->positionToSpawnOffset);
    if (!newObject) return;
    newObject->name = entry->templateSceneObject->name;
    lastTemplateCreated = newObject;
    logInformation(entry->Name + " template added to the scene", this);
}

// What follows serves tools.

void templatesManager::addTemplate(int categoryIndex) {
    const auto entry = std::make_shared<templateInfo>();
    entry->Name = "New Template";
    templateCategoryInfoList.at(categoryIndex)->templateInfoList.push_back(entry);
}

void templatesManager::addTemplateCategory() { addTemplateCategory(static_cast<int>(templateCategoryInfoList.size()) - 1); }

void templatesManager::addTemplateCategory(int categoryIndex) {
    const auto category = std::make_shared<templateCategoryInfo>();
    category->Name = "New Type";
    const int count = static_cast<int>(templateCategoryInfoList.size());
    templateCategoryInfoList.insert(templateCategoryInfoList.begin() + clamp(categoryIndex + 1, 0, count), category);
}

std::string templatesManager::getTemplatePath(const std::string& category, const std::string& name) const {
    std::string path;  // the last match counts
    for (const auto& c : templateCategoryInfoList)
        if (c->Name == category)
            for (const auto& t : c->templateInfoList)
                if (t->Name == name) path = templatesUrl + c->url + "/" + t->urlName;
    return path;
}

void templatesManager::updateTemplatesListToPlaceOnScene() {
    templateCategoryInfoListToPlaceOnScene.clear();
    for (const auto& c : templateCategoryInfoList) {
        const auto shownCategory = std::make_shared<templateCategoryInfo>();
        shownCategory->Name = c->Name;
        shownCategory->templateExplanation = c->templateExplanation;
        for (const auto& t : c->templateInfoList) {
            shownCategory->templateInfoList.push_back(std::make_shared<templateInfo>());
            shownCategory->templateInfoList.back()->Name = t->Name;
            shownCategory->templateInfoList.back()->templateSceneObject = t->templateSceneObject;
        }
        templateCategoryInfoListToPlaceOnScene.push_back(shownCategory);
    }
}

void templatesManager::search(const std::string& text, bool byCategory) {
    searchComplete = true;
    if (text.empty() || text == " ") return;
    templateSearchResultList.clear();
    const std::string wanted = lowerCase(text);
    for (const auto& c : templateCategoryInfoList) {
        const auto foundCategory = std::make_shared<templateCategoryInfo>();
        foundCategory->Name = c->Name;
        for (const auto& t : c->templateInfoList)
            if (lowerCase(byCategory ? c->Name : t->Name).find(wanted) != std::string::npos) foundCategory->templateInfoList.push_back(t);
        if (!foundCategory->templateInfoList.empty()) templateSearchResultList.push_back(foundCategory);
    }
}

void templatesManager::makeTemplatesSearchByName() { search(templateNameToSearch, false); }

void templatesManager::makeTemplatesSearchByCategory() { search(templateCategoryNameToSearch, true); }

void templatesManager::cleanSearchResults() {
    templateSearchResultList.clear();
    templateNameToSearch.clear();
    templateCategoryNameToSearch.clear();
    searchComplete = false;
}

void templatesManager::setURLWithNames(int categoryIndex) {
    for (const auto& t : templateCategoryInfoList.at(categoryIndex)->templateInfoList) {
        if (t->templateSceneObject) t->urlName = t->Name = t->templateSceneObject->name;
        else logWarning("WARNING: template object is empty, make sure it is assigned correctly", this);
    }
}
