/*
 * Lets the player choose a nation and change it later. While idle, a state machine watches age and
 * upgrades and opens the selection window when a choice is due; the answer is stored as the
 * desired nation, which WatchPlayer turns into the actual one once the upgrade is over. Later
 * changes start at an action icon, use the same window and end in Revolt, which takes the price
 * and switches at once. The window's callbacks hold a reference to the entity and fetch the helper
 * anew, because the answer comes later.
 */
#include "player/nations/NationSelecterHelper.h"

#include <algorithm>
#include <string>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/nations/windows/WinMgrNations.h"
#include "services/analytics/Analytics.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/buildings/Age.h"
#include "world/buildings/CityCelebration.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {

namespace {

constexpr int LAST_AGE_WITHOUT_NATION = NationConfig::FIRST_AGE - 1;

void ExplainRevolutions() {
    WinMgr::ShowConfirmPopup(
        MiscMessageMgr::GetWithLoc("action_icon_revolution_title"),
        MiscMessageMgr::GetWithLoc("action_icon_revolution_body", Age::GetAgeName(GlobalVars::NATION_CHANGE_AGE)),
        [] {}, MiscMessageMgr::GetWithLoc("popup_ok"));
}

void GreetFirstVisitor() {
    RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_IRON_EMISSARY, "emissary_iron");
}

}  // namespace

// --- when to ask

void NationSelecterHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    // Only the idle state watches the player, so no second window is requested while one is open.
    m_stateMachine.Register(STATE_IDLE, SM::ON_TICK, [this] { WatchPlayer(); });
    for (const char* state : {STATE_SELECTING_DESIRED_NATION, STATE_SELECTING_NATION}) {
        m_stateMachine.Register(state, SM::ON_ENTER, [this] {
            WinMgr::ShowNationSelect(false, [self = engine::Ref(&ec)](TagEnum nation) {
                if (auto* selecter = self ? self->Get<NationSelecterHelper>() : nullptr)
                    selecter->OnNationSelected(nation);
            });
        });
        m_stateMachine.Register(state, SM::ON_TICK, [this] {
            // Applies however the window was closed. If no choice was made and one is still due,
            // WatchPlayer requests the window again from the idle state.
            if (!WinMgr::IsNationSelectActive()) m_stateMachine.nextState = STATE_IDLE;
        });
    }
}

void NationSelecterHelper::Reset() {
    // Both are set, so that a requested change of state doesn't survive the reset either.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
}

void NationSelecterHelper::WatchPlayer() {
    if (!ec.pm || !Main::IsAtPeacefulHome()) return;
    PlayerModel& player = *ec.pm;
    const int age = ec.GetAge();
    // The question is asked during the upgrade from age 3 to 4, so that the answer is ready when
    // the first age with nations begins.
    const bool isLeavingThirdAge = age == LAST_AGE_WITHOUT_NATION && ec.IsUpgrading();
    if (isLeavingThirdAge && !player.HasSelectedNation() && !player.HasSelectedDesiredNation()) {
        m_stateMachine.nextState = STATE_SELECTING_DESIRED_NATION;
    } else if (age <= LAST_AGE_WITHOUT_NATION) {
        // At age 3 or below there is nothing more to do: either no upgrade is running or a choice
        // has been made already.
        return;
    } else if (player.HasSelectedDesiredNation() && !ec.IsUpgrading()) {
        // Stands before the test below, so a player who chose during the upgrade gets that nation
        // instead of being asked again.
        player.SetNation(player.GetDesiredNation());
        Main::SavePlayerModel();
    } else if (!player.HasSelectedNation()) {
        // From age 4 on, a player who still has no nation is asked directly.
        m_stateMachine.nextState = STATE_SELECTING_NATION;
    }
}

bool NationSelecterHelper::IsSelectingNation() const {
    // Looks at the requested state, so it is true as soon as the window is due, even before the
    // state has been entered.
    return m_stateMachine.nextState == STATE_SELECTING_DESIRED_NATION ||
           m_stateMachine.nextState == STATE_SELECTING_NATION;
}

