#pragma once

namespace game {

// Guards the scope in which a sync's reply changes the player's model. Syncs go on in friendly battles and replays,
// where nothing is saved; their changes are saved at home.
class SyncedChanges {
  public:
    SyncedChanges();
    ~SyncedChanges();
    SyncedChanges(const SyncedChanges&) = delete;
    SyncedChanges& operator=(const SyncedChanges&) = delete;

    static bool PutOffSave();  // true if a sync's change has to be saved later, at home
    static bool TakeWaiting();
};

}  // namespace game
