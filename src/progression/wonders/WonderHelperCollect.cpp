/*
 * Carries out a tap on a ready wonder: DoHarvest runs the powers the wonder has, and a collection
 * that succeeds ends in EndCollecting, which starts the cooldown, saves and sends. A refusal goes
 * through RefuseCollecting and leaves the cooldown untouched. The reset, the temporary boost and
 * the chest first open a window; their work is done in its callback, which finds the wonder again
 * by reference, since it may be gone by then. What belongs in the wonder's record must be set
 * before EndCollecting, because the record is saved there.
 */
#include <algorithm>
#include <string>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/BoxOpening.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "progression/wonders/PowerCooldown.h"
#include "progression/wonders/TreatyHelper.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/ItemUtil.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilResourceMessages.h"

// What the player collects from a wonder. What comes and the new start of the cooldown are saved in the same step.
namespace game {

void WonderHelper::DoHarvest(HarvestOptions) {
    if (!IsReady() || !ec.pm) return;
    if (Has(TagEnum::wonder_spell)) CollectWonderPowerSpell();
    if (Has(TagEnum::wonder_resource_generation)) CollectWonderPowerResourceGeneration();
    if (Has(TagEnum::wonder_hire_troop)) CollectWonderHireTroop();
    if (Has(TagEnum::wonder_reset_wonder_powers)) CollectWonderPowerResetWonderPowers();
    if (Has(TagEnum::wonder_temp_bonus)) CollectTemporaryWonderBoost();
    if (Has(TagEnum::wonder_chest)) CollectWonderChest();
}

void WonderHelper::EndCollecting() {
    // Set before Select, which shows the cooldown bar only while the cooldown runs, and before
    // SaveWonder, which has to store the new start.
    m_bonusStartTime = Main::getTime();
    m_hideDisabledPick = false;
    SetPickShown(false);
    if (ec.IsSelected()) Select();
    ec.UpdateDisplay();
    SaveWonder();
    Main::SavePlayerState();
    // The server pays when it learns of the collection. If it waited in the batch, a later save could take its place.
    ServerHVMREST::FlushAllBatches();
}

// Shows why nothing can be collected. The power stays ready, but its icon is hidden.
void WonderHelper::RefuseCollecting(const std::string& message) {
    m_hideDisabledPick = true;
    SetPickShown(false);
    GlobalMessage::Add(message);
}

// --- tactics: the player's stock is filled up

void WonderHelper::CollectWonderPowerSpell() {
    const auto& tactics = Config().GetWonderBonus(TagEnum::wonder_spell);
    const auto nameOf = [](const WonderBonus& power) {
        const SpellConfig* tactic = SpellConfig::Get(power.key);
        return tactic ? tactic->GetDisplayName() : std::string();
    };
    // Refuses before anything is added. The message names the first tactic, so this method needs
    // at least one wonder_spell entry.
    if (!IsAvailable(TagEnum::wonder_spell))
        return RefuseCollecting(MiscMessageMgr::GetWithLoc("wonder_spell_cap_error", nameOf(tactics.front())));
    for (const WonderBonus& power : tactics) {
        // Tops up by the gap, one call per piece: with 2 missing there are two additions and one
        // bubble that says 2. A tactic with nothing missing is passed over.
        const int32_t missing = GetMissingTactics(power);
        if (missing < 1) continue;
        for (int32_t i = 0; i < missing; ++i) ec.pm->AddToSpellInventory(power.key);
        ec.AddBubbleText(MiscMessageMgr::GetWithLoc("wonder_received_bonus", missing, nameOf(power)));
    }
    EndCollecting();
}

// Takes away the player's whole stock of these tactics, wherever the pieces came from. The count
// is read once and then run down, one removal per piece. It needs ec.pm to be set.
void WonderHelper::RemoveWonderSpell() const {
    for (const WonderBonus& power : Config().GetWonderBonus(TagEnum::wonder_spell))
        for (int32_t held = ec.pm->GetSpellCount(power.key); held > 0; --held) ec.pm->RemoveSpell(power.key);
}

// --- resources, goods and items

void WonderHelper::CollectWonderPowerResourceGeneration() {
    const auto& rewards = Config().GetWonderBonus(TagEnum::wonder_resource_generation);
    const auto isGood = [](TagEnum key) { return key == TagEnum::COLLECTIBLE || key == TagEnum::COALITION; };
    // The refusals stand before the first reward, so a wonder with several rewards does not give
    // some of them and then refuse.
    if (LacksOilStorage())
        return RefuseCollecting(
            MiscMessageMgr::GetWithLoc("global_market_requirement", Util::GetDisplayName(TagEnum::oil_storage)));
    // No goods arrive during a guided sequence.
    const bool bringsGoods = std::ranges::any_of(rewards, isGood, &WonderBonus::key);
    // Leaves with no message and no new cooldown, so the collection can still be made after the
    // sequence.
    if (RailsMgr::IsEnabled() && bringsGoods) return;
    if (bringsGoods && !IsAvailable(TagEnum::wonder_resource_generation))
        return RefuseCollecting(MiscMessageMgr::GetWithLoc("trade_goods_full"));
    // Cleared so that the wonder's record does not carry the roll of an earlier collection;
    // GiveRandomReward sets it again.
    m_rewardAmount = 0;
    // The order of the tests decides for a reward that fits several: a consumable with a random
    // range is still announced as an item.
    for (const WonderBonus& reward : rewards) {
        if (isGood(reward.key))
            GiveGoods(reward);
        else if (Util::IsConsumable(reward.key))
            AnnounceItem(reward);
        else if (reward.HasRandomReward())
            GiveRandomReward(reward);
        else
            GiveResource(reward);
    }
    EndCollecting();
}

void WonderHelper::GiveGoods(const WonderBonus& reward) {
    for (int32_t count = reward.GetAmountWithTechModifier(*ec.pm); count > 0; --count)
        Collectible::GiveRandomCollectible(false, &ec, reward.key == TagEnum::COALITION);
}

// The server puts it into the inventory when the wonder's record arrives.
void WonderHelper::AnnounceItem(const WonderBonus& reward) const {
    const ConsumableConfig* item = ConsumableConfig::Get(reward.key);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(reward.GetAmount()) +
                     UIMarkup::GetResourceTextIcon(reward.key) + " " +
                     (item ? item->GetLevelDisplayName(reward.level) : std::string()));
    // The inventory is fetched in the callback of the update rather than at once, since it is the
    // wonder's record that makes the server add the item.
    Main::UpdateEntity(ec, [] { ServerHVMREST::GetPlayerMailInventory(Main::GetUserId()); });
}

