/*
 * Carries the player's museum actions to the server by two routes. Actions without a price become
 * a request of their own, built by MuseumCommand, and the reply is cut down to a flag, a list of
 * artifacts or an end time. Those that take a spend, and the museum's own level, go through
 * ChangeWithSave, which puts an entry in the shared batch. Both routes flush that batch: the first
 * before its request is built, the second once its entry is in. Changes queued earlier are
 * therefore sent ahead of the command or together with it.
 */
#include "server/requests/ServerMuseum.h"

#include <algorithm>

#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "progression/museum/MuseumUtils.h"
#include "server/ServerRequests.h"

namespace game::ServerHVMREST {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;

// The pending batch is sent first: it may hold what the command builds on.
ServerTransportDataPtr MuseumCommand(const char* name, const char* command, JsonValue fields) {
    // Callers build the command as an argument of Ask or AskWhether, and arguments are evaluated
    // before the call, so the flush precedes the request.
    FlushAllBatches();
    // The id goes as text, whereas fields such as "artId" go as numbers.
    fields.Set("uid", std::to_string(ServerRequests::Session().playerId));
    fields.Set("cmd", command);
    return ServerTransfer::Change(name, "museum", fields);
}

// Both "create" and "video" pass through here under the request name "CraftArtifact". OnComplete
// is called unchecked, so it must hold a function.
void AskForArtifacts(const char* command, JsonValue fields, ArtifactsAction OnComplete) {
    ServerRequests::Ask(
        MuseumCommand("CraftArtifact", command, std::move(fields)),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            // The artifacts are JSON text inside the JSON reply and need a second parse: the text
            // "[5,6]" gives the integers 5 and 6. Without such text the caller gets an empty list,
            // which stands for failure.
            const std::string* text = data["artifact"].AsText();
            if (!text) DBG::Log("CRAFT ARTIFACT: artifact data was null", DBG::ERROR, DBG::Server);
            OnComplete(text ? Util::JsonDeserialize<std::vector<int32_t>>(*text) : std::vector<int32_t>());
        });
}

// Builds the fields that assigning and unassigning share. The category is added for bonus exhibits
// only; for others the artifact's id is enough.
JsonValue NameExhibit(int32_t artifactId, ArtifactCategory exhibitCategory) {
    JsonValue fields = JsonValue::MakeMap({{"artId", artifactId}});
    if (!MuseumUtils::IsBonusExhibitCategory(exhibitCategory)) return fields;
    std::string name(ToName(exhibitCategory));
    // Taking each letter as unsigned char matters: std::tolower is undefined for negative values
    // other than EOF, which a plain char can hold.
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    fields.Set("bonusExhibitCategory", name);
    return fields;
}

// The server carries out a batch as a whole, so the player never pays without getting the result.
void ChangeWithSave(JsonValue command, const JsonValue& spend,
                    std::function<void(const JsonValue& data, bool isDone)> OnComplete) {
    // Here the command's name lies under "command" within "museum", not under "cmd" as in
    // MuseumCommand, and "subType" repeats which section the entry holds.
    JsonValue change = JsonValue::MakeMap({{"museum", std::move(command)}, {"subType", "museum"}});
    // A null price leaves the key out instead of sending a null "spend".
    if (!spend.IsNull()) change.Set("spend", spend);
    ServerRequests::AddToBatch({.playerId = ServerRequests::Session().playerId,
                                .type = PlayerBlobType::ServerDataModel,
                                .data = std::move(change),
                                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                                    // The completion may be empty, as UpgradeMuseum's is. Data is
                                    // passed on after a refusal too, with isDone false for every
                                    // status but OK.
                                    if (OnComplete) OnComplete(data, status == ServerStatus::OK);
                                }});
    // Entries already pending leave with this one, while anything added after the call falls into
    // a later batch.
    FlushAllBatches();
}

// Adapts a plain success callback to ChangeWithSave by dropping the data. The lambda itself always
// counts as a function there, even around an empty OnComplete, so it has to make its own check.
auto TellWhether(SuccessAction OnComplete) {
    return [OnComplete = std::move(OnComplete)](const JsonValue&, bool isDone) {
        if (OnComplete) OnComplete(isDone);
    };
}

}  // namespace

void HarvestMuseumFragments(SuccessAction OnComplete) {
    ServerRequests::AskWhether(MuseumCommand("HarvestMuseumFragments", "harvest", JsonValue::MakeMap()),
                               std::move(OnComplete));
}

// Uses the same "create" command as the overload below and ClaimArtifact, but with the quantity
// alone.
void CraftArtifact(int32_t quantity, ArtifactsAction OnComplete) {
    AskForArtifacts("create", JsonValue::MakeMap({{"quant", quantity}}), std::move(OnComplete));
}

// All six fields are sent each time, "fromInventory" even when it is false.
void CraftArtifact(const std::string& category, int32_t level, int32_t quality, int32_t quantity,
                   const std::string& museumWing, ArtifactsAction OnComplete, bool fromInventory) {
    AskForArtifacts("create",
                    JsonValue::MakeMap({{"quant", quantity},
                                        {"category", category},
                                        {"level", level},
                                        {"quality", quality},
                                        {"wing", museumWing},
                                        {"fromInventory", fromInventory}}),
                    std::move(OnComplete));
}

// Names the item in place of category, level, quality and wing, and fixes the quantity at 1.
void ClaimArtifact(const std::string& item, ArtifactsAction OnComplete) {
    AskForArtifacts("create", JsonValue::MakeMap({{"quant", 1}, {"fromInventory", true}, {"item", item}}),
                    std::move(OnComplete));
}

