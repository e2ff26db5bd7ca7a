#pragma once
#include "platform/scene/inside/dataReader.h"
#include "platform/scene/sceneObject.h"
#include <deque>
#include <unordered_map>

/// Makes the objects of one file, apart from the scene and without callbacks: first all objects and components, then
/// all fields, then what follows from them, a little at a time. They come to life together, when they enter the scene.
class sceneLoader : public dataReader {
public:
    explicit sceneLoader(std::string file) : dataReader(file), files_{std::move(file)} {}
    ~sceneLoader() override;

    void setReplacesScene() { replaces_ = true; } ///< It will take the present scene's place: of that it sees only the survivors.
    void nameAfter(std::string_view file) { name_ = file; }  ///< The object of a template is called like its file.
    void begin(const dataNode& top);          ///< { "objects": [ … ] }, a list of objects, or one object.
    bool work();                              ///< One object further; false when all is done.
    void finish() { while (work()) {} }
    float progress() const;                   ///< 0 to 1.
    void enterScene();                        ///< All creation callbacks run.
    const std::vector<sceneObject*>& roots() const { return roots_; }
    sceneObject* keepFirst();                 ///< A template, which stays apart.

private:
    struct task { const dataNode* data; sceneObject* parent; sceneObject* existing; const std::string* file; bool isLayer = false; };
    void make(const task&);
    void layers(const task&, const dataNode& names);
    void applyLayer(const task&);
    void components(sceneObject&, const dataNode&);
    void children(const task&);
    void fill(sceneObject&, const dataNode&);
    void settings(component&, const dataNode&);
    void setting(sceneObject&, const dataNode&);
    bool takePosition(const dataNode&, vector3& place);
    void setLayer(sceneObject&, const dataNode&);
    void noSuchSetting(std::string_view key);
    sceneObject* fromTemplate(const dataNode& name, transform* parent);
    sceneObject* findInScene(std::string_view name) const;  // a top object of the scene as it is
    std::string owner() const override;
    sceneObject* objectAt(std::string_view path) override;
    void checkIsUnique(std::string_view name, const sceneObject* parent);
    component* inlineComponent(const classInfo&, const refBase& existing, const dataNode&) override;
    std::string nearPath(std::string_view wrong) override;

    std::vector<task> toMake_;                // the next one last
    std::vector<task> toFill_;
    std::deque<std::string> files_;           // this one first, then those of the layers
    std::size_t filled_ = 0, prepared_ = 0, count_ = 0;
    std::vector<sceneObject*> roots_;
    std::unordered_map<std::string_view, sceneObject*> byName_, byId_;  // the top objects; those with an id
    sceneObject* current_ = nullptr;
    std::string name_;
    std::string_view nextName_;                 // the object whose template is looked for, for messages
    bool replaces_ = false;
};

// Templates are read on first use. Null, without a word, when there is no such file.
sceneObject* findTemplate(std::string_view name);  ///< To copy it; null, too, while it is being read itself.
sceneObject* findPartialTemplate(std::string_view name);  ///< To refer to it: what it consists of may still be read.
std::string whyNoTemplate(std::string_view name);
std::vector<std::string> templateNames();
