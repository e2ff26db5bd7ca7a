// Reads the headers of a folder and writes the tables by which data, events, messages and saves reach its classes.
//     reflector <output folder> <headers...> -- <compiler flags...>
// One table file a header; unchanged ones are left alone. A header that does not parse, or a public field that no
// data can fill, ends it with file and line.
#include <clang-c/Index.h>
#include <algorithm>
#include <cstring>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <vector>

namespace {

// libclang, in words of our own

std::string take(CXString s) {
    const char* c = clang_getCString(s);
    std::string r = c ? c : "";
    clang_disposeString(s);
    return r;
}

std::string nameOf(CXCursor c) { return take(clang_getCursorSpelling(c)); }

std::string typeName(CXType t) { return take(clang_getTypeSpelling(t)); }

std::string className(CXCursor c) { return typeName(clang_getCursorType(c)); }

std::vector<CXCursor> children(CXCursor c) {
    std::vector<CXCursor> all;
    clang_visitChildren(
            c,
            [](CXCursor x, CXCursor, CXClientData d) {
                static_cast<std::vector<CXCursor>*>(d)->push_back(x);
                return CXChildVisit_Continue;
            },
            &all);
    return all;
}

std::string fileOf(CXCursor c) {
    CXFile f;
    clang_getExpansionLocation(clang_getCursorLocation(c), &f, nullptr, nullptr, nullptr);
    return take(clang_getFileName(f));
}

unsigned lineOf(CXCursor c) {
    unsigned line = 0;
    clang_getExpansionLocation(clang_getCursorLocation(c), nullptr, &line, nullptr, nullptr);
    return line;
}

/// Where its declaration begins, as a place in the file: the same for all names that are declared together.
unsigned beginningOf(CXCursor c) {
    unsigned offset = 0;
    clang_getExpansionLocation(clang_getRangeStart(clang_getCursorExtent(c)), nullptr, nullptr, nullptr, &offset);
    return offset;
}

bool hasDefault(CXCursor parameter) {
    const auto all = children(parameter);
    return std::any_of(all.begin(), all.end(), [](CXCursor c) { return clang_isExpression(clang_getCursorKind(c)); });
}

bool isPublic(CXCursor c) { return clang_getCXXAccessSpecifier(c) == CX_CXXPublic; }

bool isType(CXCursorKind k) { return k == CXCursor_StructDecl || k == CXCursor_ClassDecl || k == CXCursor_EnumDecl; }

int faults = 0;

void fault(CXCursor at, const std::string& what) {
    std::cerr << fileOf(at) << ":" << lineOf(at) << ": error: " << what << "\n";
    ++faults;
}

/// "physics::solid", also of a template.
std::string pathOf(CXCursor c) {
    const CXCursor outer = clang_getCursorSemanticParent(c);
    const auto kind = clang_getCursorKind(outer);
    return (kind == CXCursor_Namespace || isType(kind) ? pathOf(outer) + "::" : "") + nameOf(c);
}

/// The class behind a type; for an instance of a template the template, since an instance shows no members.
CXCursor definitionOf(CXType t) {
    // it may be named by a `using`
    const CXCursor d = clang_getTypeDeclaration(clang_getCanonicalType(t)), generic = clang_getSpecializedCursorTemplate(d);
    return clang_Cursor_isNull(generic) ? clang_getCursorDefinition(d) : generic;
}

bool derives(CXCursor c, const std::string& base) {
    if (className(c) == base) return true;
    for (CXCursor b : children(c))
        if (clang_getCursorKind(b) == CXCursor_CXXBaseSpecifier && derives(definitionOf(clang_getCursorType(b)), base)) return true;
    return false;
}

/// Overrides, over any number of classes, one of the moments at which the scene calls a component.
bool isCallback(CXCursor method) {
    CXCursor* over = nullptr;
    unsigned count = 0;
    clang_getOverriddenCursors(method, &over, &count);
    bool is = false;
    for (unsigned i = 0; i < count; ++i)
        is = is || (nameOf(clang_getCursorSemanticParent(over[i])) == "component" && !isPublic(over[i])) || isCallback(over[i]);
    clang_disposeOverriddenCursors(over);
    return is;
}

/// How the callback of that name is declared; empty when a component has none.
std::string callbackNamed(CXCursor type, const std::string& name) {
    const bool isComponent = className(type) == "component";
    for (CXCursor c : children(type)) {
        if (isComponent && !isPublic(c) && clang_CXXMethod_isVirtual(c) && nameOf(c) == name) return take(clang_getCursorDisplayName(c));
        if (clang_getCursorKind(c) != CXCursor_CXXBaseSpecifier) continue;
        if (const std::string found = callbackNamed(definitionOf(clang_getCursorType(c)), name); !found.empty()) return found;
    }
    return "";
}

// What data can hold

/// A member's name as data spells it: `template_` is reached as "template".
std::string dataName(std::string n) {
    if (n.size() > 1 && n.back() == '_') n.pop_back();
    return n;
}

bool isPlain(CXType t) {
    static const std::set<std::string> known{"vector2", "vector3", "rotation", "color", "layerMask", "liveFlag"};
    return t.kind == CXType_Bool || t.kind == CXType_Int || t.kind == CXType_Float || t.kind == CXType_Long || t.kind == CXType_Enum
            || known.contains(typeName(t)) || typeName(t).starts_with("std::basic_string<char");
}

/// A nested type that is not public at every level has no table.
bool isReachable(CXCursor type) {
    for (CXCursor c = type; isType(clang_getCursorKind(c)); c = clang_getCursorSemanticParent(c))
        if (const auto a = clang_getCXXAccessSpecifier(c); a == CX_CXXPrivate || a == CX_CXXProtected) return false;
    return fileOf(type).find("/inside/") == std::string::npos;
}

/// Empty when data can fill it; otherwise what stands in the way and what to do about it.
std::string hindrance(CXType t) {
    t = clang_getCanonicalType(t);
    const std::string n = typeName(t), quoted = "no data can fill a '" + n + "': ";
    if (clang_isConstQualifiedType(t)) return quoted + "make it private, or not const";
    if (n.starts_with("ref<") || n.starts_with("event<")) return {};
    if (n.starts_with("std::vector<") || n.starts_with("shared<") || n.starts_with("setting<"))
        return hindrance(clang_Type_getTemplateArgumentAsType(t, 0));
    const CXCursor d = clang_getTypeDeclaration(t);
    const bool isRecord = clang_getCursorKind(d) == CXCursor_StructDecl && !n.starts_with("std::");
    if ((isRecord || t.kind == CXType_Enum) && !isReachable(d)) return quoted + "make that type public, in a header that the build reads";
    if (t.kind == CXType_Enum && clang_Type_getSizeOf(t) != 4) return quoted + "an enumeration needs the size of an int";
    if (isPlain(t) || isRecord) return {};
    if (t.kind == CXType_Pointer || t.kind == CXType_LValueReference)
        return quoted + "make it private, or a ref<" + typeName(clang_getUnqualifiedType(clang_getPointeeType(t))) + ">";
    if (t.kind == CXType_Double) return quoted + "make it a float";
    if (t.kind < CXType_Float && t.kind > CXType_Bool) return quoted + "make it an int";
    return quoted + "make it private, or a ref<...>, a record or a list";
}

/// Public, yet rightly no data: what runs, and calls that are kept.
bool isNoData(CXType t) {
    const std::string n = typeName(clang_getCanonicalType(t));
    return n == "routineSlot" || n.find("delegate<") != n.npos || derives(definitionOf(clang_getCanonicalType(t)), "objectBase");
}

/// Whether an operation reached by name can take or answer it; `spelled` is the type without const and reference.
bool isArgument(CXType t, std::string& spelled) {
    t = clang_getCanonicalType(t);
    if (t.kind == CXType_LValueReference) {
        t = clang_getPointeeType(t);
        if (!clang_isConstQualifiedType(t)) return false;
    }
    t = clang_getUnqualifiedType(t);
    spelled = typeName(t);
    if (spelled.find("type-parameter-") != spelled.npos) return false;  // of a template; whoever fills it in says what it is
    if (spelled.starts_with("std::basic_string<char")) spelled = "std::string";
    if (spelled.starts_with("std::vector<")) {
        std::string ignored;
        return isArgument(clang_Type_getTemplateArgumentAsType(t, 0), ignored);
    }
    return isPlain(t) || spelled.starts_with("ref<");
}

/// The common types by name: quicker to compile than `decltype` of the field.
std::string described(CXType t, const std::string& member) {
    const std::string n = typeName(clang_getCanonicalType(t));
    if (n == "bool" || n == "int" || n == "float" || n == "vector3") return n;
    return n.starts_with("std::basic_string<char") ? "std::string" : "decltype(" + member + ")";
}

// The tables

struct table {
    std::string definitions, row;
};

std::string part(const std::string& id, const char* suffix, int count) {
    return (count ? id + suffix : "nullptr") + ", " + std::to_string(count) + ", ";
}

void describeEnumeration(CXCursor c, const std::string& full, const std::string& id, std::vector<table>& out) {
    std::ostringstream rows;
    int count = 0;
    for (CXCursor e : children(c))
        if (clang_getCursorKind(e) == CXCursor_EnumConstantDecl)
            rows << "{\"" << dataName(nameOf(e)) << "\", " << clang_getEnumConstantDeclValue(e) << "}, ", ++count;
    if (clang_Type_getSizeOf(clang_getEnumDeclIntegerType(c)) != 4) return;  // of the platform's own, never in data
    out.push_back({"static constexpr enumerator " + id + "_e[] = {" + rows.str() + "};\n",
            "{\"" + full + "\", nullptr, 0, nullptr, 0, nullptr, 0, " + part(id, "_e", count) + "0, nullptr, nullptr, nullptr}"});
}

class classDescription {
public:
    classDescription(CXCursor c, std::string full, std::string id)
        : class_(c),
          full_(std::move(full)),
          id_(std::move(id)),
          isObject_(derives(c, "objectBase")),
          isAbstract_(clang_CXXRecord_isAbstract(c)),
          isRecord_(clang_getCursorKind(c) == CXCursor_StructDecl && !isObject_) {}