void NationSelecterHelper::OnInstantUpgrade() {
    // WatchPlayer asks only while an upgrade is running, and an instant one may be over before it
    // looks. The window is therefore requested here, which works only while the age is still 3.
    if (ec.GetAge() == LAST_AGE_WITHOUT_NATION) m_stateMachine.nextState = STATE_SELECTING_DESIRED_NATION;
}

void NationSelecterHelper::OnNationSelected(TagEnum nation) {
    if (!ec.pm) return;
    m_levelAtTimeOfDesiredNationSelect = ec.GetAge();
    ec.pm->SetDesiredNation(nation, false);
    Analytics::UserEvent("event_nation");
    SocialNetworkMgr::LogEventFacebook("event_nation", 1);
    // When a deal begins, the greeting is handed to it as a callback; otherwise it runs right
    // away.
    if (!ec.IsUpgrading() && GlobalVars::AgeUpDealEnabled && PromoConfig::CanBeginAgeUpDeal())
        PromoConfig::BeginAgeUpDeal(&GreetFirstVisitor);
    else
        GreetFirstVisitor();
    Main::SavePlayerState();
}

// --- revolutions

void NationSelecterHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!ec.pm) return;
    const int age = ec.pm->GetAge();
    const bool isOldEnough = age >= GlobalVars::NATION_CHANGE_AGE;
    // If nations can be changed from age 6 on, ages 1 to 3 get no icon, ages 4 and 5 get one that
    // only explains, even during an upgrade, and later ages get a working one except while
    // upgrading.
    if (isOldEnough ? ec.IsUpgrading() : age <= LAST_AGE_WITHOUT_NATION) return;
    if (isOldEnough && EntityController::m_scheduleRevolutionFTUE && !RailsMgr::IsEnabled()) {
        // Cleared before the sequence starts, so that it is started once. While another guided
        // sequence is enabled, the flag stays set and waits for a later call.
        EntityController::m_scheduleRevolutionFTUE = false;
        RailsMgr::Go("revolution_button");
    }
    ActionIconData icon = ActionIconData::Make("action_change_nation", "change_nation");
    icon.ent = engine::Ref(&ec);
    icon.canDo = [] { return true; };  // a grey icon couldn't be tapped, and so couldn't say from which age on
    icon.action = [self = engine::Ref(&ec)] {
        if (auto* selecter = self ? self->Get<NationSelecterHelper>() : nullptr) selecter->OfferRevolution();
    };
    list.push_back(std::move(icon));
}

void NationSelecterHelper::OfferRevolution(TagEnum suggested) {
    // The icon is also shown to players who are too young, so this check decides between
    // explaining and offering.
    if (ec.pm->GetAge() < GlobalVars::NATION_CHANGE_AGE) return ExplainRevolutions();
    // An upgrade may have begun after the icon was listed, so it is tested again here.
    if (ec.IsUpgrading())
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("research_finish_upgrading", ec.GetDisplayName(),
                                       MiscMessageMgr::GetWithLoc("action_icon_revolution_title")));
    // Counted when the window opens and passed on to Revolt, so the price is worked out from this
    // count even if the stat changes in the meantime.
    const int32_t changesMade = ec.OwnerTotal(TagEnum::STAT_NATION_CHANGE_COUNT);
    const auto revolt = [self = engine::Ref(&ec), changesMade](TagEnum nation) {
        if (auto* selecter = self ? self->Get<NationSelecterHelper>() : nullptr) selecter->Revolt(nation, changesMade);
    };
    WinMgr::ShowNationSelect(true, revolt, suggested);
}

int32_t NationSelecterHelper::GetRevolutionCost(const PlayerModel& player, int32_t changesMade) {
    const int32_t cost = GlobalVars::GetNationChangeCostAmount(changesMade);
    // Capped at 100, so the price can't become negative: a discount of 120 makes the change free.
    // Below 1 the full price applies.
    const int32_t discount = std::min(player.GetTotalStat(TagEnum::TECH_LEADER_NATION_CHANGE_DISCOUNT), 100);
    if (discount < 1) return cost;
    // Fractions are dropped: 250 with a discount of 15 gives 250 * 85 / 100 = 212.5, so 212.
    return engine::RoundTowardZero(static_cast<float>(cost) * static_cast<float>(100 - discount) / 100.0f);
}

