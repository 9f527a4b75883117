/*
 * Names maps by their address and notes the keys looked up in named maps as name/key. Follow names
 * the maps inside a value and remembers texts that look like JSON. OnRead names the maps of such a
 * text once it is parsed, OnCopied passes a name on to a copy, and OnFreed drops it. The notes
 * gather in one set, under one lock, until Stop appends them to the file given to Start.
 */
#include "core/io/JsonTrace.h"

#include <fstream>
#include <mutex>
#include <set>
#include <unordered_map>

#include "core/io/JsonValue.h"

namespace game::JsonTrace {
namespace {

struct Traces {
    // Recursive, because Follow calls itself, and OnRead calls it, with the lock held.
    std::recursive_mutex mutex;  // values are freed on worker threads, too
    std::string file;
    std::unordered_map<const void*, std::string> maps;                   // their names
    std::unordered_map<std::string_view::size_type, std::string> texts;  // by hash: they may hold JSON
    std::set<std::string> found;
};

// Never destroyed, because values may be freed after it.
Traces& All() {
    static auto* s_traces = new Traces;
    return *s_traces;
}

// One entry stands for all of its kind: "users/#/sync".
std::string WithoutNumbers(std::string_view name) {
    std::string result;
    for (const char letter : name) {
        const bool isDigit = letter >= '0' && letter <= '9';
        if (!isDigit)
            result += letter;
        else if (!result.ends_with('#'))
            result += '#';
    }
    return result;
}

size_t HashOf(std::string_view text) {
    return std::hash<std::string_view>()(text);
}

}  // namespace

void Start(const std::string& file) {
#ifndef NDEBUG
    All().file = file;
    isOn = !file.empty();
#endif
}

void Stop() {
    if (!isOn) return;
    const std::lock_guard lock(All().mutex);
    std::string lines;
    for (const std::string& name : All().found) lines += name + '\n';
    std::ofstream(All().file, std::ios::app) << lines;
    // Recording goes on after this, so a later Stop adds only what was found since.
    All().found.clear();
}

void Follow(const JsonValue& value, const std::string& name) {
    const std::lock_guard lock(All().mutex);
    if (const std::string* text = value.AsText(); text && (text->starts_with('{') || text->starts_with('[')))
        All().texts[HashOf(*text)] = name;
    for (const JsonValue& item : value.Items()) Follow(item, name);
    // AsMap instead of Entries, which would record a look-up of its own.
    const JsonValue::Map* map = value.AsMap();
    if (!map) return;
    All().maps[map] = WithoutNumbers(name);
    for (const auto& [key, entry] : *map) Follow(entry, name + '/' + key);
}

void OnLookUp(const void* map, std::string_view key) {
    const std::lock_guard lock(All().mutex);
    const auto found = All().maps.find(map);
    if (found != All().maps.end()) All().found.insert(WithoutNumbers(found->second + '/' + std::string(key)));
}

void OnCopied(const void* map, const void* copy) {
    const std::lock_guard lock(All().mutex);
    if (const auto found = All().maps.find(map); found != All().maps.end()) {
        // Taken out first, since inserting the copy may rehash and invalidate the iterator.
        std::string name = found->second;
        All().maps[copy] = std::move(name);
    }
}

void OnFreed(const void* map) {
    const std::lock_guard lock(All().mutex);
    // A new map may get the same address, and must not inherit the name.
    All().maps.erase(map);
}

void OnRead(std::string_view text, const JsonValue& value) {
    const std::lock_guard lock(All().mutex);
    if (const auto found = All().texts.find(HashOf(text)); found != All().texts.end())
        Follow(value, std::string(found->second));
}

}  // namespace game::JsonTrace
