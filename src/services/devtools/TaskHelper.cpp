/*
 * Adds terminal commands that load each campaign map in turn, set one stat to an amount and write
 * the map back to the resources. A command checks its words, stops normal saving and starts a
 * coroutine, which asks a callback for the stat of each map. The maps are handled one after
 * another, because each is loaded into the one running game.
 */
#include <array>
#include <memory>
#include <vector>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/CampaignConfig.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilFiles.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextNumbers.h"
#include "engine/Task.h"
#include "player/PlayerModel.h"
#include "services/devtools/MainDeveloper.h"
#include "services/devtools/NationButton.h"
#include "services/devtools/Terminal.h"
#include "services/devtools/WorldEditorWinController.h"
#include "ui/manager/WinMgr.h"

// Changes one value on all maps of the campaigns. For developers: it takes over the running game.
namespace game {

namespace {

std::vector<std::string> CampaignMaps() {
    std::vector<std::string> maps;
    // Dots without a map file are left out; a file that two dots name is listed twice, and so
    // changed twice.
    for (const auto& campaign : Main::gameConfig().campaigns)
        for (const auto& dot : campaign->campaignDots)
            if (!dot.mapFile.empty()) maps.push_back(dot.mapFile);
    return maps;
}

void SaveCampaignMap(const std::string& name) {
    Main::GetSaveData(
        [name](JsonValue map) {
            // Has to come before the text is made, or the file would lack the digests.
            Util::AddMapDigests(map);
            const std::string text = Util::JsonSerialize(map);
            if (text.empty() || !Util::saveToFile(text, name, Util::RESOURCES_PATH))
                return DBG::Log("The map can't be written: {0}", DBG::ERROR, DBG::Main, name);
            DBG::Log("Writing file to: {0}", name);
        },
        true);
}

// The stat for a map; none leaves it as it is.
using ChooseStat = std::function<TagEnum(const std::string& map)>;

// The parameters are taken by value because the coroutine goes on after RunBatch has returned;
// references would dangle.
engine::Task ChangeCampaignMaps(ChooseStat choose, int32_t amount) {
    for (const std::string& map : CampaignMaps()) {
        // Empty until the load answers, then whether it worked. The callback shares ownership, so
        // the value lives as long as either side needs it.
        const auto isLoaded = std::make_shared<std::optional<bool>>();
        Main::LoadEntireGameStateByFile(
            map, false, [isLoaded](bool isGood) { *isLoaded = isGood; }, "");
        co_await engine::Until([isLoaded] { return isLoaded->has_value(); });
        if (!**isLoaded) {
            DBG::Log("The map is skipped: {0}", DBG::WARN, DBG::Main, map);
            continue;
        }
        if (WorldEditorWinController* editor = WinMgr::worldEditorWin(Load::Never)) editor->UpdateUI();
        // The model is asked for again on each pass, after the load, rather than kept.
        Main::pm()->DebugSetResource(choose(map), amount);
        SaveCampaignMap(map);
        co_await engine::Seconds(1);
    }
    DBG::Log("All campaign maps are changed");
}

// The amount is the last word, and "all" the second.
void RunBatch(Terminal& terminal, const std::vector<std::string>& words, size_t count, ChooseStat choose) {
    // The count is checked first, since words[1] and the last word are read below.
    if (words.size() != count) return terminal.AddString("Incorrect params passed to add", Terminal::RED);
    const auto amount = ParseNumber<int32_t>(words.back());
    if (words[1] != "all" || !amount || *amount < 0) return DBG::Log("Didn't do anything to the files");
    StopSavingForTests();
    Main::Context().initTasks->StartTask(ChangeCampaignMaps(std::move(choose), *amount));
}

void SetCampaignResources(Terminal& terminal, const std::vector<std::string>& words) {
    // With a wrong number of words the stat stays NULL_TAG and RunBatch reports the count; only
    // with four words is an unknown stat named.
    const TagEnum stat = words.size() == 4 ? Tag::GetTagFromString(words[2]) : TagEnum::NULL_TAG;
    if (words.size() == 4 && stat == TagEnum::NULL_TAG)
        return terminal.AddString("There is no stat " + words[2], Terminal::RED);
    RunBatch(terminal, words, 4, [stat](const std::string&) { return stat; });
}

// Never the same good on two maps in a row.
void SetRandomTradeGood(Terminal& terminal, const std::vector<std::string>& words) {
    // The callback carries the last index from map to map: after index 1, a draw of 1 is repeated
    // until another comes.
    RunBatch(terminal, words, 3, [previous = size_t{0}](const std::string&) mutable {
        constexpr std::array GOODS = {"collectible_type1", "collectible_type4", "collectible_type5",
                                      "collectible_type6"};
        size_t good = previous;
        while (good == previous) good = static_cast<size_t>(Util::RandomRange(0, std::ssize(GOODS)));
        previous = good;
        return Tag::GetTagFromString(GOODS[good]);
    });
}

const TerminalCommands BATCH_COMMANDS = {
    {"setcampaignresources", "setcampaignresources all <stat> <amount>", "set a resource on all campaign maps",
     SetCampaignResources},
    {"setrandomtradegood", "setrandomtradegood all <amount>", "give each campaign map a random trade good",
     SetRandomTradeGood},
};

}  // namespace
}  // namespace game
