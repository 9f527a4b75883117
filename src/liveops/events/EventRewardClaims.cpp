/*
 * Tells the player what a claimed reward brings, and adjusts the local model for the kinds that
 * count at once. OnClaimSuccess looks up the first item of the reward and hands it to Take, which
 * picks one branch by the item's kind. Rubies, VIP points and museum currency are added to the
 * model here, while the amounts of other items are only announced.
 */
#include <string>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/EventEarnedReward.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/offers/SaleItem.h"
#include "player/PlayerModel.h"
#include "progression/museum/Artifact.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/ArchiveHelper.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/trade/RecipeConfig.h"

// The server pays the rewards that a player claims in the live event. This announces them, and updates the counts that
// the next sync would bring only later.
namespace game {
namespace {

std::string Text(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(std::string(id));
}

// The text in what follows the number directly, so it has to begin with its own space or icon.
void Announce(int32_t amount, const std::string& what) {
    GlobalMessage::Add(Text("event_reward") + NumericFormatter::ToDelimitedString(amount) + what);
}

void AnnounceDelivery(const SaleItem& item, const std::string& name, std::string_view when = "reward_wait_message") {
    Announce(item.amount, " " + name + ". " + Text(when));
}

void AnnounceForArchive(const SaleItem& item) {
    const std::string name = ConsumableConfig::Get(item.tag)->GetLevelDisplayName(item.level);
    AnnounceDelivery(item, name, "reward_archive_wait_message");
    if (Util::ArchiveOverCapacityCheck({item.tag, item.level}, item.amount))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("collectible_capacity_reached", std::string(),
                                                      UIMarkup::errorColor, name, UIMarkup::endMarkup));
}

// Troops for the stronghold are delivered there if the player has one; everything else goes to the inventory.
std::string_view WhenItComes(bool isForStronghold) {
    return isForStronghold && TagQuery::First(TagEnum::stronghold) ? "troop_spell_wait_message" : "reward_wait_message";
}

void AnnounceTroops(const SaleItem& item) {
    // The name of a mercenary comes from the recipe at the camp. Without a camp, or a recipe there
    // for this troop, nothing is announced.
    if (TroopConfig::IsMercenary(item.tag)) {
        const auto camp = TagQuery::First(TagEnum::mercenary_camp);
        const RecipeConfig* recipe = camp ? camp->GetMercenaryRecipe(item.tag) : nullptr;
        if (recipe) AnnounceDelivery(item, recipe->GetDisplayName());
        return;
    }
    Main::pm()->ResetEventTroopLevel(item.tag);
    AnnounceDelivery(item, TroopConfig::GetDisplayName(item.tag), WhenItComes(Util::IsStrongholdAirMerc(item.tag)));
}

// Rubies count at once. Other resources wait in the inventory, for when there is room.
void TakeResource(TagEnum resource, int32_t amount) {
    PlayerModel& player = *Main::pm();
    // Example: with a maximum of 1000 and a total of 800, room is 200, so a reward of 500 rubies
    // adds 200 and also shows the capacity message. Room is negative if the player holds more than
    // the maximum; max(0, room) then keeps the upper bound of clamp from falling below the lower
    // one, which would be undefined behaviour.
    const int32_t room = player.GetMaxResourceQuantity(resource) - player.GetTotalStat(resource);
    std::string what = UIMarkup::GetResourceTextIcon(resource);
    if (resource == TagEnum::RUBIES)
        player.sm.SimAdd(resource, std::clamp(amount, 0, std::max(0, room)));
    else
        what += ". " + Text("reward_wait_message");
    Announce(amount, what);
    // GEMS never cause the capacity message, however little room there is.
    if (resource != TagEnum::GEMS && room < amount) Util::ResourceCapacityErrorMessage(resource);
}

// The first match wins: a consumable tag decides even if the item also has a mystery box or an
// artifact, and those two go before the tests for troops and resources. An item that fits none of
// the kinds is announced by its display name, or by a general text if that is empty.
void Take(const SaleItem& item) {
    if (Util::IsConsumable(item.tag)) return AnnounceForArchive(item);
    if (item.mysteryBox) return AnnounceDelivery(item, UIMarkup::Escape(item.mysteryBox->displayName));
    if (item.artifact) return AnnounceDelivery(item, item.artifact->GetDisplayName());
    if (Util::IsTroop(item.tag)) return AnnounceTroops(item);
    if (item.tag == TagEnum::vip_points) {
        Main::pm()->sm.vipData.AddPoints(item.amount);
        return Announce(item.amount, " " + Text("resource_text_vip_points"));
    }
    // RUBIES are tested by themselves, so they reach TakeResource whatever IsResource says of
    // them.
    if (item.tag == TagEnum::RUBIES || Util::IsResource(item.tag)) return TakeResource(item.tag, item.amount);
    if (Util::IsMuseumCurrency(item.key)) {
        Main::pm()->sm.SimAdd(item.tag, item.amount);
        return Announce(item.amount, UIMarkup::GetResourceTextIcon(item.tag));
    }
    if (const std::string name = WinMgr::GetDisplayNameTextOnly(item.key, item.level); !name.empty())
        return AnnounceDelivery(item, name, WhenItComes(Util::IsStrongholdSpell(item.tag)));
    DBG::Log("[EVENT] A claimed reward has no name: \"{0}\"", DBG::ERROR, DBG::Main, item.key);
    GlobalMessage::Add(Text("video_ad_claimed") + " " + Text("reward_wait_message"));
}

}  // namespace

// Compares the entry by address with the one the model has now. If it was replaced or dropped
// since the claim, only the history line is written.
void EventEarnedReward::OnClaimSuccess() const {
    DBG::AddEventHistory("reward claim success: source=" + std::string(ToText(Source)) +
                         " id=" + std::to_string(RewardSourceId));
    // The next event, which may have begun since the claim, uses the same ids.
    if (!Main::pm() || Main::pm()->sm.GetEventEarnedReward(Source, RewardSourceId).get() != this) return;
    // Just the first item is taken, even if the reward has more. GetFirstRewardItem gives null for
    // leaderboard sources, so a claim from a board announces nothing here.
    if (const SaleItem* item = EventRewardConfig::GetFirstRewardItem(Source, RewardSourceId)) Take(*item);
}

}  // namespace game
