/*
 * Turns a group of units into a JSON map and back. GetSaveObject writes numbers and tags as text.
 * LoadObject tests the required values and then the extras, and assigns the first field when no
 * refusal can follow; a new check belongs before that point, or a refused record would leave the
 * object half filled.
 */
#include "battle/army/TroopModel.h"

#include <string>

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {

namespace {

// Indexed by the value of TroopSource, so both lists must keep the same order: TRAINED is 2 and
// picks the third text.
constexpr const char* TROOP_SOURCES[] = {"DONATED", "TROOP_TACTIC", "TRAINED", "UNKNOWN"};

// A missing key passes, but a present one must have the right type, so a record without these
// extras still loads.
bool HasSoundTroopExtras(const JsonValue& save) {
    for (const char* key : {"donorId", "targetUniqueId", "numDiff", "masterBattleId"})
        if (save.Find(key) && !save[key].To<int32_t>()) return false;
    return !save.Find("summoningEntity") || save["summoningEntity"].IsText();
}

}  // namespace

// The source starts as UNKNOWN here, while a default-constructed object starts as DONATED;
// SetTroopSource changes it afterwards.
TroopModel::TroopModel(TagEnum type, int32_t level, TagEnum nation, int32_t numTroops, TagEnum summoningEntity,
                       bool isMinionInReplay, int32_t numOffset, int32_t targetUniqueId, int32_t masterBattleId)
    : source(TroopSource::UNKNOWN),
      nation(nation),
      level(level),
      troopType(type),
      numTroops(numTroops),
      numOffset(numOffset),
      targetUniqueId(targetUniqueId),
      summoningEntity(summoningEntity),
      isMinionInReplay(isMinionInReplay),
      masterBattleId(masterBattleId) {}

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
    // -1 means that there is no master battle, and the key is left out. LoadObject passes the
    // present value as the fallback for it.
    if (masterBattleId != -1) save.Set("masterBattleId", number(masterBattleId));
    save.Set("troopSource", TROOP_SOURCES[static_cast<size_t>(source)]);
    return save;
}

bool TroopModel::LoadObject(const JsonValue& save) {
    const auto savedLevel = save["level"].To<int32_t>(), savedNumber = save["numTroops"].To<int32_t>();
    // Tests whether the conversions worked, not the numbers themselves: a level or number of 0 is
    // accepted.
    if (!save["nation"].IsText() || !save["troopType"].IsText() || !savedLevel || !savedNumber) {
        DBG::Log("A group of troops was saved without its kind, level, nation or number", DBG::ERROR);
        return false;
    }
    if (!HasSoundTroopExtras(save)) {
        DBG::Log("A group of troops was saved with a value of the wrong type", DBG::ERROR);
        return false;
    }
    const auto tag = [&save](const char* key) { return Tag::GetTagFromString(save[key].ToText()); };
    nation = tag("nation");
    level = *savedLevel;
    troopType = tag("troopType");
    numTroops = *savedNumber;
    donorId = save["donorId"].ToInt(donorId);
    targetUniqueId = save["targetUniqueId"].ToInt(targetUniqueId);
    numOffset = save["numDiff"].ToInt(numOffset);
    // The tag lookup takes no fallback, so this test is what keeps the present value when the key
    // is missing.
    if (save["summoningEntity"].IsText()) summoningEntity = tag("summoningEntity");
    isMinionInReplay = save["isMinionInReplay"].ToBool(isMinionInReplay);
    masterBattleId = save["masterBattleId"].ToInt(masterBattleId);
    return true;
}

}  // namespace game
