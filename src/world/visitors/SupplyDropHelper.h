#pragma once

#include <string>

#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"
#include "world/visitors/SupplyDropLoot.h"

namespace game {

struct BXmlNode;
class GuitarPickController;
struct SupplyDropEventConfig;

// The window of an emissary's box. An event's box takes its title and art from the event.
class SupplyDropHelperConfig {
  public:
    explicit SupplyDropHelperConfig(const BXmlNode& node);

    std::string lootTable, boxTitleId, boxBaseSprite, boxTopOpen, boxTopClosed;
    GuitarPick::Icon guitarPickId;
};

// A box in the city. It goes when the server has confirmed that it was opened, or when its event ends.
class SupplyDropHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void SetSupplyDropDetails(const SupplyDropLoot& loot, const SupplyDropEventConfig& event);
    void SetSupplyDropDetails(const SupplyDropLoot& loot, const std::string& actionIcon);
    const SupplyDropLoot* GetSupplyDropLoot() const { return &m_supplyDropLoot; }
    const std::string& GetEventHash() const { return m_supplyDropLoot.eventHash; }
    bool IsEventSupplyDrop() const { return !GetEventHash().empty(); }
    void ShowMysteryBoxWin();
    void DeleteSelf();

    void Reset() override;
    void OnAddedToSimulation() override { UpdateDisplay(false); }
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void UpdateDisplay(bool forceSimulation) override;
    void Select() override;
    void DoDoubleTapAction() override { ShowMysteryBoxWin(); }
    void OnMoveComplete(const MoveEnd& end) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    const SupplyDropHelperConfig& Config() const;
    const SupplyDropEventConfig* RunningEvent() const;  // null once the box's event is over
    void UpdateGuitarPick();

    SupplyDropLoot m_supplyDropLoot;
    std::string m_guitarPickIcon, m_spriteAssetName, m_actionIcon, m_lootTableId;
    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_guitarPickDismissed = false;
};

}  // namespace game
