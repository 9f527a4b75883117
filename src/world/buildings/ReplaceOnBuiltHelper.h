#pragma once

#include <memory>
#include <string>

#include "core/flow/StateMachine.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class ItemPurchaser;

class ReplaceOnBuiltHelperConfig {
  public:
    explicit ReplaceOnBuiltHelperConfig(const BXmlNode& node);
    TagEnum replaceType{};
};

// A placeholder. The player builds another kind in its place; then it is gone.
class ReplaceOnBuiltHelper final : public EntityHelper {
  public:
    static constexpr const char* STATE_IDLE = "idle";

    explicit ReplaceOnBuiltHelper(EntityController& entity);
    ~ReplaceOnBuiltHelper() override;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override { m_inSimulation = true; }
    void SimTick() override;
    void OnSoftReset() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void UpdateDisplay(bool forceSimulation) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    void BeginPlacement();
    static void CancelPlacement();  // cancels the open placement of any placeholder

  private:
    void Confirm();
    void Cancel();
    void DestroyMe();

    StateMachine m_stateMachine;
    std::unique_ptr<ItemPurchaser> m_itemPurchaser;  // of the running placement
    bool m_inSimulation = false;
};

}  // namespace game
