#pragma once

#include <string>
#include <vector>

#include "player/PlayerModel.h"
#include "presentation/Display.h"
#include "presentation/EntityFactory.h"
#include "presentation/ImageConfig.h"
#include "presentation/IsoBody.h"
#include "world/EntityFixture.h"

namespace game {

inline constexpr const char* PRESENTED_KINDS = R"(
<config>
  <images>
    <image id="hut" type="static_image" collection="none" collectionId="hut"/>
    <image id="roof" type="static_image" collection="none" collectionId="roof"/>
    <image id="cell_1x1" type="static_image" collection="marks" collectionId="cell"/>
  </images>
  <entity id="house"><components>
    <component type="I2" x="3" y="2" z="1"/>
    <component type="Tag"><tags><tag value="building"/></tags></component>
    <component type="Display"><assets>
      <asset state="level_1" layer="OBJECT" assetName="hut"/>
      <asset state="level_1" layer="TERRAIN" assetName="hut" flipH="1"/>
      <asset state="level_2" layer="OBJECT" assetName="roof" type="static" offsetX="1.5" offsetY="-2"/>
      <asset state="construction" layer="ADDON01" assetName="roof"/>
      <asset state="grid" layer="FOOTPRINT" assetName="roof" type="footprint_grid" size="2"/>
    </assets></component>
  </components></entity>
  <entity id="soldier"><components>
    <component type="I2" x="1" y="1" z="1" speed="2"/>
    <component type="Tag"><tags><tag value="troop"/></tags></component>
    <component type="Display" eastWestAssets="0" shadow="1" shadowAsset="roof"/>
  </components></entity>
</config>)";

struct PresentationFixture : EntityFixture {
    PlayerModel player;

    PresentationFixture() : EntityFixture(PRESENTED_KINDS) {
        player.SetObjectBlobVersion(570);
        // Displays look their images up, so these come first.
        pugi::xml_document xml;
        xml.load_string(PRESENTED_KINDS);
        BXmlDocument document;
        document.Load(xml);
        ImageConfig::Use(ImageConfig::GetManyByXml(document.Root().FindChild("images").FindChildren("image")));
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    }
    ~PresentationFixture() override {
        EntityFactory::Reset();
        ImageConfig::Use({});
    }
    EntityController& Create(TagEnum kind) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, player);
        EXPECT_NE(entity, nullptr);
        entity->Object().SetActive(true);
        return *entity;
    }
    bool HasLine(const std::string& part) const {
        return std::ranges::any_of(lines, [&](const std::string& line) { return line.find(part) != line.npos; });
    }
};

}  // namespace game
