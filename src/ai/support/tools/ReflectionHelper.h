#pragma once
#include "platform/reflection/classInfo.h"

namespace PlixModules::PlixUtilities::Reflection {

/// Searches among the classes that data can reach, in no particular order. What is private stands in no table.
class ReflectionHelper {
public:
    using types = std::vector<const classInfo*>;
    using fields = std::vector<const reflection::field*>;

    /// A class that derives from it directly is not found by `getSubTypes`.
    class ReflectionSearchIgnoreAttribute {
    public:
        virtual ~ReflectionSearchIgnoreAttribute() = 0;
    };

    using ReflectionSearchIgnore = ReflectionSearchIgnoreAttribute;

    /// What both have under one name, and of one type. Throws when one of them is missing.
    static void CopyFields(const ref<objectBase>& source, const ref<objectBase>& target, bool logAssignments);

    static const reflection::field* GetFieldInfo(const classInfo& type, std::string_view fieldName) { return type.findField(fieldName); }

    static const classInfo* GetTypeByName(std::string_view wantedName);  ///< Null when there is none.
    static const classInfo* GetTypeByName(std::string_view wantedName, const types& among);
    static std::shared_ptr<void> CreateObjectFromName(std::string_view className);  ///< Throws when there is none that can be made.
    static types GetTypesFromAllAssemblies();
    static types GetDerivedTypes(const classInfo& base);  ///< Those that can be made; interfaces count.
    static types getSubTypes(const classInfo& base);      ///< The same by base classes alone, interfaces do not count.
    static types getSubTypes(const classInfo& base, const classInfo& attribute);  ///< Only those that derive from the attribute directly.
    // Of templates by their names: "PlixModules::PlixUtilities::SceneSingleton".
    static types GetDerivedGenericTypes(std::string_view genericName);
    static bool IsAssignableToGenericType(const classInfo& type, std::string_view genericName);
    static std::string ExtractString(const std::string& text, const std::string& tag);  ///< Between <tag> and </tag>; empty without them.
    static fields getSerializedFields(const classInfo& type);
    static fields getSerializedFields(const classInfo& type, const classInfo* excludedBase);  ///< Without those that it has from there.
    /// Values of that type, references to it or to what derives from it.
    static fields getFieldsOfType(const classInfo& classType, std::string_view fieldType);
};

}
