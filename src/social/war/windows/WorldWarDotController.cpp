/*
 * Draws the sign of one territory on the war's map and moves it when the territory is selected.
 * Init takes the sign and SetPlayer a participant; both end in InitUI, which sets up the still
 * picture, while UpdateUI redraws it from m_currentStarCount, the stars drawn so far. That count
 * lags behind m_dot->stars when new stars arrive, and PlayUpdateSequence starts a task that raises
 * it one by one. While the task runs, m_playingSequence keeps InitStars and InitSprite from giving
 * the result away. The flag isSelecting is shared by all dots and holds back taps while a sign
 * rises.
 */
#include "social/war/windows/WorldWarDotController.h"

#include "app/loading/WinMgrLoading.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Templates.h"
#include "engine/ui/WorldWidgets.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/audio/AudioMgr.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

// What a dot shows. Its effects are in WorldWarDotEffects.cpp.
namespace game {
namespace {

const engine::TemplateComponent<WarDotInfo> s_warDotInfo("WarDotInfo");

using engine::Color;
using engine::Vector3;
using enum WorldWarState;

constexpr Color GOOD_GUY{0.58f, 0.70f, 0.97f}, BAD_GUY{0.87f, 0.54f, 0.54f};
constexpr Color GOOD_LEVEL{0.25f, 0.5f, 1}, BAD_LEVEL{1, 0, 0};
constexpr float TWEEN_SECONDS = 0.25f;
constexpr int32_t MOST_STARS = 5;

// How a base stands on each size of map, and how far it rises when it is selected.
struct DotLayout {
    // Positions and scales apply to spriteContainer, not to the territory itself. markHeight is
    // where UpdateSword puts the window's attack mark above the sign.
    Vector3 place, raisedPlace;
    float scale, raisedScale, markHeight;
};
constexpr DotLayout LAYOUTS[] = {
    {{0, 0.1f, -0.1f}, {0, 0.45f, -0.1f}, 1.4f, 1.9f, 1.2f},
    {{0, 0.1f, -0.1f}, {0, 0.4f, -0.1f}, 1.2f, 1.7f, 1},
    {{}, {0, 0.25f, 0}, 1, 1.5f, 0.8f},
};

// The map's numeric value picks the row, and a value past the table takes the last one: with three
// rows, a value of 4 becomes min(4, 2) = 2. A new map size therefore works without a row of its
// own, but its row must stand at its enum value.
const DotLayout& CurrentLayout() {
    const auto map = static_cast<size_t>(WorldWarMgr::GetMap());
    return LAYOUTS[std::min(map, std::size(LAYOUTS) - 1)];
}

bool IsPlanningDay() {
    return WorldWarMgr::GetState() == PLANNING_DAY;
}

void SetAlpha(engine::Widget& widget, float alpha) {
    widget.SetColor(widget.GetColor().WithAlpha(alpha));
}

}  // namespace

// m_window and m_info must be set before InitUI, which reads the sign at once. With no participant
// yet, InitUI shows a neutral territory without base, rank or star slots.
void WorldWarDotController::Init(engine::SceneObject& info, WorldWarWinController& window) {
    constexpr float REACH = 3;  // extent of the raised sign, with its name
    m_window = &window;
    m_info = info.GetComponent<WarDotInfo>();
    info.SetParent(&Object(), false);
    info.SetName(Object().Name());
    // Those further down the map stand before the others.
    auto* host = info.GetOrAddComponent<engine::WorldWidgets>();
    host->SetDepthOffset(Object().LocalPosition().y * 0.01f);
    host->reach = REACH;
    host->zooms = true;
    info.SetLayer(WorldWarWinController::LAYER);
    Util::SetOnClick(&info, engine::Callback<>(this, [this] { OnTap(); }));
    InitUI();
}

// Clearing m_spriteInit makes the next InitSprite choose the picture, place and scale afresh for
// whoever comes next. The widgets are made transparent and stay so, because UpdateZoomVisibility
// does nothing without a participant.
void WorldWarDotController::Reset() {
    m_dot = nullptr;
    m_spriteInit = false;
    for (const Effect* effect : {&m_smokeParticle, &m_damageSmokeParticle}) HideEffect(*effect);
    for (engine::Widget* widget :
         {static_cast<engine::Widget*>(m_info->label.Get()), static_cast<engine::Widget*>(m_info->levelLabel.Get()),
          static_cast<engine::Widget*>(m_info->levelSprite.Get()),
          static_cast<engine::Widget*>(m_info->donationSprite.Get()),
          static_cast<engine::Widget*>(m_info->strongholdDonationSprite.Get())})
        SetAlpha(*widget, 0);
}

void WorldWarDotController::SetPlayer(WorldWarDot participant) {
    m_dot = std::move(participant);
    // Outside a sequence the drawn count jumps to the real one, so stars won before this call
    // appear without animation. PlayUpdateSequence has work to do when m_dot->stars rises
    // afterwards. During a sequence the count belongs to the task and is left alone.
    if (!m_playingSequence) m_currentStarCount = m_dot->stars;
    ShowName();
    const bool isGood = m_dot->IsGoodGuy(), isOwn = m_dot->IsPlayer();
    // Allies other than the player are tinted on battle day, enemies on planning day; in the other
    // cases the base keeps the default colour.
    const bool isTinted = isGood ? WorldWarMgr::GetState() == BATTLE_DAY && !isOwn : IsPlanningDay();
    m_info->sprite->SetColor(isTinted ? (isGood ? GOOD_GUY : BAD_GUY) : Color());
    m_info->levelSprite->SetColor(isGood ? GOOD_LEVEL : BAD_LEVEL);
    m_info->levelLabel->SetText(std::to_string(WorldWarMgr::GetRank(*m_dot)));
    InitUI();
}

// On planning day everybody has a name, later only the player and the enemies.
void WorldWarDotController::ShowName() {
    const bool isGood = m_dot->IsGoodGuy(), isOwn = m_dot->IsPlayer();
    const bool isShown = isOwn || !isGood || IsPlanningDay();
    Util::SetActive(m_info->label, isShown);
    if (!isShown) return;
    // Reset has made the label transparent, and UpdateZoomVisibility sets the alpha of the
    // player's own label alone, so the names of the others need their colour back here.
    m_info->label->SetColor({});
    m_info->label->SetText(Extensions::Colorized(m_dot->Name(), isOwn    ? UIMarkup::playerColor
                                                                : isGood ? UIMarkup::goodColor
                                                                         : UIMarkup::badColor));
}

void WorldWarDotController::InitUI() {
    Util::SetActive(m_info->levelLabel, m_dot != nullptr);
    ShowTeamColor();
    InitStars();
    InitSprite();
    m_info->starSlotsContainer->SetActive(!IsPlanningDay());
    m_info->starsContainer->SetActive(!IsPlanningDay());
}

// The player is tested before the allies, or the ally colour would hide which base is the player's
// own. A territory without a sprite component is passed over.
void WorldWarDotController::ShowTeamColor() {
    const auto color = !m_dot               ? GlobalVars::WorldWarNeutralColor
                       : m_dot->IsPlayer()  ? GlobalVars::WorldWarPlayerColor
                       : m_dot->IsGoodGuy() ? GlobalVars::WorldWarGoodGuyColor
                                            : GlobalVars::WorldWarBadGuyColor;
    if (auto* territory = GetComponent<engine::Sprite>()) territory->SetColor(color);
}

void WorldWarDotController::UpdateUI() {
    if (!m_dot) return;
    UpdateStars();
    UpdateSprite();
    UpdateSpyIcons();
}

// --- stars

void WorldWarDotController::InitStars() {
    // During a sequence this would light every star at once and leave none for UpdateStars to find
    // as new.
    if (m_playingSequence) return;
    for (const auto& slot : m_info->starSlots) slot->Object().SetActive(m_dot != nullptr);
    WarUI::ShowStars(m_info->stars, m_dot ? m_dot->stars : 0);
}

// Lights the first m_currentStarCount stars, but no more than the participant really has: with 3
// drawn and 5 won, stars 0 to 2 are lit. A star that was off until now gets a burst and sounds,
// except on planning day. The old active state has to be read before SetActive overwrites it.
void WorldWarDotController::UpdateStars() {
    constexpr int32_t THREE = 3;
    for (const auto& slot : m_info->starSlots) slot->Object().SetActive(true);
    for (size_t i = 0; i < m_info->stars.size(); ++i) {
        engine::SceneObject& star = m_info->stars[i]->Object();
        const bool isWon = static_cast<int32_t>(i) < std::min(m_currentStarCount, m_dot->stars);
        const bool isNew = isWon && !star.IsActiveSelf();
        star.SetActive(isWon);
        if (!isNew || IsPlanningDay()) continue;
        PlayStarBurst(star);
        // The special sounds go by the count now drawn. Since the sequence adds one star at a
        // time, each is heard as its own star lights up, together with the common star sound.
        if (m_currentStarCount == THREE) AudioMgr::Play(TagEnum::three_star);
        if (m_currentStarCount == MOST_STARS) AudioMgr::Play(TagEnum::five_star);
        AudioMgr::Play(TagEnum::ww_star);
    }
}

// While a sequence runs this does nothing, since the task rereads m_dot->stars in each round and
// picks up further stars itself. With no new stars the sign is simply redrawn.
void WorldWarDotController::PlayUpdateSequence() {
    if (m_dot && !m_playingSequence && m_currentStarCount < m_dot->stars)
        StartTask(UpdateSequence());
    else if (!m_playingSequence)
        UpdateUI();
}

// Waits until the world is populated and the loading window is gone, then pauses once more before
// the first star. From 1 star to 3, the second star comes after 0.9 + 0.9 = 1.8 seconds and the
// third 0.9 seconds later.
engine::Task WorldWarDotController::UpdateSequence() {
    constexpr double SECONDS = 0.9;
    m_playingSequence = true;
    while (!GlobalVars::isWorldFinishedPopulating || WinMgr::IsLoadingWinActive()) co_await engine::NextFixedStep();
    co_await engine::Seconds(SECONDS);
    while (m_dot && m_currentStarCount < m_dot->stars) {
        co_await engine::Seconds(SECONDS);
        // Reset may have removed the participant during the wait, and UpdateSprite would then read
        // a null m_dot.
        if (!m_dot) break;
        ++m_currentStarCount;
        // PlayDamage compares the count with the star requirements, so it must follow the
        // increment.
        PlayDamage();
        UpdateUI();
    }
    m_playingSequence = false;
}

// A hidden map ends the sequence; it begins anew with the next refresh.
void WorldWarDotController::OnDisable() {
    // If the flag stayed set, PlayUpdateSequence, InitStars and InitSprite would all return
    // without doing their work.
    m_playingSequence = false;
}

// --- the base

void WorldWarDotController::ShowPicture(int32_t stars) {
    // The name depends on the participant's age and the stars: age 7 gives WorldWar_Age7, and
    // WorldWar_Age7_Damage from ContentionStarReq on. From ConquerStarReq on, all ages share the
    // destroyed picture. A participant must be set.
    constexpr float SIZE = 0.006f;  // of the picture, in the sign's lengths
    const WorldWarConfig& config = WorldWarMgr::GetConfig();
    std::string picture = "WorldWar_Destroyed";
    if (stars < config.ConquerStarReq)
        picture = "WorldWar_Age" + std::to_string(m_dot->clanMember.age) +
                  (stars >= config.ContentionStarReq ? "_Damage" : "");
    // An unchanged picture ends the work here. A new one has to be set before MakePixelPerfect,
    // because the size follows from the picture.
    if (m_info->sprite->SpriteName() == picture) return;
    Extensions::SetUISpriteNameUsingXmlId(m_info->sprite, picture);
    m_info->sprite->MakePixelPerfect(SIZE);
    m_info->sprite->Object().SetLocalPosition({0, -0.5f, 0});
}

void WorldWarDotController::InitSprite() {
    if (m_playingSequence) return;
    Util::SetActive(m_info->sprite, m_dot != nullptr);
    if (!m_dot) {
        Util::SetActive(m_info->donationSprite, false);
        Util::SetActive(m_info->strongholdDonationSprite, false);
        m_info->spyContainer->SetActive(false);
        return;
    }
    // Runs once after each Reset. Later refreshes must not touch place and scale, or they would
    // drop a selected base that Raise has lifted; changes of the picture then come from
    // UpdateSprite.
    if (!std::exchange(m_spriteInit, true)) {
        ShowPicture(m_dot->stars);
        m_info->spriteContainer->SetLocalPosition(CurrentLayout().place);
        m_info->spriteContainer->SetLocalScale(CurrentLayout().scale);
    }
    UpdateDonationSigns();
    UpdateSpyIcons();
}

void WorldWarDotController::UpdateSprite() {
    const WorldWarConfig& config = WorldWarMgr::GetConfig();
    // The heavier state is tested first and replaces the damage smoke, so the two do not burn
    // together. Both tests use the drawn count, which keeps smoke in step with the stars.
    if (m_currentStarCount >= config.ConquerStarReq) {
        HideEffect(m_damageSmokeParticle);
        ShowEffect(m_smokeParticle, TagEnum::world_war_node_smoke);
    } else if (m_currentStarCount >= config.ContentionStarReq) {
        ShowEffect(m_damageSmokeParticle, TagEnum::world_war_damage_node_smoke);
    }
    ShowPicture(m_currentStarCount);
    UpdateDonationSigns();
}

// On planning day a sign tells that an ally still has room for troops, another one for tactics.
void WorldWarDotController::UpdateDonationSigns() {
    bool takesTroops = false, takesTactics = false;
    if (IsPlanningDay() && m_dot->IsGoodGuy() && !m_dot->IsPlayer()) {
        // Donations still pending count as given, so the sign goes out before they are confirmed.
        // With room for 40, 30 given and 10 pending, 40 < 40 is false and no sign is shown.
        const WarUI::Room given = WarUI::CountDonated(*m_dot, WarUI::RoomRule::ByLevel);
        const WarUI::Room pending = WarUI::CountPending(m_dot->position);
        takesTroops = given.troops + pending.troops < m_dot->totalDonatedTroops;
        takesTactics = given.tactics + pending.tactics < m_dot->totalDonatedTroopSpells;
    }
    Util::SetActive(m_info->donationSprite, takesTroops);
    Util::SetActive(m_info->strongholdDonationSprite, takesTactics);
}

// An unspied base shows the container if it is the player's target, with the notification panel
// inside. A spied enemy shows it as well, but the spied mark appears there only when the base is
// not the target. This reads m_dot without a test, so callers check it first.
void WorldWarDotController::UpdateSpyIcons() {
    const bool isEnemy = !m_dot->IsGoodGuy(), isTarget = isEnemy && WorldWarMgr::DoesTargetMatchMyRank(*m_dot);
    const bool isSpied = m_dot->spyData != nullptr;
    m_info->spyContainer->SetActive(isSpied ? isEnemy : isTarget);
    m_info->notifPanel->SetActive(!isSpied && isTarget);
    m_info->spiedContainer->SetActive(isSpied && isEnemy && !isTarget);
    engine::SceneObject* pulse = m_info->spyAnim;
    const bool pulses = !isSpied && isTarget && !hasBeenSelected;
    // A scale of exactly 1 means that no pulse is under way; without this test each refresh would
    // stack another tween on the sign. Select sets hasBeenSelected, which ends the pulse for good.
    if (pulses && pulse->LocalScale().x == 1) {
        constexpr float SECONDS = 0.6f, GROWN = 1.15f;
        engine::Tween::Scale(pulse, {GROWN, GROWN, 1}, SECONDS).With(engine::Ease::SineInOut).Loop(-1, true);
    } else if (!pulses) {
        engine::Tween::StopAll(pulse);
        pulse->SetLocalScale(1);
    }
}

// --- how near the camera is

void WorldWarDotController::UpdateZoomVisibility(float alpha) {
    if (!m_dot) return;
    const bool isQuietAlly = m_dot->IsGoodGuy() && m_window->GetSelectedDotController() != this && !IsPlanningDay();
    const float levelAlpha = isQuietAlly || m_dot->stars >= MOST_STARS ? 0 : alpha;
    SetAlpha(*m_info->levelLabel, m_dot->IsPlayer() ? alpha : levelAlpha);
    SetAlpha(*m_info->levelSprite, m_dot->IsPlayer() ? alpha : levelAlpha);
    SetAlpha(*m_info->donationSprite, alpha);
    SetAlpha(*m_info->strongholdDonationSprite, alpha);
    const float starAlpha = IsPlanningDay() || (isQuietAlly && !m_dot->IsPlayer()) ? 0 : alpha;
    for (const auto* list : {&m_info->starSlots, &m_info->stars})
        for (const auto& star : *list) SetAlpha(*star, starAlpha);
    m_info->label->Object().SetLocalPosition({0, 0.36f, -0.1f});
    if (m_dot->IsPlayer()) SetAlpha(*m_info->label, alpha);
}

// --- selection

void WorldWarDotController::Raise(bool isRaised) {
    constexpr float HEIGHT = -0.6f;  // above the other dots
    const DotLayout& layout = CurrentLayout();
    engine::SceneObject& node = Object();
    Vector3 place = node.LocalPosition();
    place.z = isRaised ? HEIGHT : 0;
    // The callback may outlive the dot, hence the weak reference. When the rise ends taps are
    // allowed again, and if the window has meanwhile selected another dot, this one goes down by
    // itself.
    engine::Tween::Move(&node, place, TWEEN_SECONDS).OnComplete([self = engine::Ref(this), isRaised] {
        if (!self || !isRaised) return;
        isSelecting = false;
        if (self->m_window->GetSelectedDotController() != self.Get()) self->Raise(false);
    });
    const float scale = isRaised ? layout.raisedScale : layout.scale;
    engine::SceneObject* base = m_info->spriteContainer;
    engine::Tween::Scale(base, {scale, scale, scale}, TWEEN_SECONDS).With(engine::Ease::BackOut);
    engine::Tween::Move(base, isRaised ? layout.raisedPlace : layout.place, TWEEN_SECONDS);
    engine::Tween::Move(m_info->textContainer, {0, isRaised ? layout.raisedPlace.y : 0, 0}, TWEEN_SECONDS);
}

void WorldWarDotController::Select() {
    // Both flags are set first: the end of Raise clears isSelecting, and UpdateSpyIcons below
    // reads hasBeenSelected to stop the pulse.
    isSelecting = hasBeenSelected = true;
    Raise(true);
    ShowEffect(m_selectParticle, WorldWarMgr::GetMap() == WorldWarMap::TWENTY ? TagEnum::world_war_select_node_large
                                                                              : TagEnum::world_war_select_node);
    UpdateSword();
    if (!m_dot) return;
    // Choosing a base of the other side switches the window to that side, and all dots must then
    // take their new visibility. This dot is updated afterwards in any case, since being selected
    // changes what it shows.
    if (m_window->ShouldShowGoodGuys() != m_dot->IsGoodGuy()) {
        m_window->SetShouldShowGoodGuys(m_dot->IsGoodGuy());
        m_window->UpdateZoomVisibility();
    }
    UpdateZoomVisibility(m_window->GetAlpha());
    UpdateSpyIcons();
}

void WorldWarDotController::Unselect() {
    isSelecting = false;  // lowering it cancels the animation whose end would have cleared this
    Raise(false);
    HideEffect(m_selectParticle);
    engine::SceneObject* mark = m_window->recommendedContainer;
    // One mark serves all dots. It goes back to the window only if it still hangs on this
    // territory; a dot selected meanwhile may already have taken it, and must keep it.
    if (mark->IsDescendantOf(&Object())) {
        mark->SetParent(&m_window->Object(), false);
        mark->SetActive(false);
    }
    UpdateZoomVisibility(m_window->GetAlpha());
}

void WorldWarDotController::UpdateSword() {
    engine::SceneObject* mark = m_window->recommendedContainer;
    // For an empty territory a null pointer is passed on. When no attack is possible the mark is
    // just hidden and stays under its present parent.
    const bool canAttack = m_window->CanAttack(m_dot.get());
    if (canAttack) {
        mark->SetParent(&m_info->Object(), false);
        mark->SetLocalPosition({0, CurrentLayout().markHeight, 0});
    }
    mark->SetActive(canAttack);
}

void WorldWarDotController::OnTap() {
    // Sound and event log come with each tap, even one that is then refused. A selection needs a
    // participant, no sign still rising, and leave from the guided steps.
    AudioMgr::Play(IsRecommended() ? TagEnum::recommended_target : TagEnum::territory_tap);
    DBG::AddEventHistory("world_war_win_dot_click:" + Object().Name());
    if (m_dot && !isSelecting && RailsMgr::ShouldAllowWorldWarAction()) m_window->OnDotTapped(*this);
}

}  // namespace game
