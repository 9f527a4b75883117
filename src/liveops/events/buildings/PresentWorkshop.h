#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "liveops/events/buildings/GiftPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

// The base of both kinds of present workshop. Some time after a free present was collected the next one is ready: the
// building looks full, and its icon invites the player. More presents are for sale at any time.
class PresentWorkshop : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    bool OnCooldown() const;
    virtual void CollectPresent() = 0;

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_pick.Forget(); }
    void SimTick() override;
    void RenderTick() override;
    void Select() override;
    void Unselect() override;
    bool CanHarvest() const override { return m_pick.IsShown(); }
    bool ShouldHarvestOnTap() const override { return m_pick.IsShown(); }
    void DoHarvest(HarvestOptions) override { CollectPresent(); }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  protected:
    using Price = std::pair<TagEnum, int32_t>;
    struct Words {
        const char *action, *icon, *title, *body;
    };

    virtual double GetWait() const = 0;                      // seconds
    virtual bool HasBoughtPresent() const { return false; }  // one that doesn't wait
    virtual bool HasPresent() const = 0;                     // the configuration has one for the building's level
    virtual const Price* GetPrice() const = 0;               // null: none is for sale now
    virtual GuitarPick::Icon GetIcon() const = 0;
    virtual Words GetWords() const = 0;
    virtual void BuyPresent() = 0;  // after the player has agreed

    bool CanPay(const Price& price) const;  // else tells the player
    void ReportPurchase(const Price& price, std::string_view category, std::string object) const;
    void StartWait();
    void ShowEmpty();

    double m_lastClaimedTime = 0;  // seconds of game time; 0: never

  private:
    double GetElapsed() const;
    void AskToBuy();

    GiftPick m_pick{ec};
};

}  // namespace game
