/*
 * Fills the museum's side panels with lists of bonuses, materials and costs, and offers the chest
 * and more room for sale. Each list is emptied and then refilled with copies of a cell, so that no
 * rows outlast a refresh. The panels enter WinMgr's opened windows when they are enabled and leave
 * them when disabled, so switching the scene object on or off is all that opening and closing
 * takes. Offers are popups whose confirm action carries the caller's onComplete along; the one for
 * more room also holds ArtifactRequests::change until the reply arrives.
 */
#include "progression/museum/windows/ArtifactPanels.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/ArmySettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/windows/CollectionCellController.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

const engine::TemplateComponent<MuseumExhibitionBuffsWinController> s_museumBuffs("MuseumExhibitionBuffsWinController");
const engine::TemplateComponent<MuseumUpgradeMaterialsWinController> s_museumMaterials(
    "MuseumUpgradeMaterialsWinController");
const engine::TemplateComponent<MuseumSidePanel> s_museumSidePanel("MuseumSidePanel");

// One bonus of a wing: all exhibits that have it, together.
struct BuffSum {
    // Taken from the first modifier found with the stat. It supplies the name, prefix and suffix
    // for the whole sum.
    const ArtifactModifierConfig* config;
    int32_t amount;
    bool isDiscount;
};

// Prints the full sum, even beyond the discount limit, and then adds the limit in brackets. If the
// limit were 50, a discount of 60 would show 60 followed by the maximum of 50, and one of 49 would
// show no brackets.
std::string PrintSum(const BuffSum& sum) {
    std::string text =
        sum.config->GetPrefix() + NumericFormatter::ToDelimitedString(sum.amount) + sum.config->GetSuffix();
    if (sum.isDiscount && static_cast<float>(sum.amount) >= GlobalVars::MAX_COST_DISCOUNT)
        text += " (" + MiscMessageMgr::GetWithLoc("collectible_at_max") + " " + sum.config->GetPrefix() +
                NumericFormatter::ToDelimitedString(GlobalVars::MAX_COST_DISCOUNT) + sum.config->GetSuffix() + ")";
    return text;
}

}  // namespace

// --- bonuses

void MuseumExhibitionBuffsWinController::Init() {
    // The panel and its row template both start hidden. Open() activates the panel, and AddRow()
    // activates each copy of the row.
    Hide();
    buffRow->SetActive(false);
    Util::OnTap(closePanelButton, "museum_buffs_win_close", [this] { Hide(); });
}

void MuseumExhibitionBuffsWinController::OnEnable() {
    // The action holds a Ref and tests it, so it does nothing once the controller is gone.
    WinMgr::AddOpenedWindowWithAction(&Object(), [self = engine::Ref(this)] {
        if (self) self->Hide();
    });
}

void MuseumExhibitionBuffsWinController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

// Both Show() overloads start here. The rows of the previous call have to go before new ones are
// added, or the two lists would pile up.
void MuseumExhibitionBuffsWinController::Open(const std::string& subtitle) {
    Object().SetActive(true);
    buffsTitleLabel->SetText(MiscMessageMgr::GetWithLoc("museum_total_buffs_title"));
    helpLabel->SetText(subtitle);
    Util::DestroyChildren(*buffList, true);
}

// Copies the row template, finds the widgets by name inside the copy and returns the copy, so that
// the caller can name it. An inactive row keeps its texts, but they and the icon are drawn at 45%
// opacity.
engine::SceneObject& MuseumExhibitionBuffsWinController::AddRow(const std::string& sprite, const std::string& name,
                                                                const std::string& amount, bool isActive) {
    constexpr float DIMMED = 0.45f;
    engine::SceneObject& row = *engine::AddChild(*buffList, *buffRow);
    row.SetActive(true);
    const auto label = [&](const char* id, const std::string& text) {
        auto* found = row.FindDescendant(id)->GetComponent<engine::Label>();
        found->SetText(text);
        found->SetAlpha(isActive ? 1 : DIMMED);
    };
    auto* image = row.FindDescendant("modifierSprite")->GetComponent<engine::Image>();
    Extensions::SetUISpriteNameUsingXmlId(image, sprite);
    image->SetAlpha(isActive ? 1 : DIMMED);
    label("modifierTitleLabel", name);
    label("modifierAmountLabel", amount);
    return row;
}

