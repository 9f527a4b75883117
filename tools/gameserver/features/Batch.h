#pragma once

#include <string>
#include <vector>

#include "Service.h"

namespace gameserver {

struct Action {
    std::string type, verb, key;
    const JsonValue& data;
    int64_t Id() const { return JsonValue(key).ToLong(-1); }
};
// Reply::Decline undoes nothing here, unlike in a request: the batch's other actions stay, and what this one has
// changed, too. So check everything before the first change.
using ActionHandler = Reply (*)(Call& call, const Action& action);

// Handles the actions of one type in a player's own batch.
struct ActionType {
    std::string_view type;
    ActionHandler handler;
};
using ActionTable = Registry<ActionType>;

// Handles a topic of the actions "serverDataModel", which have it as their "subType".
struct DataTopic {
    std::string_view subType;
    ActionHandler handler;
};
using DataTopicTable = Registry<DataTopic>;

// Called with a player's new record before it replaces the stored one.
using SavedModelListener = void (*)(Call& call, const JsonValue& model);
using SavedModelListeners = Registry<SavedModelListener>;

// Applies the actions of a batch in their order, and answers each. Those that are left out succeed.
Reply ApplyActions(Call& call, ActionHandler apply, const std::vector<bool>& isLeftOut = {});
Reply ApplyBatch(Call& call);  // of the player's own

Reply SaveBlob(Call& call, const Action& action);
void DeleteTooLargeRecords(Database& database);  // which an earlier version of the server has accepted

}  // namespace gameserver
