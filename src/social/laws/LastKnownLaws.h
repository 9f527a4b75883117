#pragma once

#include "social/laws/AllianceResearchModel.h"

namespace game {

// The laws as the player last saw them, kept on this device. Windows begin with it, and play what has changed since.
class LastKnownLaws {
  public:
    int32_t LastKnownAllianceId = -1;
    AllianceLaw LastKnownHighlightedLaw = AllianceLaw::NONE;
    AllianceLawModels Laws;
    bool NoKnownData = true;

    void Reset();  // to the player's alliance, of which nothing is known yet
    void Load();
    void ResetIfDataMismatch();  // of another alliance: the current state, so that nothing is played

    const AllianceLawModel* GetLastKnownLawData(AllianceLaw law) const;
    void UpdateLastKnownLawData(AllianceLaw law, const AllianceLawModel* model);
    void UpdateLastKnownHighlighted(AllianceLaw law);

  private:
    void SaveAllCurrentData();
    void QueueSave() const;
};

}  // namespace game
