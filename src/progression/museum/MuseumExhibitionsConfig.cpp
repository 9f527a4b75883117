/*
 * Reads the museum's exhibitions from XML and answers how many slots a wing has and how many of
 * them are open. Enabled exhibitions are stored by wing and category, next to a list that gives
 * the categories' order; disabled ones wait in a list of their own. Enable and
 * ToggleExhibitionsWithCategory keep these three in step, and the queries see the enabled ones
 * alone. A wing or category that isn't there yields an empty or default answer, not an error.
 */
#include "progression/museum/MuseumExhibitionsConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "core/log/Errors.h"
#include "progression/museum/MuseumUtils.h"

namespace game {

MuseumExhibitionConfig MuseumExhibitionConfig::GetByXml(const BXmlNode& node) {
    MuseumExhibitionConfig exhibition;
    // The fallbacks double as marks for a missing value, so an exhibition that names ALL as its
    // wing is refused as well.
    exhibition.category = Util::BXmlEnum(node, "category", ArtifactCategory::MAX_VALUE);
    exhibition.museumWing = Util::BXmlEnum(node, "wing", MuseumWing::ALL);
    if (exhibition.category == ArtifactCategory::MAX_VALUE || exhibition.museumWing == MuseumWing::ALL)
        throw ArgumentError("An exhibition needs a category and a wing");
    // The order of the slots in the XML is kept, as GetMuseumReq finds them by index.
    for (const BXmlNode& slot : node.FindChildren("slot"))
        exhibition.museumReqs.push_back(Util::BXmlInt(slot, "museumReq", 0));
    return exhibition;
}

// A slot without a requirement is open from the start.
int32_t MuseumExhibitionConfig::CountSlots(int32_t museumLevel, int32_t startingMuseumLevel) const {
    // Example with requirements 0, 2 and 5: level 4 from start 0 gives 2 slots, level 5 from start
    // 2 gives 1, the last. Start 0 needs its own case, because a requirement of 0 isn't above 0
    // and the slot would be missed.
    return static_cast<int32_t>(std::ranges::count_if(museumReqs, [&](int32_t level) {
        return level <= museumLevel && (level > startingMuseumLevel || startingMuseumLevel == 0);
    }));
}

// The bonus requirement overrides the levels: while it isn't met, even slots with requirement 0
// count as closed.
int32_t MuseumExhibitionConfig::GetNumSlotsAvailable(int32_t museumLevel, int32_t startingMuseumLevel) const {
    if (MuseumUtils::IsBonusExhibitCategory(category) && !MuseumUtils::HasMetBonusExhibitRequirements(category))
        return 0;
    return CountSlots(museumLevel, startingMuseumLevel);
}

MuseumExhibitionsConfig MuseumExhibitionsConfig::GetByXml(const BXmlNode& node) {
    MuseumExhibitionsConfig config;
    for (const BXmlNode& wing : node.FindChild("wings").FindChildren("wing"))
        config.wingDisplayNames.Add(Util::BXmlEnum(wing, "enum", MuseumWing::ALL),
                                    Util::BXmlLocID(wing, "displayName", "displayNameID", true));
    for (const BXmlNode& entry : node.FindChild("exhibitions").FindChildren("exhibition")) {
        const MuseumExhibitionConfig exhibition = MuseumExhibitionConfig::GetByXml(entry);
        // Disabled exhibitions are kept instead of dropped, so that they can be switched on later
        // without reading the XML again.
        if (MuseumUtils::IsExhibitCategoryDisabled(exhibition.category))
            config.disabledExhibitions.push_back(exhibition);
        else if (config.Find(exhibition.category, exhibition.museumWing))
            throw ArgumentError("A wing can't have two exhibitions of " + std::string(ToName(exhibition.category)));
        else
            config.Enable(exhibition);
    }
    return config;
}

void MuseumExhibitionsConfig::Enable(const MuseumExhibitionConfig& exhibition) {
    Exhibits& exhibits = exhibitions.GetOrAdd(exhibition.museumWing);
    // Has to be asked before Set adds the key, or the category would never enter the order. A
    // category that is switched off and on again goes to the end: A, B, C becomes B, C, A.
    if (!exhibits.ContainsKey(exhibition.category))
        categories.GetOrAdd(exhibition.museumWing).push_back(exhibition.category);
    exhibits.Set(exhibition.category, exhibition);
}

// The pointer leads into this config's own dictionary, so don't hold it across a toggle. It is
// null if the wing or the category is absent.
const MuseumExhibitionConfig* MuseumExhibitionsConfig::Find(ArtifactCategory exhibitCategory, MuseumWing wing) const {
    return GetAllExhibitsForWing(wing).Find(exhibitCategory);
}

std::string MuseumExhibitionsConfig::GetDisplayNameForWing(MuseumWing wing) const {
    const LocID* name = wingDisplayNames.Find(wing);
    return name ? LocMgr::Get(*name) : std::string();
}

const MuseumExhibitionsConfig::Exhibits& MuseumExhibitionsConfig::GetAllExhibitsForWing(MuseumWing wing) const {
    // A static empty dictionary lets the method return a reference for an unknown wing too, and
    // callers can loop over it without a check.
    static const Exhibits s_none;
    const Exhibits* exhibits = exhibitions.Find(wing);
    return exhibits ? *exhibits : s_none;
}

// Counts locked slots as well; GetNumExhibitsAvailable leaves them out.
int32_t MuseumExhibitionsConfig::GetNumExhibits(ArtifactCategory exhibitCategory, MuseumWing wing) const {
    const MuseumExhibitionConfig* exhibition = Find(exhibitCategory, wing);
    return exhibition ? static_cast<int32_t>(exhibition->museumReqs.size()) : 0;
}

int32_t MuseumExhibitionsConfig::GetNumExhibitsAvailable(ArtifactCategory exhibitCategory, MuseumWing wing,
                                                         int32_t museumLevel, int32_t startingMuseumLevel) const {
    const MuseumExhibitionConfig* exhibition = Find(exhibitCategory, wing);
    return exhibition ? exhibition->GetNumSlotsAvailable(museumLevel, startingMuseumLevel) : 0;
}

int32_t MuseumExhibitionsConfig::GetNumCompatibleExhibits(ArtifactCategory artifactCategory, MuseumWing wing,
                                                          int32_t museumLevel) const {
    int32_t count = 0;
    // Adds up the open slots of all the wing's exhibitions that take this category. If two of them
    // do, with 3 and 2 open slots, the result is 5.
    for (const auto& [category, exhibition] : GetAllExhibitsForWing(wing))
        if (MuseumUtils::IsArtifactAssignableToExhibitType(artifactCategory, category))
            count += exhibition.GetNumSlotsAvailable(museumLevel);
    return count;
}

int32_t MuseumExhibitionsConfig::GetMuseumReq(ArtifactCategory exhibitCategory, int32_t slot, MuseumWing wing) const {
    const MuseumExhibitionConfig* exhibition = Find(exhibitCategory, wing);
    // An unknown exhibition or a slot out of range gives level 1, which callers can't tell from a
    // real requirement of 1.
    if (!exhibition || slot < 0 || slot >= std::ssize(exhibition->museumReqs)) return 1;
    return exhibition->museumReqs[static_cast<size_t>(slot)];
}

int32_t MuseumExhibitionsConfig::PlaceOf(ArtifactCategory category, MuseumWing wing) const {
    const std::vector<ArtifactCategory>* order = categories.Find(wing);
    if (!order) return -1;
    const auto found = std::ranges::find(*order, category);
    return found == order->end() ? -1 : static_cast<int32_t>(found - order->begin());
}

void MuseumExhibitionsConfig::ToggleExhibitionsWithCategory(ArtifactCategory category, bool enable) {
    if (enable) {
        // Runs backwards because an erase shifts the later entries down. Going forwards, after
        // erasing index 1 the former entry 2 would sit at 1 and be skipped.
        for (size_t i = disabledExhibitions.size(); i-- > 0;) {
            if (disabledExhibitions[i].category != category) continue;
            // Must precede the erase, as it reads the entry in place.
            Enable(disabledExhibitions[i]);
            disabledExhibitions.erase(disabledExhibitions.begin() + static_cast<std::ptrdiff_t>(i));
        }
        return;
    }
    for (auto& [wing, exhibits] : exhibitions) {
        if (const MuseumExhibitionConfig* exhibition = exhibits.Find(category)) {
            // Copies the exhibition before Remove, which ends the life of what the pointer refers
            // to. A second call to disable finds nothing, so no exhibition is stored twice.
            disabledExhibitions.push_back(*exhibition);
            exhibits.Remove(category);
        }
    }
    // The order lists must lose the category too, or PlaceOf would still give it a place and
    // Enable would later add it a second time.
    for (auto& [wing, order] : categories) std::erase(order, category);
}

}  // namespace game