// The server credits what the wonder's record says, within the range of the power.
void WonderHelper::GiveRandomReward(const WonderBonus& reward) {
    // The limits may come in either order: 500 and 100 are read as 100 to 500, and equal limits
    // skip the roll. The result is kept in m_rewardAmount so that EndCollecting saves the same
    // number that is added here.
    const auto [low, high] = std::minmax(reward.rewardMin, reward.rewardMax);
    m_rewardAmount = low == high ? low : Util::RandomRange(low, high);
    ec.pm->sm.SimAdd(reward.key, m_rewardAmount);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(m_rewardAmount) + UIMarkup::GetResourceTextIcon(reward.key) +
                     " " + UIMarkup::GetResourceTextName(reward.key));
}

void WonderHelper::GiveResource(const WonderBonus& reward) {
    const int32_t amount = reward.GetAmountWithTechModifier(*ec.pm);
    // SimAdd returns what did not fit: of 100 with 30 returned, 70 were given, and the analytics,
    // the event progress and the bubble report 70.
    const int32_t given = amount - ec.pm->SimAdd(reward.key, amount);
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "harvest",
                                                .category = "wonder",
                                                .currency = reward.key,
                                                .free_amount = given,
                                                .base_amount = given}));
    Util::UpdateResourceEventProgress(reward.key, given);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(given) + UIMarkup::GetResourceTextIcon(reward.key));
}

// --- mercenaries

void WonderHelper::CollectWonderHireTroop() {
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    if (!camp) return RefuseCollecting(MiscMessageMgr::GetWithLoc("goody_mercs_build"));
    if (!ItemUtil::HasRandomMercenary())
        return RefuseCollecting(MiscMessageMgr::GetWithLoc("wonder_troop_hire_error", camp->GetDisplayName()));
    for (const WonderBonus& power : Config().GetWonderBonus(TagEnum::wonder_hire_troop)) {
        for (int32_t count = power.GetAmountWithTechModifier(*ec.pm); count > 0; --count) {
            const std::string name = ItemUtil::GiveRandomMercenary();
            // An empty name means that no mercenary was given. This ends the loop of the current
            // power, but those hired before stay and the cooldown still starts.
            if (name.empty()) break;
            ec.AddBubbleText(MiscMessageMgr::GetWithLoc("wonder_received_bonus", 1, name));
        }
    }
    EndCollecting();
}

