/*
 * Takes a building's tutorial from the offer to the start of its rail. ReadyFTUE records the
 * offer, SimTick turns it into a visible icon, and a harvest tap ends in Go, which starts the rail
 * and withdraws the offer. The wish (m_isOffered) and the display (m_isShowing) are kept apart, so
 * the display follows one tick behind. A rail that can't be offered yet waits in m_curFtue until
 * NextFTUE offers it again.
 */
#include "liveops/rails/FTUEHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/MuseumSettings.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

FTUEHelperConfig::FTUEHelperConfig(const BXmlNode& node) : FTUE(Util::BXmlString(node, "FTUE", "")) {
    for (const BXmlNode& entry : node.FindChildren("levelFtue")) {
        const int32_t level = Util::BXmlInt(entry, "level", 0);
        std::string railId = Util::BXmlString(entry, "FTUE", "");
        // A missing level reads as 0 and is dropped like level 1, which uses the general rail.
        if (level > 1 && !railId.empty()) levelFtues.Set(level, std::move(railId));
    }
}

FTUEHelper::FTUEHelper(EntityController& entity) : EntityHelper(entity), m_curIcon(GuitarPick::Icon::FTUE) {}

const FTUEHelperConfig& FTUEHelper::Config() const {
    return *ec.c->ftueHelperConfig;
}

bool FTUEHelper::CanShowFtue() const {
    return !RailsMgr::skipAll && (!ec.HasTag(TagEnum::parliament) || AllianceLawMgr::CanTriggerFtue());
}

bool FTUEHelper::ReadyFTUE(const std::string& railId, GuitarPick::Icon icon) {
    m_curIcon = icon;
    if (m_isOffered && railId == m_curFtue) return false;  // callers repeat offers, e.g. after each battle
    m_curFtue = railId;
    // Suppose the configured rail is on offer and rail "b" arrives. "b" is kept with m_shouldDelay
    // set, the next Go runs the configured rail, and NextFTUE can then offer "b".
    if (!CanShowFtue() || m_isShowing || m_isOffered) {
        m_shouldDelay = true;
        return false;
    }
    m_isOffered = true;
    SaveEntity();
    return true;
}

void FTUEHelper::NextFTUE() {
    if (!m_curFtue.empty()) ReadyFTUE(m_curFtue, m_curIcon);
}

// Without a pending offer this does nothing, so a rail that still waits in m_curFtue survives.
void FTUEHelper::DisableFTUE() {
    if (!std::exchange(m_isOffered, false)) return;
    m_curFtue.clear();
    m_curIcon = GuitarPick::Icon::FTUE;
    SaveEntity();
}

void FTUEHelper::Go() {
    if (GlobalVars::worldWarLoadingUI) return;
    m_isOffered = false;
    if (std::exchange(m_shouldDelay, false) || m_curFtue.empty()) {
        // A rail of the building's current level takes precedence over the general one. The entity
        // is passed along only when another rail still waits in m_curFtue.
        const std::string* ofLevel = Config().levelFtues.Find(ec.GetLevel());
        RailsMgr::Go(ofLevel ? *ofLevel : Config().FTUE, true, m_curFtue.empty() ? nullptr : &ec);
    } else {
        // Taking the id out of m_curFtue keeps NextFTUE from offering the same rail again.
        RailsMgr::Go(std::exchange(m_curFtue, {}));
    }
    WinMgr::HideAchieveGoalsWin();
    SaveEntity();
    RecordMilestone();
}

// Counts at most one stat, for the first kind in the table that the building has. For a fort the
// running rail decides, so this has to come after RailsMgr::Go.
void FTUEHelper::RecordMilestone() const {
    constexpr std::pair<TagEnum, TagEnum> STATS[] = {
        {TagEnum::toll_collector, TagEnum::STAT_FTUE_ROAD},
        {TagEnum::traveling_merchant, TagEnum::TRAVELING_MERCHANT_FTUE},
        {TagEnum::parliament, TagEnum::STAT_FTUE_ALLIANCE_LAWS_STARTED},
        {TagEnum::fort, TagEnum::STAT_FTUE_GENERAL_SKILL},
    };
    for (const auto& [kind, stat] : STATS) {
        if (!ec.HasTag(kind) || (kind == TagEnum::fort && RailsMgr::RailId() != RailsMgr::GENERAL_SKILL_RAIL)) continue;
        Main::pm()->SimAdd(stat, 1);
        return Main::SavePlayerModel();
    }
}

