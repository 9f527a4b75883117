/*
 * Reads the names and descriptions of a kind of entity from its configuration and offers them to
 * the player through an icon or a double tap. Texts are kept as ids and looked up when someone
 * asks for them. A level's own text comes before the general one. The helper decides which window
 * fits the entity: the mercenary, the law, the simple or the full one.
 */
#include "ui/info/DescriptionHelper.h"

#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "social/laws/windows/WinMgrLaws.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/overlays/ActionIconData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/upgrades/ExpandSelectionHelper.h"

namespace game {
namespace {

// NONE stands for a text that isn't configured and gives an empty string instead of a lookup.
std::string GetDescriptionText(LocID id) {
    return id == LocID::NONE ? std::string() : LocMgr::Get(id);
}

// Returns nullptr for a level outside the list, which makes the callers fall back to the general
// text. With three texts, levels 0 to 2 find their own and level 3 finds none. The pointer leads
// into the list and holds only while that list is unchanged.
const LocID* FindTextOfLevel(const std::vector<LocID>& texts, int level) {
    return level >= 0 && level < static_cast<int>(texts.size()) ? &texts[static_cast<size_t>(level)] : nullptr;
}

// A run of roads doesn't count as many here, so it keeps its info icon.
bool IsSelectionOfMany(const EntityController& ec) {
    return ExpandSelectionHelper::OfRun(ec) && !ec.HasTag(TagEnum::road);
}

// Returns the seconds until the entity disappears, or 0 if it stays.
double GetTimeThatItStays(const EntityController& ec) {
    const bool ends = ec.IsEventBuilding() || ec.IsTravelingMerchant() || ec.GetOriginalBoostDuration() > 0;
    if (!ends) return 0;
    // A boost counts by its own remaining time; event buildings and merchants that aren't boosts
    // use their duration.
    return ec.IsABoost() ? ec.GetBoostTimeRemaining() : ec.GetDuration();
}

}  // namespace

DescriptionHelperConfig::DescriptionHelperConfig(const BXmlNode& node)
    : displayNameID(Util::BXmlLocID(node, "displayName", "displayNameID", true)),
      altDisplayNameID(Util::BXmlLocID(node, "altDisplayName", "altDisplayNameID", true)),
      descriptionID(Util::BXmlLocID(node, "text", "textID", true)),
      strengthDescID(Util::BXmlLocID(node, "strengthDesc", "strengthDescID", true)),
      weaknessDescID(Util::BXmlLocID(node, "weaknessDesc", "weaknessDescID", true)) {
    // The general name is read from the node itself, the names by level from its children, in
    // their order: the first child is level 0.
    for (const BXmlNode level : node.FindChildren("displayName")) {
        // The id is added even if it is NONE, so that the index stays equal to the level. Such a
        // level shows an empty name, not the general one.
        displayNamesIDs.push_back(Util::BXmlLocID(level, "name", "nameID", true));
        const LocID text = Util::BXmlLocID(level, "text", "textID", true);
        if (text != LocID::NONE) descriptionIDs.push_back(text);
    }
}

// Without an entity there is no level to go by, so the general name is returned.
std::string DescriptionHelperConfig::GetDisplayName(const EntityController* entity) const {
    return entity ? GetDisplayName(entity->GetLevel()) : GetDescriptionText(displayNameID);
}

// Takes the level from the caller, so a name can be had for a level that no entity has at the
// moment.
std::string DescriptionHelperConfig::GetDisplayName(int forceLevel) const {
    const LocID* text = FindTextOfLevel(displayNamesIDs, forceLevel);
    return GetDescriptionText(text ? *text : displayNameID);
}

std::string DescriptionHelperConfig::GetAltDisplayName() const {
    return GetDescriptionText(altDisplayNameID);
}

std::string DescriptionHelperConfig::GetDescription(const EntityController* entity) const {
    const LocID* text = entity ? FindTextOfLevel(descriptionIDs, entity->GetLevel()) : nullptr;
    return GetDescriptionText(text ? *text : descriptionID);
}

std::string DescriptionHelperConfig::GetStrengthDescription() const {
    return GetDescriptionText(strengthDescID);
}

std::string DescriptionHelperConfig::GetWeaknessDescription() const {
    return GetDescriptionText(weaknessDescID);
}

const DescriptionHelperConfig& DescriptionHelper::Config() const {
    return *ec.c->descriptionHelperConfig;
}

// The icon needs age 2 or later, the same limit that DoDoubleTapAction applies.
bool DescriptionHelper::HasInfoIcon() const {
    return ec.GetAge() >= 2 && !IsSelectionOfMany(ec) && !ec.HasTag(TagEnum::traveling_merchant);
}

void DescriptionHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!HasInfoIcon()) return;
    ActionIconData icon = ActionIconData::Make("action_info", "info");
    // The tap comes later than this call, and the entity may be gone by then. The action therefore
    // holds a reference that it can test, and finds the helper anew instead of capturing this one.
    icon.action = [entity = engine::Ref(&ec)] {
        auto* description = entity ? entity->Get<DescriptionHelper>() : nullptr;
        if (description) description->ShowInfo();
    };
    icon.time = GetTimeThatItStays(ec);
    list.push_back(std::move(icon));
}

void DescriptionHelper::ShowInfo() {
    // This test comes first because a mercenary camp has its own window, whatever is selected.
    if (ec.HasTag(TagEnum::merc_camp)) return ec.ShowMercInfo();
    // Asked again at the tap, since the selection may have changed after the icon was made.
    if (IsSelectionOfMany(ec)) return;
    // A boost with 0 seconds left still counts and gets the simple window; a negative time or a
    // global expiration leads to the full one.
    const bool isOwnBoost = ec.IsABoost() && !ec.IsGlobalExpiration() && ec.GetBoostTimeRemaining() >= 0;
    isOwnBoost ? WinMgr::ShowInfoWinSimple(ec) : WinMgr::ShowInfoWin(ec);
}

// Chooses its window without ShowInfo: a parliament opens the alliance's laws, and a boost gets
// the full window here.
void DescriptionHelper::DoDoubleTapAction() {
    if (ec.GetAge() < 2) return;
    if (ec.HasTag(TagEnum::merc_camp)) return ec.ShowMercInfo();
    if (ec.HasTag(TagEnum::parliament)) return WinMgr::ShowAllianceLawWin();
    WinMgr::ShowInfoWin(ec);
}

REGISTER_HELPER(DescriptionHelper, DescriptionHelperConfig);

}  // namespace game
