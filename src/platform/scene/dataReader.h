#pragma once
#include "platform/reflection/event.h"
#include "platform/storage/dataTree.h"
#include <memory>
#include <vector>

class classInfo;
class component;
class sceneObject;

/// A component's name in data: "doorSystem", or "doorSystem#2" for the second one on its object.
class componentKey {
public:
    const classInfo* type = nullptr;
    int ordinal = 1;  ///< 0 when what follows the # is no number.
    componentKey() = default;
    explicit componentKey(std::string_view);
    component* find(const sceneObject&) const;
};

/// Puts what stands in a data file into typed values. Each fault is logged with file, object, field and, where one
/// is close, the right name; the rest is read on.
///     dataReader r(file());
///     if (const dataNode* top = r.read(path)) for (const dataNode& part : *top) { const dataReader::pathScope s(r, part.key); r.readValue(part, tint); }
class dataReader {
public:
    explicit dataReader(std::string file) : file_(std::move(file)) {}

    virtual ~dataReader() = default;
    dataReader(const dataReader&) = delete;

    const dataNode* read(const std::string& path);  ///< Null when there is no such file. What it answers lives as long as the reader.
    const dataNode& parse(std::string_view text);
    const dataNode& adoptTree(std::unique_ptr<dataTree>);

    /// Whatever data can fill; false when there was a fault in it.
    template <class T>
    bool readValue(const dataNode& from, T& to) {
        return readValue(reflection::describe<T>::value, &to, from);
    }

    bool readValue(const reflection::valueType&, void* to, const dataNode& from);
    /// The public fields of a record, an asset or a component; `to` is where an object of exactly this class begins.
    void readFields(const classInfo&, void* to, const dataNode& from);
    void checkSwitches(const classInfo&, void* object, const dataNode& from);
    void readField(const classInfo&, void* to, const dataNode& part);  ///< One of them, by its key.

    static inline bool isChecking = false;  ///< Then every use of what is missing is reported, although a stand-in takes its place.
    void reportFault(const std::string& what);

    int faultCount() const { return faultCount_; }

    /// ", did you mean openSpeed?", or nothing when no known name is close.
    static std::string suggestion(std::string_view wrong, const std::vector<std::string_view>& known);
    /// Where none is close, "; there are openSpeed, closeSpeed".
    static std::string suggestionOrAll(std::string_view wrong, const std::vector<std::string_view>& known);

    /// While it lives, faults name this field, or this entry of the list around it.
    class pathScope {
    public:
        pathScope(dataReader& r, std::string_view name) : pathScope(r, name, field) {}

        pathScope(dataReader& r, int index) : pathScope(r, {}, index) {}

        ~pathScope() { reader_.scope_ = outer_; }

        pathScope(const pathScope&) = delete;

    private:
        friend class dataReader;
        static constexpr int field = -1, namedEntry = -2;  // one of a list, too, but called by its name

        pathScope(dataReader& r, std::string_view name, int index) : reader_(r), outer_(r.scope_), name_(name), index_(index) {
            r.scope_ = this;
        }

        dataReader& reader_;
        const pathScope* outer_;
        std::string_view name_;
        int index_;
    };

protected:
    virtual std::string ownerLabel() const { return {}; }  ///< The object that is being filled, for messages.

    virtual sceneObject* objectAt(std::string_view path);  ///< Null when there is none. Here only templates are known.
    /// A component written where data refers to it: one of the object's own, the one that `existing` names if it is such a one.
    virtual component* readInlineComponent(const classInfo&, const refBase& existing, const dataNode& settings);
    virtual std::string suggestedPath(std::string_view wrong);  ///< An existing path close to it; empty when none is.

    std::string file_;  // that faults name

private:
    std::string locationPrefix() const;  // "hall.json: gate: doorSystem.openSpeed: "
    std::string fieldPath() const;
    void checkRequiredLayers(layerMask written);                                                               // for `requiredLayers`
    void noteNameForCheck(std::string_view, objectBase* receiver = nullptr, std::string_view operation = {});  // for `nameReferences`
    void readEnumeration(const reflection::valueType&, void* to, const dataNode&);
    template <class EntryReader>
    void readEntries(const reflection::valueType&, void* to, const dataNode&, std::size_t size, EntryReader&&);
    void readList(const reflection::valueType&, void* to, const dataNode&);
    void readBooleanList(const reflection::valueType&, std::vector<bool>& to, const dataNode&);
    static std::vector<std::string_view> entryNames(const reflection::valueType&, void* list);
    void readColor(color& to, const dataNode&);
    void readLayers(layerMask& to, const dataNode&);
    void readCurve(struct curve& to, const dataNode&);
    void readReference(const reflection::valueType&, refBase& to, const dataNode&);
    void readInlineObject(const reflection::valueType&, refBase& to, const dataNode&);
    void readListeners(const reflection::valueType&, eventBase& to, const dataNode&);
    bool readListener(const reflection::valueType&, binding& to, const dataNode&);
    anyValue readArgument(const reflection::valueType& parameterType, const dataNode&);
    objectBase* resolveReference(std::string_view path, std::string_view className);
    component* componentBeingRead();  // whose settings are read; null outside of objects
    void reportMismatch(const reflection::valueType&, const dataNode& found);

    std::vector<std::unique_ptr<dataTree>> trees_;
    const pathScope* scope_ = nullptr;
    int faultCount_ = 0;
};
