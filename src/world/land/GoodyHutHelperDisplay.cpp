/*
 * Turns the state and config of a ruin, crate or shipment into action icons and info rows, and
 * handles the taps on those icons. FillActionIconDataList picks icons by state; their callbacks
 * run later and lead to TryToCollect, AskToCancel or AskToSell. TryToCollect checks the state
 * again before it starts the job, since time may have passed between drawing the icon and the tap.
 * The info rows read the same config and exploration count but change nothing.
 */
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"
#include "world/entity/HelperActions.h"
#include "world/land/GoodyHutHelper.h"
#include "world/production/GatherRewards.h"
#include "world/rules/UtilResourceMessages.h"

// The actions and the rows of ruins, crates and shipments.
namespace game {

// The mystery case comes before the switch, so a mystery does not give away its resource. Gold and
// whatever else has no case of its own fall through to the coin icon.
const char* GoodyHutHelper::GetIcon(TagEnum resource, bool isAction) const {
    if (Config().isMystery) {
        if (!isAction) return "Event_warrelief_guitarpick";
        return ec.HasTag(TagEnum::event_mystery_present) ? "event_mystery_present" : "event_warshipment_action_icon";
    }
    switch (resource) {
        case TagEnum::COLLECTIBLE:
        case TagEnum::COALITION:
            return "gathercollectible";
        case TagEnum::FOOD:
            return "gather";
        case TagEnum::OIL:
            return "collectoil";
        case TagEnum::GEMS:
            return "gathercrowns";
        default:
            return "collectcoin";
    }
}

// The cooldown bar is tied to the selection: Select shows it and Unselect hides it again, both
// just in the cooldown state. A new way to end the cooldown while selected has to think of the bar
// too.
void GoodyHutHelper::Select() {
    if (Is(STATE_COOLDOWN)) ShowBar(nullptr, TagEnum::progress_bar_cooldown);
}

void GoodyHutHelper::Unselect() {
    if (Is(STATE_COOLDOWN)) HideBar(TagEnum::progress_bar_cooldown);
}

// The conditions are independent, not an else chain, so one call can add several icons: a running
// job on a ruin with 60 seconds left gets both finish and cancel.
void GoodyHutHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    constexpr double LEAST_SECONDS_TO_BUY = 10;
    const char* open = ec.HasTag(TagEnum::ruins) ? "action_explore" : "action_open";
    // citizensConsumed is set on the icon that AddIcon returns, so the icon can show the cost in
    // citizens.
    if (WillBe(STATE_IDLE))
        AddIcon(list, open, GetIcon(GetRewardType(), true),
                ActLater<GoodyHutHelper>(ec, [](GoodyHutHelper& hut) { hut.TryToCollect(); }))
            .citizensConsumed = NumCitizensConsumed();
    // During the cooldown the same icon stays in place, but a tap merely tells the player that it
    // can't be done now.
    if (WillBe(STATE_COOLDOWN))
        AddIcon(list, open, GetIcon(GetRewardType(), true),
                [] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_do_that")); });
    // With 10 seconds or less to go, no finish icon is offered.
    if (IsCollecting() && GetJobTimeLeft() > LEAST_SECONDS_TO_BUY) AddFinishIcon(list);
    // A shipment gets no cancel icon; once opened it runs on or is bought through.
    if (IsCollecting() && !ec.HasTag(TagEnum::shipment))
        AddIcon(list, "action_cancel", "cancel", ActLater<GoodyHutHelper>(ec, [](GoodyHutHelper& hut) {
                    // The tag is read when the tap is handled, from the hut that ActLater hands
                    // in, so the lambda captures nothing.
                    const bool isRuin = hut.ec.HasTag(TagEnum::ruins);
                    hut.AskToCancel(
                        MiscMessageMgr::GetWithLoc(isRuin ? "popup_explore_cancel_body" : "popup_open_cancel_ship"));
                }));
    // Selling needs the decoration state, no earlier sale and a price above 0; a price of 0 in the
    // config means that it can't be sold.
    if (WillBe(STATE_DECORATION) && !m_isSold && Config().sellPrice > 0)
        AddIcon(list, "action_sell", GetIcon(Config().sellResource, false),
                ActLater<GoodyHutHelper>(ec, [](GoodyHutHelper& hut) { hut.AskToSell(); }));
}

// Starts the job if it can, else tells one reason. The reasons are tried in order: age, then free
// citizens, and what remains is told as a lack of room. A new condition in CanCollect needs its
// own message before the last line, or the player is told about room.
void GoodyHutHelper::TryToCollect() {
    if (!IsResting()) return;
    if (CanCollect()) {
        // The job begins before the check for room, so the warning below does not stop it. The
        // loop breaks at the first reward without room, which keeps it to one message.
        BeginJob();
        // A mystery may hold gold or food that finds no room. The player can still make some, or stop.
        for (const RampingReward& reward : Config().rampingRewards)
            if (Config().isMystery && Util::RefuseWithoutRoom(reward.type, reward.amount)) break;
        return;
    }
    if (ec.GetAge() < Config().ageRequirement)
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(Config().ageRequirement)));
    if (!HasFreeCitizens()) return TellThatCitizensLack({});
    TellThatRoomLacks();
}

