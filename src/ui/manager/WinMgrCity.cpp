/*
 * Serves the city's windows: it fills tables of boosts, opens the library, tells open windows to
 * refresh and moves the player between the university and the library. Both ShowBuffs go through
 * FillBuffs, and every way into the library ends in ShowLibraryWin(Action), which may finish some
 * frames after it returns. What callers hand to the library is therefore kept by value or as a
 * checked reference. The refreshing operations first ask whether a window is there, so that they
 * don't load one.
 */
#include "ui/manager/WinMgrCity.h"

#include <optional>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/flow/UtilWaits.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Image.h"
#include "liveops/expeditions/windows/ExpeditionWinController.h"
#include "player/PlayerModel.h"
#include "player/nations/windows/NationSelectWinController.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/library/windows/LibraryWinController.h"
#include "progression/university/windows/MasteryWinController.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawConfig.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/InfoWinSimpleCoalitionController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/manager/WinMgrState.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/MarketWinController.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game::WinMgr {
namespace {

struct BuffOptions {
    std::optional<std::string> icon{};  // none: each has its own
    bool destroyChildren = true;
    bool hasParliament = true;
    bool isWWEnemy = false;
};

// Adds a copy of slot to the table for each booster, in the order of the list. Emptiness is judged
// by boosters and not by the table's children.
void FillBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const SmallerDictionary<TagEnum, int>& levels, const BuffOptions& options) {
    table.SetActive(true);
    // Without this step the new entries join those already there, so that several calls can fill
    // one table.
    if (options.destroyChildren) Util::DestroyChildren(table, true);
    for (const TagEnum booster : boosters) {
        engine::SceneObject* entry = engine::AddChild(table, slot);
        auto* sprite = entry->GetComponent<engine::Image>();
        // Without an icon in the options each boost gets its own sprite: a tag whose string is
        // "attack" gives "buff_attack". With one, all entries of this call share it.
        Extensions::SetUISpriteNameUsingXmlId(sprite, options.icon.value_or("buff_" + Tag::GetStringFromTag(booster)));
        entry->SetActive(true);
        // Null means that the level is missing, which Init gets as 1. A stored 0 is passed on as
        // 0.
        const int* level = levels.Find(booster);
        if (auto* icon = entry->GetComponent<InfoWinSimpleCoalitionController>())
            icon->Init(booster, level ? *level : 1, options.hasParliament, options.isWWEnemy);
    }
    if (boosters.empty()) return table.SetActive(false);
    // Set after the last entry was added, so that the arrangement places them together.
    if (auto* arrangement = table.GetComponent<engine::Arrangement>()) arrangement->repositionNow = true;
}

}  // namespace

// Reads a flag that SetNationSelectActive sets, not the window itself, so each true needs its
// false when the window closes.
bool IsNationSelectActive() {
    return State().revolutionWindowActive;
}
void SetNationSelectActive(bool active) {
    State().revolutionWindowActive = active;
}

void UpdateInventoryWin() {
    if (HudWinController* hud = hudWin(Load::Never)) hud->UpdateInventoryWin();
}

// Any link may be missing: nothing selected, no overlay, or no panel on it. Then nothing happens.
void RefreshSelectedLabel() {
    EntityController* selected = GameInputArbitrator::SelectedObject();
    const Overlay* overlay = selected ? selected->GetOverlayComponent() : nullptr;
    if (SelectedInfoWinController* panel = overlay ? overlay->GetSelectedInfoWin() : nullptr)
        panel->SetLevelLabel(*selected);
}

// Each window is fetched only after its check says it is open. For the nation window that check is
// a mere flag, so its pointer is tested as well.
void ForceWinUIUpdate() {
    if (IsUpgradeActive()) upgradeWin()->Refresh();
    if (IsMasteryWinActive()) masteryWin()->UpdateUI();
    if (IsExpeditionWinActive()) expeditionWin()->UpdateUI();
    if (IsMarketWinActive()) marketWin()->UpdateResources();
    if (NationSelectWinController* nations = IsNationSelectActive() ? nationSelectWin() : nullptr) nations->UpdateUI();
}

void ShowLibraryWin(Action onComplete) {
    // Must be read before GetWindow, which loads the window and would make this false every time.
    const bool isNew = !IsLoaded(WindowId::libraryWin);
    if (!GetWindow(WindowId::libraryWin, Load::IfNeeded)) return;
    // Owns onComplete, because on the first opening it runs after this function has returned.
    const auto show = [onComplete = std::move(onComplete)] {
        if (!Show(WindowId::libraryWin)) return;
        if (onComplete) onComplete();
    };
    isNew ? Util::WaitForFrames(2, show) : show();
}

// The other windows close at once, even if the library itself shows two frames later. The entity
// is held by a reference that can turn empty in between, but forceTech is a bare pointer and has
// to outlive the wait.
void ShowLibraryWin(EntityController& library, const TechConfig* forceTech) {
    CloseUIs();
    ShowLibraryWin([library = engine::Ref(&library), forceTech] {
        if (!library) return HideLibraryWin();  // the city was left meanwhile
        libraryWin()->SetLibrary(*library);
        libraryWin()->OnShow(forceTech);
    });
}

// Takes the set and the name by value and moves them into the callback, since the caller's own may
// be gone when it runs.
void ShowLibraryWinReadOnly(int level, std::set<std::string> libraryTechs, std::string playerName) {
    ShowLibraryWin([level, techs = std::move(libraryTechs), name = std::move(playerName)] {
        libraryWin()->ShowReadOnly(level, techs, name);
    });
}

int GetAllianceLawLevel(int lawId, bool isUserAlliance) {
    const PlayerModel* player = isUserAlliance ? Main::pm() : nullptr;
    return player ? player->am.ResearchData.GetLawLevel(static_cast<AllianceLaw>(lawId)) : -1;
}

// For any other destination nothing happens and the list stays open. If the city has no such
// building, the windows close and none opens.
void LeaveBuffsWin(std::string_view destination) {
    // Tells where the list was opened from; not at the university counts as at the library. Going
    // to "library" from the university hides the list and the university, then opens the library.
    // From the library, hiding the list is enough.
    const bool isAtUniversity = IsMasteryWinActive();
    if (destination == "university") {
        HideBuffsWin();
        if (isAtUniversity) return;
        HideLibraryWin();
        if (const auto university = TagQuery::First(TagEnum::university)) ShowMasteryWin(*university, {});
    } else if (destination == "library") {
        HideBuffsWin();
        if (!isAtUniversity) return;
        HideMasteryWin();
        if (const auto library = TagQuery::First(TagEnum::library)) ShowLibraryWin(*library, nullptr);
    }
}

void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const SmallerDictionary<TagEnum, int>& boosterLevels, bool hasParliament, bool isWWEnemy) {
    FillBuffs(table, slot, boosters, boosterLevels, {.hasParliament = hasParliament, .isWWEnemy = isWWEnemy});
}

void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const SmallerDictionary<TagEnum, int>& boosterLevels, const std::string& icon, bool destroyChildren) {
    FillBuffs(table, slot, boosters, boosterLevels, {.icon = icon, .destroyChildren = destroyChildren});
}

}  // namespace game::WinMgr
