#pragma once
#include "platform/scene/component.h"

/// The catalogue of what can be put into a scene by name, in categories. Names match whatever their case.
class templatesManager : public component {
public:
    struct templateInfo {
        std::string Name;
        std::string urlName;  ///< For tools, like all that is called url.
        ref<sceneObject> templateSceneObject;
        float positionToSpawnOffset = 0;  ///< Metres above the place.
    };

    struct templateCategoryInfo {
        std::string Name;
        std::string url;
        std::vector<shared<templateInfo>> templateInfoList;
        std::string templateExplanation;
    };

    std::string templatesUrl;
    std::vector<shared<templateCategoryInfo>> templateCategoryInfoList;
    layerMask layerToPlaceObjects;
    float placeObjectsOffset = 0.5f;
    std::vector<shared<templateCategoryInfo>> templateCategoryInfoListToPlaceOnScene;
    std::vector<shared<templateCategoryInfo>> templateSearchResultList;
    std::string templateNameToSearch, templateCategoryNameToSearch;
    bool searchComplete = false;
    bool seeTemplateCategoriesExplanation = false;
    ref<sceneObject> lastTemplateCreated;

    ref<sceneObject> getTemplateSceneObject(const std::string& templateName) const;
    float getTemplateSpawnOffset(const std::string& templateName) const;
    void spawnTemplateByName(const std::string& templateName);
    void placeTemplateInScene(int categoryIndex, int templateIndex);  ///< At the origin, raised by the entry's offset.
    void placeTemplateInSceneBySceneObject(ref<sceneObject> original);

    // For tools: they change the catalogue or what a tool shows of it.
    void addTemplate(int categoryIndex);
    void addTemplateCategory();
    void addTemplateCategory(int categoryIndex);
    std::string getTemplatePath(const std::string& category, const std::string& name) const;
    void updateTemplatesListToPlaceOnScene();
    void makeTemplatesSearchByName();
    void makeTemplatesSearchByCategory();
    void cleanSearchResults();
    void setURLWithNames(int categoryIndex);

    void getAndSetAllTemplatesInFolder(int, bool) {}

    void selectLastTemplateSpawned() {}

private:
    struct entryLocation {
        int category = -1, entry = -1;
    };
    template <class F>
    entryLocation findEntry(F&& fits) const;
    entryLocation findByName(const std::string& templateName) const;
    void search(const std::string& text, bool byCategory);
};
