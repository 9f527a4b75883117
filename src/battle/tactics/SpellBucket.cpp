/*
 * Writes lists of tactic counts as JSON records and reads them back, with the tactic stored by
 * name.
 */
#include "battle/tactics/SpellBucket.h"

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {

JsonValue SpellBucket::GetSaveObject(const std::vector<SpellBucket>& buckets) {
    JsonValue save = JsonValue::MakeList();
    // The count is stored as text too: a count of 3 becomes "3", and LoadObject converts it back
    // with ToInt.
    for (const SpellBucket& bucket : buckets)
        save.Append(JsonValue::MakeMap(
            {{"spellType", Tag::GetStringFromTag(bucket.spellType)}, {"count", std::to_string(bucket.count)}}));
    return save;
}

void SpellBucket::LoadObject(std::vector<SpellBucket>& buckets, const JsonValue& save) {
    for (const JsonValue& record : save.Items()) {
        const std::string name = record["spellType"].ToText();
        const TagEnum tactic = Tag::GetTagFromString(name, true);
        // An unknown name costs only its own record; the rest of the list still loads.
        if (tactic == TagEnum::NULL_TAG)
            DBG::Log("Tried to add spell with missing TagEnum: {0}", DBG::ERROR, DBG::Main, name);
        else
            buckets.push_back({tactic, record["count"].ToInt()});
    }
}

}  // namespace game
