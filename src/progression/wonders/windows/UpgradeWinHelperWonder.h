#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Ref.h"
#include "ui/info/InfoBarData.h"
#include "world/upgrades/windows/UpgradeOffer.h"
#include "world/upgrades/windows/UpgradeWinPanel.h"

namespace game {

class WonderHelper;

// What the panels of the upgrade window about wonders have in common: a price, its two buttons, and rows of powers.
class WonderPanel : public UpgradeWinPanel {
  public:
    using UpgradeWinPanel::UpgradeWinPanel;

    void UpdateUI(bool displayOnly) override;
    void Upgrade() override;
    void Instant() override;

  protected:
    WonderHelper* Wonder() const;  // that the window is about; null once it is gone
    void ShowText(const std::string& title, TagEnum kind);
    std::function<void()> IfSame(std::function<void()> action) const;

    virtual UpgradeOffer MakeOffer() const = 0;
    virtual bool CanStart() const = 0;  // the wonder still waits for this
    virtual std::vector<InfoBarData> GetRows() const = 0;
    virtual void Start() = 0;
    virtual void StartAtOnce() = 0;
    virtual void AfterBuyingWhatIsMissing() = 0;
    // In the events that tell how the game is used.
    struct EventNames {
        const char *subject, *instantAction;
        int level;
    };
    virtual EventNames GetEventNames() const = 0;

    engine::Ref<EntityController> ec;

  private:
    void OfferWhatIsMissing(const UpgradeOffer& offer);
    void BuyAtOnce(const UpgradeOffer& offer);
};

// The next stage of a wonder.
class UpgradeWinHelperWonder final : public WonderPanel {
  public:
    using WonderPanel::WonderPanel;
    void SetSubject(const Subject& subject) override;

  protected:
    UpgradeOffer MakeOffer() const override;
    bool CanStart() const override;
    std::vector<InfoBarData> GetRows() const override;
    void Start() override;
    void StartAtOnce() override;
    void AfterBuyingWhatIsMissing() override;
    EventNames GetEventNames() const override;
};

// Another wonder in the place of a finished one.
class UpgradeWinHelperWonderReplace final : public WonderPanel {
  public:
    using WonderPanel::WonderPanel;
    void SetSubject(const Subject& subject) override;
    void Upgrade() override;
    void Instant() override;

  protected:
    UpgradeOffer MakeOffer() const override;
    bool CanStart() const override;
    std::vector<InfoBarData> GetRows() const override;
    void Start() override;
    void StartAtOnce() override;
    void AfterBuyingWhatIsMissing() override { Upgrade(); }
    EventNames GetEventNames() const override { return {"wonder_replace", "instant_replace", 1}; }

  private:
    void AcceptLosses(std::function<void()> next) const;  // asks, if the old wonder's contents find no other room
    void PayAndStart();
    void Replace(bool instant);
    void AskForCrowns(const UpgradeOffer& offer);

    TagEnum m_type{};  // the new one
};

}  // namespace game