    void write(std::vector<table>& out) {
        if (!isObject_ && !isRecord_ && !isAbstract_) return;
        members(class_, false);
        std::string body;
        if (bases_) body += "static constexpr baseClass " + id_ + "_b[] = {" + baseRows_.str() + "};\n";
        if (fields_) body += "static constexpr field " + id_ + "_f[] = {\n" + fieldRows_.str() + "};\n";
        if (operations_) body += "static constexpr operation " + id_ + "_o[] = {\n" + operationRows_.str() + "};\n";
        static const std::set<std::string> madeByTheScene{"component", "transform", "sceneObject"};
        const bool canBeMade = isObject_ && !isAbstract_ && !madeByTheScene.contains(full_);
        out.push_back({body,
                "{\"" + full_ + "\", " + part(id_, "_b", bases_) + part(id_, "_f", fields_) + part(id_, "_o", operations_) + "nullptr, 0, "
                        + overrides_ + ", " + (canBeMade ? "[]() -> objectBase* { return new " + full_ + "; }, " : "nullptr, ")
                        + (isRecord_ && !isAbstract_ ? "[]() -> void* { return new " + full_ + "; }, [](void* r) { delete static_cast<"
                                                + full_ + "*>(r); }}"
                                                     : "nullptr, nullptr}")});
    }

private:
    void members(CXCursor from, bool inTemplate) {
        std::string flag;  // "useRate" in quotes, for what is declared right behind `onlyWith(useRate)`
        unsigned declaration = 0;
        for (CXCursor m : children(from)) {
            const auto kind = clang_getCursorKind(m);
            if (kind == CXCursor_StaticAssert) flag = nameOf(children(m).back()), declaration = 0;
            else if (!declaration) declaration = beginningOf(m);
            else if (declaration != beginningOf(m)) flag.clear();
            if (kind == CXCursor_CXXBaseSpecifier && isPublic(m)) base(m);
            else if (kind == CXCursor_FieldDecl && isPublic(m)) addField(m, inTemplate, flag);
            else if (kind == CXCursor_CXXMethod) method(m, inTemplate);
        }
    }

