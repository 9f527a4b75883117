/*
 * Lets a test buy things through the market's windows and compare the player's totals and the
 * server's stored inventory with what was promised. A test first puts its own entities, items and
 * limits into the loaded configuration, then taps cards and buttons, and after each step lets time
 * pass so that windows and requests can finish. Totals come from the running game, but the
 * inventory is read and written in the server's database itself, so the client learns of a change
 * there only by asking again.
 */
#pragma once

#include <pugixml.hpp>

#include "WindowPagesFixture.h"
#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "server/requests/ServerItems.h"
#include "world/entity/EntityConfig.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

// The player pays and gets exactly what the windows promise, in the sample game and with a test's additions.
class PurchasesTest : public WindowPagesTest {
  protected:
    static int Total(TagEnum stat) { return Main::pm()->GetTotalStat(stat); }
    // Takes away all there is before adding, so the start doesn't matter: from 70 to 50 it
    // subtracts 70 and adds 50. A failed check leaves only this function, and the test goes on.
    static void SetTotal(TagEnum stat, int amount) {
        Main::pm()->SimSubtract(stat, Total(stat));
        Main::pm()->SimAdd(stat, amount);
        ASSERT_EQ(Total(stat), amount);
    }
    static void Press(const char* widget) {
        Tap(widget);
        Pass(0.5);
    }
    static std::string Banner() {
        const engine::SceneObject* window = WinMgr::globalMessageWin(Load::Never);
        return window && window->IsActiveSelf() ? window->GetComponentInChildren<engine::Label>(true)->Text() : "";
    }
    static EntityController& Farm() { return *TagQuery::FirstOfKind(TagEnum::food_mine); }

    // Entities and market items, in the place of the sample's own. Before the market is first opened.
    static void Define(const std::string& config) {
        // The added root element lets a test pass several entities and items side by side, as XML
        // allows only one root.
        pugi::xml_document xml;
        ASSERT_TRUE(xml.load_string(("<config>" + config + "</config>").c_str()));
        BXmlDocument document;
        document.Load(xml);
        for (const auto& [kind, entity] : EntityConfig::GetManyByXml(document.Root().FindChildren("entity")))
            Main::gameConfig().entities.Set(kind, entity);
        auto& items = Main::gameConfig().marketItems;
        for (MarketItemConfig& item : MarketItemConfig::GetManyByXml(document.Root().FindChildren("marketItem"))) {
            // Removes the known item with the same tag, so that each tag is there once. This must
            // come before the next line, which moves the item away.
            std::erase_if(items, [&](const auto& known) { return known->tag == item.tag; });
            items.push_back(std::make_shared<const MarketItemConfig>(std::move(item)));
        }
    }
    // Changes the loaded configuration in place, for which the const is cast away.
    static UpgradeConfig& LevelOf(TagEnum kind, size_t level) {
        return const_cast<UpgradeConfig&>(UpgradeConfigsOf(kind).at(level));
    }
    // An age that isn't reached yet will allow so many more.
    static void AllowFrom(size_t age, TagEnum kind, int count) {
        DeltaConfig more = DeltaConfig::Get(kind, count);
        more.isMax = true;
        LevelOf(TagEnum::town_hall, age).nonPersistentMaxPlayerDeltas.push_back(more);
    }

    // The category is shown first, since the card is then looked up by its path inside the market
    // window.
    static MarketSlotController& Card(TagEnum kind) {
        WinMgr::ShowMarketCategory(MarketItemConfig::GetCategory(kind));
        return *Get<MarketSlotController>(("MarketWin/" + ToText(kind)).c_str());
    }
    static void TapCard(TagEnum kind) {
        Card(kind).OnClickHandler();
        Pass(2);
    }
    static EntityController& Buy(TagEnum kind) {
        TapCard(kind);
        // Asked before the confirmation, while the purchase is still pending. Without one, the
        // exception names the item.
        const engine::Ref<EntityController> placed = WinMgr::marketWin()->itemPurchaser().ItemToPurchase();
        if (!placed) throw std::runtime_error("not for sale: " + ToText(kind));
        Press("m_confirmationButton");
        return *placed;
    }

    // Answers all waiting requests, including those that follow from the answers.
    static void Settle() {
        // The first round sends what waits, the second what the first answers have caused.
        for (int round = 0; round < 2; ++round) {
            ServerHVMREST::FlushAllBatches();
            Pass(1);
        }
    }
    gameserver::Database Stored() const { return gameserver::Database(folder / "server/players.db"); }
    // The server's inventory holds so many now, and the client knows.
    void Give(const std::string& item, int count) const {
        // Sets the count and doesn't add to it: 3 after 5 leaves 3.
        Stored().Run("INSERT OR REPLACE INTO inventory VALUES (?, ?, ?, 0)", Main::GetUserId(), item, count);
        ServerHVMREST::GetPlayerMailInventory(Main::GetUserId());
        Pass(1);
    }
    // Doesn't ask whose item it is, so it suits a server with one player. No row counts as 0.
    int64_t Held(const std::string& item) const {
        gameserver::Database database = Stored();
        auto rows = database.Query("SELECT count FROM inventory WHERE item = ?", item);
        return rows.Next() ? rows.Number(0) : 0;
    }
    void Restart() {
        EndGame();
        WinMgr::ResetState();
        ASSERT_TRUE(StartGame()) << log;
        Pass(3);
    }
};

}  // namespace game