void GoodyHutHelper::TellThatRoomLacks() const {
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("global_cant_open_shipment", UIMarkup::GetResourceTextIcon(GetRewardType())));
}

void GoodyHutHelper::AskToSell() {
    // Room for the price is checked before the question is asked, so the player is not asked about
    // a sale that would be refused.
    if (Util::RefuseWithoutRoom(Config().sellResource, Config().sellPrice)) return;
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("popup_ruins_sell", ec.GetDisplayName()),
        MiscMessageMgr::GetWithLoc("popup_ruins_sell_body", NumericFormatter::ToDelimitedString(Config().sellPrice),
                                   UIMarkup::GetResourceTextIcon(Config().sellResource)),
        ActLater<GoodyHutHelper>(ec, [](GoodyHutHelper& hut) { hut.SellRuins(); }));
}

// Before the last exploration the rows show the reward and time of the next one; after it they
// show the sale price, if there is one. The two flags are ignored.
void GoodyHutHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const int done = m_numExplorations, all = GetExplorations();
    const std::string icon = GatherRewards::SpriteOf(GetRewardType());
    // A find that is explored just once gets no progress row. With 2 of 5 done, the title is "2 /
    // 5" and the bar stands at 2 of 5.
    if (all > 1) {
        InfoBarData row = done < all ? GatherRewards::Row("action_sub_explorations", {}, icon)
                                     : GatherRewards::Row("action_sub_exploration_finished", {}, {});
        row.title = std::to_string(done) + " / " + std::to_string(all);
        row.current = static_cast<float>(done);
        row.max = static_cast<float>(all);
        list.push_back(std::move(row));
    }
    if (done < all) {
        const TagEnum type = GetRewardType();
        // Goods have no text icon here, so the amount is followed by a word, and the picture is a
        // chest or a trade good in place of the resource's sprite.
        const bool isGood = type == TagEnum::COLLECTIBLE || type == TagEnum::COALITION;
        const std::string amount = NumericFormatter::ToDelimitedString(GetRewardAmount());
        list.push_back(GatherRewards::Row(
            "goody_hut_reward_label",
            isGood ? amount + " " + MiscMessageMgr::GetWithLoc("hud_inventory_title_label")
                   : amount + UIMarkup::GetResourceTextIcon(type),
            isGood ? (type == TagEnum::COALITION ? "icon_action_coalition_trade_good" : "icon_action_chest") : icon));
        list.push_back(GatherRewards::Row("goody_hut_time_label", UIMarkup::GetTimeString(GetCollectTime()),
                                          "icon_action_time_bonus"));
    } else if (Config().sellPrice > 0) {
        list.push_back(GatherRewards::Row("goody_hut_sell_label",
                                          NumericFormatter::ToDelimitedString(Config().sellPrice),
                                          GatherRewards::SpriteOf(Config().sellResource)));
    }
    // Comes on top of the rows above, not in place of them.
    if (ec.HasTag(TagEnum::shipment) && Current()) AddShipmentRow(list);
}

void GoodyHutHelper::AddShipmentRow(std::vector<InfoBarData>& list) const {
    const TagEnum type = GetRewardType();
    // The range is shown as "least - most"; if both ends are equal, one number stands alone.
    const auto [least, most] = GetRewardRange();
    std::string title = NumericFormatter::ToDelimitedString(least);
    if (least < most) title += " - " + NumericFormatter::ToDelimitedString(most);
    // The subtitle looks at the type first and at the event second, so an event shipment of trade
    // goods still has the trade goods subtitle.
    const bool isEvent = ec.HasTag(TagEnum::event_shipment);
    const char* subtitle = type == TagEnum::COALITION     ? "national_trade_goods"
                           : type == TagEnum::COLLECTIBLE ? "hud_inventory_title_label"
                           : isEvent                      ? "campaign_rewards"
                                                          : "inventory_resources";
    std::string sprite = type == TagEnum::OIL ? "icon_action_oil" : GatherRewards::SpriteOf(type);
    // Fallback for types without a sprite. Here the event wins over trade goods: an event shipment
    // of them gets the chest, a usual one the trade good icon. Other types stay without a picture.
    if (sprite.empty())
        sprite = type == TagEnum::COALITION && !isEvent    ? "icon_action_coalition_trade_good"
                 : type == TagEnum::COLLECTIBLE || isEvent ? "icon_action_chest"
                                                           : "";
    list.push_back(GatherRewards::Row(subtitle, std::move(title), std::move(sprite)));
}

}  // namespace game
