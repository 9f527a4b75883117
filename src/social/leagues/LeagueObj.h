#pragma once

#include <cstdint>
#include <string>

namespace game {

class JsonValue;

// A player's place in the leagues; -1 each for a player in none.
struct LeagueObj {
    int32_t id = -1, division = -1, season = -1;
    int32_t league = -1;  // read from records of other players only

    void Reset() { *this = {}; }
    JsonValue GetSaveObject() const;
    bool LoadObject(const JsonValue& save);
    // Of the current season only; "League_Empty" for any other.
    static std::string GetLeagueSprite(int32_t id, int32_t division, int32_t season);
};

}  // namespace game
