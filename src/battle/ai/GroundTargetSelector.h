#pragma once

#include "battle/ai/TargetRef.h"
#include "battle/ai/TargetSelectorSearchResult.h"
#include "battle/paths/FloodSearcher.h"

namespace game {

class TroopAI;
class TroopHelper;

// Base of the selectors of attackers and defenders: one queued search at a time, priced by the unit's AI. The
// completion runs near the end of the same fixed step, unless the request is reset or replaced first.
class GroundTargetSelector {
  public:
    using Completion = TargetSelectorSearchResult::Completion;

    virtual ~GroundTargetSelector() = default;

    bool IsSearching() const { return m_isSearching; }
    virtual void Reset();

  protected:
    GroundTargetSelector(TroopHelper& troop, const TroopAI& ai);

    // Judges each cell that the search closes. The node is null when none is left, or an end lies outside the grid.
    virtual void Evaluate(FloodSearcher& searcher, FloodNode* node) = 0;

    FloodCell StartOffWall() const;  // the unit's cell, or the one beside it when the unit stands on a wall's
    void Queue(FloodCell start, FloodCell target, Completion onComplete);
    void SearchDone(FloodSearcher& searcher, const TargetSelectorSearchResult& result = {});

    TroopHelper& troop;
    EntityController& ec;
    const TroopAI& m_ai;
    TargetRef m_possibleNextTarget;
    FloodCell m_start, m_target;

  private:
    Completion m_onComplete;
    bool m_isSearching = false;
};

}  // namespace game