// --- the other wonders' cooldowns

void WonderHelper::CollectWonderPowerResetWonderPowers() {
    // The answer may come much later, so the callback checks again that the wonder exists and is
    // ready. Otherwise a question left open could use the power a second time within one cooldown.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("reset_wonder_title"),
                           MiscMessageMgr::GetWithLoc("reset_wonder_body"), [self = engine::Ref(&ec)] {
                               auto* wonder = self ? self->Get<WonderHelper>() : nullptr;
                               if (wonder && wonder->IsReady()) wonder->ResetOtherPowers();
                           });
}

void WonderHelper::ResetOtherPowers() {
    for (const auto& other : TagQuery::All(TagEnum::wonder)) {
        // This wonder is left out, as its own cooldown starts in EndCollecting below.
        if (other == &ec) continue;
        if (auto* wonder = other->Get<WonderHelper>()) wonder->ResetBonusCooldown();
        if (auto* treaty = other->Get<TreatyHelper>()) treaty->ResetBonusCooldown();
        Main::UpdateEntity(*other);
    }
    ec.AddBubbleText(MiscMessageMgr::GetWithLoc("wonder_powers_reset"));
    EndCollecting();
}

// --- the temporary boost

void WonderHelper::CollectTemporaryWonderBoost() {
    const auto find = [self = engine::Ref(&ec)] { return self ? self->Get<WonderHelper>() : nullptr; };
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("wonder_boost_title"), MiscMessageMgr::GetWithLoc("wonder_boost_body"),
        [find] {
            WonderHelper* wonder = find();
            if (!wonder || !wonder->IsReady()) return;
            // The end is set before EndCollecting so that it is saved together with the cooldown.
            // The cast drops the fraction: a time of 1000.7 plus 60 seconds ends at 1060.
            const int32_t seconds = wonder->Config().GetWonderBonus(TagEnum::wonder_temp_bonus).front().GetAmount();
            wonder->m_tempBonusEndTime = static_cast<int64_t>(Main::getTime() + seconds);
            wonder->EndCollecting();
        },
        [find] {
            // Declining hides the icon as a refusal does, but without a message, and leaves the
            // power ready.
            if (WonderHelper* wonder = find()) {
                wonder->m_hideDisabledPick = true;
                wonder->SetPickShown(false);
            }
        });
}

// The moment of the end itself still counts as active.
bool WonderHelper::IsWonderBonusActive() const {
    return static_cast<double>(m_tempBonusEndTime) >= Main::getTime();
}

// Can be called as often as needed: it acts when the boost has begun or ended since the last
// change, and otherwise returns at once. UpdateDisplay then picks the matching look.
void WonderHelper::ToggleWonderBoost() {
    if (!Has(TagEnum::wonder_temp_bonus) || IsWonderBonusActive() == m_isShowingWonderBoost) return;
    m_isShowingWonderBoost = !m_isShowingWonderBoost;
    m_isShowingWonderBoost ? ec.ShowGroupObjects("boost") : ec.HideGroupObjects("boost");
    ec.UpdateDisplay();
}

// --- the chest. The server rolls it and keeps its cooldown, too.

void WonderHelper::CollectWonderChest() {
    const WonderChest& chest = Config().GetWonderBonus(TagEnum::wonder_chest).front().wonderChest;
    const std::string& table = chest.GetLootTable(ec.pm->GetAge());
    WinMgr::ShowMysteryBoxWin(
        {.form = BoxOpening::Form::WonderChest,
         .box = MysteryBox::GetSimple(chest.GetBoxTitle(), ToText(ec.entityId),
                                      {chest.boxBaseSprite, chest.boxTopClosed, chest.boxTopOpen}, table),
         .source = ToText(ec.entityId),
         .onFinishClaim = [self = engine::Ref(&ec)] {
             // The cooldown starts when the claim is finished, not when the window opens.
             if (auto* wonder = self ? self->Get<WonderHelper>() : nullptr) wonder->EndCollecting();
         }});
}

}  // namespace game
