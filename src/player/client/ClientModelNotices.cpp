/*
 * Keeps the active layouts, the store tabs with something new, and the times at which things were
 * last shown or seen. Layouts exist twice: the model holds the player's own choice, and GlobalVars
 * holds the one open in the map editor. The flag useWorldWarLayout selects between the war and the
 * home layout in both. Most setters save the player at once, but the layout and toll setters leave
 * that to their caller.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"

// Layouts, what the player hasn't seen yet, and when something was last seen.
namespace game {

namespace {
// Setting and checking the notifications share this list, so a new tab needs to be added only
// here.
constexpr TagEnum STORE_TABS[] = {TagEnum::STAT_UI_TAB_ARMY, TagEnum::STAT_UI_TAB_DEFENSES,
                                  TagEnum::STAT_UI_TAB_ECONOMY, TagEnum::STAT_UI_TAB_WONDERS,
                                  TagEnum::STAT_UI_TAB_TREASURE};

template <class T>
void ChangeAndSave(T& field, T value) {
    field = value;
    Main::SavePlayerModel();
}
}  // namespace

int32_t ClientModel::GetActiveBaseLayout() const {
    // In the editor the layout being edited counts, which may differ from the one the player uses.
    if (GlobalVars::inMapEditorMode)
        return GlobalVars::useWorldWarLayout ? GlobalVars::currentWorldWarLayout : GlobalVars::currentLayout;
    return GlobalVars::useWorldWarLayout ? m_currentWorldWarLayout : m_currentBaseLayout;
}

void ClientModel::SetActiveBaseLayout(int32_t layout, bool activate) {
    const bool isWar = GlobalVars::useWorldWarLayout;
    // An index out of range is ignored: with 3 layouts, 0 to 2 are accepted. The limit depends on
    // whether war layouts are in use.
    if (layout < 0 || layout >= (isWar ? GlobalVars::numWorldWarLayouts : GlobalVars::numLayouts)) return;
    if (GlobalVars::inMapEditorMode) {
        (isWar ? GlobalVars::currentWorldWarLayout : GlobalVars::currentLayout) = layout;
        // Without activate, only the editor's layout changes and the player's own choice stays.
        if (!activate) return;
    }
    (isWar ? m_currentWorldWarLayout : m_currentBaseLayout) = layout;
}

// Makes the editor start from the layouts the player uses, for both home and war.
void ClientModel::SetMapEditorLayouts() const {
    GlobalVars::currentLayout = m_currentBaseLayout;
    GlobalVars::currentWorldWarLayout = m_currentWorldWarLayout;
}

void ClientModel::EnableStoreNotification(TagEnum tab) {
    m_stats.Set(tab, 1);
    Main::SavePlayerModel();
}

void ClientModel::SetAllStoreNotifications(int32_t value) {
    for (const TagEnum tab : STORE_TABS) m_stats.Set(tab, value);
    Main::SavePlayerModel();
}

bool ClientModel::AnyTabNotificationActive() const {
    return std::any_of(std::begin(STORE_TABS), std::end(STORE_TABS),
                       [this](TagEnum tab) { return ShouldShowStoreNotification(tab); });
}

void ClientModel::AddNotificationSetting(TagEnum kind) {
    if (HasNotificationSetting(kind)) m_notification_settings.push_back(kind);
}

bool ClientModel::HasNotificationSetting(TagEnum kind) const {
    return std::find(m_notification_settings.begin(), m_notification_settings.end(), kind) ==
           m_notification_settings.end();
}

bool ClientModel::HasAttackedChallenge(const std::string& messageId) const {
    return std::find(m_challengesAttacked.begin(), m_challengesAttacked.end(), messageId) != m_challengesAttacked.end();
}

std::string ClientModel::GetLeagueIcon() const {
    // A negative league or division gives the fixed icon. Otherwise league 3 with division 1 gives
    // "[L3_1]".
    if (m_league.id < 0 || m_league.division < 0) return "[LE_E]";
    return "[L" + std::to_string(m_league.id) + "_" + std::to_string(m_league.division) + "]";
}

void ClientModel::SetTollCollectTime(double time) {
    // The fraction is dropped, so a time of 99.9 is kept as 99.
    m_tollCollectTime = engine::RoundTowardZero<int64_t>(time);
}

void ClientModel::ResetTollCollectTime() {
    SetTollCollectTime(Main::getTime());
}

void ClientModel::SaveTreatyTimes() {
    for (const auto& treaty : Main::gameConfig().peaceTreaties)
        m_stats.Set(treaty->id, engine::RoundTowardZero(treaty->length * 3600.0f));
    pm.eventMgr.Dispatch(PlayerModel::EVENT_DIRTY);
}

void ClientModel::VipStoreLastSeenTime(double time) {
    ChangeAndSave(m_vipStoreLastSeenTime, time);
}
void ClientModel::LastLawContributionPromptTime(float time) {
    ChangeAndSave(m_lastLawContributionPromptTime, time);
}
void ClientModel::eventPassPipLastSeenTime(double time) {
    ChangeAndSave(m_eventPassPipLastSeenTime, time);
}
void ClientModel::lastReviewTimeIOS(double time) {
    ChangeAndSave(m_lastReviewTimeIOS, time);
}
void ClientModel::lastReviewTimeAND(double time) {
    ChangeAndSave(m_lastReviewTimeAND, time);
}

void ClientModel::SetHasSentPostFTUENextActionEvent(bool value) {
    // An unchanged value returns early, which spares an immediate save.
    if (m_hasSentPostFTUENextActionEvent == value) return;
    m_hasSentPostFTUENextActionEvent = value;
    Main::SavePlayerModelImmediate();
}

}  // namespace game
