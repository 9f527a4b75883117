#pragma once

#include "battle/defences/GeneralDefence.h"

namespace game {

class GuitarPickController;

class GeneralDefenderHelperConfig : public GeneralDefenceConfig {
  public:
    explicit GeneralDefenderHelperConfig(const BXmlNode& node);
    int maxGenerals;
};

// A small building at which the player posts a general from the castle. A bubble over it shows who waits there.
class GeneralDefenderHelper final : public GeneralDefence {
  public:
    using GeneralDefence::GeneralDefence;
    const GeneralDefenderHelperConfig& Config() const;

    void Reset() override;
    void OnRemovedFromSimulation() override;
    void UpdateGeneralLevels() { ProcessGuitarPick(); }
    // A general who was wounded leaves the post, and recovers in the castle.
    void DeactivateAndRecooldownGeneral(TagEnum general, int healthPercent);
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    const GeneralDefenceConfig& DefenceConfig() const override { return Config(); }
    bool DefendsNow() const override;
    void OnGeneralsOrStateChanged() override { ProcessGuitarPick(); }
    void ProcessGuitarPick();
    bool EnsureGuitarPick();
    void HideGuitarPick();

    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
