#pragma once

#include <span>
#include <string>
#include <vector>

#include "config/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/DetailsWinController.h"
#include "ui/InfoReturnTarget.h"
#include "ui/UtilEntityIcons.h"
#include "ui/WindowController.h"

namespace game {

class EntityController;
struct InfoBarData;

// Windows that show an upgradable thing hear when its upgrade begins or ends.
class IUpgradeWinSource {
  public:
    virtual ~IUpgradeWinSource() = default;
    virtual void OnEntityUpgradeStateChanged(TagEnum upgradedType) = 0;
};

// The one window that explains things. Each page has a source of its own; it starts with ResetInfoWindow.
class InfoWinController : public WindowController, public IUpgradeWinSource {
  public:
    engine::Bound<engine::SceneObject> infoWinContainer{this, "infoWinContainer"};
    engine::Bound<engine::Label> descriptionLabel{this, "descriptionLabel"};
    engine::Bound<engine::Label> hintLabel{this, "hintLabel"};
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::SceneObject> iconBacking{this, "iconBacking"};
    engine::Bound<engine::SceneObject> upgradeButton{this, "upgradeButton"};
    engine::Bound<engine::Label> upgradeButtonLabel{this, "upgradeButtonLabel"};
    engine::Bound<engine::SceneObject> moreInfoWin{this, "moreInfoWin"};  // a button
    engine::Bound<DetailsWinController> detailsWin{this, "detailsWin"};
    // The rows of statistics, and the units that belong to a building.
    engine::Bound<engine::SceneObject> statTopPanel{this, "statTopPanel"};
    engine::Bound<engine::SceneObject> soloInfoBarGrid{this, "soloInfoBarGrid"};
    engine::Bound<engine::SceneObject> soloInfoBar{this, "soloInfoBar"};
    engine::Bound<engine::SceneObject> troopsWin{this, "troopsWin"};
    engine::Bound<engine::Label> troopTitle{this, "troopTitle"};
    engine::Bound<engine::SceneObject> troopsGrid{this, "troopsGrid"};

    void Init() override;
    void OnEnable() override;
    void OnDisable() override;
    void Close() override;  // and back to the page from which this one was opened

    // --- what all pages share
    void ResetInfoWindow();
    void ResetInfoBars();
    // Rows from destroyIndex on are replaced.
    void BuildInfoBars(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                       const engine::SceneObject& targetBar, std::span<const InfoBarData> rows, int destroyIndex = 0);
    void BuildInfoBarsWithoutDestroyingChildren(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                                                const engine::SceneObject& targetBar,
                                                std::span<const InfoBarData> rows);
    static void AddInfoBar(std::vector<InfoBarData>& rows, std::string subtitle, std::string title,
                           std::string spriteId);
    const std::string& GetMoreInfoKey() const { return m_moreInfoTag; }
    void OnEntityUpgradeStateChanged(TagEnum upgradedType) override;

    void SetInfoWinCloseOverride(InfoReturnTarget target) { m_returnTarget = std::move(target); }
    void CloseDetailsWin();
    int GetIndex(int currentIndex, bool isIncrement) const;  // the next of the donated tactics, round and round

    // --- the page of an entity (InfoWinEntity.cpp). simple: as a kind, out of its city.
    void SetGameObject(EntityController& ec, bool simple);
    void SetGameObjectSimple(TagEnum tag, int level, double secondsLeft);
    // --- the pages of items (InfoWinItem.cpp)
    void SetInventoryItem(TagEnum item, int level);
    void SetConsumableItem(TagEnum item, int level);

  private:
    void Return(const InfoReturnTarget& target);
    void ShowMoreInfo();
    void SetMoreInfo(TagEnum kind);
    void FillUnits(EntityController& ec, bool simple);
    void ShowItem(TagEnum item, std::string_view title, std::string_view description, const std::string& imageId);

    Util::IconSprites iconSprites;  // of pictures that are put together
    engine::Ref<engine::SceneObject> iconParent;
    TagEnum m_entityType{};
    std::string m_moreInfoTag;
    InfoReturnTarget m_returnTarget;
    bool m_wasUpgradeWin = false;  // that window makes room while this one shows
};

}  // namespace game
