/*
 * Writes a group of troops to JSON and reads it back. GetSaveObject puts numbers and flags down as
 * text, and LoadObject fills an existing object from such a map. Kind, level, nation and number
 * are required, while the other fields that it reads keep their present value when the save lacks
 * them.
 */
#include "battle/TroopModel.h"

#include <string>

#include "config/Tag.h"
#include "core/DBG.h"
#include "core/JsonValue.h"

namespace game {

namespace {

// Indexed by TroopSource in GetSaveObject, so the order must be that of the enum.
constexpr const char* TROOP_SOURCES[] = {"DONATED", "TROOP_TACTIC", "TRAINED", "UNKNOWN"};

}  // namespace

JsonValue TroopModel::GetSaveObject() const {
    const auto number = [](int32_t value) { return std::to_string(value); };
    JsonValue save = JsonValue::MakeMap({{"nation", ToText(nation)},
                                         {"level", number(level)},
                                         {"troopType", ToText(troopType)},
                                         {"numTroops", number(numTroops)},
                                         {"numDiff", number(numOffset)},
                                         {"targetUniqueId", number(targetUniqueId)},
                                         {"summoningEntity", ToText(summoningEntity)},
                                         {"isMinionInReplay", isMinionInReplay ? "True" : "False"}});
    // The default of -1 stands for no such battle and is left out; loading into a new object then
    // leaves it at -1.
    if (masterBattleId != -1) save.Set("masterBattleId", number(masterBattleId));
    save.Set("troopSource", TROOP_SOURCES[static_cast<size_t>(source)]);
    return save;
}

bool TroopModel::LoadObject(const JsonValue& save) {
    // The required values are checked before the first field is assigned, so a refused save leaves
    // the object as it was.
    const auto savedLevel = save["level"].To<int32_t>(), savedNumber = save["numTroops"].To<int32_t>();
    if (!save["nation"].IsText() || !save["troopType"].IsText() || !savedLevel || !savedNumber) {
        DBG::Log("A group of troops was saved without its kind, level, nation or number", DBG::ERROR);
        return false;
    }
    const auto tag = [&save](const char* key) { return Tag::GetTagFromString(save[key].ToText()); };
    nation = tag("nation");
    level = *savedLevel;
    troopType = tag("troopType");
    numTroops = *savedNumber;
    donorId = save["donorId"].ToInt(donorId);
    targetUniqueId = save["targetUniqueId"].ToInt(targetUniqueId);
    // Saved under another name than the field's: numDiff holds numOffset.
    numOffset = save["numDiff"].ToInt(numOffset);
    // Checked first, because the tag lookup has no default to fall back on and would overwrite the
    // present value.
    if (save["summoningEntity"].IsText()) summoningEntity = tag("summoningEntity");
    isMinionInReplay = save["isMinionInReplay"].ToBool(isMinionInReplay);
    masterBattleId = save["masterBattleId"].ToInt(masterBattleId);
    return true;
}

}  // namespace game