    void base(CXCursor m) {
        if (clang_isVirtualBase(m)) return fault(m, full_ + " has a virtual base, which data cannot find: make it a plain one");
        const CXType b = clang_getCanonicalType(clang_getCursorType(m));
        const CXCursor d = definitionOf(b);
        if (const auto kind = clang_getCursorKind(d);
                kind == CXCursor_ClassTemplate || kind == CXCursor_ClassTemplatePartialSpecialization) {
            baseRows_ << "{\"" << pathOf(d) << "\", nullptr}, ";  // for who looks for a template by its name
            ++bases_;
            return members(d, true);  // its members count as the class's own
        }
        baseRows_ << "{\"" << typeName(b) << "\", offsetOfBase<" << full_ << ", " << typeName(b) << ">}, ";
        ++bases_;
        if (isObject_ && clang_getCursorKind(d) == CXCursor_StructDecl
                && !derives(d, "objectBase"))  // a record has no operations of its own
            for (CXCursor c : children(d))
                if (clang_getCursorKind(c) == CXCursor_CXXMethod && isPublic(c)) method(c, false);
    }

    void addField(CXCursor m, bool inTemplate, const std::string& flag) {
        const std::string n = nameOf(m);
        const CXType type = clang_getCursorType(m);
        if (isNoData(type)) return;
        const std::string why = clang_Cursor_isBitField(m) ? "no data can fill a bit field" : inTemplate ? "" : hindrance(type);
        if (!why.empty()) return fault(m, full_ + "::" + n + " is public, but " + why);
        fieldRows_ << "    {\"" << dataName(n) << "\", offsetof(" << full_ << ", " << n << "), &describe<"
                   << described(type, full_ + "::" + n) << ">::value" << (flag.empty() ? "" : ", " + flag) << "},\n";
        ++fields_;
    }

