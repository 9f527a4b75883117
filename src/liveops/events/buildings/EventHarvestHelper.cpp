/*
 * Gives the player a resource or random collectibles from an event building once per refresh
 * period. The configuration lists bonuses by key, and the effective bonus type picks one of them.
 * Readiness is worked out from the start time, so nothing is counted down: the tick only shows or
 * hides the pick and updates the bar. A harvest hands out the amount and restarts the period,
 * unless part of a resource found no room. That rest is kept, saved and offered again at once.
 */
#include "liveops/events/buildings/EventHarvestHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "progression/wonders/PowerCooldown.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

// --- the configuration

// A "config" node gives the amount for an age, a level or both.
EventHarvestBonus EventHarvestBonus::GetByXml(const BXmlNode& node) {
    EventHarvestBonus bonus;
    bonus.Key = Util::BXmlTagEnum(node, "key", TagEnum::NULL_TAG);
    bonus.DescriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    bonus.UseLevel = Util::BXmlBool(node, "useLevel", false);
    for (const BXmlNode& config : node.FindChildren("config")) {
        const int32_t amount = Util::BXmlInt(config, "amount", 0);
        bonus.AmountsByAge.Set(Util::BXmlInt(config, "age", 0), amount);
        // The number itself isn't stored, only the order of the nodes, so levels have to be listed
        // from 1 upwards without gaps. Amounts of 100 and 150 for levels 1 and 2 become entries 0
        // and 1.
        if (Util::BXmlInt(config, "level", 0) >= 1) bonus.AmountsByLevel.push_back(amount);
    }
    return bonus;
}

int32_t EventHarvestBonus::GetAmountByLevel(int32_t level) const {
    // Level 2 reads entry 1. With two entries, level 3 is out of range, logs a warning and yields
    // 0.
    if (level >= 1 && static_cast<size_t>(level) <= AmountsByLevel.size())
        return AmountsByLevel[static_cast<size_t>(level) - 1];
    DBG::Log("EventHArvestBonus.GetAMountByLevel: No amount found for level {0}", DBG::WARN, DBG::World, level);
    return 0;
}

// The level is the building's own, the age is that of its owner.
int32_t EventHarvestBonus::GetAmount(const EntityController& building) const {
    return UseLevel ? GetAmountByLevel(building.GetLevel()) : AmountsByAge[building.pm->GetAge()];
}

EventHarvestHelperConfig::EventHarvestHelperConfig(const BXmlNode& node)
    : RefreshTime(Util::BXmlFloat(node, "refreshTime", 0)),
      DescriptionID(Util::BXmlLocID(node, "description", "descriptionID", true)),
      BonusType(Util::BXmlTagEnumNoEdit(node, "bonusType")) {
    for (const BXmlNode& bonus : node.FindChild("bonuses").FindChildren("bonus"))
        HarvestBonuses.push_back(EventHarvestBonus::GetByXml(bonus));
}

const EventHarvestHelperConfig& EventHarvestHelper::Config() const {
    return *ec.c->eventHarvestHelperConfig;
}

// Without an active embassy a coalition building hands out ordinary collectibles. The result is
// also the key for GetBonus, so such a building needs a bonus for both types.
TagEnum EventHarvestHelper::GetBonusType() const {
    const TagEnum type = Config().BonusType;
    return type == TagEnum::COALITION && !Util::HasActiveEmbassy() ? TagEnum::COLLECTIBLE : type;
}

// Gives the first bonus with the effective type, or null if there is none. The pointer leads into
// the configuration and isn't the caller's to free.
const EventHarvestBonus* EventHarvestHelper::GetBonus() const {
    const auto& bonuses = Config().HarvestBonuses;
    const auto bonus = std::ranges::find(bonuses, GetBonusType(), &EventHarvestBonus::Key);
    return bonus == bonuses.end() ? nullptr : &*bonus;
}

// NULL_TAG stands for a harvest that fills no storage; CanHarvest then skips the question of room.
TagEnum EventHarvestHelper::GetHarvestResourceType() const {
    const TagEnum type = GetBonusType();
    return Util::IsResource(type) ? type : TagEnum::NULL_TAG;
}

// --- the period

void EventHarvestHelper::Reset() {
    mStartTime = 0;
    mRemainingResourceAmount = 0;
    m_pick.Forget();
}

// After a reset the start is 0, so the elapsed time is the whole game time.
double EventHarvestHelper::GetElapsed() const {
    return Main::getTime() - mStartTime;
}

// Away from home this is false, however much time has passed, and so the tick hides the pick
// there.
bool EventHarvestHelper::IsReady() const {
    return Main::IsAtPeacefulHome() && GetElapsed() >= Config().RefreshTime;
}