void CraftVideoArtifact(int64_t periodEnd, ArtifactsAction OnComplete) {
    AskForArtifacts("video", JsonValue::MakeMap({{"periodEnd", periodEnd}}), std::move(OnComplete));
}

// The ids travel as one list in one request, so a single flag answers for all of them.
void BreakdownArtifact(const std::vector<int32_t>& artifactIds, SuccessAction OnComplete) {
    const JsonValue ids = JsonValue::List(artifactIds.begin(), artifactIds.end());
    ServerRequests::AskWhether(MuseumCommand("BreakdownArtifact", "destroy", JsonValue::MakeMap({{"artIds", ids}})),
                               std::move(OnComplete));
}

// There is no separate success flag: the caller has to compare the time with 0.
void StartUpgradeArtifact(int32_t artifactId, std::function<void(double endTime)> OnComplete) {
    ServerRequests::Ask(
        MuseumCommand("StartUpgradeArtifact", "upquality", JsonValue::MakeMap({{"artId", artifactId}})),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(data["endTime"].ToDouble()); });
}

void CancelUpgradeArtifact(int32_t artifactId, SuccessAction OnComplete) {
    ServerRequests::AskWhether(
        MuseumCommand("CancelUpgradeArtifact", "stopup", JsonValue::MakeMap({{"artId", artifactId}})),
        std::move(OnComplete));
}

// NO_ARTIFACT (-1) as replacedId means that nothing makes way, and "replace" is left out.
// Assigning 12 over 7 sends "artId" 12 and "replace" 7.
void AssignArtifact(int32_t artifactId, int32_t replacedId, ArtifactCategory exhibitCategory,
                    SuccessAction OnComplete) {
    JsonValue fields = NameExhibit(artifactId, exhibitCategory);
    if (replacedId != NO_ARTIFACT) fields.Set("replace", replacedId);
    ServerRequests::AskWhether(MuseumCommand("AssignArtifact", "activate", std::move(fields)), std::move(OnComplete));
}

void UnassignArtifact(int32_t artifactId, ArtifactCategory exhibitCategory, SuccessAction OnComplete) {
    ServerRequests::AskWhether(
        MuseumCommand("UnassignArtifact", "deactivate", NameExhibit(artifactId, exhibitCategory)),
        std::move(OnComplete));
}

// The wing goes as the enum's number, though CraftArtifact sends text under the same key.
// Renumbering MuseumWing would change what is sent.
void UnequipWing(MuseumWing wing, SuccessAction OnComplete) {
    ServerRequests::AskWhether(
        MuseumCommand("UnequipWing", "unequipWing", JsonValue::MakeMap({{"wing", static_cast<int32_t>(wing)}})),
        std::move(OnComplete));
}

void CraftArtifactWithGems(int32_t quantity, const JsonValue& spend, SuccessAction OnComplete) {
    ChangeWithSave(JsonValue::MakeMap({{"command", "artCraft"}, {"quant", quantity}}), spend,
                   TellWhether(std::move(OnComplete)));
}

// The flag is ignored, so a refusal shows only as an empty list. As in AskForArtifacts, "artifact"
// is JSON text to be parsed again, but its absence isn't logged.
void LevelUpArtifactMod(int32_t artifactId, int32_t modifier, int32_t blueprints, const JsonValue& spend,
                        ArtifactsAction OnComplete) {
    ChangeWithSave(
        JsonValue::MakeMap({{"command", "uplevel"}, {"artId", artifactId}, {"mod", modifier}, {"amt", blueprints}}),
        spend, [OnComplete = std::move(OnComplete)](const JsonValue& data, bool) {
            const std::string* text = data["artifact"].AsText();
            OnComplete(text ? Util::JsonDeserialize<std::vector<int32_t>>(*text) : std::vector<int32_t>());
        });
}

// The modifier passed in is sent as an index, "modIdx", while the number handed back is the id of
// the new one, so the two can't be interchanged.
void RerollArtifactMod(int32_t artifactId, int32_t modifier, const JsonValue& spend,
                       std::function<void(int32_t modifierId)> OnComplete) {
    ChangeWithSave(JsonValue::MakeMap({{"command", "rerollMod"}, {"artId", artifactId}, {"modIdx", modifier}}), spend,
                   [OnComplete = std::move(OnComplete)](const JsonValue& data, bool) {
                       OnComplete(data["museumData"]["newMod"].ToInt());
                   });
}

void IncreaseArtifactCap(const JsonValue& spend, SuccessAction OnComplete) {
    ChangeWithSave(JsonValue::MakeMap({{"command", "artCapInc"}}), spend, TellWhether(std::move(OnComplete)));
}

// This command carries the artifact's id under "artifact", not "artId" as the others do.
void FinishArtifactUpgrade(int32_t artifactId, const JsonValue& spend, SuccessAction OnComplete) {
    ChangeWithSave(JsonValue::MakeMap({{"command", "artQualInc"}, {"artifact", artifactId}}), spend,
                   TellWhether(std::move(OnComplete)));
}

// With an empty completion, the caller learns nothing of the outcome. The cast drops the fraction
// of the time: 1234.9 is sent as 1234.
void UpgradeMuseum(int32_t level, double since) {
    ChangeWithSave(
        JsonValue::MakeMap({{"command", "muslev"}, {"level", level}, {"since", static_cast<int64_t>(since)}}), {}, {});
}

}  // namespace game::ServerHVMREST
