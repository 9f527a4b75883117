/*
 * Runs the building's side of trading: its ticks, its save data, its windows and its info rows.
 * Bought mercenaries wait in m_mercenaries, which is saved, until a tick at the peaceful home
 * hands them to a camp. The same tick shows reminders and gives up on a price request that has
 * taken too long. Double taps and the action icon share one path to the window, and opening it
 * restarts the reminder. The embassy's window has to wait for its prices first.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/training/TrainingIcons.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/rules/Reminder.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

// A trading building from day to day: mercenaries arrive, reminders appear, and its icons open its window.
namespace game {
namespace {

InfoBarData MakeMercenaryCapRow(std::string title, int current, int cap) {
    return {.title = std::move(title),
            .subtitle = MiscMessageMgr::GetWithLoc("action_sub_merc_army_cap"),
            .max = static_cast<float>(cap),
            .current = static_cast<float>(current),
            .spriteId = "icon_action_merc_army_cap"};
}

EntityController* FindHomeMercenaryCamp() {
    for (const auto& camp : TagQuery::All(TagEnum::mercenary_camp))
        if (!camp->IsEventBuilding()) return camp.Get();
    return nullptr;
}

// Mercenaries come from where visitors enter, a little apart from each other.
engine::Vector3 PickMercenaryStart() {
    const auto gate = TagQuery::First(TagEnum::emissary_spawn_point);
    const engine::Vector3 start = gate ? gate->isobody->GetBaseCenter() : Util::GetRandomPointOnPlayableEdge();
    // Each axis shifts by at most 0.7 either way, so units that arrive in the same step don't
    // stand on one point.
    const float x = Util::RandomFloatBetween(-0.7f, 0.7f);
    const float y = Util::RandomFloatBetween(-0.7f, 0.7f);
    return start - engine::Vector3{x, y, 0};
}

}  // namespace

void TradeHelper::Reset() {
    // The queue is emptied here because LoadObject only appends to it.
    m_mercenaries.clear();
    m_inputRefreshInFlight = false;
    m_inputRefreshStartTime = 0;
}

void TradeHelper::OnAddedToSimulation() {
    // Writes the prices already at hand into the recipes; it sends no request.
    if (ec.HasTag(TagEnum::embassy)) UpdateCoalitionInputs();
}

void TradeHelper::SimTick() {
    // Reminders and deliveries wait for the peaceful home. The timeout below runs everywhere, so a
    // request can't stay pending because the player went to battle.
    if (Main::IsAtPeacefulHome()) {
        if (Util::IsOpenForTrade(ec) && m_reminder.IsDue()) Remind();
        if (!m_mercenaries.empty() && ec.HasTag(TagEnum::mercenary_camp)) CreateMercenaries();
    }
    // A lost reply must not block later requests.
    if (m_inputRefreshInFlight && Main::getTime() - m_inputRefreshStartTime > GlobalVars::CoalitionPriceRequestTimeout)
        m_inputRefreshInFlight = false;
}

void TradeHelper::Remind() {
    const auto say = [this](std::string_view id, engine::Color color) {
        BubbleText::Fire(MiscMessageMgr::GetWithLoc(id), ec, color);
    };
    // Advance is told whether any current recipe can be paid for and decides whether to speak now.
    // A mercenary camp at its cap stays silent even then, as its offers couldn't be taken.
    if (!m_reminder.Advance(CanAffordAnyRecipe())) return;
    if (ec.HasTag(TagEnum::temple))
        say("reminder_blessings", Reminder::GREEN);
    else if (ec.HasTag(TagEnum::embassy))
        say("reminder_coalitions", Reminder::GREEN);
    else if (!ec.HasTag(TagEnum::mercenary_camp))
        say("reminder_trade", BubbleText::DEFAULT_COLOR);
    else if (!AtMercenaryCap())
        say("reminder_mercs", Reminder::CYAN);
}

// --- mercenaries

// The whole queue moves to the camp within one step, so both buildings are saved in the same batch.
void TradeHelper::CreateMercenaries() {
    EntityController* homeCamp = FindHomeMercenaryCamp();
    EntityController& camp = homeCamp ? *homeCamp : ec;
    // The exchange empties the queue before the first unit is made, so a unit queued during the
    // loop waits for the next tick and none is delivered twice.
    for (const TagEnum type : std::exchange(m_mercenaries, {})) CreateMercenary(type, camp);
    Main::UpdateEntity(camp);
    // This building has changed as well, since its queue is now empty. Without this update a
    // reload could bring back units that the camp already has.
    if (&camp != &ec) Main::UpdateEntity(ec);

    // The army total and the windows are refreshed only after the last unit has joined.
    TroopMgr::SetDirty();
    WinMgr::UpdateBattlePrepWin();
    WinMgr::OnArmyChanged();
}

// A unit that finds the camp full is counted there, but isn't shown.
void TradeHelper::CreateMercenary(TagEnum type, EntityController& camp) {
    camp.AddTroop(type);
    // The unit is already counted here. With a capacity of 10, the tenth unit is still shown,
    // while the eleventh makes the count 11 and gets no entity.
    if (camp.GetTroopCapacity() < camp.GetTroopCount()) return;
    EntityController* unit = EntityFactory::CreateEntityByConfig(type, *ec.pm);
    if (!unit) return;
    Main::AddToSimulation(unit);
    unit->ForcePosition(PickMercenaryStart());
    // The home is set before the unit joins the formation and walks to its place there.
    TellEach<TroopHelper>(*unit, [&](auto& troop) { troop.SetTroopHome(&camp); });
    if (TroopCampHelper* formation = camp.Get<TroopCampHelper>()) {
        formation->AddTroopToCamp(*unit, false);
        formation->MoveTroopToFormation(*unit, TroopCampHelper::MethodToFormation::PATH);
    }
}

JsonValue TradeHelper::GetSaveObject() {
    JsonValue queue = JsonValue::MakeList();
    // One name for each unit, in queue order, so two units of a kind appear twice.
    for (const TagEnum type : m_mercenaries) queue.Append(ToText(type));
    return JsonValue::MakeMap({{"m_mercenaries", std::move(queue)}});
}

// Older saves hold a single name in the place of a list.
void TradeHelper::LoadObject(const JsonValue& save) {
    const auto add = [this](const JsonValue& name) {
        const TagEnum type = Tag::GetTagFromString(name.ToText());
        // Names that are no longer valid troop types are dropped instead of being queued.
        if (TroopConfig::ValidateType(type)) m_mercenaries.push_back(type);
    };
    const JsonValue& queue = save["m_mercenaries"];
    if (queue.IsText()) add(queue);
    if (queue.IsList()) std::ranges::for_each(*queue.AsList(), add);
}

// --- windows and icons

void TradeHelper::DoDoubleTapAction() {
    if (!Util::IsOpenForTrade(ec)) return;
    if (ec.HasTag(TagEnum::mercenary_camp))
        WinMgr::ShowMercWin(ec, false);
    else if (ec.HasTag(TagEnum::embassy))
        OpenCoalitionsWin(false);
    else
        WinMgr::ShowTradeWin(ec);
    // For the embassy this runs even if the window is still waiting for prices; OpenCoalitionsWin
    // restarts the reminder again once it opens.
    m_reminder.Restart();
}

void TradeHelper::OpenCoalitionsWin(bool fromBattlePrep) {
    // The window opens at once if the prices are fresh, otherwise after the reply. While an
    // earlier request is pending, this call opens nothing.
    GetAndUpdateCoalitionInputs([this, fromBattlePrep] {
        WinMgr::ShowTradeWin(ec, {.war = true, .campaign = fromBattlePrep});
        m_reminder.Restart();
    });
}

void TradeHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!Util::IsOpenForTrade(ec)) return;
    const bool isCamp = ec.HasTag(TagEnum::mercenary_camp);
    ActionIconData icon = isCamp                        ? ActionIconData::Make("action_recruit", "recruit")
                          : ec.HasTag(TagEnum::temple)  ? ActionIconData::Make("action_blessings", "bust")
                          : ec.HasTag(TagEnum::embassy) ? ActionIconData::Make("action_coalitions", "embassy_action")
                                                        : ActionIconData::Make("action_blessings", "recruit");
    // The icon can outlive the building, so it holds a Ref and does nothing once the building is
    // gone.
    icon.action = [self = engine::Ref(&ec)] {
        if (self) self->Get<TradeHelper>()->DoDoubleTapAction();
    };
    list.push_back(std::move(icon));
    if (isCamp) TrainingIcons::AddRetrain(list);
}

void TradeHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    // Population is turned into blocks for display, both here and in the next-level row. Only a
    // mercenary camp with room for at least one block gets a row.
    const int cap = Util::ToMercenaryBlocks(ec.GetMercenaryCap());
    if (!ec.HasTag(TagEnum::mercenary_camp) || cap < 1) return;
    const int used = Util::ToMercenaryBlocks(TroopMgr::GetTotalMercenaryPopulation());
    list.push_back(MakeMercenaryCapRow(
        NumericFormatter::ToDelimitedString(used) + " / " + NumericFormatter::ToDelimitedString(cap), used, cap));
}

void TradeHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const int cap = Util::ToMercenaryBlocks(ec.GetMercenaryCap());
    if (!ec.HasTag(TagEnum::mercenary_camp) || cap < 1) return;
    // The cap serves as both current value and maximum, so the bar is full; the growth is given
    // separately as the changed amount.
    list.push_back(MakeMercenaryCapRow(NumericFormatter::ToDelimitedString(cap), cap, cap));
    if (const int more = Util::ToMercenaryBlocks(ec.GetNextLevelAmount(TagEnum::MERCENARIES)); more > 0)
        list.back().changedAmount = std::to_string(more);
}

}  // namespace game
