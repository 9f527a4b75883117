/*
 * Takes a sync reply apart and applies it to the player and the model. PlayerSyncCallback wraps
 * the reply in a SyncReply and has SyncReaders run the readers, then settles the attack flag,
 * queued local data and the clock. The readers below register themselves during static
 * initialisation, and their order comes from SyncPlace, not from their order here. UseNews is the
 * shared path for notices that must take effect once, be saved and then be confirmed.
 */
#include <cmath>
#include <ctime>
#include <set>
#include <string>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "app/saving/SyncedChanges.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/LocalData.h"
#include "core/log/DBG.h"
#include "engine/ui/Markup.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "player/session/SyncReaders.h"
#include "server/requests/ServerLogin.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

void ApplyRating(const SyncReply& reply) {
    PlayerStatusModel* status = reply.player.GetPlayerStatusModel();
    // The rating stays put during a real multiplayer attack. The present value is also the
    // fallback, so a reply without a usable rating changes nothing.
    if (status && !Main::IsInRealMultiplayerPlayerAttack())
        status->rating = reply.data["rating"].ToDouble(status->rating);
}

// Videos and discounts that wait for their next time.
void ApplyCooldowns(PlayerModel& pm, const JsonValue& data) {
    constexpr int64_t MINUTE = 60;
    if (const auto time = data["VIPR"].To<int64_t>()) pm.SetLastVIPRetrainResetTime(*time);
    // Rounded down to a whole minute: 125 becomes 125 - 5 = 120.
    if (const auto time = data["ISReset"].To<int64_t>()) pm.SetVideosWatchedResetTime(*time - *time % MINUTE);
    if (const auto count = data["ISCount"].To<int32_t>()) {
        pm.SetDailyVideosCompleted(*count);
        pm.SetDailyVideosWatched(*count);
    }
    pm.sm.VideoTipPlayerSync(data);
    if (const auto time = data["ArtifactSingleCraftDiscountCdEnd"].To<int64_t>())
        pm.SetArtifactSingleCraftDiscountResetTime(*time);
    if (const auto time = data["ArtifactMultiCraftDiscountCdEnd"].To<int64_t>())
        pm.SetArtifactMultiCraftDiscountResetTime(*time);
}

std::string GetLocalDate(int64_t milliseconds) {
    const std::time_t seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    // The UTC offset is added before formatting so that the date is the player's own. At two hours
    // east 7200 seconds are added, and 23:00 UTC already counts as the next day.
    return UIMarkup::GetDateStringSansYear(static_cast<double>(seconds + local.tm_gmtoff));
}

// Shows messages from the game's makers.
void ShowSystemMessages(const JsonValue::List& messages) {
    std::string text;
    for (const JsonValue& message : messages) {
        if (const auto time = message["displayTime"].To<int64_t>()) text += GetLocalDate(*time) + " - ";
        // The text is escaped so that characters in it can't act as markup in the popup.
        if (message["message"].IsText()) text += engine::EscapeMarkup(message["message"].ToText()) + "\n\n";
    }
    DBG::Log("[Player] Messages = {0}", DBG::INFO, DBG::Server, text);
    Util::GenericPopup(MiscMessageMgr::GetWithLoc("system_message_title"), text);
}

bool HasClockDrifted(const JsonValue& data) {
    const JsonValue& time = data["time"];
    // The limit is in seconds and the clocks in milliseconds, so a limit of 5 allows 5000. A clock
    // that is ahead counts like one that is behind, and a reply without a numeric time never
    // counts as drift.
    return time.IsNumber() && std::abs(Main::GetUnwarpedTimeMilliseconds() - time.ToDouble()) >
                                  double{GlobalVars::TIME_BEHIND_FOR_ERROR} * 1000;
}

SYNC_READER(RATING, ApplyRating);
SYNC_READER(EMISSARY, [](const SyncReply& reply) { reply.pm.sm.SyncAvailableFTUEEmissaryRewards(reply.data); });
SYNC_READER(UPDATE, [](const SyncReply& reply) {
    if (!reply.data["forceUpdate"].IsNull()) Main::SetNeedsUpdate();
});
SYNC_READER(COOLDOWNS, [](const SyncReply& reply) { ApplyCooldowns(reply.pm, reply.data); });
SYNC_READER(SERVER_MODEL, [](const SyncReply& reply) {
    if (Main::IsAtPeacefulHome()) reply.pm.sm.LoadServerModelData(reply.data, true);
});
SYNC_READER(SYSTEM_MESSAGES, [](const SyncReply& reply) { UseNews(reply, "system_messages", &ShowSystemMessages); });

}  // namespace

void UseNews(const SyncReply& reply, const char* key,
             const std::function<void(const std::vector<JsonValue>& news)>& use) {
    static auto* s_used = new std::set<int64_t>;  // the save that confirms them may still be on its way
    if (reply.isFirst) s_used->clear();           // a login loads the city as it was saved
    const bool canSave = Main::IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating && Main::ShouldPersist();
    JsonValue::List news, ids;
    for (const JsonValue& notice : reply.data[key].Items()) {
        const int64_t id = notice["newsId"].ToLong(-1);
        const bool comesAgain = id >= 0;  // not from a server of an earlier version
        // canSave is tested first, so a notice that arrives at a bad moment isn't entered in the
        // set and can still be used from a later sync. With canSave true, ids 5, 5 and 8 give 5
        // and 8, because the second insert of 5 fails.
        if (comesAgain && (!canSave || !s_used->insert(id).second)) continue;
        news.push_back(notice);
        if (comesAgain) ids.emplace_back(id);
    }
    if (news.empty()) return;
    use(news);
    if (ids.empty()) return Main::SavePlayerModel();
    // The order matters: `use` changes the model, the save keeps the change, and only then is the
    // server told. Confirming before the save could lose a notice if the save never happened.
    Main::SavePlayerModelImmediate();
    ServerHVMREST::ConfirmNews(std::move(ids));
}

void Player::PlayerSyncCallback(const JsonValue& data, bool isFirstSync) {
    // Listeners get the reply before the check for a model, so they hear of it even when there is
    // none to update.
    if (eventPlaySync) eventPlaySync(data);
    DBG::Log("[Player] Player Sync", DBG::INFO, DBG::Server);
    if (!isFirstSync) GlobalVars::SyncSystemSwitches(data, false);
    PlayerModel* pm = Main::pm();
    if (!pm) return;
    const SyncedChanges changes;
    // SyncReply holds references, so the model must be known to exist here, and the readers must
    // not keep the reply after they return.
    SyncReaders::Run({data, *this, *pm, isFirstSync});

    if (data["pendingattack"].ToBool())
        GlobalVars::isUnderAttack = true;
    else
        Main::Context().forceLogin = false;
    if (const auto& localData = Main::Context().localData) localData->SaveIfQueued();
    // Comes last, so the readers have run and queued local data has been saved before the game
    // resets.
    if (HasClockDrifted(data)) Main::SoftReset();
}

}  // namespace game
