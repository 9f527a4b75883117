/*
 * Keeps lifetime quest stats with the points they are reset to, and draws from one marble bag per
 * source to decide on a lucky drop. A bag is created at the first draw and checked against its
 * configuration at later ones. Each draw changes the bag, so it is followed by a save.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"

// Lifetime stats, and the marble bags that decide trade-good drops.
namespace game {

void ClientModel::UpdateLifetimeQuestResetPoint(TagEnum stat, int32_t delta) {
    m_lifetimeQuestStatResetPoints.GetOrAdd(stat) += delta;
}

// The stat goes back to its reset point, which needn't be 0.
void ClientModel::ResetLifetimeQuestStat(TagEnum stat) {
    m_lifetimeQuestStats.Set(stat, m_lifetimeQuestStatResetPoints.GetOrAdd(stat));
}

void ClientModel::ClearLifetimeStats() {
    m_lifetimeQuestStats.Reset();
    m_lifetimeQuestStatResetPoints.Clear();
}

bool ClientModel::CheckForLuckyMarble(TagEnum source) {
    MarbleBag* bag = m_marbleBags.Find(source);
    if (bag) {
        Collectible::ValidateMarbleBag(source, *bag);
    } else {
        const auto fresh = Collectible::CreateTradeGoodDropBag(source);
        if (!fresh) {
            DBG::Log("Unable to find collectible bag {0}.", DBG::WARN, DBG::Player, Tag::GetStringFromTag(source));
            return false;
        }
        bag = &(m_marbleBags.GetOrAdd(source) = *fresh);
    }
    const bool isLucky = bag->CheckForLuckymarble();
    // Refilling right after the last marble leaves the next draw a full bag.
    if (bag->IsBagEmpty()) bag->RefillBag();
    pm.eventMgr.Dispatch(PlayerModel::EVENT_DIRTY);
    Main::SavePlayerModel();
    return isLucky;
}

// This draws on purpose: the bag is filled again only after a lucky draw.
void ClientModel::ResetLuckyMarbleBag(TagEnum source) {
    if (!CheckForLuckyMarble(source)) return;
    m_marbleBags.GetOrAdd(source) =
        MarbleBag(Collectible::GetTotalMarbles(source), Collectible::GetLuckyMarbles(source));
}

}  // namespace game
