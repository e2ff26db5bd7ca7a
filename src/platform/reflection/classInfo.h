#pragma once
#include "platform/reflection/tables.h"
#include "platform/scene/componentList.h"
#include <unordered_map>

/// A class as data sees it: its table joined with everything it inherits.
class classInfo {
public:
    explicit classInfo(const reflection::classTable&);
    const std::string_view name;
    const reflection::classTable& table;
    std::vector<reflection::field> fields;  ///< Inherited ones first; offsets from the start of this class.
    std::uint64_t overriddenCallbacks = 0;

    struct boundOperation {
        const reflection::operation* operation = nullptr;
        std::ptrdiff_t baseOffset = 0;
    };

    const reflection::field* findField(std::string_view) const;
    /// The overload that takes this argument best; `operation` is null when none does.
    boundOperation findOperation(std::string_view, const anyValue&) const;
    const std::vector<boundOperation>& overloads(std::string_view) const;

    bool hasOperation(std::string_view name) const { return operations_.contains(name); }

    bool is(const classInfo& other) const { return baseOffsets_.contains(&other); }  ///< Itself, or a class or interface it derives from.

    std::ptrdiff_t offsetOf(const classInfo& base) const { return baseOffsets_.at(&base); }

    bool overridesCallback(callbackKind c) const { return overriddenCallbacks & reflection::bit(c); }

    std::vector<std::string_view> operationNames() const;
    const std::vector<const classInfo*>& concreteClasses() const;  ///< All that can be made and are this, itself included.

    // The scene's book-keeping: who of exactly this class lives, and who waits for its step, frame, late frame and the drawing.
    mutable componentList<component> instances{componentListBase::instances};
    mutable componentList<component> componentsByPass[4]{
            componentListBase::step, componentListBase::frame, componentListBase::lateFrame, componentListBase::beforeDrawing};

private:
    std::unordered_map<std::string_view, std::vector<boundOperation>> operations_;
    std::unordered_map<const classInfo*, std::ptrdiff_t> baseOffsets_;
    mutable std::vector<const classInfo*> concreteClasses_;
    mutable std::size_t cachedTableCount_ = 0;
};

/// By full name ("gameManager", "PlixVorhalAI::Ai") or by its last part, where one that can be made goes first; null: none.
const classInfo* findClass(std::string_view name);
const classInfo& requireClass(std::string_view name);  ///< Throws when there is no table.

template <class T>
const classInfo& classOf() {
    static const classInfo& c = requireClass(typeNameOf<T>());
    return c;
}

/// The known name closest to a misspelt one; empty when none is close.
std::string similarName(std::string_view wrong, const std::vector<std::string_view>& known);
std::vector<std::string_view> concreteClassNames();
