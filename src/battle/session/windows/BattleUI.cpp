/*
 * Supplies what the battle screens share: small controllers that draw a unit or tactic, a player's
 * card and a loot amount, and free functions that build texts, work out displayed numbers, fill
 * icon lists and report steps to analytics. The functions about the running battle ask BattleMgr
 * at the moment of the call, so they have to run while that battle is still set up. Texts that
 * come from players are escaped here before they reach a label that reads markup, while icons are
 * joined on unescaped.
 */
#include "battle/session/windows/BattleUI.h"

#include "app/Main.h"
#include "app/simulation/MainHome.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/Clock.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "services/analytics/Analytics.h"
#include "social/chat/ChatMessages.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<ArmyPicture> s_armyPicture("ArmyPicture");
const engine::TemplateComponent<PlayerCard> s_playerCard("PlayerCard");
const engine::TemplateComponent<LootRow> s_lootRow("LootRow");

// StarKinds exposes this order to the screens. FindStarKind matches by tag, so moving a row
// changes only the display.
constexpr BattleUI::StarKind STAR_KINDS[] = {
    {TagEnum::victory_50, "VictoryDamageCopper", "battle_results_star_50"},
    {TagEnum::victory_75, "VictoryDamageSilver", "battle_results_star_75"},
    {TagEnum::victory_100, "VictoryDamageGold", "battle_results_star_100"},
    {TagEnum::victory_civic, "VictoryCivic", "battle_results_star_civic"},
    {TagEnum::victory_clock, "VictoryTimer", "battle_results_star_clock"},
};

// NULL_TAG becomes an empty name, which stands for the player's own nation, instead of being
// turned into text like a real tag.
std::string GetNationsUnitImage(TagEnum kind, int32_t level, TagEnum nation) {
    return Util::GetUnitSpriteName(kind, level, nation == TagEnum::NULL_TAG ? std::string() : ToText(nation));
}

}  // namespace

// The flag is hidden first, so a picture that showed a summoning tactic before doesn't keep its
// old unit. The result of setting the sprite decides whether the front is shown, so an id without
// a sprite hides it instead of leaving the previous image.
void ArmyPicture::Show(const std::string& imageId) {
    Util::SetActive(troopFlagContainer, false);
    Util::SetActive(frontSprite, Extensions::SetUISpriteNameUsingXmlId(frontSprite, imageId));
}

void ArmyPicture::ShowUnit(TagEnum kind, int32_t level, TagEnum nation) {
    Show(GetNationsUnitImage(kind, level, nation));
}

// Only the first summoned unit is drawn, at level 1 if the effect lists no levels. The front
// sprite and the flag exclude each other: this path shows the flag, and Show does the reverse.
void ArmyPicture::ShowTactic(TagEnum tactic, int32_t level) {
    const SpellEffectConfig* summon =
        Util::ShouldShowTroopFlagContainer(tactic) ? SpellConfig::GetSummonTroopEffect(tactic) : nullptr;
    // Covers both a tactic without a summon effect and an effect that lists no units, since
    // front() on an empty list is undefined.
    if (!summon || summon->summonedTroopKeys.empty()) return Show(Util::GetSpellSpriteName(tactic, level));
    const int32_t unitLevel = summon->summonedTroopLevels.empty() ? 1 : summon->summonedTroopLevels.front();
    const TagEnum nation = summon->summonedTroopNations.empty() ? TagEnum{} : summon->summonedTroopNations.front();
    Extensions::SetUISpriteNameUsingXmlId(troopSprite,
                                          GetNationsUnitImage(summon->summonedTroopKeys.front(), unitLevel, nation));
    Util::SetActive(frontSprite, false);
    Util::SetActive(troopFlagContainer, true);
}

// Colours all three images, visible or not, so the tint stays when the picture changes between
// front and flag.
void ArmyPicture::SetTint(engine::Color color) {
    frontSprite->SetColor(color);
    troopSprite->SetColor(color);
    troopFlagContainer->SetColor(color);
}

void ArmyPicture::Clear() {
    Util::SetActive(frontSprite, false);
    Util::SetActive(troopFlagContainer, false);
    SetTint({});
}

void PlayerCard::Show(const PlayerModel& player) {
    const std::string league = player.GetLeagueIcon();
    // The league icon is markup itself, so it stays outside the escaping that the name gets. The
    // crest and the alliance name below are treated the same way.
    nameLabel->SetText((league.empty() ? league : league + " ") + BattleUI::SafeName(player.GetPlayerName()));
    levelLabel->SetText(std::to_string(player.GetLevel()));
    const std::string& age = Age::GetAgeName(player.GetAge());
    nationLabel->SetText(player.HasSelectedNation() ? NationConfig::GetDisplayName(player.GetNation()) + " - " + age
                                                    : age);
    clanLabel->SetText(player.GetAllianceCrestIcon() + UIMarkup::Escape(player.GetAllianceName()));
}

