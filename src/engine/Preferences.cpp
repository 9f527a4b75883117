/*
 * Keeps named texts in a map that mirrors one file, a line of two fields per entry. The first
 * SetText or GetText opens the default file unless Open was called before. Changes stay in memory
 * until Save, which rewrites the whole file, and only if something changed.
 */
#include "engine/Preferences.h"

#include <filesystem>
#include <map>

#include "engine/Device.h"
#include "engine/Files.h"

namespace engine {
namespace {

struct PreferencesState {
    std::string path;
    std::map<std::string, std::string> values;
    bool changed = false;
};
PreferencesState s_preferences;

std::map<std::string, std::string>& PreferenceValues() {
    // An empty path means that nothing has been opened yet.
    if (s_preferences.path.empty()) Preferences::Open(Device::DataFolder() + "/preferences");
    return s_preferences.values;
}

}  // namespace

namespace Preferences {

void Open(const std::string& path) {
    // Replaces everything held so far; changes that weren't saved are lost.
    s_preferences = {path, {}, false};
    std::string text;
    if (!std::filesystem::exists(path)) return;
    if (!ReadFile(path, text)) return KeepFileAside(path);
    HideFromOthers(path);  // it holds the login of the player's city
    bool broken = false;
    for (size_t start = 0; start < text.size();) {
        // The last line may lack its line break: min turns "not found" into the end of the text.
        const size_t end = std::min(text.find('\n', start), text.size());
        const auto fields = SplitFields(std::string_view(text).substr(start, end - start));
        // If a key occurs twice, the later line wins.
        if (fields.size() == 2) s_preferences.values[fields[0]] = fields[1];
        broken = broken || fields.size() != 2;
        start = end + 1;
    }
    if (!broken) return;
    KeepFileAside(path);
    s_preferences.changed = true;  // so that the next Save writes the readable entries
}

std::string GetText(const std::string& key, const std::string& missing) {
    const auto value = PreferenceValues().find(key);
    return value == PreferenceValues().end() ? missing : value->second;
}

void SetText(const std::string& key, const std::string& value) {
    // Inserts only if the key is absent, so a new key counts as a change even with an empty value.
    const auto [place, isNew] = PreferenceValues().try_emplace(key, value);
    if (!isNew && place->second == value) return;
    place->second = value;
    s_preferences.changed = true;
}

bool Save() {
    if (!s_preferences.changed) return true;
    std::string text;
    for (const auto& [key, value] : s_preferences.values) text += JoinFields({key, value}) + "\n";
    // After a failure the change mark stays, so the next Save tries again.
    if (!WriteSecretFile(s_preferences.path, text)) return false;
    s_preferences.changed = false;
    return true;
}

}  // namespace Preferences
}  // namespace engine
