/*
 * Gives the offer tests a player, a small game config and a way to play the server. The
 * constructor builds the config from CONFIG and loads the player; a test then passes replies to
 * Sync, which applies them to the player model, and looks the resulting sales up by hash. Sales
 * and hashes are held in global state, so each test gets a new GameConfig and the destructor
 * resets the hashes.
 */
#pragma once

#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerFixture.h"

namespace game {

// The home player after the tutorial, at second 1000, and a server that sends what a test writes.
struct OfferFixture : PlayerTest {
    // The tests rely on these values: condition 12 compares downwards, template 1 brings
    // walls.png, and ages 3 and 4 are the only ones with a payout.
    static constexpr const char* CONFIG = R"(<config>
        <saleConditions>
            <condition id="0" reqExtraData="true"/><condition id="1" reqExtraData="true"/>
            <condition id="2" isExpiration="true" reqExtraData="true"/>
            <condition id="3" isExpiration="true" reqExtraData="true"/>
            <condition id="4"/><condition id="6"/><condition id="7" isDuration="true"/>
            <condition id="11"/><condition id="12" compareLess="true"/><condition id="13" compareMore="true"/>
            <condition id="18"/>
        </saleConditions>
        <conditionalTemplates><template id="1" slotSprite="tab" url="walls.png"/></conditionalTemplates>
        <advancementRewards><activation age="3" initial="50" upgrade="20"/><activation age="4" initial="60" upgrade="30"/>
        </advancementRewards>
    </config>)";

    OfferFixture() {
        GlobalVars::EnableSaleSystem = GlobalVars::AgeUpDealEnabled = true;
        pugi::xml_document xml;
        xml.load_string(CONFIG);
        document.Load(xml);
        GameConfig::Initialize(std::make_shared<GameConfig>(), document);
        Main::Context().isInLoginKeep = true;  // saves are wanted without a login
        pm.LoadData(ReadJson(R"({"stats":{"STAT_FTUE_INITIAL_FINISHED":1},"attribs":{},"id":12})"));
        // Comes last, so that a test finds only the lines it has caused itself.
        lines.clear();
    }
    ~OfferFixture() override { GlobalVars::ResetPopupHashes(); }

    void Sync(std::string_view reply) { OfferSync::Apply(pm, ReadJson(reply)); }
    // The sale must exist, since the result of the search is dereferenced at once. Look it up
    // again after a Sync instead of keeping the reference.
    static PromoConfig& Sale(const std::string& hash) { return *PromoConfig::FindSale(hash); }

    BXmlDocument document;
};

}  // namespace game
