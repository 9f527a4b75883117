/*
 * Drives the display of one law, from loading it to showing what contributions bring. LoadLaw
 * stores the law and a copy of its model, and InitLaw, which has to follow it, derives the level
 * and the states from them. A gain in points goes through ShowProgress and Play to FinishPlaying
 * and OnProgressUpdated, which may play a second stage for a new level before that level shows.
 * Update counts the playing time down, and handles the flags set by model events only while
 * nothing plays.
 */
#include "social/laws/windows/BaseAllianceLawWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Tween.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Touches.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/LastKnownLaws.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/RVGStateView.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

constexpr float DONATION_SECONDS = 0.45f, LEVEL_SECONDS = 0.4f, UNLOCK_SECONDS = 0.6f;

AllianceModel& OwnAlliance() {
    return Main::pm()->am;
}

// Half of the time goes into growing and half into returning to scale 1, so 0.4 seconds make two
// steps of 0.2.
void PopUp(engine::SceneObject& object, float size, float seconds) {
    engine::Tween::Scale(&object, {size, size, 1}, seconds / 2)
        .With(engine::Ease::QuadOut)
        .Then(engine::Tween::Scale(&object, {1, 1, 1}, seconds / 2));
}

}  // namespace

void BaseAllianceLawWinController::ApplyState(const char* state) {
    if (auto* states = GetComponent<RVGStateView>()) states->Apply(state);
}

const AllianceLawModel* BaseAllianceLawWinController::CurrentModel() const {
    return OwnAlliance().ResearchData.GetLawModel(m_law);
}

// --- the law on display

void BaseAllianceLawWinController::LoadLaw(AllianceLaw law, const AllianceLawModel* model) {
    // The one-time setup waits for the first load and runs before any text or state is set.
    if (!std::exchange(m_isInitted, true)) OneTimeInit();
    // Whatever still plays belongs to the former law, and its end would otherwise be applied to
    // the new one.
    StopPlaying();
    // The display keeps its own copy, so it can lag behind the alliance's data while a change is
    // played.
    m_lawModel = model ? Model(*model) : Model();
    m_law = law;
    if (!Config().GetSpriteId().empty()) Extensions::SetUISpriteNameUsingXmlId(lawIconSprite, Config().GetSpriteId());
    InitPerLawLoc();
    if (m_parts.hasCapstoneUI) ApplyState(IsCapstone() ? "Capstone" : "NotCapstone");
    UpdateHighlightUI();
}

void BaseAllianceLawWinController::InitLaw() {
    if (m_lawModel) {
        // The level isn't taken from the model but worked out from the total points, the same way
        // as in OnProgressUpdated.
        m_currentLevel = Config().GetLevelBasedOnTotalPoints(m_lawModel->Progress);
        UpdateNewLevelUI();
    } else {
        ApplyState("Locked");
    }
    // LoadLaw asked this before the level was worked out, and a law at its maximum level shows no
    // highlight, so the answer is renewed.
    UpdateHighlightUI();
    UpdateLeaderUI();
    UpdatePostreqs();
}

void BaseAllianceLawWinController::Reinit() {
    LoadLaw(m_law, CurrentModel());
    InitLaw();
}

void BaseAllianceLawWinController::UpdateNewLevelUI() {
    UpdateLevelText();
    const bool isComplete = m_currentLevel >= Config().GetMaxLevel();
    // With a maximum of 5, level 0 gives Unlocked, levels 1 to 4 give Active, and 5 gives
    // MaxLevel.
    ApplyState(isComplete ? "MaxLevel" : m_currentLevel == 0 ? "Unlocked" : "Active");
    UpdateCostUI();
    UpdateProgressBarUI();
}

void BaseAllianceLawWinController::UpdateProgressBarUI() {
    if (!m_lawModel) return;
    // Records the points that the player now sees. ShowProgress compares new data with this
    // number, so it must change only together with the bar.
    m_lawProgress = m_lawModel->Progress;
    const int32_t ofLevel = Config().GetPointTotalForThisLevel(m_currentLevel);
    // This also keeps the division below from having a zero divisor.
    if (ofLevel < 1) {  // complete
        progressLabel->SetText({});
        return donationMeter->SetValue(1);
    }
    const int32_t given = Config().GetPointsContributedToLevel(m_lawProgress, m_currentLevel);
    progressLabel->SetText(NumericFormatter::ToDelimitedString(given) + " / " +
                           NumericFormatter::ToDelimitedString(ofLevel));
    // 150 of 600 points fill a quarter of the bar. The cap matters while a new level is played,
    // when the points are still measured against the old level.
    donationMeter->SetValue(std::min(1.0f, static_cast<float>(given) / static_cast<float>(ofLevel)));
}

