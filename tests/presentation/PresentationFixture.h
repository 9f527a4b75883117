/*
 * Gives tests entities that can be displayed, without the game's own data. One XML text describes
 * both the images and three kinds of entity, and a small atlas built in code supplies the pictures
 * behind some of them. The constructor fills the global registries from these, and the destructor
 * empties them again, starting with the entities that use them. Tests then make entities through
 * Create and search the collected log lines with HasLine.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/sprites/ConfigMgr.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/SpriteConversionMgr.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/EntityFixture.h"

namespace game {

// Images refer to a picture by collection and name. "drawn" is the atlas that AddPictures builds,
// but "lost" names a picture that isn't in it. The "{0}" in the cannon's animation stands for a
// direction, so "7SW" leads to the frame "gun_7SW". Tests rely on these names and sizes, so a
// change here can reach all who use the fixture.
inline constexpr const char* PRESENTED_KINDS = R"(
<config>
  <images>
    <image id="hut" type="static_image" collection="none" collectionId="hut"/>
    <image id="roof" type="static_image" collection="none" collectionId="roof"/>
    <image id="multidropArrowUp" type="static_image" collection="none" collectionId="up"/>
    <image id="multidropArrowDown" type="static_image" collection="none" collectionId="down"/>
    <image id="arrowUp" type="static_image" collection="drawn" collectionId="tower"/>
    <image id="arrowDown" type="static_image" collection="drawn" collectionId="tower"/>
    <image id="cell_1x1" type="static_image" collection="marks" collectionId="cell"/>
    <image id="ftue_arrow" type="static_image" collection="drawn" collectionId="tower"/>
    <image id="tower" type="static_image" collection="drawn" collectionId="tower"/>
    <image id="side_mark" type="static_image" collection="drawn" collectionId="tower"/>
    <image id="lost" type="static_image" collection="drawn" collectionId="lost"/>
    <image id="flag" type="animation" collection="drawn" collectionId="man_walk_se"/>
    <image id="sparks" type="static_prefab" collection="effects" collectionId="sparks"/>
    <image id="Units/1m_citizen/animation" type="animation" collection="drawn" collectionId="man"/>
    <image id="Units/1m_citizen/animation2" type="animation" collection="drawn" collectionId="man"/>
  </images>
  <entity id="cannon"><components>
    <component type="I2" x="2" y="2" z="1"/>
    <component type="Display"><assets><asset state="level_1" layer="OBJECT" assetName="tower"/></assets></component>
    <component type="EntityController"><rotatingShooterHelper>
      <display path="drawn" animation="gun_{0}" sourceOffsetZ="-1"/>
    </rotatingShooterHelper></component>
  </components></entity>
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
        // Records of places depend on this version: IsoBodyTest raises it to 600 and then gets
        // none.
        player.SetObjectBlobVersion(570);
        AddPictures();
        // Displays look their images up, so these come first.
        pugi::xml_document xml;
        // The base class was already given this text, but no images were known at that time. It is
        // read again here so that the images are in use before the entity kinds are set up anew.
        xml.load_string(PRESENTED_KINDS);
        BXmlDocument document;
        document.Load(xml);
        ImageConfig::Use(ImageConfig::GetManyByXml(document.Root().FindChild("images").FindChildren("image")));
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    }
    ~PresentationFixture() override {
        // Goes from the users to what they use: entities first, then image configurations, the
        // lookups kept from them, unused sprites and at last the atlases. Sprites still held by an
        // entity would not count as unused.
        EntityFactory::Reset();
        ImageConfig::Use({});
        ConfigMgr::StaticInit();
        SpriteConversionMgr::StaticInit();
        Util::UnloadUnusedSprites();
        engine::Atlases::Clear();
    }
    // The atlas "drawn".
    static void AddPictures() {
        // The order of the names matters, because the clips below refer to frames by index:
        // "man_idle_se" shows only frame 2, which is "step_2".
        std::vector<engine::SpriteFrame> frames;
        for (const char* name : {"step_0", "step_1", "step_2", "tower", "gun_3NW", "gun_7SW"})
            frames.push_back({.name = name, .area = {-10, -5, 20, 40}, .size = {20, 40}});
        std::vector<engine::SpriteClip> clips{
            {"man_walk_se", {0, 1, 2}, 10}, {"man_walk_ne", {0, 1, 2}, 10}, {"man_idle_se", {2}, 10}};
        // Frames and clips are moved into the collection and must not be used after this.
        const auto sprites = std::make_shared<engine::SpriteCollection>("drawn", std::vector{engine::Texture::White()},
                                                                        std::move(frames), std::move(clips));
        engine::Atlases::Add(std::make_shared<engine::Atlas>(engine::Atlas{"drawn", sprites}));
    }
    // The entity is switched on before it is returned. Callers don't delete it: they dismiss it
    // through EntityFactory or leave it to the Reset in the destructor.
    EntityController& Create(TagEnum kind) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, player);
        // An ASSERT can't stand here, since it needs a function that returns void.
        EXPECT_NE(entity, nullptr);
        entity->Object().SetActive(true);
        return *entity;
    }
    // Matches a part of any line collected so far, so the order of the lines and what surrounds
    // the part don't matter.
    bool HasLine(const std::string& part) const {
        return std::ranges::any_of(lines, [&](const std::string& line) { return line.find(part) != line.npos; });
    }
};

}  // namespace game
