#include "ui/UpgradeWinController.h"

#include <algorithm>

#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "presentation/TKUIScaleHelper.h"
#include "ui/InfoBarController.h"
#include "ui/InfoBarData.h"
#include "ui/UIImageConfig.h"
#include "ui/UIMarkup.h"
#include "ui/UpgradeWinHelperBuilding.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrResources.h"
#include "world/EntityController.h"
#include "world/UpgradeHelper.h"

namespace game {

namespace {

constexpr engine::Vector2 ICON_ROOM{250, 230};

void ArrangeAgain(engine::SceneObject& object) {
    if (auto* arrangement = object.GetComponent<engine::Arrangement>()) arrangement->Reposition();
    if (auto* scroll = object.GetComponentInParent<engine::ScrollView>()) scroll->ResetPosition();
}

}  // namespace

PENDING("upgrades of expansions, troops, tactics, wonders, coalitions and masteries: a panel for each");

UpgradeWinController::UpgradeWinController() = default;
UpgradeWinController::~UpgradeWinController() = default;

void UpgradeWinController::Init() {
    WindowController::Init();
    // They survive the rows and slots that are made of them.
    for (Part* row : {&soloInfoBar, &largeInfoBar, &duoInfoBar, &upgradesSlot}) {
        (*row)->SetParent(&Object(), false);
        (*row)->SetActive(false);
    }
    iconParent = engine::SceneObject::Create("iconParent", iconSprite->Object().Parent());
    iconParent->SetLocalPosition(iconSprite->Object().LocalPosition());
    buildingHelper = std::make_unique<UpgradeWinHelperBuilding>(*this);
    m_panel = buildingHelper.get();
    Util::SetOnClick(upgradeButton, [this](auto&&...) { m_panel->Upgrade(); });
    Util::SetOnClick(instantButton, [this](auto&&...) { m_panel->Instant(); });
}

void UpgradeWinController::SetEntity(EntityController& target, bool useAlternateResource) {
    ec = &target;
    m_panel = buildingHelper.get();
    buildingHelper->SetBuilding(target, useAlternateResource);
}

void UpgradeWinController::SetEntities(const Entities& ecs, EntityController& target, bool useAlternateResource) {
    ec = &target;
    m_panel = buildingHelper.get();
    buildingHelper->SetBuildings(ecs, target, useAlternateResource);
}

void UpgradeWinController::UpdateUI(bool displayOnly) {
    if (!ec || !m_panel) return;
    Util::DestroyChildren(*upgradesGrid);
    m_panel->UpdateUI(displayOnly);
    UpdateUpgradeGridAndButtonFrame(displayOnly);
}

void UpgradeWinController::UpdateUpgradeGridAndButtonFrame(bool displayOnly) {
    PENDING("items: an upgrade that lies in the inventory is claimed in the place of the buttons");
    upgradeButtonContainer->SetActive(!displayOnly);
    m_framesToArrange = 2;
}

void UpgradeWinController::UpdateButtonLabels(bool hasCostDiscount, bool hasCitizenDiscount, bool offersActions) {
    const bool hasDiscount = offersActions && (hasCostDiscount || hasCitizenDiscount);
    discountContainer->SetActive(hasDiscount);
    if (!offersActions) return;
    percentOffContainer->SetActive(hasCostDiscount);
    upgradeLabel->Object().SetActive(!hasDiscount);
}

void UpgradeWinController::DisableAllUpgradeButtons() {
    upgradeButton->SetActive(false);
    instantButton->SetActive(false);
}

void UpgradeWinController::ShowRequirementLabelWithText(const std::string& text) {
    DisableAllUpgradeButtons();
    reqLabel->Object().SetActive(true);
    reqLabel->SetText(text);
}

void UpgradeWinController::ShowIcon(TagEnum kind, int level) {
    iconSprite->Object().SetActive(true);
    iconParent->SetActive(false);
    Util::SetUISprite(kind, level, *iconSprite, *iconParent, iconSprites, UIImageConfig::Get(kind).get(),
                      TKUIScaleHelperConfig::GetInfoScale(kind));
    Util::FitUISprite(*iconSprite, *iconParent, ICON_ROOM);
}

// A window that has only just been shown is laid out after this.
void UpgradeWinController::LateUpdate(float) {
    if (m_framesToArrange <= 0) return;
    --m_framesToArrange;
    for (Part* list : {&soloInfoBarGrid, &largeInfoBarGrid, &duoInfoBarGrid, &upgradesGrid, &buttonGrid})
        ArrangeAgain(**list);
}

bool UpgradeWinController::StorageCheck(int needAmount, TagEnum resourceKey) const {
    return needAmount < 1 ||
           !WinMgr::ExceedResourceCapacity(needAmount, resourceKey,
                                           {.objectName = ec->Name(), .objectLevel = ec->GetLevel() + 1});
}

void UpgradeWinController::AddXPDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate) const {
    const auto* upgrade = ec->Get<UpgradeHelper>();
    const int xp = upgrade ? upgrade->GetNextLevelAmount(TagEnum::XP) : 0;
    if (xp <= 0) return;
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_xp");
    row.title = std::string(UIMarkup::upgradeColor) + NumericFormatter::ToDelimitedString(xp);
    row.hideChange = true;
    row.spriteId = "icon_action_xp";
    AddInfoDataList(parent, rowTemplate, {&row, 1});
}

void UpgradeWinController::AddInfoDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate,
                                           std::span<const InfoBarData> rows) {
    for (const InfoBarData& data : rows) {
        auto* row = engine::AddChild(parent, rowTemplate)->GetComponent<InfoBarController>();
        if (row) row->SetData(data);
    }
}

}  // namespace game
