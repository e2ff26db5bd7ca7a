#pragma once
#include <map>
#include <set>
#include <string>
#include <variant>

/// Small values by name that outlive scenes and restarts. A change is seen at once and is on the disk a moment later.
class preferences {
public:
    explicit preferences(std::string file);  ///< A damaged one is set aside, with a warning.

    ~preferences() { write(); }

    preferences(const preferences&) = delete;

    bool has(const std::string& name) const { return values_.contains(name); }

    void set(const std::string& name, int);
    void set(const std::string& name, float);
    void set(const std::string& name, const std::string&);

    void set(const std::string& name, const char* text) { set(name, std::string(text)); }

    int integer(const std::string& name, int defaultValue = 0) const;
    float number(const std::string& name, float defaultValue = 0) const;
    std::string text(const std::string& name, const std::string& defaultValue = "") const;
    void remove(const std::string& name);
    void removeAll();
    bool write();  ///< False when the disk refuses; the changes wait for the next call.

private:
    using value = std::variant<int, float, std::string>;
    void change(const std::string& name, value);
    std::string file_;
    std::map<std::string, value> values_;
    std::set<std::string> changedNames_;
    bool wasWriteRefused_ = false;
};

preferences& gamePreferences();  ///< Those of the player, in the persistent folder.
