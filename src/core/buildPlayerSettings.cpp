// What a new character is: settings by name, and their templates.
#include "blocks/named.h"
#include "core/buildPlayer.h"
#include "core/characterSettingsTemplate.h"
#include "platform/scene/dump.h"
#include "platform/storage/files.h"

using settingsInfo = buildPlayer::settingsInfo;
using settingsInfoCategory = buildPlayer::settingsInfoCategory;

// Compares both names without regard to case. If a matching category lacks the setting, later
// categories of the same name are searched as well; the result is null if none has it.
static shared<settingsInfo> settingIn(const std::vector<shared<settingsInfoCategory>>& list, const std::string& category,
        const std::string& name) {
    for (const auto& c : list)
        if (lowerCase(c->Name) == lowerCase(category))
            if (const int i = indexNamedIgnoringCase(c->settingsInfoList, name); i >= 0) return c->settingsInfoList[i];
    return nullptr;
}

// Copies the values only. Which kinds of value a setting uses, and its events, stay as the target
// has them, so a template cannot switch a kind on.
static void copyValues(const settingsInfo& from, settingsInfo& to) {
    to.boolState = from.boolState;
    to.floatValue = from.floatValue;
    to.stringValue = from.stringValue;
    to.regularValue = from.regularValue;
}

void buildPlayer::adjustSettings() {
    // Must come first: it may load a template and change the enemy and neutral settings, and the
    // loop below passes on whatever values stand then.
    if (isAI) prepareAISettings();
    for (const auto& category : settingsInfoCategoryList)
        for (const auto& setting : category->settingsInfoList) {
            const settingsInfo& s = *setting;
            const auto logValue = [&](const std::string& value) { logInformation("Setting " + s.Name + " set as " + value, this); };
            // The kinds are independent of each other: a setting that uses both a bool and a float
            // raises both events, the bool's first.
            if (s.useBoolState) s.eventToSetBoolState(s.boolState), logValue(toText(s.boolState));
            if (s.useFloatValue) s.eventToSetFloatValue(s.floatValue), logValue(toText(s.floatValue));
            if (s.useStringValue) s.eventToSetStringValue(s.stringValue), logValue(s.stringValue);
            // The comma binds more loosely than the conditional, so the value is logged after
            // either event.
            if (s.useRegularValue)
                s.regularValue ? s.eventToEnableActiveValue() : s.eventToDisableActiveValue(), logValue(toText(s.regularValue));
        }
}

/// Enemy, neutral or friend, as the builder wants it or as its settings have it.
void buildPlayer::prepareAISettings() {
    // A name that is not in the list loads nothing and leaves currentSettingsTemplate as it was.
    if (const int i = indexNamedIgnoringCase(characterSettingsTemplateInfoList, templateToApplyName); i >= 0) {
        currentSettingsTemplate = characterSettingsTemplateInfoList[i]->template_;
        loadSettingsFromTemplate();
    }
    const auto enemySetting = settingNamed(AIIsEnemyName), neutralSetting = settingNamed(AIIsNeutralName),
               typeSetting = settingNamed(AITypeName);
    // Decides which side leads. A character placed in the editor without a template takes its kind
    // from its settings; otherwise the builder's isEnemy and isNeutral overwrite the settings,
    // even those just loaded from a template. The name follows from the result, with enemy before
    // neutral: if both are true, it becomes "AI Enemy New Template" with the default template
    // name.
    if (placedInEditor && !currentSettingsTemplate) {
        if (enemySetting) isEnemy = enemySetting->boolState;
        if (neutralSetting) isNeutral = neutralSetting->boolState;
        if (typeSetting) AIType = typeSetting->stringValue;
    } else {
        if (enemySetting) enemySetting->boolState = isEnemy;
        if (neutralSetting) neutralSetting->boolState = isNeutral;
    }
    (player ? *player : object()).name = std::string("AI ")
            + (isEnemy                  ? "Enemy "
                            : isNeutral ? "Neutral "
                                        : "Friend ")
            + characterTemplateName;
}

// The first category that has the name wins. The result may be null, so callers check it.
shared<settingsInfo> buildPlayer::settingNamed(const std::string& name) const {
    for (const auto& category : settingsInfoCategoryList)
        if (const auto s = firstNamed(category->settingsInfoList, name)) return s;
    return nullptr;
}

// Returns true when the template is missing, which tells the caller to stop.
static bool warnIfMissing(const ref<characterSettingsTemplate>& t, const component& builder) {
    if (!t) logWarning("WARNING: no character template has been assigned in the character settings template field", &builder);
    return !t;
}

void buildPlayer::saveSettingsToTemplate() {
    if (warnIfMissing(currentSettingsTemplate, *this)) return;
    characterSettingsTemplate& to = *currentSettingsTemplate;
    to.characterTemplateID = characterTemplateID;
    // The template's old list is replaced as a whole, so settings the builder no longer has vanish
    // from it.
    to.settingsInfoCategoryList.clear();
    for (const auto& category : settingsInfoCategoryList) {
        const auto storedCategory = to.settingsInfoCategoryList.emplace_back(std::make_shared<settingsInfoCategory>());
        storedCategory->Name = category->Name;
        for (const auto& s : category->settingsInfoList) {
            // A new object is made instead of sharing the pointer, or later changes to the
            // builder's settings would alter the template, too. Only name and values are filled
            // in.
            const auto copy = storedCategory->settingsInfoList.emplace_back(std::make_shared<settingsInfo>());
            copy->Name = s->Name;
            copyValues(*s, *copy);
        }
    }
    // The template in memory has already changed by now; a failed write is only logged and does
    // not undo that.
    if (!writeFileSafely(dataFolder() + "/" + to.file(), dump(to))) logError("the settings could not be saved as " + to.file(), this);
}

void buildPlayer::loadSettingsFromTemplate() {
    if (warnIfMissing(currentSettingsTemplate, *this)) return;
    const characterSettingsTemplate& from = *currentSettingsTemplate;
    // A different ID only brings a warning; loading goes on and matches by name.
    if (from.characterTemplateID != characterTemplateID)
        logWarning(
                "WARNING: The character template id don't match, make sure to use a compatible template with this character ID, which is "
                        + toText(characterTemplateID),
                this);
    // The builder's own list leads: a setting the template lacks keeps its value, and one that
    // only the template has is ignored.
    for (const auto& category : settingsInfoCategoryList)
        for (const auto& s : category->settingsInfoList)
            if (const auto storedSetting = settingIn(from.settingsInfoCategoryList, category->Name, s->Name))
                copyValues(*storedSetting, *s);
}
