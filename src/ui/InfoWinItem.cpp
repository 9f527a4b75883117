/*
 * Shows an inventory item with its name, description, picture and, where an entity can be created
 * from its tag, rows of statistics. That entity serves only to supply the rows and is dismissed
 * afterwards.
 */
#include "app/Main.h"
#include "engine/ui/Widgets.h"
#include "presentation/EntityFactory.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/InfoBarData.h"
#include "ui/InfoWinController.h"
#include "world/EntityController.h"
#include "world/UtilNames.h"

// The page of an item that lies in the inventory.
namespace game {

void InfoWinController::SetInventoryItem(TagEnum item, int level) {
    m_entityType = item;
    ResetInfoWindow();
    SetTitle(Util::GetItemDisplayName(item, true, level));
    descriptionLabel->SetText(Util::GetItemDescription(item));
    ShowPicture(Util::GetItemIcon(item, ToText(item)));
    ResetInfoBars();
    EntityController* example = Main::pm() ? EntityFactory::CreateEntityByConfig(item, *Main::pm()) : nullptr;
    // Without an example the page keeps its texts and picture, and ResetInfoBars has already
    // hidden the panel of rows.
    if (!example) return;
    example->SetLevel(0);
    example->SetNonPersistentItemStats(0);
    BuildInfoBars(*statTopPanel, *soloInfoBarGrid, *soloInfoBar, example->GetInfoBarDataList(false, false));
    EntityFactory::DismissObject(*example);
}

}  // namespace game
