#pragma once

#include <cstdint>
#include <optional>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "player/client/ClientModel.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceResearchModel.h"
#include "world/market/windows/ResourcePurchaser.h"

namespace game {

enum class AllianceRank : int32_t;

// What a display has besides the law itself.
struct LawDisplayParts {
    bool hasCapstoneUI = false, hasLeaderUI = false, hasDonateButton = false;
};

// Base of all displays of one law: its card in the parliament, its details, its row in the summary.
//
// A change is played before it shows: the display keeps what it showed until then, and other changes wait. Model events
// only set flags, on which the display acts once a frame.
//
// The template has the states Locked, Unlocked, Active and MaxLevel, each with what it shows and hides; Highlighted and
// NotHighlighted; and, for the parts that the display has, Capstone and NotCapstone, Leader and NotLeader,
// CanContribute and CannotContribute.
class BaseAllianceLawWinController : public engine::Controller {
  public:
    explicit BaseAllianceLawWinController(LawDisplayParts parts) : m_parts(parts) {}

    void Update(float seconds) override;
    void OnDisable() override;
    AllianceLaw Law() const { return m_law; }

  protected:
    using Model = std::optional<AllianceLawModel>;  // none for a locked law

    // --- what each display answers
    virtual bool IsCapstone() const { return false; }
    virtual bool IsUserAlliance() const { return true; }
    virtual bool IgnoreBaseEvents() const { return false; }
    virtual void OneTimeInit() {}
    virtual void InitPerLawLoc() = 0;
    virtual void UpdateLevelText() = 0;
    virtual void UpdatePostreqs() {}
    virtual void Step() {}  // once a frame while nothing is played
    virtual void OnContributionAttemptComplete(uint16_t multiplier, int32_t crownBonus);
    virtual void Reinit();  // from the alliance's current data

    // --- the law on display
    void LoadLaw(AllianceLaw law, const AllianceLawModel* model);
    void InitLaw();
    const AllianceLawModel* CurrentModel() const;  // the alliance's own
    // Brings the display to the law's current points. What was won is played first.
    void ShowProgress(const AllianceLawModel& current);
    void PlayUnlock(const AllianceLawModel& current);
    void UpdateCostUI();
    bool ShowNewPrice();
    void UpdateHighlightUI(bool isHighlighted);
    void UpdateHighlightUI() { UpdateHighlightUI(IsHighlightDue()); }
    void ApplyState(const char* state);

    void SubscribeToBaseEvents();
    void UnsubscribeFromBaseEvents();
    void RecheckEverything() { m_highlightChanged = m_rankChanged = m_costChanged = true; }
    void TryDonate();
    void ShowInfoWin() const;

    const AllianceLawConfig& Config() const { return AllianceLawDataConfig::Current().GetLawConfig(m_law); }

    AllianceLaw m_law = AllianceLaw::NONE;
    Model m_lawModel;
    int32_t m_currentLevel = 0, m_lawProgress = 0;  // as they show
    ResourcePurchaser m_resourcePurchaser;

  private:
    enum class Playing : uint8_t { Nothing, Donation, Level, Unlock };

    void Play(Playing what, float seconds);
    void FinishPlaying();
    void StopPlaying();
    void OnProgressUpdated(bool immediate);
    void OnContributionAttemptFailed();
    void PlayMultiplier(uint16_t multiplier, int32_t crownBonus);
    void HideMultiplier();
    void PlayBurst(int32_t points) const;
    void CheckPendingEvents();
    bool IsHighlightDue() const;
    void UpdateNewLevelUI();
    void UpdateProgressBarUI();
    void UpdateLeaderUI();

    engine::Bound<engine::Image> lawIconSprite{this, "lawIconSprite"};
    engine::Bound<engine::ProgressBar> donationMeter{this, "donationMeter"};
    engine::Bound<engine::Label> progressLabel{this, "progressLabel"};
    engine::Bound<engine::Label> donateButtonLabel{this, "donateButtonLabel", engine::Need::Optional};
    engine::Bound<engine::Label> scrollMultiplierLabel{this, "scrollMultiplierLabel", engine::Need::Optional};
    engine::Bound<engine::Label> modifierBuffLabel{this, "ModifierBuffLabel", engine::Need::Optional};
    engine::Bound<engine::SceneObject> ScrollFXParticles{this, "ScrollFXParticles", engine::Need::Optional};
    engine::Bound<engine::SceneObject> flash{this, "flash", engine::Need::Optional};

    const LawDisplayParts m_parts;
    Playing m_playing = Playing::Nothing;
    float m_playTime = 0;
    int32_t m_donateCost = 0;
    TagEnum m_resourceTypeTag{};
    bool m_isInitted = false, m_canStoreResourceType = false, m_isHighlighted = false;
    bool m_highlightChanged = false, m_rankChanged = false, m_costChanged = false;
};

}  // namespace game