GuitarPick::Icon EventHarvestHelper::GetIcon() const {
    // This asks for the configured type and not the effective one. It makes no difference, as
    // COALITION and COLLECTIBLE share an icon.
    switch (Config().BonusType) {
        case TagEnum::GOLD:
            return GuitarPick::Icon::Gold;
        case TagEnum::OIL:
            return GuitarPick::Icon::Oil;
        case TagEnum::COALITION:
        case TagEnum::COLLECTIBLE:
            return GuitarPick::Icon::Treasure;
        default:
            return GuitarPick::Icon::Food;
    }
}

void EventHarvestHelper::SimTick() {
    if (IsReady())
        m_pick.Show(GetIcon(), CanHarvest());
    else
        m_pick.Hide();
    if (!ec.IsSelected()) return;
    if (IsReady())
        ShowGiftBar(ec, false);
    else
        PowerCooldown::UpdateBar(ec, GetElapsed(), Config().RefreshTime);
}

void EventHarvestHelper::Select() {
    if (Main::IsAtPeacefulHome() && !IsReady()) ShowGiftBar(ec, true);
}

void EventHarvestHelper::Unselect() {
    ShowGiftBar(ec, false);
}

// --- the harvest

bool EventHarvestHelper::CanHarvest() const {
    const TagEnum resource = GetHarvestResourceType();
    return IsReady() && (resource == TagEnum::NULL_TAG || ec.pm->CanHoldMoreResource(resource));
}

void EventHarvestHelper::DoHarvest(HarvestOptions) {
    const EventHarvestBonus* bonus = GetBonus();
    if (!bonus || !IsReady()) return;
    // A rest from the last harvest goes first, and no new amount is added to it. If 500 were due
    // and 200 found no room, this harvest is about those 200 only.
    const int32_t amount = mRemainingResourceAmount != 0 ? mRemainingResourceAmount : bonus->GetAmount(ec);
    const bool isGood = bonus->Key == TagEnum::COALITION || bonus->Key == TagEnum::COLLECTIBLE;
    // Room is checked before anything is given. On this way out the period isn't restarted, so the
    // building stays ready.
    if (isGood && !Collectible::HasRoomForRandom(bonus->Key == TagEnum::COALITION))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_goods_full"));
    for (int32_t count = isGood ? amount : 0; count > 0; --count)
        Collectible::GiveRandomCollectible(false, &ec, bonus->Key == TagEnum::COALITION);
    // Goods restart the period at once. A resource does so only if all of it was stored; otherwise
    // the old start stays and the rest can be collected without another wait.
    if (!Util::IsResource(bonus->Key) || CollectResource(bonus->Key, amount)) mStartTime = Main::getTime();
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

bool EventHarvestHelper::CollectResource(TagEnum resource, int32_t amount) {
    // SimAdd returns what didn't fit: of 500 with a return of 200, 300 count as collected.
    // Analytics, event progress and the bubble text use the 300.
    mRemainingResourceAmount = ec.pm->SimAdd(resource, amount);
    const int32_t collected = amount - mRemainingResourceAmount;
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "harvest",
                                                .category = "event_building",
                                                .currency = resource,
                                                .free_amount = collected,
                                                .base_amount = collected}));
    Util::UpdateResourceEventProgress(resource, collected);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(collected) + UIMarkup::GetResourceTextIcon(resource));
    return mRemainingResourceAmount == 0;
}

void EventHarvestHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    // The row shows the full amount of a period, even while only a rest is waiting.
    if (const EventHarvestBonus* bonus = GetBonus())
        list.push_back({.title = NumericFormatter::ToDelimitedString(bonus->GetAmount(ec)),
                        .subtitle = LocMgr::Get(bonus->DescriptionID),
                        .spriteId = Util::GetInfoWinHarvestIcon(bonus->Key)});
}

// --- saving

JsonValue EventHarvestHelper::GetSaveObject() {
    // The state is derived from place and clock at the moment of saving; LoadObject restores only
    // the other two fields.
    const char* state = !Main::IsAtPeacefulHome() ? "idle" : IsReady() ? "ready" : "working";
    return JsonValue::MakeMap({{"mStartTime", JsonValue(mStartTime).ToText()},
                               {"mRemainingResourceAmount", std::to_string(mRemainingResourceAmount)},
                               {"nextState", state}});
}

void EventHarvestHelper::LoadObject(const JsonValue& save) {
    mStartTime = save["mStartTime"].ToDouble();
    // A negative amount becomes 0, which DoHarvest reads as no rest, so the next harvest uses the
    // configured amount.
    mRemainingResourceAmount = std::max(0, save["mRemainingResourceAmount"].ToInt());
}

REGISTER_HELPER(EventHarvestHelper, EventHarvestHelperConfig);

}  // namespace game
