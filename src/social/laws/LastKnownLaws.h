#pragma once

#include "social/laws/AllianceResearchModel.h"

namespace game {

// The laws as the player last saw them, kept on this device. Windows first show this state, then animate what has
// changed since.
class LastKnownLaws {
  public:
    int32_t LastKnownAllianceId = -1;
    AllianceLaw LastKnownHighlightedLaw = AllianceLaw::NONE;
    AllianceLawModels Laws;
    bool NoKnownData = true;

    void Reset();  // forgets everything, and switches to the player's alliance
    void Load();
    void ResetIfDataMismatch();  // for another alliance: takes the current state, so nothing is animated

    const AllianceLawModel* GetLastKnownLawData(AllianceLaw law) const;
    void UpdateLastKnownLawData(AllianceLaw law, const AllianceLawModel* model);
    void UpdateLastKnownHighlighted(AllianceLaw law);

  private:
    void SaveAllCurrentData();
    void QueueSave() const;
};

}  // namespace game