int32_t NationSelecterHelper::GetRevolutionCost(const PlayerModel& player) {
    // The price of the next change, as it depends on the changes made so far.
    return GetRevolutionCost(player, player.GetTotalStat(TagEnum::STAT_NATION_CHANGE_COUNT));
}

void NationSelecterHelper::Revolt(TagEnum nation, int32_t changesMade) {
    if (!ec.pm) return;
    PlayerModel& player = *ec.pm;
    // The former nation must be read before SetNation, since both the analytics event and the
    // citizens' move need it.
    const TagEnum currency = GlobalVars::NATION_CHANGE_COST_TYPE, former = ec.GetNation();
    const int32_t cost = GetRevolutionCost(player, changesMade), wallet = player.GetTotalStat(currency);
    // Nothing has been changed up to here, so a player who can't pay keeps nation, currency and
    // count.
    if (wallet < cost) return WinMgr::NotEnoughCrowns();
    Analytics::SpendEvent({.action = "change",
                           .category = "nation",
                           .classification = Tag::GetStringFromTag(former),
                           .currency = currency,
                           .cost = cost,
                           .objectName = Tag::GetStringFromTag(nation),
                           .objectLevel = 1,
                           .wallet_size = wallet});
    player.SimSubtract(currency, cost);
    player.SimAdd(TagEnum::STAT_NATION_CHANGE_COUNT, 1);
    player.SetNation(nation);
    // Compares the former nation because the player already has the new one by now.
    if (former == TagEnum::CHINA) MoveBusyCitizensOut();
    Celebrate(nation);
    Main::SavePlayerState();
}

// The Chinese town hall houses citizens. It is about to lose them: those who work trade homes with idle ones.
void NationSelecterHelper::MoveBusyCitizensOut() {
    auto* home = ec.Get<CitizenHomeHelper>();
    if (!home) return;
    const CitizenHomeHelper::Citizens residents = home->GetCitizens();
    for (const auto& citizen : residents) {
        if (!citizen || CitizenManager::IsCitizenAvailable(*citizen)) continue;
        const auto& idle = CitizenManager::GetAvailableCitizens();
        const auto other = std::ranges::find_if(
            idle, [&](const auto& it) { return it && std::ranges::find(residents, it) == residents.end(); });
        if (other != idle.end()) CitizenManager::SwapCitizenHomes(*citizen, **other);
    }
}

void NationSelecterHelper::Celebrate(TagEnum nation) {
    Main::RefreshNationSpecificDisplays();
    // Caches are dropped before the troops update their display state, so that they don't draw on
    // values remembered under the former nation.
    for (const auto& entity : Main::GetSimEntitiesCopy())
        if (entity) entity->InvalidateCaches();
    for (const auto& troop : TagQuery::All(TagEnum::troop)) troop->UpdateDisplayState();
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("action_revolt_message", NationConfig::GetDisplayName(nation)));
    Util::CelebrateInCity(ec);
    ec.Select(false);
}

// --- saving

JsonValue NationSelecterHelper::GetSaveObject() {
    // Flags and the number are written as text, which LoadObject converts back with ToBool and
    // ToInt.
    const auto flag = [](bool value) { return value ? "True" : "False"; };
    JsonValue save = JsonValue::MakeMap();
    save.Set("m_levelAtTimeOfDesiredNationSelect", std::to_string(m_levelAtTimeOfDesiredNationSelect));
    save.Set("m_didRespondToEmigrationRequest", flag(m_didRespondToEmigrationRequest));
    save.Set("m_desiresToEmigrate", flag(m_desiresToEmigrate));
    return save;
}

void NationSelecterHelper::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return DBG::Log("nation selection data isn't present", DBG::INFO);
    // Each field passes its present value as the fallback, so an entry that can't be read leaves
    // it unchanged.
    m_levelAtTimeOfDesiredNationSelect =
        save["m_levelAtTimeOfDesiredNationSelect"].ToInt(m_levelAtTimeOfDesiredNationSelect);
    m_didRespondToEmigrationRequest = save["m_didRespondToEmigrationRequest"].ToBool(m_didRespondToEmigrationRequest);
    m_desiresToEmigrate = save["m_desiresToEmigrate"].ToBool(m_desiresToEmigrate);
}

REGISTER_HELPER(NationSelecterHelper, NationSelecterHelperConfig);

}  // namespace game
