#pragma once

namespace game {

// While one lives, a sync's reply changes the player's model. Syncs go on in friendly battles and replays, where
// nothing is saved: what they change there is saved at home.
class SyncedChanges {
  public:
    SyncedChanges();
    ~SyncedChanges();
    SyncedChanges(const SyncedChanges&) = delete;
    SyncedChanges& operator=(const SyncedChanges&) = delete;

    static bool PutOffSave();  // false: it isn't a sync's change, or can be saved now
    static bool TakeWaiting();
};

}  // namespace game
