#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "world/upgrades/StatsHelper.h"

// Helpers shared by the battle screens.
namespace game {

class PlayerModel;
struct DeltaConfig;

// The picture of a unit or a tactic: the template part `armyPicture`. A tactic that summons may show its unit on a
// flag.
class ArmyPicture : public engine::Controller {
  public:
    engine::Bound<engine::Image> frontSprite{this, "FrontSprite"}, troopSprite{this, "TroopSprite"};
    engine::Bound<engine::Image> troopFlagContainer{this, "TroopFlagContainer"};

    void Show(const std::string& imageId);
    void ShowUnit(TagEnum kind, int32_t level, TagEnum nation = TagEnum::NULL_TAG);  // no nation: the player's
    void ShowTactic(TagEnum tactic, int32_t level);
    void SetTint(engine::Color color);
    void Clear();
};

// A player's name, level, nation, age and alliance: the template part `playerCard`.
class PlayerCard : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"};
    engine::Bound<engine::Label> nationLabel{this, "nationLabel"}, clanLabel{this, "clanLabel"};

    void Show(const PlayerModel& player);
};

// One amount with its icon: the template part `lootRow`. It rewrites its label only when the amount changes.
class LootRow : public engine::Controller {
  public:
    engine::Bound<engine::Label> amountLabel{this, "amountLabel"};
    engine::Bound<engine::Label> bonusLabel{this, "bonusLabel", engine::Need::Optional};
    engine::Bound<engine::ProgressBar> slider{this, "slider", engine::Need::Optional};

    void Show(int32_t amount, int32_t capacity = 0);
    void GlideTo(int32_t target, int32_t capacity = 0);  // once per fixed step

  private:
    int32_t m_shown = -1;
};

namespace BattleUI {

constexpr TagEnum LOOT_RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};

struct StarKind {
    TagEnum tag;
    const char *sprite, *captionId;
};
std::span<const StarKind> StarKinds();  // in the order in which results show them
const StarKind* FindStarKind(TagEnum tag);
const char* GetHeadlineId(int32_t stars);  // from the attacker's side; null for a count that can't be won

// --- texts
std::string SafeName(std::string_view name);  // a player's, for labels that read markup
std::string AmountWithIcon(int64_t amount, TagEnum resource);
std::string RewardLine(const std::vector<DeltaConfig>& rewards);
std::string GoodsLine(const TagCounts& goods);  // the icon of each, then its count
std::string MatchCostText();                    // red when the player can't pay
std::string TimeAgo(double time);

// --- rules that several screens show
int32_t GetRatingLoss(int32_t lossDelta, int32_t rating);  // never below the starting rating
int32_t GetVictoryBonus(TagEnum resource, int32_t stars);  // of the running battle
bool HasCoalitionBonus(const PlayerModel& player);
using Good = std::pair<TagEnum, int32_t>;
// The bonus counts only along with the awarded good.
void AddNationalGoods(TagCounts& goods, Good awarded, Good bonus, Good general);

// --- lists of icons. Each replaces the list's children by copies of the slot, which holds an "ItemSprite".
void FillIcons(engine::SceneObject& list, const engine::SceneObject& slot, std::string_view prefix,
               std::span<const TagEnum> kinds);
std::vector<TagEnum> GetDefenseBlessings();  // that stand in the shown city

// --- acting
void FunnelStep(std::string_view step);  // for analytics: against a player, or against a campaign map
void TrackReturnHome();
void ReturnHomeFromResult(std::function<void()> OnComplete = {});
void ReleaseChallenge();  // the friendly battle wasn't fought, so its challenge stays open
void Pop(engine::SceneObject& object, float delay = 0);  // scales it up from 0, with a slight overshoot

}  // namespace BattleUI
}  // namespace game
