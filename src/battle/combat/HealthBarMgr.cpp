/*
 * Keeps a pool of health bars and lends them to entities. ShowHealthBar reuses the bar that an
 * entity already holds or finds it another one, then sets its fill; HideHealthBar gives it back.
 * The holder stored in each bar is the only record of who has which, so both start with the same
 * search.
 */
#include "battle/combat/HealthBarMgr.h"

#include <algorithm>
#include <vector>

#include "battle/combat/HealthBar.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct HealthBarPool {
    std::vector<HealthBar> m_healthBars;
    size_t m_healthBarPtr = 0;  // the next to be taken from its holder
};

HealthBarPool& HealthBars() {
    static HealthBarPool pool;
    return pool;
}

// The pointer leads into the pool's vector, so it is good only until another bar is added.
HealthBar* BarHeldBy(const EntityController& entity) {
    auto& bars = HealthBars().m_healthBars;
    const uint64_t id = EntityController::Ref::FromBase(entity).Id();
    const auto found = std::ranges::find(bars, id, [](const HealthBar& bar) { return bar.assignedEntity.Id(); });
    return found != bars.end() ? &*found : nullptr;
}

HealthBar& GetOneHealthBar() {
    // Free bars go first, then new ones up to the limit, and only then is a bar taken from its
    // holder. With 100 bars in use and next at 99, the last bar is returned and next wraps to 0.
    auto& [bars, next] = HealthBars();
    const auto unused = std::ranges::find_if(bars, [](const HealthBar& bar) { return !bar.assignedEntity; });
    if (unused != bars.end()) return *unused;
    if (bars.size() < HealthBarMgr::MaximumDisplayedHealthBars) return bars.emplace_back();
    return bars[std::exchange(next, (next + 1) % bars.size())];
}

}  // namespace

void HealthBarMgr::ShowHealthBar(EntityController& entity) {
    constexpr engine::Color RED{1, 0, 0, 1};
    HealthBar* bar = BarHeldBy(entity);
    if (!bar) {
        bar = &GetOneHealthBar();
        // The bar was never created, or was destroyed with its last holder.
        if (!bar->Object()) *bar = HealthBar::InstantiateHealthBar();
        // This overwrites the former holder, whose next search finds no bar, so it may be lent
        // another.
        bar->Attach(entity);
        bar->Enable();
    }
    if (entity.IsHuntable()) bar->SetColor(RED);
    bar->SetHealthPercentage(entity.GetHealth() / entity.GetMaxHealth());
}

void HealthBarMgr::HideHealthBar(EntityController& entity) {
    if (HealthBar* bar = BarHeldBy(entity)) bar->Detach();
}

const HealthBar* HealthBarMgr::FindHealthBar(const EntityController& entity) {
    return BarHeldBy(entity);
}

void HealthBarMgr::FixedUpdate() {
    for (HealthBar& bar : HealthBars().m_healthBars) {
        bar.UpdateColor();
        bar.UpdateShake();
    }
}

void HealthBarMgr::FlushPool() {
    // The whole pool is replaced by an empty one, so the turn also starts again at 0.
    for (const HealthBar& bar : std::exchange(HealthBars(), {}).m_healthBars)
        if (bar.Object()) bar.Object()->Destroy();
}

}  // namespace game
