/*
 * Carries out what follows when the town hall reaches a new level, which is used as the player's
 * age. DoTownHallLevelUp stores the age on the player first, then refreshes entities and displays,
 * celebrates, and starts what particular ages bring. The functions before it each take one part of
 * that work: opening the city to others, the lesson on changing nation, and the reports to
 * analytics. They rely on DoTownHallLevelUp to turn away an entity without a player.
 */
#include <iterator>

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/simulation/MainFeatureObjects.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/VipData.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/buildings/Age.h"
#include "world/buildings/CityCelebration.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/TagQuery.h"

// With the town hall the whole city enters a new age.
namespace game {

namespace {

using AgeMilestone = AdjustHandler::EventType;

// One for each age from the third on.
constexpr AgeMilestone AGE_MILESTONES[] = {
    AgeMilestone::BronzeAge,
    AgeMilestone::IronAge,
    AgeMilestone::ClassicalAge,
    AgeMilestone::MedievalAge,
    AgeMilestone::GunpowderAge,
    AgeMilestone::EnlightenmentAge,
    AgeMilestone::ContentFirstComplete10,
    AgeMilestone::ContentFirstComplete11,
    AgeMilestone::AtomicAge,
    AgeMilestone::ContentFirstComplete12,
    AgeMilestone::ContentFirstComplete13,
    AgeMilestone::ContentFirstComplete14,
    AgeMilestone::ContentFirstComplete15,
};

// Without a treaty configured for this tag nothing begins and nothing is reported, but the rest of
// OpenCityToOthers still runs.
void GiveNewPlayerShield(const PlayerModel& player) {
    const PeaceTreatyConfig* shield = PeaceTreatyConfig::Get(TagEnum::treaty_new_player);
    if (!shield) return;
    shield->Begin(player);
    Analytics::ShieldEvent("on", "initial", shield->GetTreatyLength(player, true));
}

// From the third age on a city can be attacked, and belongs to the leagues.
void OpenCityToOthers(const PlayerModel& player) {
    GiveNewPlayerShield(player);
    Main::ResetLeagueSprite();
    if (!RailsMgr::IsEnabled()) RailsMgr::GoOrQueue("peace_treaty");  // the offer of the new age comes first
    EntityController::m_scheduleMapEditorFTUE = true;
    Main::EnsureIndustrialBlessing();
    Main::CheckDockOnBlob();
    Main::PlaceCrownDock();
}

// The lesson waits for a running guided sequence and for the offer of the new age.
void TeachNationChange() {
    if (RailsMgr::IsEnabled() || Main::gameConfig().ageUpDealConfig)
        EntityController::m_scheduleRevolutionFTUE = true;
    else
        RailsMgr::Go("revolution_button");
}

void ReportNewAge(PlayerModel& player, int age) {
    Analytics::UserEvent("event_ageup");
    SocialNetworkMgr::LogEventFacebook("event_ageup", static_cast<float>(age));
    // The table starts at the Bronze age, so that age gives place 0 and the next gives 1. Earlier
    // ages give a negative place and ages past the table's end one that is too large; both are
    // skipped. std::ssize is signed, which keeps the comparison between ints of the same kind of
    // sign.
    if (const int place = age - Age::AGE_Bronze; place >= 0 && place < std::ssize(AGE_MILESTONES))
        AdjustHandler::TrackEvent(AGE_MILESTONES[place]);
    // Sent besides the milestone, and also for ages that have none.
    if (player.PlayerQualifiesForNewUserAnalytics()) AdjustHandler::TrackEvent(AgeMilestone::AgeUps);
}

}  // namespace

void EntityController::DoTownHallLevelUp() {
    if (!pm) return;
    const int age = GetLevel();
    // Stored before the refreshes below, so that whatever they read from the player is already the
    // new age.
    pm->attribs.Set("AGE", std::to_string(age));
    if (IsSelected()) Find(HelperKind::SelectedInfoHelper)->Select();  // its panel names the player's age
    GlobalMessage::AgeUp(age);
    Main::RefreshNationSpecificDisplays();
    // Caches go before the wonders recompute their stats, so that these can't build on values
    // cached in the old age.
    for (const Ref& entity : Main::GetSimEntitiesCopy())
        if (entity) entity->InvalidateCaches();
    for (const Ref& wonder : TagQuery::All(TagEnum::wonder)) wonder->ApplyLibraryDependentStats();  // some grow with it
    Util::CelebrateInCity(*this);

    // An exact match, so that later ages don't give the shield and queue the treaty again.
    if (age == Age::AGE_Bronze) OpenCityToOthers(*pm);
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateButtons();
    if (age == GlobalVars::NATION_CHANGE_AGE) TeachNationChange();
    pm->EnableAllStoreNotifications();
    QuestMgr::SetLifetimeStat(TagEnum::age_up, age);
    ReportNewAge(*pm, age);
    VipData::OnAgeUp();
    // Unlike the two steps tied to a single age, this one repeats at every later age.
    if (GlobalVars::xPromoEnabled && age >= Age::AGE_Bronze) KiteHelper::showCrossPromo();
}

}  // namespace game
