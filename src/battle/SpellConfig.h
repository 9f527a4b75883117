#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "config/TagEnum.h"
#include "content/LocID.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;

// Whom a tactic summons: one entry of each list for every sort of unit.
struct SummonTroopEffect {
    std::vector<TagEnum> summonedTroopKeys;
    std::vector<int32_t> summonedTroopAmounts, summonedTroopLevels;
    std::vector<TagEnum> summonedTroopNations;
};

// A tactic, as the configuration defines it.
struct SpellConfig {
    PENDING("battles: the rest of a tactic's definition: its costs, effects, targets and looks");
    TagEnum name{};
    LocID displayNameID{}, descriptionID{};
    bool summonTroops = false, alternate = true, strongholdSpell = false;
    bool wwDonatable = false, generalAbility = false, showTroopFlagContainer = false;
    int32_t altSpriteLevel = 0;  // from here on it has another picture; 0: never
    std::optional<SummonTroopEffect> summonTroopEffect;

    static SpellConfig GetByXml(const BXmlNode& node);
    static const SpellConfig* Get(TagEnum name);  // of the configuration in use; null: no such tactic
    static const SummonTroopEffect* GetSummonTroopEffect(TagEnum name);

    std::string GetDisplayName() const;
    std::string GetDescription() const;
};

}  // namespace game
