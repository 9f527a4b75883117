/*
 * Sorts kinds by building a key for each of the two compared and comparing the keys member by
 * member. Sort stores the chosen list and order in the object, and Compare reads them from there,
 * so a direct call to Compare follows the latest Sort, or the defaults before the first one.
 */
#include "battle/army/TroopComparer.h"

#include <algorithm>
#include <tuple>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/WarSettings.h"
#include "core/text/CultureInfo.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"

namespace game {
namespace {

using SortType = TroopComparer::SortType;
// Compared from the left, so the later members break ties.
using KindSortKey = std::tuple<int32_t, std::string, int32_t, double>;

KindSortKey TacticSortKey(TagEnum kind, SortType sort) {
    const Player& player = *Main::player();
    const double received = player.GetInventoryTimeByTroopSpellType(kind);
    const int32_t level = TroopComparer::GetStrongholdItemLevel(kind);
    if (sort == SortType::ALPHA)
        return {0, CultureInfo::Current().SortKey(TroopComparer::GetStrongholdItemName(kind)), level, received};
    if (sort == SortType::COUNT) return {player.GetInventoryCountByTroopSpellType(kind), {}, 0, received};
    // RECENT and UNLOCK leave the other members equal, so the received time alone decides. LEVEL
    // uses it to break ties.
    return {sort == SortType::LEVEL ? level : 0, {}, 0, received};
}

KindSortKey TroopSortKey(TagEnum kind, SortType sort) {
    if (sort == SortType::RECENT || sort == SortType::UNLOCK) {
        const auto& order = GlobalVars::DonatableTroopsWW;
        const auto found = std::ranges::find(order, kind);
        // A kind that isn't in the list gets -1 and so precedes the list's first entry, which has
        // 0, in ascending order.
        return {found == order.end() ? -1 : static_cast<int32_t>(found - order.begin()), {}, 0, 0};
    }
    const int32_t number = sort == SortType::COUNT   ? TroopMgr::GetTroopCount(kind)
                           : sort == SortType::LEVEL ? Main::pm()->GetTroopLevel(kind)
                                                     : 0;
    // ALPHA leaves the number at 0, so the name decides; for COUNT and LEVEL the name breaks ties.
    return {number, CultureInfo::Current().SortKey(TroopConfig::GetDisplayName(kind)), 0, 0};
}

}  // namespace

std::string TroopComparer::GetStrongholdItemName(TagEnum kind) {
    if (Util::IsTroopSpell(kind)) return SpellMgr::GetDisplayName(kind);
    return Util::IsStrongholdAirMerc(kind) ? TroopConfig::GetDisplayName(kind) : std::string();
}

int32_t TroopComparer::GetStrongholdItemLevel(TagEnum kind) {
    if (Util::IsTroopSpell(kind)) return Util::GetTroopSpellLevel(kind);
    return Util::IsStrongholdAirMerc(kind) ? Main::pm()->GetTroopLevel(kind) : 0;
}

int TroopComparer::Compare(TagEnum x, TagEnum y) const {
    const auto keyOf = m_isTroopSpell ? TacticSortKey : TroopSortKey;
    // Descending order swaps the kinds rather than negating a number, so ties are reversed too:
    // two troops with a count of 5 then run from the later name to the earlier.
    const KindSortKey left = keyOf(m_ascending ? x : y, m_currentSort),
                      right = keyOf(m_ascending ? y : x, m_currentSort);
    return left < right ? -1 : right < left ? 1 : 0;
}

void TroopComparer::Sort(std::vector<TagEnum>& kinds, bool isTroopSpell, SortType sortType, bool ascending) {
    m_isTroopSpell = isTroopSpell;
    m_currentSort = sortType;
    m_ascending = ascending;
    // Kinds with equal keys keep their incoming order in both directions.
    std::ranges::stable_sort(kinds, [this](TagEnum x, TagEnum y) { return Compare(x, y) < 0; });
}

}  // namespace game