// An amount of 250 with a capacity of 1000 sets the slider to 0.25. A capacity of 0, the default,
// leaves the slider alone and avoids a division by zero. Because m_shown starts at -1, a first
// amount of 0 still gets written.
void LootRow::Show(int32_t amount, int32_t capacity) {
    if (slider && capacity > 0) slider->SetValue(static_cast<float>(amount) / static_cast<float>(capacity));
    if (std::exchange(m_shown, amount) != amount) amountLabel->SetText(NumericFormatter::ToDelimitedString(amount));
}

// Covers a share of the remaining distance at each call. With a step of 0.02 s the share is 10 *
// 0.02 = 0.2, so a row at 0 with target 100 shows 20, then 36. The clamp keeps a long step from
// overshooting: 0.15 s would give 1.5, but counts as 1 and lands on the target.
void LootRow::GlideTo(int32_t target, int32_t capacity) {
    constexpr float interpolationValue = 10;
    const double share = engine::Clamp01(interpolationValue * engine::Clock::DeltaTime());
    Show(engine::RoundHalfEven(m_shown + (static_cast<double>(target) - m_shown) * share), capacity);
}

namespace BattleUI {

std::span<const StarKind> StarKinds() {
    return STAR_KINDS;
}

// Returns null for a tag that isn't in the table, so callers must test it. Otherwise the pointer
// leads into the static table and stays valid.
const StarKind* FindStarKind(TagEnum tag) {
    const StarKind* kind = std::ranges::find(STAR_KINDS, tag, &StarKind::tag);
    return kind == std::end(STAR_KINDS) ? nullptr : kind;
}

// The index is the star count: 0 is the defeat, 1 and 2 share a headline, as do 3 and 4, and 5 has
// its own. The size is compared as a signed number, so -1 is refused just like 6.
const char* GetHeadlineId(int32_t stars) {
    constexpr const char* HEADLINES[] = {"battle_results_defeat_1",  "battle_results_victory_1",
                                         "battle_results_victory_1", "battle_results_victory_3",
                                         "battle_results_victory_3", "battle_results_victory_5"};
    return stars >= 0 && stars < std::ssize(HEADLINES) ? HEADLINES[stars] : nullptr;
}

// Existing escapes are undone first, so a name that arrives escaped isn't escaped twice and shown
// with stray characters.
std::string SafeName(std::string_view name) {
    return UIMarkup::Escape(Util::TotallyUnEscape(name));
}

std::string AmountWithIcon(int64_t amount, TagEnum resource) {
    return NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
}

std::string RewardLine(const std::vector<DeltaConfig>& rewards) {
    std::string line;
    for (const DeltaConfig& reward : rewards)
        line += (line.empty() ? "" : " ") + AmountWithIcon(reward.amount, reward.tag);
    return line;
}

// Unlike RewardLine, this puts a space after each good, the last included, and skips entries with
// NULL_TAG.
std::string GoodsLine(const TagCounts& goods) {
    std::string line;
    for (const auto& [good, count] : goods) {
        if (good != TagEnum::NULL_TAG)
            line += UIMarkup::GetResourceTextIcon(good) + NumericFormatter::ToDelimitedString(count) + " ";
    }
    return line;
}

std::string MatchCostText() {
    const std::string cost = NumericFormatter::ToDelimitedString(Main::pm()->GetNextMatchCost());
    // Only the number is coloured when something is missing; the icon is added outside the colour.
    const bool canPay = BattleMatchmaker::GetMissingMatchCost() == 0;
    return (canPay ? cost : Extensions::Colorized(cost, UIMarkup::errorColor)) +
           UIMarkup::GetResourceTextIcon(GlobalVars::nextMatchCostKey);
}

// A time that isn't in the past is logged and gives an empty text, so callers need to cope with an
// empty label.
std::string TimeAgo(double time) {
    const double seconds = Main::getUnwarpedTime() - time;
    if (seconds > 0) return MiscMessageMgr::GetWithLoc("attack_history_time", UIMarkup::GetTimeString(seconds));
    DBG::Log("Negative attack time detected", DBG::ERROR);
    return {};
}

// If the starting rating were 100, a delta of 30 at rating 120 would cost min(30, 20) = 20. At
// rating 90 the room is -10, which the outer max lifts to 0.
int32_t GetRatingLoss(int32_t lossDelta, int32_t rating) {
    return std::max(0, std::min(lossDelta, std::max(0, rating) - GlobalVars::PLAYER_STARTING_TROPHIES));
}

// Every resource other than gold and food is treated as oil, so pass only those in LOOT_RESOURCES.
// The battle must have a defender, because his age is read here.
int32_t GetVictoryBonus(TagEnum resource, int32_t stars) {
    const auto bonus = resource == TagEnum::GOLD   ? &GlobalVars::victoryGoldBonus
                       : resource == TagEnum::FOOD ? &GlobalVars::victoryFoodBonus
                                                   : &GlobalVars::victoryOilBonus;
    return bonus(BattleMgr::GetDefenderModel()->GetAge(), BattleMgr::GetAttackerModel(), stars);
}

bool HasCoalitionBonus(const PlayerModel& player) {
    return player.GetTotalStat(TagEnum::TECH_LEADER_COALITION_COLLECTIBLE) >= 1;
}

// Goods with the same tag add up in one entry: a count of 5 with 3 awarded, 2 as bonus and 1
// general becomes 11. With 0 awarded the bonus is dropped as well, and the result is 6.
void AddNationalGoods(TagCounts& goods, Good awarded, Good bonus, Good general) {
    const auto add = [&goods](Good good) {
        if (good.first == TagEnum::NULL_TAG || good.second < 1) return;
        int32_t& count = goods.GetOrAdd(good.first);
        // The sum is made in double, which holds it exactly, because adding two large int32_t
        // values could overflow before the cast limits them.
        count = engine::SaturatingCast(static_cast<double>(count) + good.second);
    };
    add(awarded);
    if (awarded.second >= 1) add(bonus);
    add(general);
}

void FillIcons(engine::SceneObject& list, const engine::SceneObject& slot, std::string_view prefix,
               std::span<const TagEnum> kinds) {
    Util::DestroyChildren(list, true);
    for (const TagEnum kind : kinds) {
        if (kind == TagEnum::NULL_TAG) continue;
        engine::SceneObject* icon = engine::AddChild(list, slot);
        icon->SetActive(true);
        auto* picture = icon->FindDescendant("ItemSprite")->GetComponent<engine::Image>();
        // The prefixed sprite is tried first; if there is none, the icon falls back to the one
        // named after the tag alone.
        if (!Extensions::SetUISpriteNameUsingXmlId(picture, std::string(prefix) + ToText(kind), true))
            Extensions::SetUISpriteNameUsingXmlId(picture, ToText(kind));
    }
}

// Gives one entry for each living entity, so two blessings of the same kind appear twice.
std::vector<TagEnum> GetDefenseBlessings() {
    std::vector<TagEnum> kinds;
    for (const auto& blessing : TagQuery::AllAlive(TagEnum::defense_blessing)) kinds.push_back(blessing->entityId);
    return kinds;
}

// Without a defender a multiplayer attack sends nothing, since the second branch asks for a
// campaign attack. Other states, such as a visit, send nothing either.
void FunnelStep(std::string_view step) {
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    if (defender && BattleMgr::GetGameState() == GamePlayState::Attack_Multi_Player)
        Analytics::BattleFunnelPvpEvent(step, defender->id(), BattleMgr::IsWorldWar());
    else if (BattleMgr::GetGameState() == GamePlayState::Attack_Single_Player)
        Analytics::BattleFunnelPveEvent(step, {});
}

void TrackReturnHome() {
    Main::StartTrackingLoadTime("return_home", BattleMgr::GetPlayerBeingAttackedStatusModel() != nullptr, false);
}

// Tracking and the funnel step both read the battle, so they come before the call that leaves it.
void ReturnHomeFromResult(std::function<void()> OnComplete) {
    TrackReturnHome();
    FunnelStep(BattleMgr::GetVictoryCount() > 0 ? "return_home_victory" : "return_home_defeat");
    Main::GoHomeFromBattle(std::move(OnComplete));
}

void ReleaseChallenge() {
    const BattleConfig* config = BattleMgr::GetBattleConfig();
    if (config && config->challengeMessage) config->challengeMessage->Release();
}

void Pop(engine::SceneObject& object, float delay) {
    constexpr float SECONDS = 0.3f;
    // The scale drops to 0 at once and not when the tween begins, or the object would stand at its
    // old size during the delay.
    object.SetLocalScale(0);
    engine::Tween::Scale(&object, {1, 1, 1}, SECONDS).With(engine::Ease::BackOut).Delay(delay);
}

}  // namespace BattleUI
}  // namespace game
