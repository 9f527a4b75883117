/*
 * Holds one set of marks for the whole program and turns it into server requests in Write. Mark
 * merges repeated changes of a record into one entry, and Write reads the record's state only
 * then, so the latest state is sent. The player's data goes first, then the entities in the order
 * of their first change.
 */
#include "app/saving/MarkedRecords.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/requests/ServerGameObjects.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct Marks {
    std::vector<MarkedRecords::Entity> entities;
    // The last flag stands for the complete player and makes the other two unnecessary.
    bool hasModel = false, hasQuests = false, hasPlayer = false;
};

Marks& CurrentMarks() {
    static auto* marks = new Marks;
    return *marks;
}

void WritePlayer(const Marks& marks) {
    // The account is looked up when writing, not when marking; -1 stands for no player.
    const int32_t account = Main::player() ? Main::player()->GetPlayerID().id : -1;
    if (marks.hasPlayer) return ServerHVMREST::UpdatePlayerBlobs(account, {});
    if (marks.hasModel && Main::pm()->HasBeenLoaded())  // else a half-empty record would replace the good one
        ServerHVMREST::UpdatePlayerBlob(account, PlayerBlobType::Model, Main::pm()->GetSaveData(true, false));
    if (marks.hasQuests) ServerHVMREST::UpdatePlayerBlob(account, PlayerBlobType::Quest, QuestMgr::GetSaveData());
}

void WriteEntity(const MarkedRecords::Entity& mark) {
    MarkedRecords::Action end;
    // All actions collected for the entity are joined into one, run in the order they were added.
    // They are copied because the marks are gone when Write returns, while the answer may come
    // later.
    if (!mark.onSaved.empty())
        end = [actions = mark.onSaved] {
            for (const MarkedRecords::Action& action : actions) action();
        };
    if (mark.isNew)
        ServerHVMREST::InsertGameObject(*mark.entity, mark.source, std::move(end));
    else
        ServerHVMREST::UpdateGameObject(*mark.entity, std::move(end), mark.source);
}

}  // namespace

void MarkedRecords::Mark(PlayerPart part) {
    Marks& marks = CurrentMarks();
    (part == PlayerPart::Model    ? marks.hasModel
     : part == PlayerPart::Quests ? marks.hasQuests
                                  : marks.hasPlayer) = true;
}

void MarkedRecords::Mark(EntityController& entity, bool isNew, Action OnSaved, std::string_view source) {
    std::vector<Entity>& entities = CurrentMarks().entities;
    auto mark = std::ranges::find(entities, &entity, &Entity::entity);
    if (mark == entities.end()) mark = entities.insert(mark, {.entity = &entity});
    // Once new, an entity stays new: an insert followed by an update in the same frame is still
    // sent as one insert with the latest state.
    mark->isNew |= isNew;
    // The last source that isn't empty wins, so a later call without one doesn't erase it.
    if (!source.empty()) mark->source = source;
    if (OnSaved) mark->onSaved.push_back(std::move(OnSaved));
}

const std::vector<MarkedRecords::Entity>& MarkedRecords::Entities() {
    return CurrentMarks().entities;
}

void MarkedRecords::Write() {
    // The marks are taken out before the login check and the sending. Without a login they are
    // dropped, and a mark made while writing belongs to the next batch.
    const Marks marks = std::exchange(CurrentMarks(), {});
    if (!Main::IsLoggedIn()) return;  // an error has ended saving: the frame that it cut short can't be trusted
    WritePlayer(marks);
    for (const Entity& mark : marks.entities)
        if (mark.entity) WriteEntity(mark);
}

// Drops the collected actions as well, without running them.
void MarkedRecords::Forget() {
    CurrentMarks() = {};
}

}  // namespace game