void MuseumExhibitionBuffsWinController::Show(const std::vector<ArtifactPtr>& artifacts, const std::string& subtitle,
                                              bool readOnly) {
    Open(subtitle);
    SmallerDictionary<TagEnum, BuffSum> sums;
    for (const ArtifactPtr& artifact : artifacts) {
        // Modifiers from index UnlockedModifiers() on are left out, so a wing's total holds only
        // what is in effect.
        for (int32_t i = 0; i < artifact->UnlockedModifiers(); ++i) {
            const ArtifactModifier& modifier = artifact->modifiers[static_cast<size_t>(i)];
            if (!modifier.Config()) continue;
            // One entry per stat: if two exhibits add 5 and 7 to the same one, a single row shows
            // 12. The entry starts at 0 because the line below adds the first amount as well.
            if (!sums.ContainsKey(modifier.tag))
                sums.Add(modifier.tag, BuffSum{modifier.Config(), 0, modifier.isDiscount});
            sums.At(modifier.tag).amount += artifact->ModifierAmount(i, *Main::pm());
        }
    }
    for (const auto& [stat, sum] : sums)
        AddRow(ArtifactPanels::GetSpriteName(stat), sum.config->GetDisplayName(), PrintSum(sum), true)
            .SetName(ToText(stat));
    if (!readOnly) RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_MUSEUM_BENEFIT, "Museum_Benefits");
}

// Unlike the list for a wing, this one includes locked modifiers, dimmed, and does not merge equal
// stats. Rows are therefore named by the modifier's index and not by its stat.
void MuseumExhibitionBuffsWinController::Show(const Artifact& artifact) {
    Open(artifact.GetDisplayName());
    for (int32_t i = 0; i < std::ssize(artifact.modifiers); ++i) {
        const ArtifactModifier& modifier = artifact.modifiers[static_cast<size_t>(i)];
        if (modifier.Config())
            AddRow(ArtifactPanels::GetSpriteName(modifier.tag), modifier.Config()->GetDisplayName(),
                   artifact.PrintAmount(i), artifact.IsModifierUnlocked(i))
                .SetName(std::to_string(i));
    }
}

std::string ArtifactPanels::GetSpriteName(TagEnum stat) {
    std::string name = ToText(stat);
    // The words below are in lower case, so the name has to be as well before any search.
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const auto has = [&name](std::string_view word) { return name.find(word) != name.npos; };
    // Damage is settled before the table is searched, so a name with both "damage" and "cooldown"
    // never gets the duration icon.
    if (has("damage")) return has("supply") || has("tactical") ? "icon_action_healing" : "icon_action_dps";
    // The first word that the name contains decides.
    constexpr std::pair<std::string_view, const char*> WORDS[] = {{"health", "icon_action_hitpoints"},
                                                                  {"vault", "icon_action_vault"},
                                                                  {"capacity", "icon_action_storage_capacity"},
                                                                  {"refund", "icon_action_storage_capacity"},
                                                                  {"cooldown", "icon_action_duration"},
                                                                  {"duration", "icon_action_duration"},
                                                                  {"time", "icon_action_duration"},
                                                                  {"gold", "icon_action_gold"},
                                                                  {"food", "icon_action_food"},
                                                                  {"farm", "icon_action_food"},
                                                                  {"oil", "icon_action_oil"}};
    // The order of the table matters when a name has several of the words: "vault" with "capacity"
    // gives the vault icon, but "gold" with "capacity" gives the one for storage.
    for (const auto& [word, sprite] : WORDS)
        if (has(word)) return sprite;
    return "icon_action_dps";
}

// --- materials

void ArtifactPanels::OnBackdropTap(const engine::SceneObject& window, const std::function<void()>& action) {
    // Both parts must exist in the window under these names. They run the same action.
    for (const char* part : {"shade", "window"})
        Util::SetOnClick(window.FindDescendant(part), engine::Callback<>(action));
}

void ArtifactPanels::ShowCosts(engine::SceneObject& list, const engine::SceneObject& cell, const Costs& costs) {
    Util::DestroyChildren(list, true);
    for (const auto& [currency, amount] : costs) {
        engine::SceneObject* slot = engine::AddChild(list, cell);
        slot->SetName(ToText(currency));
        slot->GetComponent<CollectionSlotController>()->Init(currency, amount);
        // This comes after Init(), so that the resource's name is the text that stays on the
        // label.
        slot->GetComponent<CollectionSlotController>()->nameLabel->SetText(UIMarkup::GetResourceTextName(currency));
    }
}

