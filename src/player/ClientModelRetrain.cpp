/*
 * Clears, saves and loads the counts of lost units and the list of lost generals. One table pairs
 * each save key with its member, so the three methods treat the same counts alike; the generals
 * are a list and are handled apart.
 */
#include "config/Tag.h"
#include "core/UtilJson.h"
#include "player/ClientModel.h"

// The army that was lost in the last attack.
namespace game {

namespace {
struct RetrainCounts {
    const char* key;
    TagCounts ClientModel::*counts;
};
// The keys are part of the save format: data under a renamed key would no longer be found. A new
// kind of count needs only a new row here.
constexpr RetrainCounts RETRAIN_COUNTS[] = {
    {"m_retrainArmy", &ClientModel::m_retrainArmy},
    {"m_retrainSpells", &ClientModel::m_retrainSpells},
    {"m_retrainMercenaries", &ClientModel::m_retrainMercenaries},
};
constexpr const char* RETRAIN_GENERALS = "m_retrainGenerals";
}  // namespace

void ClientModel::ResetRetrain() {
    for (const RetrainCounts& part : RETRAIN_COUNTS) (this->*part.counts).Clear();
    m_retrainGenerals.clear();
}

JsonValue ClientModel::GetRetrainSaveData() const {
    JsonValue save = JsonValue::MakeMap();
    for (const RetrainCounts& part : RETRAIN_COUNTS)
        save.Set(part.key, Util::Convert2FastSerializableDictionary(this->*part.counts));
    save.Set(RETRAIN_GENERALS, Util::Convert2FastSerializableList(m_retrainGenerals));
    return save;
}

bool ClientModel::LoadRetrainData(const JsonValue& data) {
    // Comes before the checks, so data that is refused can't leave the previous army in place.
    ResetRetrain();
    if (!data.IsMap()) return false;
    for (const RetrainCounts& part : RETRAIN_COUNTS) {
        const JsonValue& saved = data[part.key];
        // Null passes as no losses of this kind; any other value that isn't a map fails the load.
        if (!saved.IsNull() && !saved.IsMap()) return false;
        for (const auto& [name, count] : saved.Entries()) {
            // Counts read before this point stay set, so after false the state may be partly
            // filled.
            if (!count.IsInteger()) return false;
            (this->*part.counts).Set(Tag::GetTagFromString(name), count.ToInt());
        }
    }
    // More lenient than the counts: an entry that isn't text is skipped and the load still
    // succeeds.
    for (const JsonValue& general : data[RETRAIN_GENERALS].Items())
        if (const std::string* name = general.AsText()) m_retrainGenerals.push_back(Tag::GetTagFromString(*name));
    return true;
}

}  // namespace game
