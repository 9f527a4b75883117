/*
 * Follows each name that the loaded configuration leads to until it reaches what should stand
 * behind it: a picture's frame, a guide, a sound or an effect file. The tests don't stop at the
 * first gap. They hand a condition and a description to Expect, which notes failures in one set,
 * and TearDown then fails the test with the whole list. Pictures go through ExpectPicture, which
 * leads from an id to its UIImageConfig and on to a frame in an atlas. Where a helper such as Util
 * or WinMgr builds an id, the tests call it instead of spelling the id out.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/campaign/CampaignConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/bundles/UIAssetMgr.h"
#include "content/gameconfig/GameConfig.h"
#include "core/text/TextLetters.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Widgets.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/quests/QuestConfig.h"
#include "liveops/rails/RailConfig.h"
#include "player/nations/NationConfig.h"
#include "player/nations/windows/NationWindows.h"
#include "presentation/audio/AudioConfig.h"
#include "presentation/effects/ParticleConfig.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasterySkillConfig.h"
#include "social/alliance/AllianceRecord.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/leagues/LeagueConfig.h"
#include "social/leagues/LeagueObj.h"
#include "support/BattleStage.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/items/ConsumableConfig.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/UtilSpriteNames.h"

// The names of pictures, sounds and effects that the game puts together from its configuration, for everything in the
// sample game. tools/check_names looks for those that are written out in the code and the data.
namespace game {
namespace {

class NamesTest : public testing::Test {
  protected:
    // GoogleTest makes a new fixture for each test, so the set starts empty and the list shows the
    // gaps of one test alone.
    void TearDown() override { EXPECT_THAT(missing, testing::IsEmpty()); }

    void Expect(bool exists, const std::string& what) {
        // In a set, a picture that twenty quests share is listed once if it is missing.
        if (!exists) missing.insert(what);
    }
    void ExpectPicture(const std::string& id) {
        const auto image = UIImageConfig::Get(id);
        Expect(image != nullptr, "picture " + id);
        // An unknown id has no frame to look for, so it makes one entry and not two.
        if (image) Expect(HasFrame(*image), "frame " + image->collection + "/" + image->spriteName + " of " + id);
    }
    static bool HasFrame(const UIImageConfig& image) {
        // An image without a collection may have its frame in any atlas. With one, the frame must
        // be in the atlas of that name, and a missing atlas counts as a missing frame.
        if (image.collection.empty()) return engine::Atlases::WithSprite(image.spriteName) != nullptr;
        const engine::AtlasPtr atlas = engine::Atlases::Find(image.collection);
        return atlas && atlas->Find(image.spriteName);
    }

    // Members are initialised in the order in which they are declared, so the stage is built
    // before the reference to the configuration is taken. Keep it first.
    tests::BattleStage stage;
    const GameConfig& config = Main::gameConfig();
    std::set<std::string> missing;
};

TEST_F(NamesTest, EveryPictureOfTheWindowsIsDrawn) {
    for (const auto& [id, image] : config.uiImages) ExpectPicture(id);
}

TEST_F(NamesTest, WhatThePlayerTrainsAndBuysHasItsPicture) {
    constexpr int LAST_AGE = 17;  // the one after the last is announced
    for (int age = 2; age <= LAST_AGE; ++age) ExpectPicture("age" + std::to_string(age));
    // Each level has a name for each nation: a troop with 5 levels and 3 nations make 15 pictures.
    for (const auto& [troop, lastLevel] : config.troopMaxLevels)
        for (const auto& nation : config.nations)
            for (int level = 1; level <= lastLevel; ++level)
                ExpectPicture(Util::GetUnitSpriteName(troop, level, ToText(nation->id)));
    for (const auto& tactic : config.spells)
        for (int level = 1; level <= tactic->GetMaxLevel(); ++level)
            ExpectPicture(Util::GetSpellSpriteName(tactic->name, level));
    for (const auto& item : config.marketItems)
        if (item->tag != TagEnum::watch_video) ExpectPicture(WinMgr::GetInventoryIcon(ToText(item->tag), 1));
    for (const auto& item : config.consumables)
        for (const auto& [level, sprite] : item->levelSprites) ExpectPicture(item->GetLevelSpriteName(level));
    for (const auto& good : config.collectibles) {
        ExpectPicture(UIMarkup::GetResourceXmlId(good->tag));
        ExpectPicture("icon_action_" + ToText(good->tag));
    }
    for (const auto& deal : config.specialDeals) {
        ExpectPicture(deal->hudIcon);
        for (const auto& nation : config.nations) ExpectPicture(deal->GetSlotOneSprite(nation->id));
        // A deal with a single slot may leave the second sprite out.
        if (deal->numSlots > 1) ExpectPicture(deal->slotTwoSprite);
    }
}

TEST_F(NamesTest, WhatThePlayerLearnsAndJoinsHasItsPicture) {
    for (const auto& [id, tech] : config.techs) ExpectPicture(WinMgr::GetInventoryIcon(id, 1));
    for (const LibraryTreeConfig& tree : config.libraryConfig->bookcases) ExpectPicture(tree.bookcaseIcon);
    for (const auto& [id, master] : config.masters) ExpectPicture(master->sprite);
    for (const auto& [id, skill] : config.masterySkills) {
        ExpectPicture(skill->spriteA);
        ExpectPicture(skill->spriteB);
        // The row picture has no field of its own. Its id comes from spriteB, so renaming that one
        // means renaming both.
        ExpectPicture("row_" + skill->spriteB);
    }
    // The list of laws may have null entries, which have no sprite to ask for.
    for (const AllianceLawConfig& law : config.allianceLawDataConfig->m_laws)
        if (!law.IsNull()) ExpectPicture(law.GetSpriteId());
    for (const auto& mission : config.expeditions) ExpectPicture(mission->image);
    for (const auto* quests : {&config.quests, &config.timedQuests})
        for (const auto& [name, quest] : *quests) ExpectPicture("goal_" + ToText(quest->category));
    for (const auto& campaign : config.campaigns) ExpectPicture("campaign_" + ToText(campaign->id));
    for (const auto& nation : config.nations)
        if (nation->id != TagEnum::DEFAULT) ExpectPicture(NationWindows::GetFlag(nation->id));
    for (const auto& league : config.leagues)
        for (const LeagueDivisionConfig& division : league->divisions)
            ExpectPicture(LeagueObj::GetLeagueSprite(league->id, division.id, 0));
    // Crests aren't listed in the configuration, so their number stands here: the ids are made
    // from 0 to 35.
    constexpr int CRESTS = 36;
    for (int crest = 0; crest < CRESTS; ++crest) ExpectPicture(Clan2::GetCrestSpriteId(crest));
}

TEST_F(NamesTest, EachNationsOwnUnitIsIntroduced) {
    for (const auto& nation : config.nations)
        if (nation->uniqueUnit != TagEnum::NULL_TAG) {
            // The guide's name has the nation in small letters: an id written as ABC leads to
            // unique_unit_abc.
            const std::string guide = "unique_unit_" + ToLowerLetters(ToText(nation->id));
            Expect(RailConfig::GetRailConfig(guide) != nullptr, "guide " + guide);
        }
}

TEST_F(NamesTest, EverySoundAndEffectHasItsFile) {
    const auto hasSound = [](const std::string& file) {
        // The configured extension doesn't count: horn.mp3 is looked for as horn.wav and then as
        // horn.ogg. A name without a dot stays whole, as rfind returns npos. Sounds are looked for
        // in the build directory, effects further down in the source directory.
        const std::string name = BUILD_DIR "/data/Audio/" + file.substr(0, file.rfind('.'));
        return std::filesystem::exists(name + ".wav") || std::filesystem::exists(name + ".ogg");
    };
    for (const AudioClipConfig& clip : config.audio->audioClips)
        for (const std::string& file : clip.files) Expect(hasSound(file), "sound " + file);
    for (const AudioStreamConfig& stream : config.audio->audioStreams)
        Expect(hasSound(stream.file), "music " + stream.file);
    for (const auto& [tag, effect] : config.particles)
        for (const ParticleVariationConfig& variation : effect->variations)
            Expect(std::filesystem::exists(SOURCE_DIR "/data/effects/" + variation.fileName + ".xml"),
                   "effect " + variation.fileName);
}

}  // namespace
}  // namespace game