void BaseAllianceLawWinController::UpdateCostUI() {
    if (!m_parts.hasDonateButton || !m_lawModel) return;
    const PlayerModel& player = *Main::pm();
    ResourceEnum resource{};
    // The call also fills in the resource to pay with, so price and resource are always renewed
    // together.
    m_donateCost = AllianceLawMgr::GetResearchCostWithBonuses(m_law, resource);
    m_resourceTypeTag = ResourceEnumExtensions::ToTagEnum(resource);
    const bool canAfford = player.GetTotalStat(m_resourceTypeTag) >= m_donateCost;
    const std::string price = NumericFormatter::ToDelimitedString(m_donateCost);
    // A price that is too high only changes colour; the button stays usable, because a failed
    // attempt leads to the offer to buy the rest.
    donateButtonLabel->SetText((canAfford ? price : Extensions::Colorized(price, UIMarkup::errorColor)) +
                               UIMarkup::GetResourceTextIcon(m_resourceTypeTag));
    // Oil is the one resource that a player may not have yet; with any other the law can be
    // contributed to.
    m_canStoreResourceType = resource != ResourceEnum::OIL || player.GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) > 0;
    ApplyState(m_canStoreResourceType ? "CanContribute" : "CannotContribute");
}

// False if the player knows the price already.
bool BaseAllianceLawWinController::ShowNewPrice() {
    // The pair is copied first, since UpdateCostUI overwrites both members. A change of resource
    // counts as a new price even if the number stays the same.
    const std::pair shown{m_resourceTypeTag, m_donateCost};
    UpdateCostUI();
    return shown != std::pair{m_resourceTypeTag, m_donateCost};
}

// --- highlight and leaders

bool BaseAllianceLawWinController::IsHighlightDue() const {
    // A law at its maximum level doesn't show as highlighted, even while the alliance's data still
    // names it.
    return IsUserAlliance() && IsLaw(m_law) && OwnAlliance().ResearchData.HighlightedLaw == m_law &&
           m_currentLevel < Config().GetMaxLevel();
}

void BaseAllianceLawWinController::UpdateHighlightUI(bool isHighlighted) {
    // The pulse marks the change from not highlighted to highlighted, so repeated calls with the
    // same answer don't replay it.
    if (isHighlighted && !m_isHighlighted && flash) PopUp(Object(), 1.04f, UNLOCK_SECONDS);
    m_isHighlighted = isHighlighted;
    ApplyState(isHighlighted ? "Highlighted" : "NotHighlighted");
}

void BaseAllianceLawWinController::UpdateLeaderUI() {
    if (!m_parts.hasLeaderUI) return;
    const bool canLead =
        OwnAlliance().PlayerData.IsLeaderOrColeader() && m_lawModel && m_currentLevel < Config().GetMaxLevel();
    ApplyState(canLead ? "Leader" : "NotLeader");
}

// --- contributions

void BaseAllianceLawWinController::TryDonate() {
    if (!m_parts.hasDonateButton || IgnoreBaseEvents() || !m_canStoreResourceType) return;
    while (m_playing != Playing::Nothing) FinishPlaying();  // a quick second tap
    // If the price has changed since it was shown, this tap only updates the button, and the
    // player has to tap again to accept the new price.
    if (ShowNewPrice()) return;
    AllianceLawMgr::TryContributeToLaw(
        m_law,
        [self = engine::Ref(this)](uint16_t multiplier, int32_t bonus) {
            if (self) self->OnContributionAttemptComplete(multiplier, bonus);
        },
        [self = engine::Ref(this)] {
            if (self) self->OnContributionAttemptFailed();
        });
}

void BaseAllianceLawWinController::OnContributionAttemptComplete(uint16_t multiplier, int32_t crownBonus) {
    AudioMgr::Play(TagEnum::ui_claim_quest);
    PlayMultiplier(multiplier, crownBonus);
    // A multiplier of 5 with a bonus of 2 gives a burst of 7 particles.
    PlayBurst(multiplier + crownBonus);
    // The playing starts here if the alliance's data already holds the new points. Otherwise a
    // later call of ShowProgress finds the difference.
    if (const AllianceLawModel* current = CurrentModel()) ShowProgress(*current);
    // UpdateCostUI replaces the resource, so the one just paid with is kept for the comparison.
    const TagEnum paid = m_resourceTypeTag;
    UpdateCostUI();
    if (m_resourceTypeTag != paid) engine::Touches::ForgetClicks();  // a quick second tap doesn't spend crowns
}

