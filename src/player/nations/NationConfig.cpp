#include "player/nations/NationConfig.h"

#include "app/Main.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"

namespace game {

const NationConfig* NationConfig::Get(TagEnum nation) {
    return FindConfig(Main::gameConfig().nations, &NationConfig::id, nation);
}

std::string NationConfig::GetArtSetPrefix() {
    constexpr int FIRST_AGE_OF_NATIONS = 4;
    const PlayerModel* pm = Main::pm();
    if (!pm) return {};
    const TagEnum nation = pm->GetNation();
    if (pm->GetAge() >= FIRST_AGE_OF_NATIONS && (nation == TagEnum::NULL_TAG || nation == TagEnum::DEFAULT)) return "m";
    const NationConfig* config = Get(nation);
    return config ? config->artprefix : std::string();
}

TagEnum NationConfig::GetUniqueDefender(TagEnum nation) {
    const NationConfig* config = Get(nation);
    return config && config->uniqueDefender != TagEnum::NULL_TAG ? config->uniqueDefender
                                                                 : TagEnum::defender_unique_soldier;
}

int32_t NationConfig::GetNationPowerBonusAmount(TagEnum nation, TagEnum bonus) {
    if (const NationConfig* config = Get(nation))
        for (const DeltaConfig& delta : config->nonPersistentPlayerDeltas)
            if (delta.tag == bonus) return delta.amount;
    return 0;
}

}  // namespace game
