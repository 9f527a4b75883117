
/*
 * Turns an upgrade into a save object and back, and plans its notifications. The state is stored
 * by name and the rest of the job as plain fields, some of them only when they mean something, so
 * loading has a fallback for each one left out. Loading fills in the fields first and enters the
 * state last. The level is read here if present, but GetSaveObject does not write it.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/Decimals.h"
#include "core/text/TextNumbers.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Saving an upgrade, and its reminders while the game is closed.
namespace game {

namespace {

// The name is what stands in saves, so changing one makes older saves unreadable in that point. A
// state without an entry is saved with no name at all.
struct UpgradeStateName {
    int32_t state;
    const char* name;
};
constexpr UpgradeStateName UPGRADE_STATES[] = {
    {UpgradeHelper::STATE_IDLE2, UpgradeHelper::STATE_IDLE},
    {UpgradeHelper::STATE_UPGRADING2, UpgradeHelper::STATE_UPGRADING},
    {UpgradeHelper::STATE_AGE_READY2, UpgradeHelper::STATE_AGE_READY},
    {UpgradeHelper::STATE_WAKING_UP2, UpgradeHelper::STATE_WAKING_UP},
};

constexpr double REMINDER_DELAY = 432000;  // five days

}  // namespace

void UpgradeHelper::SetTimeScale(double scale) {
    constexpr double FASTEST = 1e6;
    // Zero, a negative number, NaN or a million and more leaves the old scale in place.
    if (scale > 0 && scale < FASTEST) m_timeScale = CutToThousandths(scale);
}

JsonValue UpgradeHelper::GetSaveObject() {
    // This changes the entity itself and not just the saved copy, including the clearing of the
    // production stat in SetLevel.
    if (Main::Context().forceLevelZeroToOneOnSave && GetLevel() == 0) {
        SetLevel(1);
        DBG::Log("Level 0 detected Forcing to 1");
    }
    JsonValue save = JsonValue::MakeMap({{"m_needsAgeUpConfirmation", m_needsAgeUpConfirmation}});
    for (const auto& [state, name] : UPGRADE_STATES)
        if (state == m_stateMachine.nextState) save.Set("nextState", name);
    save.Set("m_startTime", std::to_string(m_startTime));
    // -1 means there is no old start time, and loading gives the same value when the field is
    // absent.
    if (m_oldStartTime != -1) save.Set("m_oldStartTime", std::to_string(m_oldStartTime));
    if (GlobalVars::TimeCitizenConfigEnabled) {
        save.Set("m_timeScale", NumberToText(m_timeScale));
        save.Set("m_citizenUsed", std::to_string(m_citizenUsed));
    }
    save.Set("m_resourcesUsed", std::to_string(m_resourcesUsed));
    // The two fields below describe a running job only. Without them loading yields NULL_TAG and
    // 0.
    if (IsUpgrading() && m_rampingResource != TagEnum::NULL_TAG)
        save.Set("m_rampingResource", ToText(m_rampingResource));
    if (IsUpgrading() && m_copyNumber > 0) save.Set("m_copyNumber", m_copyNumber);
    return save;
}

void UpgradeHelper::LoadObject(const JsonValue& save) {
    if (save.Has("level")) SetLevel(save["level"].ToInt(GetLevel()));
    const bool isWorldWar = !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar();
    // In a world war city everything but an embassy counts as built, even if it was saved at level
    // 0.
    if (isWorldWar && !ec.HasTag(TagEnum::embassy) && GetLevel() < 1) SetLevel(1);

    if (const std::string name = save["nextState"].ToText(); !name.empty()) {
        const UpgradeStateName* saved = nullptr;
        for (const UpgradeStateName& state : UPGRADE_STATES)
            if (name == state.name) saved = &state;
        // Work does not go on in a world war city, so an upgrade or a waiting age is loaded there
        // as idle.
        const bool isBusy = saved && (saved->state == STATE_UPGRADING2 || saved->state == STATE_AGE_READY2);
        if (saved)
            m_stateMachine.nextState = isWorldWar && isBusy ? STATE_IDLE2 : saved->state;
        else
            DBG::Log("An upgrade was saved in the unknown state {0}", DBG::WARN, DBG::World, name);
    }
    // Without a readable start the job begins anew, rather than being done at once.
    const int64_t now = static_cast<int64_t>(Main::getTime());
    m_startTime = JobSpeedUps::ToStoredTime(save["m_startTime"].ToDouble(-1)).value_or(now);
    m_oldStartTime = JobSpeedUps::ToStoredTime(save["m_oldStartTime"].ToDouble(-1)).value_or(-1);
    m_spedUpAt = save["m_spedUpAt"].ToDouble(0);  // written by the server, when it shortens the work
    if (GlobalVars::TimeCitizenConfigEnabled) {
        // Passes through SetTimeScale, so a scale out of range in the save keeps the present one.
        SetTimeScale(save["m_timeScale"].ToDouble(m_timeScale));
        m_citizenUsed = save["m_citizenUsed"].ToInt(m_citizenUsed);
    }
    // A missing amount becomes -1, and GetRefund then works from the price instead.
    m_resourcesUsed = save["m_resourcesUsed"].ToInt(-1);
    m_rampingResource = Tag::GetTagFromString(save["m_rampingResource"].ToText(), true);
    m_copyNumber = std::max(0, save["m_copyNumber"].ToInt());
    m_needsAgeUpConfirmation = save["m_needsAgeUpConfirmation"].ToBool(m_needsAgeUpConfirmation);
    // Comes after all fields are filled, so that whatever entering the state reads is already
    // loaded.
    m_stateMachine.ReenterCurrentState();
}

std::vector<LocalNotif> UpgradeHelper::onRetrieveNotif() const {
    const double left = GetJobTimeLeft();
    // Work that is already overdue needs no notification, as its moment has passed.
    if (!IsUpgrading() || left < 0) return {};
    constexpr auto BUILDING = LocalNotif::Category::Building;
    const std::string kind = ToText(ec.entityId);
    const std::string body = m_isTownHall ? MiscMessageMgr::GetWithLoc("notification_upgrade_townhall")
                                          : MiscMessageMgr::GetWithLoc("notification_upgrade", ec.GetDisplayName());
    // The first notification is due when the time left has run out.
    std::vector<LocalNotif> notifs{LocalNotifManager::CreateLocalNotifWithText(body, BUILDING, left, kind)};
    // The wall test comes first, so a wall that is also tagged defensive gets the text for walls.
    // Other buildings have no reminder.
    const char* reminder = ec.HasTag(TagEnum::wall) ? "notification_upgrade_remind_walls"
                           : ec.HasTag(TagEnum::defensive) || ec.HasTag(TagEnum::defensive_building)
                               ? "notification_upgrade_remind_defensive"
                               : nullptr;
    // The reminder invites a further upgrade, so it is left out when no next level exists. Its
    // delay is the fixed one, whatever time the job has left.
    if (reminder && HasNextUpgradeLevel())
        notifs.push_back(LocalNotifManager::CreateLocalNotif(reminder, BUILDING, REMINDER_DELAY, kind));
    return notifs;
}

}  // namespace game
