#pragma once

#include <string>
#include <string_view>

// Notes which keys the game looks for in certain values, such as the server's replies, wherever they get to: so a check
// can tell what is sent for nothing, and what is looked for and never sent (tests/scenarios/exchanges.py). Off until a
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
// From now on keys that are looked for in the value are noted as NAME/KEY, also in copies and in JSON that it holds as
// text.
void Follow(const JsonValue& value, const std::string& name);

// JsonValue and its reader tell what happens to maps. They ask `isOn` first.
void OnLookUp(const void* map, std::string_view key);  // "*": all of them
void OnCopied(const void* map, const void* copy);
void OnFreed(const void* map);
void OnRead(std::string_view text, const JsonValue& value);

}  // namespace JsonTrace
}  // namespace game
