#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/ExtraXmlConfig.h"

namespace game {

struct TroopConfig;
struct TroopLevelConfig;

// The figures of a troop at one level, with the player's bonuses, as rows of the info window. They come in groups;
// before and after each, the troop's definition may put lines of its own.
class TroopInfoBars {
  public:
    using Rows = std::vector<InfoBarData>;

    // A level below 1 and no nation stand for the player's. Nothing is added for a level that the troop doesn't have.
    static void BuildAdditionalTroopNodeInfoBars(Rows& rows, const TroopConfig& node, int levelOverride,
                                                 TagEnum nationOverride);
    static void AddAttackName(Rows& rows, std::string_view attackName);  // a heading
    // Adds the trade goods that general Orvane brings home at one level. With `before`, the config of his current
    // level, gains are green.
    static void AddTradeGoodBonus(Rows& rows, TagEnum troop, const TroopLevelConfig& config,
                                  const TroopLevelConfig* before = nullptr);
    static void AddWarDeployment(Rows& rows, TagEnum troop, int level);

    static int ChooseLevel(TagEnum type, int levelOverride);
    static TagEnum ChooseNation(TagEnum nationOverride);
    static bool ShouldDisplayGeneralAbilityInfoWin(const TroopConfig& troopConfig);
    static bool HasTroopBuildTimeBoost(TagEnum troopType);

  private:
    using Group = ExtraXmlLine::EGroupType;
    using Sorting = ExtraXmlLine::ESortingType;

    TroopInfoBars(Rows& rows, const TroopConfig& node, int level, TagEnum nation, const TroopLevelConfig& config);

    InfoBarData& Add(std::string_view captionId, std::string value, std::string icon);
    void AddBar(std::string_view captionId, float current, float max, std::string icon);
    void AddExtraLines(Group group, Sorting sorting);
    void AddGroup(Group group, void (TroopInfoBars::*addRows)());
    bool Is(TagEnum tag) const;

    void AddHealth();
    void HelpBuildTroopNodeInfoBars();  // all after the attack
    void AddAttackPeriod();
    void AddAirRuns();
    void AddCost();
    void AddSpace();
    void AddTrainingTime();
    void AddAura();

    // --- TroopInfoBarsAttack.cpp
    struct Damage;
    void AddAttacks();
    void HelpBuildTroopNodeInfoBarsAttack(const TroopLevelConfig& attack, const std::string* attackName);
    Damage FindDamage(const TroopLevelConfig& attack) const;
    void AddDamage(const TroopLevelConfig& attack, const Damage& damage);
    void AddFavouredTargets(const TroopLevelConfig& attack, const Damage& damage);
    void AddRange(const TroopLevelConfig& attack);

    // --- TroopInfoBarsAbilities.cpp
    void BuildGeneralAbilityInfoBars();
    void AddDeployment();
    void AddDeployedUnit(TagEnum unit);
    void AddScan();
    void AddWarDeployment();

    Rows& m_rows;
    const TroopConfig& m_node;
    const TroopLevelConfig& m_config;
    TagEnum m_type, m_nation;
    int m_level;
};

}  // namespace game
