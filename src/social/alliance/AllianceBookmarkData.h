/*
 * Keeps a snapshot of an alliance and turns it into a JSON map and back. GetSaveData and LoadData
 * must use the same keys, or a value is lost between saving and loading.
 */
#pragma once

#include <cstdint>
#include <string>

#include "core/io/JsonValue.h"

namespace game {

// An alliance that the player wants to find again, as it was when last seen.
struct AllianceBookmarkData {
    int32_t allianceId = -1;
    std::string allianceName;
    int32_t allianceCrest = 0;
    std::string alliancePrivacy;
    int32_t allianceMemberCount = 0, rating = 0, glory = 0, level = 0;

    JsonValue GetSaveData() const {
        return JsonValue::MakeMap({{"allianceId", allianceId},
                                   {"allianceName", allianceName},
                                   {"allianceCrest", allianceCrest},
                                   {"alliancePrivacy", alliancePrivacy},
                                   {"allianceMemberCount", allianceMemberCount},
                                   {"rating", rating},
                                   {"glory", glory},
                                   {"level", level}});
    }
    // Replaces the whole bookmark. The values are matched to the fields by position, so their
    // order must follow the declarations: swapping rating and glory would still compile. A missing
    // id falls back to -1, as in a new bookmark, since 0 could be taken for a real one.
    void LoadData(const JsonValue& save) {
        *this = {save["allianceId"].ToInt(-1),
                 save["allianceName"].ToText(),
                 save["allianceCrest"].ToInt(),
                 save["alliancePrivacy"].ToText(),
                 save["allianceMemberCount"].ToInt(),
                 save["rating"].ToInt(),
                 save["glory"].ToInt(),
                 save["level"].ToInt()};
    }
};

}  // namespace game
