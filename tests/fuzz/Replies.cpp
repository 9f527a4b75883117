// What the server may answer, in the running game: the first byte chooses who reads the rest, as JSON.
#include <iterator>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/SpyData.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/App.h"
#include "engine/net/Http.h"
#include "fuzz/JsonMutation.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventLeaderboardData.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/requests/ServerChat.h"
#include "social/alliance/AllianceRecord.h"
#include "social/assistance/AllianceRequest.h"
#include "social/chat/ChatMessages.h"
#include "social/laws/AllianceResearchModel.h"
#include "social/leagues/LeaderboardData.h"
#include "social/war/WorldWarHistoryData.h"
#include "social/war/WorldWarMgr.h"
#include "support/BattleStage.h"
#include "ui/manager/WinMgr.h"
#include "world/citizens/CitizenLedgerInfo.h"
#include "world/items/LootTable.h"
#include "world/visitors/SupplyDropLoot.h"

namespace {

using namespace game;

// Passed to the readers that want to know whose reply it is. It is fixed, so the same input gives
// them the same ID.
constexpr int32_t ALLIANCE = 7;

// The sync's reply comes first, and brings most of the game's features theirs.
void (*const READERS[])(const JsonValue& reply) = {
    [](const JsonValue& reply) { Main::player()->PlayerSyncCallback(reply, false); },
    [](const JsonValue& reply) { Main::player()->PlayerSyncCallback(reply, true); },
    [](const JsonValue& reply) { Main::pm()->sm.LoadServerModelData(reply, true); },
    [](const JsonValue& reply) { Main::pm()->sm.LoadUniversityData(reply, true); },
    [](const JsonValue& reply) { Main::pm()->sm.LoadExpeditionData(reply); },
    [](const JsonValue& reply) { Main::pm()->sm.LoadCoalitionData(reply); },
    [](const JsonValue& reply) { WorldWarMgr::LoadWorldWarData(reply); },
    [](const JsonValue& reply) { WorldWarHistoryData::GetManyFromServer(reply, ALLIANCE, Main::getTime()); },
    [](const JsonValue& reply) { Alliance::FromServer(reply, ALLIANCE); },
    [](const JsonValue& reply) { AllianceResearchModel::GetManyFromServer(reply); },
    [](const JsonValue& reply) { AllianceRequest::GetManyFromServer(reply); },
    [](const JsonValue& reply) { AllNewMessages::FromServer(reply); },
    [](const JsonValue& reply) { ChallengeResultData::FromServer(reply); },
    [](const JsonValue& reply) { AttackHistoryData::FromServer(reply); },
    [](const JsonValue& reply) { SpyData().LoadData(reply, reply["buildings"], reply["level"].ToInt()); },
    [](const JsonValue& reply) { LeaderboardData::LoadObjects(reply); },
    [](const JsonValue& reply) { EventConfig::GetByServer(reply); },
    [](const JsonValue& reply) { EventLeaderboardData::GetLeaderboardData(reply); },
    [](const JsonValue& reply) { MysteryBox::GetFromInventory(reply); },
    [](const JsonValue& reply) { LootTable::GetFromServer(reply); },
    [](const JsonValue& reply) { SupplyDropLoot::LoadFromServer(reply); },
    [](const JsonValue& reply) { SupplyDropLoot::LoadFromEmissaryServer(reply); },
    [](const JsonValue& reply) { CitizenLedgerInfo::FromServer(reply); },
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // One byte for the reader and at least one for the text.
    if (size < 2) return 0;
    // Built once and never deleted, so all inputs of a process run in the same game. What one
    // reply has changed is still there for the next, and a failure may depend on earlier inputs.
    [[maybe_unused]] static const auto* s_game = [] {
        auto* game = new tests::BattleStage;  // at home
        // It would collect the errors of all threads, while this one forgets them.
        DBG::SetConsole([](DBG::LogSeverity, const std::string&) {});
        return game;
    }();
    engine::Http::SetNetworkDown(true);  // the pictures that a reply names aren't there
    const std::string text(reinterpret_cast<const char*>(data + 1), size - 1);
    // With 23 readers, a first byte of 25 chooses index 2, LoadServerModelData. Adding, removing
    // or moving a reader changes what stored inputs mean.
    READERS[data[0] % std::size(READERS)](Util::JsonDeserialize(text));
    // What it has opened shows itself, and what it has changed is used.
    for (int frame = 0; frame < 3; ++frame) engine::App::RunFrame();
    // The game outlives this input, so popups left open would still be there for the next one.
    WinMgr::HidePopups();
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t mostSize, unsigned seed) {
    // There is no text behind the reader's byte yet, so plain changes of bytes have to make the
    // input grow first.
    if (size < 2) return LLVMFuzzerMutate(data, size, mostSize);
    JsonMutation mutation(seed);
    // About one change in eight draws a new reader, and the others keep the old byte. A drawn
    // index lies below the number of readers, so the modulo in the target leaves it as it is.
    const auto reader = static_cast<char>(mutation.Draw(8) == 0 ? mutation.Draw(std::size(READERS)) : data[0]);
    const std::string_view text(reinterpret_cast<const char*>(data + 1), size - 1);
    // The reader's byte goes back in front of the text, where the target looks for it. Change
    // returns a string of its own, so the buffer that text points into can be overwritten. A
    // result that doesn't fit leaves the old input in place.
    return StoreInput(reader + mutation.Change(text), data, size, mostSize);
}
