/*
 * Finds the template for a kind of bar, and fills a bar with its icon and a row of citizens'
 * heads. SetSizeClass has to come before SetSprite, which takes its scale from the flag that is
 * set and changes no picture when none is. The heads are copies of workerSlot, which stays in the
 * grid as a hidden pattern, so clearing has to spare it. SetWorkers and ToggleWorkers do nothing
 * on a bar that lacks the grid or the slot.
 */
#include "ui/overlays/ProgressBarController.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

const engine::TemplateComponent<ProgressBarController> s_progressBar("ProgressBarController");

struct BarTemplate {
    TagEnum type;
    std::string_view name;
};
constexpr BarTemplate BAR_TEMPLATES[] = {
    {TagEnum::progress_bar_troop, "progressBarTroops"},
    {TagEnum::progress_bar_defender, "progressBarDefenders"},
    {TagEnum::progress_bar_research, "progressBarResearch"},
    {TagEnum::progress_bar_university, "progressBarUniversity"},
    {TagEnum::progress_bar_expedition, "progressBarExpedition"},
    {TagEnum::progress_bar_cooldown, "progressBarCooldown"},
    {TagEnum::progress_bar_wonder, "progressBarWonder"},
    {TagEnum::progress_bar_hire, "progressBarHire"},
    {TagEnum::deploy_timer, "deployTimer"},
};

struct SizeClass {
    std::string_view name;
    // Points to the member, so that one table serves both for setting the flags and for reading
    // them.
    bool ProgressBarController::*flag;
    float scale;
};
constexpr SizeClass SIZE_CLASSES[] = {
    // the first that is set counts
    {"isSpriteLarge", &ProgressBarController::isSpriteLarge, 0.9f},
    {"isSpriteSpell", &ProgressBarController::isSpriteSpell, 0.9f},
    {"isSpriteBook", &ProgressBarController::isSpriteBook, 0.75f},
    {"isSpriteMedium", &ProgressBarController::isSpriteMedium, 0.75f},
    {"isSpriteSmall", &ProgressBarController::isSpriteSmall, 0.35f},
};

// Returns the tactic's picture at the home player's level.
std::string FindSpellPicture(const std::string& spell) {
    // The spell's name is read as a tag here; level 1 serves while there is no player.
    const TagEnum kind = Tag::GetTagFromString(spell);
    return Util::GetSpellSpriteName(kind, Main::pm() ? Main::pm()->GetSpellLevel(kind) : 1);
}

}  // namespace

std::string_view ProgressBarController::GetTemplate(TagEnum type) {
    for (const auto& [known, name] : BAR_TEMPLATES)
        if (known == type) return name;
    // Kinds that aren't in the table, progress_bar_default among them, share this one.
    return "progressBar";
}

// A name that is not in the table clears all five flags.
void ProgressBarController::SetSizeClass(std::string_view flag) {
    for (const SizeClass& size : SIZE_CLASSES) this->*size.flag = size.name == flag;
}

void ProgressBarController::SetSprite(const std::string& name) {
    if (!itemSprite) return;
    // This comes before the comparison, so that a hidden icon shows again even if its name is
    // unchanged.
    SetSpriteActive(true);
    if (name == itemSprite->SpriteName()) return;
    for (const SizeClass& size : SIZE_CLASSES) {
        if (!(this->*size.flag)) continue;
        Extensions::SetUISpriteNameUsingXmlId(itemSprite,
                                              isSpriteSpell && !isSpriteLarge ? FindSpellPicture(name) : name);
        itemSprite->MakePixelPerfect(size.scale);
        constexpr float LARGEST = 84;  // portraits would cover the bar
        // The longer side as it is drawn, with the local scale. A side of 105 gives the factor 84
        // / 105 = 0.8 for width and height alike, so the picture keeps its proportions.
        const float side = std::max(itemSprite->Width(), itemSprite->Height()) * itemSprite->Object().LocalScale().x;
        if (side > LARGEST) itemSprite->SetSize(itemSprite->Size() * (LARGEST / side));
        return;
    }
}

void ProgressBarController::SetSpriteActive(bool active) {
    Util::SetActive(itemSprite.Get(), active);
    Util::SetActive(backSprite.Get(), active);
    Util::SetActive(item2Sprite.Get(), active);
}

void ProgressBarController::SetWorkers(const EntityController& job) {
    if (!workerGrid || !workerSlot) return;
    // A pooled bar may still hold the heads of its last job, which would otherwise stay beside the
    // new ones.
    ClearWorkers();
    workerSlot->SetActive(false);
    for (const auto& citizen : CitizenManager::GetCitizensOnJob(job)) {
        if (!citizen) continue;
        engine::SceneObject* slot = engine::AddChild(*workerGrid, *workerSlot);
        const engine::SceneObject* head = slot->FindDescendant("headSprite");
        if (auto* picture = head ? head->GetComponent<engine::Image>() : nullptr)
            Extensions::SetUISpriteNameUsingXmlId(
                picture, citizen->GetGender() == TagEnum::Male ? "malecitizen" : "femalecitizen");
        slot->SetActive(true);
    }
    RepositionWorkers();
}

void ProgressBarController::ClearWorkers() {
    if (workerGrid) Util::DestroyChildren(*workerGrid, true, 1);
}

void ProgressBarController::ToggleWorkers(bool onoff) {
    if (!workerGrid || !workerSlot) return;
    workerGrid->SetActive(onoff);
    RepositionWorkers();
}

bool ProgressBarController::HasWorkers() const {
    // The pattern slot is a child too: two citizens make three children, and a count of one means
    // nobody.
    return workerGrid && workerSlot && workerGrid->ChildCount() > 1;
}

void ProgressBarController::RepositionWorkers() {
    // The grid is used unchecked, so callers test it first. The row is only marked here for a new
    // layout.
    if (auto* row = workerGrid->GetComponent<engine::Arrangement>()) row->repositionNow = true;
}

}  // namespace game
