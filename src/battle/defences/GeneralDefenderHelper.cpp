/*
 * Adds a bubble, an action icon and saving to the general defence it inherits. The base class
 * reports changes of posting or state, and ProcessGuitarPick then decides anew whether the bubble
 * is shown, and fills it with the first general's picture and level. The bubble comes from a pool,
 * so its owner is checked before it is reused or hidden. The active generals are saved, those
 * assigned for a world war are not.
 */
#include "battle/defences/GeneralDefenderHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

namespace {

// GetSaveObject writes this key and LoadObject looks it up; if it changed, existing saves would
// lose their posted generals.
constexpr const char* POSTED_GENERALS_KEY = "m_activeGeneral";

}  // namespace

GeneralDefenderHelperConfig::GeneralDefenderHelperConfig(const BXmlNode& node)
    : GeneralDefenceConfig(node), maxGenerals(Util::BXmlInt(node, "maxGenerals", 1)) {}

const GeneralDefenderHelperConfig& GeneralDefenderHelper::Config() const {
    return *ec.c->generalDefenderHelperConfig;
}

bool GeneralDefenderHelper::DefendsNow() const {
    return ec.IsConstructed();
}

void GeneralDefenderHelper::Reset() {
    GeneralDefence::Reset();
    // The base class doesn't call the change hook in its Reset, so the bubble has to be hidden
    // here.
    HideGuitarPick();
}

// The overlay returns the bubble to its pool.
void GeneralDefenderHelper::OnRemovedFromSimulation() {
    HideGuitarPick();
    m_guitarPick = nullptr;
}

void GeneralDefenderHelper::DeactivateAndRecooldownGeneral(TagEnum general, int healthPercent) {
    // At 100 percent the general stays posted; 99 already counts as wounded.
    if (healthPercent > 99) return;
    DeactivateGeneral(general);
    ec.RemoveGarrisonedGeneral(general);
    // Without a castle no cooldown starts, but the general has left the post all the same.
    if (const auto castle = TagQuery::First(TagEnum::castle)) castle->StartGeneralCooldown(general, healthPercent);
    Main::UpdateEntity(ec);
}

// --- the bubble and the action

bool GeneralDefenderHelper::EnsureGuitarPick() {
    // A bubble returned to the pool may hang over another building by now, so a reference that is
    // set isn't enough.
    if (!m_guitarPick || !m_guitarPick->IsOf(ec))
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::AssignedGeneral);
    return static_cast<bool>(m_guitarPick);
}

void GeneralDefenderHelper::HideGuitarPick() {
    if (m_guitarPick && m_guitarPick->IsOf(ec)) Util::DisableGameObject(&m_guitarPick->Object());
}

void GeneralDefenderHelper::ProcessGuitarPick() {
    const Generals& shown = !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar() ? m_worldWarGenerals : m_activeGeneral;
    // The base class reports when the spawning or the inactive state is entered; the wait is over
    // then, and the bubble goes.
    if (!IsWaitingForEnemy() || shown.empty() || !EnsureGuitarPick()) return HideGuitarPick();
    Util::EnableGameObject(&m_guitarPick->Object());
    const int level = ec.pm->GetTroopLevel(shown.front());
    m_guitarPick->SetGeneralIcon(Util::GetUnitSpriteName(shown.front(), level));
    m_guitarPick->SetShieldLabel(std::to_string(level));
}

void GeneralDefenderHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!ec.IsConstructed()) return;
    ActionIconData icon = ActionIconData::Make("action_generals", "helmet");
    icon.canDo = [] { return static_cast<bool>(TagQuery::First(TagEnum::castle)); };
    icon.action = [building = engine::Ref(&ec)] {
        // This runs long after the list was filled, so the castle is looked up again and the
        // building's Ref is tested.
        if (!TagQuery::First(TagEnum::castle))
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("build_a_castle"));
        else if (building)
            WinMgr::ShowAddGeneralOnDefenseWin(*building);
    };
    list.push_back(std::move(icon));
}

// --- saving

JsonValue GeneralDefenderHelper::GetSaveObject() {
    JsonValue names = JsonValue::MakeList();
    for (TagEnum general : m_activeGeneral) names.Append(Tag::GetStringFromTag(general));
    return JsonValue::MakeMap({{POSTED_GENERALS_KEY, std::move(names)}});
}

void GeneralDefenderHelper::LoadObject(const JsonValue& save) {
    for (const JsonValue& name : save[POSTED_GENERALS_KEY].Items()) {
        const TagEnum general = name.IsText() ? Tag::GetTagFromString(*name.AsText()) : TagEnum::NULL_TAG;
        // Added directly, since SetActiveGeneral would save the building for each name loaded.
        // Entries that aren't text or that give NULL_TAG are skipped.
        if (general != TagEnum::NULL_TAG) m_activeGeneral.push_back(general);
    }
}

REGISTER_HELPER(GeneralDefenderHelper, GeneralDefenderHelperConfig);

}  // namespace game
