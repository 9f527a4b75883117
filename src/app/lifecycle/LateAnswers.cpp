/*
 * Turns the names of late requests into messages for the player. Each name is looked up in a
 * table, and a set gathers the message ids before any of them is shown.
 */
#include "app/lifecycle/LateAnswers.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>

#include "content/texts/MiscMessageMgr.h"
#include "server/ServerSaves.h"
#include "ui/popups/GlobalMessage.h"

namespace game {
namespace {

struct LateAnswer {
    std::string_view request;  // its name in server/requests/
    const char* messageId;
};

constexpr const char* ARRIVED = "late_goods";

// A request without a line here is passed over in silence.
constexpr LateAnswer LATE_ANSWERS[] = {
    {"ClaimInventoryBox", ARRIVED},
    {"ClaimDrop", ARRIVED},
    {"ClaimPresent", ARRIVED},
    {"ClaimWonderChest", ARRIVED},
    {"ClaimExpedition", ARRIVED},
    {"ClaimVictoryBonusReward", ARRIVED},
    {"ClaimRecruitFriendReward", ARRIVED},
    {"ClaimEventReward", ARRIVED},
    {"ClaimEventLeaderboardAward", ARRIVED},
    {"HarvestTreasurePass", ARRIVED},
    {"CraftArtifact", ARRIVED},
    {"ClaimVIPReward", "vip_info_submitted"},
    {"AllianceSendMail", "alliance_message_sent"},
};

}  // namespace

void TellLateAnswers() {
    // The set keeps equal messages from piling up: a late ClaimDrop and a late ClaimPresent give
    // late_goods once. The messages appear in the order of their ids, not of the requests.
    std::set<std::string> messages;
    for (const std::string& request : ServerSaves::TakeLateAnswers())
        if (const auto* found = std::ranges::find(LATE_ANSWERS, request, &LateAnswer::request);
            found != std::end(LATE_ANSWERS))
            messages.insert(found->messageId);
    for (const std::string& id : messages) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id));
}

}  // namespace game
