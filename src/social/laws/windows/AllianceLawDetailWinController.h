/*
 * Declares the panel that shows one law in detail, with all the optional parts of the base display
 * switched on. Show and Hide are its entry points, and the active flag that they keep also answers
 * the base class's question whether to ignore events.
 */
#pragma once

#include "server/RequestLock.h"
#include "social/laws/windows/BaseAllianceLawWinController.h"

namespace game {

// The details of one law, beside the parliament's tree. Here leaders recommend a law to the whole alliance.
class AllianceLawDetailWinController final : public BaseAllianceLawWinController {
  public:
    AllianceLawDetailWinController()
        : BaseAllianceLawWinController({.hasCapstoneUI = true, .hasLeaderUI = true, .hasDonateButton = true}) {}

    void Show(AllianceLaw law, bool isCapstone);
    // With immediate set, the object is switched off without the shrinking animation.
    void Hide(bool immediate);
    void OnDisable() override;

  protected:
    bool IsCapstone() const override { return m_isCapstone; }
    // A panel that is shrinking away is still enabled, so it has to refuse taps and model changes
    // itself.
    bool IgnoreBaseEvents() const override { return !m_isActive; }
    void OneTimeInit() override;
    void InitPerLawLoc() override;
    void UpdateLevelText() override;
    void Step() override;

  private:
    void RequestHighlight(bool highlighted);
    void EndHighlightRequest();

    engine::Bound<engine::Label> detailTitleLabel{this, "detailTitleLabel"},
        lockedModifierLabel{this, "lockedModifierLabel"};
    engine::Bound<engine::Label> unlockRequirementsLabel{this, "unlockRequirementsLabel"};
    engine::Bound<engine::Label> leftLevelLabel{this, "leftLevelLabel"}, leftModifierLabel{this, "leftModifierLabel"};
    engine::Bound<engine::Label> rightLevelLabel{this, "rightLevelLabel"};
    engine::Bound<engine::Label> rightModifierLabel{this, "rightModifierLabel"};
    engine::Bound<engine::Button> donateButton{this, "donateButton"}, infoButton{this, "infoButton"};
    engine::Bound<engine::Button> leaderSelectButton{this, "leaderSelectButton"};
    engine::Bound<engine::Button> leaderDeselectButton{this, "leaderDeselectButton"},
        detailCloseButton{this, "detailCloseButton"};
    engine::Bound<engine::SceneObject> highlightLoadingSnake{this, "HighlightLoadingSnake"};

    // Both are set in Show before the law is loaded, because loading already asks IsCapstone which
    // state to apply.
    bool m_isCapstone = false, m_isActive = false;
    // Held from the tap until the answer, so that one recommendation is under way at a time.
    RequestLock m_highlightRequest;
};

}  // namespace game