void BaseAllianceLawWinController::PlayMultiplier(uint16_t multiplier, int32_t crownBonus) {
    if (!scrollMultiplierLabel) return;
    constexpr float SECONDS = 0.9f, WAY = 46;
    scrollMultiplierLabel->SetText(MiscMessageMgr::GetWithLoc("multiplier", multiplier));
    if (modifierBuffLabel)
        modifierBuffLabel->SetText(crownBonus < 1 ? std::string() : "+" + std::to_string(crownBonus));
    engine::SceneObject& popup = scrollMultiplierLabel->Object();
    popup.SetActive(true);
    scrollMultiplierLabel->UpdateAnchors();  // while hidden it isn't laid out
    const engine::Vector3 start = popup.LocalPosition();
    engine::Tween::Run(&popup, "multiplier", SECONDS, [&popup, start](float share) {
        // Halfway through, the popup is 23 units above its start. The last step puts it back, so
        // that the next one rises from the same place.
        popup.SetLocalPosition(share >= 1 ? start : start + engine::Vector3{0, WAY * share, 0});
    }).OnComplete([self = engine::Ref(this)] {
        if (self) self->HideMultiplier();
    });
}

void BaseAllianceLawWinController::HideMultiplier() {
    if (scrollMultiplierLabel) scrollMultiplierLabel->Object().SetActive(false);
    if (modifierBuffLabel) modifierBuffLabel->SetText({});
}

// A particle for each point.
void BaseAllianceLawWinController::PlayBurst(int32_t points) const {
    if (!ScrollFXParticles) return;
    static const TagEnum s_effect = Tag::GetTagFromString("alliance_law_points");
    engine::SceneObject* burst = ParticleEffectsMgr::Play(s_effect, {}, 1);
    if (!burst) return;
    burst->SetParent(ScrollFXParticles.Get(), false);
    burst->SetLocalPosition({});
    burst->SetLayer(ScrollFXParticles->Layer(), true);
    burst->GetComponentInChildren<engine::ParticleEmitter>()->Emit(points);
}

// If the player has too little, offers to buy the rest. Otherwise shows a banner and refreshes the law.
void BaseAllianceLawWinController::OnContributionAttemptFailed() {
    // The attempt may have failed because the price on display was out of date, and then showing
    // the new one is answer enough.
    if (ShowNewPrice()) return;
    const int32_t missing = m_donateCost - Main::pm()->GetTotalStat(m_resourceTypeTag);
    // The player could have paid, so there is nothing to buy and the cause lies elsewhere. With a
    // cost of 500 and 380 in hand, 120 would be missing and the popup would offer that amount.
    if (missing <= 0) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_law_fail"));
        return Reinit();
    }
    m_resourcePurchaser.ShowPopup(missing, m_resourceTypeTag, "alliancelaws", std::string(ToText(m_law)),
                                  m_currentLevel,
                                  [self = engine::Ref(this)] {
                                      // After the purchase the attempt starts over, with the check
                                      // of the price included.
                                      if (self) self->TryDonate();
                                  },
                                  {});
}

// --- changes are played, and shown when that ends

void BaseAllianceLawWinController::ShowProgress(const AllianceLawModel& current) {
    m_lawModel = current;
    // Fewer points than shown are no reason to celebrate, so they are applied at once. Equal
    // points change nothing.
    if (current.Progress < m_lawProgress) return OnProgressUpdated(true);
    if (current.Progress > m_lawProgress) Play(Playing::Donation, DONATION_SECONDS);
}

void BaseAllianceLawWinController::PlayUnlock(const AllianceLawModel& current) {
    // The model is stored now but the display stays locked until the end of playing, when InitLaw
    // reads it.
    m_lawModel = current;
    Play(Playing::Unlock, UNLOCK_SECONDS);
}

void BaseAllianceLawWinController::Play(Playing what, float seconds) {
    m_playing = what;
    m_playTime = seconds;
    // The time is already set, so a template without a flash still waits just as long before the
    // change shows.
    if (!flash) return;
    PopUp(Object(), what == Playing::Donation ? 1.02f : 1.06f, seconds);
    flash->SetActive(true);
    engine::Tween::Value<float>(flash.Get(), "flash", 0.8f, 0, seconds, [object = flash.Get()](const float& alpha) {
        if (auto* image = object->GetComponent<engine::Image>()) image->SetColor(image->GetColor().WithAlpha(alpha));
    }).OnComplete([object = flash.Get()] { object->SetActive(false); });
}

void BaseAllianceLawWinController::StopPlaying() {
    m_playing = Playing::Nothing;
    if (flash) flash->SetActive(false);
    Object().SetLocalScale({1, 1, 1});
    HideMultiplier();
}

void BaseAllianceLawWinController::FinishPlaying() {
    // The state is cleared before the switch because OnProgressUpdated may start the level stage;
    // clearing it afterwards would wipe that out. This is also why TryDonate calls this in a loop.
    switch (std::exchange(m_playing, Playing::Nothing)) {
        case Playing::Donation:
            return OnProgressUpdated(false);
        case Playing::Level:
            return OnProgressUpdated(true);
        case Playing::Unlock:
            return InitLaw();
        case Playing::Nothing:
            return;
    }
}