    void method(CXCursor m, bool inTemplate) {
        const std::string n = nameOf(m);
        if (isCallback(m)) {
            overrides_ += " | bit(callbackKind::" + n + ")";
            return;
        }
        if (isObject_ && !isPublic(m) && full_ != "component")
            if (const std::string meant = callbackNamed(class_, n); !meant.empty())
                return fault(m,
                        full_ + "::" + n + " is never called: the callback is " + meant
                                + (inTemplate ? ", which a template below another one cannot have; let the class itself have it"
                                              : "; call a helper something else"));
        if (!isObject_ || !isPublic(m) || n.starts_with("operator") || clang_CXXMethod_isStatic(m)) return;
        const int most = clang_Cursor_getNumArguments(m);
        int least = most;
        while (least && hasDefault(clang_Cursor_getArgument(m, least - 1))) --least;
        std::string a;
        if (!least) addOperation(m, n, "");
        if (most && least < 2 && isArgument(clang_getCursorType(clang_Cursor_getArgument(m, 0)), a)) addOperation(m, n, a);
    }

    void addOperation(CXCursor m, const std::string& n, const std::string& a) {
        if (!seen_.insert(n + "(" + a).second) return;  // the const twin
        const bool takes = !a.empty();
        std::string ignored;
        const CXType result = clang_getCursorResultType(m);
        const bool answers = clang_getCanonicalType(result).kind != CXType_Void && isArgument(result, ignored);
        const std::string call = "static_cast<" + full_ + "*>(o)->" + n + "(" + (takes ? "to<" + a + ">(a)" : "") + ")";
        operationRows_ << "    {\"" << dataName(n) << "\", " << (takes ? "&describe<" + a + ">::value" : "nullptr")
                       << ", [](void* o, const anyValue&" << (takes ? " a" : "") << ", anyValue*"
                       << (answers ? " r) { const auto& x = " + call + "; if (r) *r = anyValue(x); }" : ") { " + call + "; }") << "},\n";
        ++operations_;
    }