void FTUEHelper::SaveEntity() const {
    if (ec.isobody) ec.isobody->MarkPositionSafeForPersistence();
    Main::UpdateEntity(ec);
}

// Go clears m_isOffered at once, while m_isShowing lasts until the next tick. Requiring both makes
// the building stop being harvestable as soon as its rail is started.
bool FTUEHelper::CanHarvest() const {
    return m_isShowing && m_isOffered && !ec.IsUpgrading();
}

bool FTUEHelper::ShouldHarvestOnTap() const {
    return CanHarvest() && !GameInputArbitrator::IsSelectionLocked() && !RailsMgr::IsEnabled();
}

void FTUEHelper::SimTick() {
    // After an offer is withdrawn m_isShowing is still set, so one more tick gets through to take
    // the icon away.
    if (!Main::IsAtPeacefulHome() || (!m_isShowing && !m_isOffered)) return;
    // The exchange yields the old state, so the entity is told only when the display changes.
    if (std::exchange(m_isShowing, m_isOffered) != m_isOffered) ec.SetHideGuitarPick(m_isOffered);
    UpdateIcon();
}

// An entity has one icon at a time, and another helper may have put its own there since.
void FTUEHelper::UpdateIcon() {
    if (m_guitarPick && (!m_guitarPick->IsOf(ec) || m_guitarPick->icon != m_curIcon)) m_guitarPick = nullptr;
    if (!m_guitarPick && CanHarvest() && ec.GetOverlayComponent()) {
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, m_curIcon);
        if (m_guitarPick && ec.HasTag(TagEnum::museum))
            m_guitarPick->Object().SetLocalPosition(GlobalVars::MuseumGuitarPickPosition);
        if (m_guitarPick && ec.HasTag(TagEnum::crown_dock))
            m_guitarPick->Object().SetLocalPosition(GlobalVars::CrownDockGuitarPickPosition);
    }
    // The icon is kept but hidden while it can't be tapped, for instance during an upgrade.
    if (m_guitarPick) m_guitarPick->Object().SetActive(CanHarvest());
}

void FTUEHelper::Reset() {
    // By now the icon may belong to another entity, in which case it must stay as it is.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
    m_guitarPick = nullptr;
    m_curFtue.clear();
    m_curIcon = GuitarPick::Icon::FTUE;
    m_isOffered = m_isShowing = m_shouldDelay = false;
}

JsonValue FTUEHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap({{"nextState", m_isOffered ? STATE_GO : STATE_IDLE}});
    // With m_shouldDelay set, m_curFtue is only the follow-up and not what is on offer, so it is
    // left out. An offer saved without a rail means the configured one.
    if (m_isOffered && !m_shouldDelay && !m_curFtue.empty()) save.Set("rail", m_curFtue);
    return save;
}

void FTUEHelper::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return;
    const bool isLawsTutorialOpen = ec.HasTag(TagEnum::parliament) &&
                                    OwnerTotal(TagEnum::STAT_FTUE_ALLIANCE_LAWS_STARTED) > 0 &&
                                    OwnerTotal(TagEnum::STAT_FTUE_ALLIANCE_LAWS_FINISHED) == 0;
    // A parliament whose laws tutorial was started but not finished is offered again, whatever the
    // save says.
    m_isOffered = save["nextState"].ToText() == STATE_GO || isLawsTutorialOpen;
    m_curFtue = save["rail"].ToText();
    // Starting as not shown lets the next tick at home notice the difference and put up the icon.
    m_isShowing = false;
}

template <>
inline constexpr bool TICKS_AT_HOME_ONLY<FTUEHelper> = true;
REGISTER_HELPER(FTUEHelper, FTUEHelperConfig);

}  // namespace game