// Say level 2 shows and the points reach level 3. After the donation stage immediate is false, so
// the level stage is played and 2 stays on display. The end of that stage calls this again with
// immediate set, and then 3 shows.
void BaseAllianceLawWinController::OnProgressUpdated(bool immediate) {
    if (!m_lawModel) return;
    const int32_t level = Config().GetLevelBasedOnTotalPoints(m_lawModel->Progress);
    if (level == m_currentLevel) {
        UpdateCostUI();
    } else if (immediate) {
        m_currentLevel = level;
        // Whether a highlight or the leader buttons are due depends on the level, so all checks
        // are repeated on the next free frame.
        RecheckEverything();
        UpdateNewLevelUI();
        UpdatePostreqs();
    } else {
        AudioMgr::Play(TagEnum::ui_claim_quest);
        Play(Playing::Level, LEVEL_SECONDS);
    }
    UpdateProgressBarUI();
}

void BaseAllianceLawWinController::Update(float seconds) {
    if (m_playing != Playing::Nothing) {
        m_playTime -= seconds;
        if (m_playTime <= 0) FinishPlaying();
        // Events wait at least until the next frame, even if the playing has just ended, since its
        // end may have started another stage.
        return;
    }
    if (!m_isInitted || IgnoreBaseEvents()) return;
    CheckPendingEvents();
    Step();
}

void BaseAllianceLawWinController::OnDisable() {
    Controller::OnDisable();
    if (m_isInitted) StopPlaying();
    UnsubscribeFromBaseEvents();
}

// --- events

void BaseAllianceLawWinController::SubscribeToBaseEvents() {
    // Makes repeated calls harmless: the details panel subscribes again for each law it shows, and
    // handlers would otherwise pile up.
    UnsubscribeFromBaseEvents();
    PlayerModel& player = *Main::pm();
    // The handler reads the law when the event comes, so it is right even if the display changes
    // its law after subscribing. The flag is only ever added to, so a later unrelated event can't
    // cancel an earlier one.
    player.am.ResearchData.HighlightedLawUpdated.Add({this, [this](const LawHighlightEventArgs& change) {
                                                          m_highlightChanged |=
                                                              change.HighlightedLawId.TouchesValue(m_law);
                                                      }});
    if (m_parts.hasLeaderUI)
        player.am.PlayerData.AllianceRankChanged.Add(
            {this, [this](AllianceRank before, AllianceRank now) { m_rankChanged |= before != now; }});
    if (!m_parts.hasDonateButton) return;
    // The level of this one law affects the price of contributing to the others, so the law on
    // display doesn't matter here.
    player.am.ResearchData.LawLevelUpdated.Add({this, [this](const LawProgressEventArgs& change) {
                                                    m_costChanged |= change.LawId == AllianceLaw::AR_LEGAL_COSTS;
                                                }});
    player.CurrencyChanged.Add({this, [this](const ClientModel::CurrencyChangeEventArgs&) { m_costChanged = true; }});
    player.am.PlayerData.ResearchContributionsUpdated.Add({this, [this](int32_t, int32_t) { m_costChanged = true; }});
}

void BaseAllianceLawWinController::UnsubscribeFromBaseEvents() {
    PlayerModel* player = Main::pm();
    // Displays can be disabled while there is no player, and then there are no events to leave.
    if (!player) return;
    player->am.ResearchData.HighlightedLawUpdated.RemoveOwner(this);
    player->am.ResearchData.LawLevelUpdated.RemoveOwner(this);
    player->am.PlayerData.AllianceRankChanged.RemoveOwner(this);
    player->am.PlayerData.ResearchContributionsUpdated.RemoveOwner(this);
    player->CurrencyChanged.RemoveOwner(this);
}

void BaseAllianceLawWinController::CheckPendingEvents() {
    // The flag is cleared even if the highlight turns out the same. Only a visible difference is
    // recorded as known and drawn.
    if (std::exchange(m_highlightChanged, false) && IsHighlightDue() != m_isHighlighted) {
        AllianceLawMgr::LastKnownData().UpdateLastKnownHighlighted(OwnAlliance().ResearchData.HighlightedLaw);
        UpdateHighlightUI();
    }
    if (std::exchange(m_rankChanged, false)) UpdateLeaderUI();
    if (std::exchange(m_costChanged, false)) UpdateCostUI();
}

void BaseAllianceLawWinController::ShowInfoWin() const {
    if (!IgnoreBaseEvents()) WinMgr::ShowInfoWinAllianceLaw(static_cast<int>(m_law), IsUserAlliance());
}

}  // namespace game