    CXCursor class_;
    std::string full_, id_, overrides_ = "0";
    bool isObject_, isAbstract_, isRecord_;
    std::ostringstream baseRows_, fieldRows_, operationRows_;
    int bases_ = 0, fields_ = 0, operations_ = 0;
    std::set<std::string> seen_;
};

void describe(CXCursor c, std::vector<table>& out) {
    if (clang_Cursor_isAnonymous(c)) return;
    const std::string full = className(c);
    std::string id = full;
    for (char& x : id)
        if (!std::isalnum(static_cast<unsigned char>(x))) x = '_';
    if (clang_getCursorKind(c) == CXCursor_EnumDecl) return describeEnumeration(c, full, id, out);
    for (CXCursor m : children(c))
        if (isPublic(m) && clang_isCursorDefinition(m) && isType(clang_getCursorKind(m))) describe(m, out);
    classDescription(c, full, id).write(out);
}

void writeIfChanged(const std::string& path, const std::string& content) {
    std::ifstream old(path);
    std::stringstream s;
    s << old.rdbuf();
    if (!old || s.str() != content) std::ofstream(path) << content;
}

std::string tableFile(const std::string& folder, std::string header) {
    std::replace(header.begin(), header.end(), '/', '_');
    return folder + "/" + header.substr(0, header.size() - 2) + ".table.cpp";
}

}

int main(int argc, char** argv) {
    const std::string folder = argc > 1 ? argv[1] : "";
    std::vector<std::string> headers;
    int i = 2;
    for (; i < argc && std::strcmp(argv[i], "--"); ++i) headers.push_back(argv[i]);
    std::vector<const char*> flags{"-x", "c++", "-std=c++20"};
    for (++i; i < argc; ++i) flags.push_back(argv[i]);
    if (headers.empty()) {
        std::cerr << "reflector <output folder> <headers...> -- <compiler flags...>\n";
        return 2;
    }

    std::string umbrella;
    for (auto& h : headers) umbrella += "#include \"" + h + "\"\n";
    CXUnsavedFile file{"umbrella.cpp", umbrella.c_str(), umbrella.size()};
    CXTranslationUnit unit = nullptr;
    clang_parseTranslationUnit2(clang_createIndex(0, 0), "umbrella.cpp", flags.data(), static_cast<int>(flags.size()), &file, 1,
            CXTranslationUnit_SkipFunctionBodies | CXTranslationUnit_KeepGoing, &unit);
    if (!unit) {
        std::cerr << "libclang could not read the headers\n";
        return 1;
    }
    for (unsigned d = 0; d < clang_getNumDiagnostics(unit); ++d) {  // a missing include would turn fields into int
        CXDiagnostic x = clang_getDiagnostic(unit, d);
        if (clang_getDiagnosticSeverity(x) >= CXDiagnostic_Error)
            std::cerr << take(clang_formatDiagnostic(x, clang_defaultDiagnosticDisplayOptions())) << "\n", ++faults;
    }
    if (faults) return 1;

    std::map<std::string, std::vector<table>> byHeader;
    for (CXCursor c : children(clang_getTranslationUnitCursor(unit))) {
        const std::string from = fileOf(c);
        const auto h = std::find_if(headers.begin(), headers.end(), [&](auto& x) { return from.ends_with("/" + x); });
        if (h == headers.end()) continue;
        const std::function<void(CXCursor)> top = [&](CXCursor t) {
            const auto kind = clang_getCursorKind(t);
            if (kind == CXCursor_Namespace)
                for (CXCursor m : children(t)) top(m);
            else if (clang_isCursorDefinition(t) && isType(kind)) describe(t, byHeader[*h]);
        };
        top(c);
    }
    if (faults) return 1;

    for (auto& h : headers) {
        std::string body, rows, name = "in_" + h.substr(0, h.size() - 2);  // several tables are compiled as one
        for (char& x : name)
            if (!std::isalnum(static_cast<unsigned char>(x))) x = '_';
        for (auto& t : byHeader[h]) body += t.definitions, rows += "    " + t.row + ",\n";
        writeIfChanged(tableFile(folder, h),
                rows.empty() ? "// " + h + " has nothing that data can reach.\n"
                             : "// Generated from " + h + ".\n#include \"platform/reflection/event.h\"\n#include \"" + h
                                + "\"\nnamespace reflection {\n" + body + "static constexpr classTable " + name + "[] = {\n" + rows
                                + "};\nstatic const tableRegistration " + name + "_(" + name + ", sizeof " + name + " / sizeof *" + name
                                + ");\n}\n");
    }
}
