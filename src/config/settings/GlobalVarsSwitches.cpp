/*
 * Takes over the feature switches from a JSON reply and looks after some state that changes while
 * the game runs. A switch changes only if the reply holds a boolean for it, so a partial reply
 * leaves the others as they were. The rest derives replay flags from the switches, guards the
 * persistence error with a lock, empties the popup hashes and hands out debug ids for objects.
 */
#include <algorithm>

#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsHooks.h"
#include "core/io/JsonValue.h"

namespace game {
namespace {

// True when the reply holds the switch: anything but a boolean counts as missing.
bool TakeSwitch(const JsonValue& data, std::string_view key, bool& field) {
    const JsonValue& value = data[key];
    if (value.IsBool()) field = value.ToBool();
    return value.IsBool();
}

void SwitchHermitage(bool wasDisabled) {
    const GlobalVarsHooks& game = SettingsHooks();
    // Does nothing unless the value really changed, so repeated syncs do not toggle the
    // exhibitions again.
    if (GlobalVars::DisableHermitage == wasDisabled) return;
    // Removing the artifacts needs a home player at a peaceful home. The two calls below run for
    // both directions of the switch.
    if (GlobalVars::DisableHermitage && game.GetHomePlayer() && game.IsAtPeacefulHome())
        game.RemoveHermitageArtifactsInBonusExhibit();
    game.HideMuseumWin();
    game.ToggleHermitageExhibitions(!GlobalVars::DisableHermitage);
}

int32_t HashObject(const void* object) {
    // Uses only the address. The object itself is never read.
    return static_cast<int32_t>(reinterpret_cast<uintptr_t>(object));
}

}  // namespace

void GlobalVars::SyncSystemSwitches(const JsonValue& data, bool isFirstSync) {
    if (isFirstSync) m_enableRecruitFriend = data.Has("recruitAFriend");  // whatever its value
    TakeSwitch(data, "enableTOSPrompt", EnableTOSPrompt);
    TakeSwitch(data, "useWebSocket", UseWebSocket);
    // Must be saved before TakeSwitch overwrites the field, or SwitchHermitage could not see a
    // change.
    const bool hermitageWasDisabled = DisableHermitage;
    if (TakeSwitch(data, "disableHermitage", DisableHermitage)) SwitchHermitage(hermitageWasDisabled);
    TakeSwitch(data, "mmd", matchmakingUnavailable);
    TakeSwitch(data, "prchd", purchasingUnavailable);
}

int32_t GlobalVars::GenerateReplayConfigSwitchDependencyFlags() {
    return EnableAllianceLaws ? 1 << static_cast<int32_t>(ReplayConfigSwitchDependencies::ALLIANCE_LAWS) : 0;
}

bool GlobalVars::CanPlayReplayBasedOnConfigSwitches(int32_t flags) {
    constexpr int32_t NEEDS_LAWS = 1 << static_cast<int32_t>(ReplayConfigSwitchDependencies::ALLIANCE_LAWS);
    // Only the bit for the laws is looked at. A replay without it, such as one with flags 0, plays
    // whatever the switch says.
    return EnableAllianceLaws || !(flags & NEEDS_LAWS);
}

namespace {
// One flag behind every PersistenceError object. Both operators take the persistence lock before
// they touch it.
bool isInPersistenceError = false;
}  // namespace

GlobalVars::PersistenceError::operator bool() const {
    const std::scoped_lock lock(SettingsHooks().PersistenceLock());
    return isInPersistenceError;
}

GlobalVars::PersistenceError& GlobalVars::PersistenceError::operator=(bool value) {
    const std::scoped_lock lock(SettingsHooks().PersistenceLock());
    isInPersistenceError = value;
    // Runs while the lock is still held, and only when the error is set, not when it is cleared.
    if (value) SettingsHooks().ResetScreenTimeout();
    return *this;
}

void GlobalVars::ResetPopupHashes() {
    // Swapping with a temporary also frees the memory, which clear() would not have to do.
    for (auto* hashes : {&PromoHashes, &SaleHashes, &ConditionalSaleHashes, &TreasurePassHashes})
        std::vector<std::string>().swap(*hashes);
}

int32_t GlobalVars::RegisterObjectReferenceForDebug(const void* object) {
    // Registering an object again returns its first id. An id is a position in m_debugHashes, so
    // entries must keep their places: the first object gets 0, the next new one 1.
    if (const int32_t id = GetObjectReferenceID(object); id >= 0) return id;
    m_debugHashes.push_back(HashObject(object));
    return static_cast<int32_t>(m_debugHashes.size()) - 1;
}

int32_t GlobalVars::GetObjectReferenceID(const void* object) {
    const auto found = std::ranges::find(m_debugHashes, HashObject(object));
    return found == m_debugHashes.end() ? -1 : static_cast<int32_t>(found - m_debugHashes.begin());
}

int32_t GlobalVars::ApplicationTargetFramerate() {
    return SettingsHooks().IsLowEndDevice() ? 30 : 60;
}

}  // namespace game
