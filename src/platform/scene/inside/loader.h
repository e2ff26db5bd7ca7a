#pragma once
#include "platform/scene/dataReader.h"
#include "platform/scene/sceneObject.h"
#include <deque>
#include <unordered_map>

/// Makes the objects of one file, apart from the scene and without callbacks: first all objects and components, then
/// all fields, then what follows from them, a little at a time. They come to life together, when they enter the scene.
class sceneLoader : public dataReader {
public:
    explicit sceneLoader(std::string file) : dataReader(file), files_{std::move(file)} {}

    ~sceneLoader() override;

    void setReplacesScene() { replacesScene_ = true; }  ///< It will take the present scene's place: of that it sees only the survivors.

    void setTemplateName(std::string_view file) { templateName_ = file; }  ///< The object of a template is called like its file.

    void begin(const dataNode& top);  ///< { "objects": [ … ] }, a list of objects, or one object.
    bool advance();                   ///< One object further; false when all is done.

    void finish() {
        while (advance()) {}
    }

    float progress() const;  ///< 0 to 1.
    void addToScene();       ///< All creation callbacks run.

    const std::vector<sceneObject*>& roots() const { return roots_; }

    sceneObject* releaseRoot();  ///< A template, which stays apart.

private:
    struct task {
        const dataNode* data;
        sceneObject* parent;
        sceneObject* targetObject;
        const std::string* file;
        bool isLayer = false;
    };

    void make(const task&);
    void pushLayers(const task&, const dataNode& names);
    void applyLayer(const task&);
    void addComponents(sceneObject&, const dataNode&);
    void pushChildren(const task&);
    void fill(sceneObject&, const dataNode&);
    void readSettings(component&, const dataNode&);
    void readObjectSetting(sceneObject&, const dataNode&);
    bool readPosition(const dataNode&, vector3& position);
    void readCollisionLayer(sceneObject&, const dataNode&);
    void reportUnknownSetting(std::string_view key);
    sceneObject* copyTemplate(const dataNode& name, transform* parent);
    sceneObject* findSceneRoot(std::string_view name) const;  // a top object of the scene as it is
    std::string ownerLabel() const override;
    sceneObject* objectAt(std::string_view path) override;
    void reportNamesakes(std::string_view name, const sceneObject* parent);
    component* readInlineComponent(const classInfo&, const refBase& existing, const dataNode&) override;
    std::string suggestedPath(std::string_view wrong) override;

    std::vector<task> toMake_;  // the next one last
    std::vector<task> toFill_;
    std::deque<std::string> files_;  // this one first, then those of the layers
    std::size_t filledCount_ = 0, notifiedRootCount_ = 0, expectedObjectCount_ = 0;
    std::vector<sceneObject*> roots_;
    std::unordered_map<std::string_view, sceneObject*> rootsByName_, byId_;  // the top objects; those with an id
    sceneObject* currentObject_ = nullptr;
    std::string templateName_;
    std::string_view newObjectName_;  // the object whose template is looked for, for messages
    bool replacesScene_ = false;
};

// Templates are read on first use. Null, without a word, when there is no such file.
sceneObject* loadTemplate(std::string_view name);         ///< To copy it; null, too, while it is being read itself.
sceneObject* loadPartialTemplate(std::string_view name);  ///< To refer to it: what it consists of may still be read.
std::string whyNoTemplate(std::string_view name);
std::vector<std::string> templateNames();
