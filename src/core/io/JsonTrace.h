#pragma once

#include <string>
#include <string_view>

// Records which keys the game reads from certain values, such as the server's replies, and from their copies. A check
// (tests/scenarios/exchanges.py) then finds keys that are sent but never read, or read but never sent. Off until a
// scenario asks for it, and not in releases.
namespace game {

class JsonValue;

namespace JsonTrace {

#ifdef NDEBUG
inline constexpr bool isOn = false;
#else
inline bool isOn = false;
#endif

void Start(const std::string& file);  // it is appended to
void Stop();                          // writes the rest of the notes
// From now on, each key that is looked up in the value is recorded as NAME/KEY, also in copies and in JSON texts inside
// it.
void Follow(const JsonValue& value, const std::string& name);

// JsonValue and its reader tell what happens to maps. They ask `isOn` first.
void OnLookUp(const void* map, std::string_view key);  // "*": all of them
void OnCopied(const void* map, const void* copy);
void OnFreed(const void* map);
void OnRead(std::string_view text, const JsonValue& value);

}  // namespace JsonTrace
}  // namespace game
