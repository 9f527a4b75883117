#pragma once

#include <vector>

#include "social/laws/windows/BaseAllianceLawWinController.h"

namespace game {

// One line between two places of a map or tree, in up to three straight pieces.
class CityHallLawPathController : public engine::Controller {
  public:
    void LoadSaveData(const LawPathConfig& layout);
    void SetLocked(bool isLocked);
    void Complete();

    AllianceLaw DestinationLawId = AllianceLaw::NONE;

  private:
    void Paint(engine::Color color);
    engine::BoundList<engine::Image> PathSprites{this, "piece"};
};

// A law in the tree of its branch. It begins with what the player saw last, and plays what has happened since.
class CityHallLawSlotController final : public BaseAllianceLawWinController {
  public:
    CityHallLawSlotController() : BaseAllianceLawWinController({.hasCapstoneUI = true, .hasDonateButton = true}) {}

    AllianceLaw LawId = AllianceLaw::NONE;  // none: a place that is still to come
    std::vector<engine::Ref<CityHallLawPathController>> Paths;

    void Init();

  protected:
    bool IsCapstone() const override { return Paths.empty() && IsLaw(m_law); }
    bool IgnoreBaseEvents() const override { return m_isComingSoon; }
    void OneTimeInit() override;
    void InitPerLawLoc() override { lawNameLabel->SetText(Config().GetDisplayName()); }
    void UpdateLevelText() override { lawLevelLabel->SetText(std::to_string(m_currentLevel)); }
    void UpdatePostreqs() override;
    void Step() override;
    void Reinit() override;
    void OnContributionAttemptComplete(uint16_t multiplier, int32_t crownBonus) override;

  private:
    void ShowDetails() const;

    engine::Bound<engine::Label> lawNameLabel{this, "lawNameLabel"}, lawLevelLabel{this, "lawLevelLabel"};
    engine::Bound<engine::SceneObject> detailsButton{this, "detailsButton"};
    engine::Bound<engine::Button> infoButton{this, "infoButton"}, donateButton{this, "donateButton"};
    bool m_isComingSoon = false;
};

// The tree of one branch. It is as large as its layout, and can be moved by a finger.
class CityHallLawsViewController final : public engine::Controller {
  public:
    void Show(AllianceBranch branch);
    AllianceBranch Branch() const { return m_branch; }
    CityHallLawSlotController* GetSlot(AllianceLaw law) const;  // null: the tree has no such law
    bool IsInLastColumn(AllianceLaw law) const;                 // of several
    void LookAt(AllianceLaw law, float covered = 0);            // so much of the view's right is covered

  private:
    CityHallLawSlotController& SlotAt(size_t index);
    CityHallLawPathController& TakePath();
    void Place(CityHallLawSlotController& slot, const LawSlotConfig& place);

    engine::Bound<engine::ScrollView> scroll{this, "treeScroll"};
    engine::Bound<engine::SceneObject> slotTemplate{this, "lawSlot"}, pathTemplate{this, "lawPath"};

    std::vector<engine::Ref<CityHallLawSlotController>> m_slots;
    std::vector<engine::Ref<CityHallLawPathController>> m_paths;
    size_t m_usedSlots = 0, m_usedPaths = 0;
    AllianceLaw m_lookedAt = AllianceLaw::NONE;
    float m_covered = 0;
    AllianceBranch m_branch = AllianceBranch::NONE;
};

}  // namespace game