void MuseumUpgradeMaterialsWinController::Init() {
    Object().SetActive(false);
    itemCell->SetActive(false);
    Util::OnTap(getMaterialsButton, "museum_upgrade_materials_win_get_materials_click", [this] {
        // The chest is shown in a window of its own, and this panel may be gone when it completes,
        // hence the Ref. If the panel is still there, its cells are rebuilt to show the new
        // amounts.
        ArtifactPanels::ShowMuseumChest([self = engine::Ref(this)] {
            if (self) self->UpdateUI();
        });
    });
}

// Serves both the first display and the refresh after a chest, so it starts from an empty bucket
// each time. The order of the list is the order of the cells.
void MuseumUpgradeMaterialsWinController::UpdateUI() {
    RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ARTIFACT_UPGRADE_MATERIAL, "Artifact_UpgradeMaterials");
    Util::DestroyChildren(*itemBucket, true);
    for (const TagEnum material : {TagEnum::ARTIFACT_SUPPLIES, TagEnum::ARTIFACT_UNLOCK1, TagEnum::ARTIFACT_UNLOCK2}) {
        auto* cell = engine::AddChild(*itemBucket, *itemCell)->GetComponent<CollectionCellController>();
        cell->Init(material);
        cell->nameLabel->SetText(UIMarkup::GetResourceTextName(material));
    }
}

void MuseumSidePanel::OnEnable() {
    // The Ref is to the scene object, not the controller, because deactivating that object is all
    // the action does. OnDisable() then takes the panel off the list.
    WinMgr::AddOpenedWindowWithAction(&Object(), [object = engine::Ref(&Object())] {
        if (object) object->SetActive(false);
    });
}

void MuseumSidePanel::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

// Title, sprites, loot table and price all come from the crafting config, so the chest can be
// changed there without touching this code.
void ArtifactPanels::ShowMuseumChest(std::function<void()> onComplete) {
    const ArtifactCraftingConfig& config = *Main::gameConfig().artifactCraftingConfig;
    WinMgr::ShowMysteryBoxWin(
        {.form = BoxOpening::Form::MuseumChest,
         .box = MysteryBox::GetSimple(
             MiscMessageMgr::GetWithLoc(config.currencyBoxTitleId), config.currencyBoxBaseSprite,
             {config.currencyBoxBaseSprite, config.currencyBoxTopClosed, config.currencyBoxTopOpen},
             config.currencyBoxLootTable),
         .crownCost = config.currencyBoxCost,
         .onComplete = std::move(onComplete)});
}

// Names the missing resource in both title and body. onComplete is handed on to the chest and is
// not called when the offer itself is made.
void ArtifactPanels::OfferMuseumChest(TagEnum missing, std::function<void()> onComplete) {
    const std::string name = UIMarkup::GetResourceTextName(missing);
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("museum_not_enough_currency", name),
                           MiscMessageMgr::GetWithLoc("museum_not_enough_currency_body", name),
                           [onComplete = std::move(onComplete)] { ShowMuseumChest(onComplete); });
}

void ArtifactPanels::OfferMoreRoom(std::function<void()> onComplete) {
    const ArtifactCraftingConfig& config = *Main::gameConfig().artifactCraftingConfig;
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("museum_artifact_capacity_increase_title"),
        MiscMessageMgr::GetWithLoc("museum_artifact_capacity_increase_body", config.inventoryUpgradeCost,
                                   UIMarkup::gemsIcon, config.inventoryUpgradeAmount),
        [cost = config.inventoryUpgradeCost, onComplete = std::move(onComplete)] {
            // The popup may have been open for a while, so the state is tested on confirmation and
            // not when the offer is made: first a running change, then the cap, then the gems.
            if (ArtifactRequests::SayToWait()) return;
            if (Main::pm()->sm.GetArtifactInventoryCap() >= Util::GetMaxArtifactInventoryCap()) return;
            // The cost was captured with the offer, so it is the same number that the popup's text
            // names. Nothing is held yet at this point, so returning needs no release.
            if (Main::pm()->GetTotalStat(TagEnum::GEMS) < cost)
                return WinMgr::NotEnoughCrowns(onComplete, false, onComplete);
            // Held until the reply, so that code which asks ArtifactRequests first starts no
            // second change meanwhile.
            ArtifactRequests::change.TryHold();
            WinMgr::ShowSavingAnimation();
            // The reply's flag is not looked at: the hold and the animation end, and onComplete
            // runs, whatever the result. onComplete must therefore hold a callable.
            Main::pm()->sm.IncreaseArtifactCap([onComplete](bool) {
                ArtifactRequests::change.Release();
                WinMgr::HideSavingAnimation();
                onComplete();
            });
        });
}

}  // namespace game
