/*
 * Follows downloaded bundles from their address to the asset read from disk, using an in-process
 * store of files and a data folder for the test. BundleMgr works out addresses, waits for
 * permission per loading gate, and has missing files fetched in the background, so tests poll for
 * the outcome. Other tests drive BundleDownloader and BundleReplacer directly, to see disk errors,
 * shared files and the change from an older form to a newer one. The rest covers taking over an
 * older client's cache and the naming and ranking of bundles. Much of this state is static, so
 * tests have to undo what they set.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <random>
#include <sstream>
#include <thread>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/PresentationSettings.h"
#include "config/settings/ServerSettings.h"
#include "content/SignedFiles.h"
#include "content/bundles/BundleConfig.h"
#include "content/bundles/BundleDownloader.h"
#include "content/bundles/BundleMgr.h"
#include "content/bundles/BundleReplacer.h"
#include "content/bundles/LegacyBundleCache.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/GameConfig.h"
#include "core/DataFolder.h"
#include "core/io/UtilCompression.h"
#include "engine/Archive.h"
#include "engine/Files.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

class BundlesTest : public DataFolder {
  protected:
    BundlesTest() {
        BundleMgr::OnFailure = [this](const std::string&, int32_t) { ++failures; };
        // Failing downloads are tried again; without a wait in between, the tests stay quick.
        GlobalVars::CDNRetryWaitTimeIncrementInMS = 0;
    }
    ~BundlesTest() override {
        // The manager and the scene are static and would carry bundles and objects over into the
        // next test.
        BundleMgr::Reset();
        engine::Scene::Clear();
    }
    // Makes what the server delivers: an archive with one entry, packed with LZMA. Put up for a
    // bundle named "good", its text is then loaded as "good/asset", without the extension.
    static std::string Packed(const std::string& text) {
        engine::ArchiveWriter archive;
        archive.Add("asset.txt", text);
        std::istringstream plain(archive.Bytes());
        std::ostringstream packed;
        Util::CompressLZMA(plain, packed);
        return packed.str();
    }
    // The name and version decide the address: "Units/archer" in version 1 becomes
    // "Bundles/Game/Units-archer_1.vexa3d". The size is only a declared one and has nothing to do
    // with the packed data.
    static std::shared_ptr<BundleConfig> Bundle(const std::string& name, LoadingGate gate, bool active = true) {
        auto bundle = std::make_shared<BundleConfig>();
        bundle->name = name;
        bundle->version = "1";
        bundle->format = BundleConfig::Format::vexa;
        bundle->loadingGate = gate;
        bundle->active = active;
        bundle->size = 1000;
        return bundle;
    }
    // Gives background work up to 2000 waits of 5 ms, about 10 seconds. The condition is evaluated
    // once more at the end, so it must bear being called again after it has been true.
    static bool WaitUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 2000 && !condition(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return condition();
    }
    std::vector<std::string> FilesOfGame() const {
        std::vector<std::string> files;
        // The order of directory entries is unspecified, so callers may compare it in order only
        // while they expect at most one file. The iterator throws if the folder doesn't exist.
        for (const auto& entry : std::filesystem::directory_iterator(m_folder + "/AssetBundles/Game"))
            files.push_back(entry.path().filename());
        return files;
    }
    static std::string LoadText(const char* path) {
        // A null result becomes "none", so that a failed load can be compared like any text.
        const auto text = BundleMgr::Load<std::string>(path);
        return text ? *text : "none";
    }

    SignedFiles server;
    int failures = 0;
};

TEST_F(BundlesTest, FetchesWhatIsMissingOnceItMay) {
    server.Put("Bundles/Game/Units-archer_1.vexa3d", Packed("archer"));
    server.Put("Bundles/Game/later_1.vexa3d", Packed("later"));
    const BundleMgr::Configs bundles{Bundle("later", LoadingGate::preload),
                                     Bundle("Units/archer", LoadingGate::install)};
    std::filesystem::create_directories(m_folder + "/AssetBundles/Game");
    // What an interrupted download leaves behind; the empty folder after Initialize shows that it
    // was swept up.
    engine::WriteFileAtomically(m_folder + "/AssetBundles/Game/old.part", "left over");
    EXPECT_FALSE(BundleMgr::IsReady(LoadingGate::install));
    BundleMgr::Initialize(bundles);
    // Only the bundle behind this gate counts, at its declared 1000; "later" waits behind preload.
    EXPECT_EQ(BundleMgr::GetDownloadSize(LoadingGate::install), 1000);
    // Initialize alone must not use the network; fetching waits for the permission below.
    EXPECT_TRUE(server.TakeRequests().empty());
    EXPECT_TRUE(FilesOfGame().empty());
    EXPECT_EQ(LoadText("Units/archer/asset"), "none");

    BundleMgr::GrantPermission(LoadingGate::install);
    ASSERT_TRUE(WaitUntil([] { return BundleMgr::IsReady(LoadingGate::install); }));
    EXPECT_TRUE(BundleMgr::IsReady(LoadingGate::bronze)) << "there is nothing to wait for";
    EXPECT_FALSE(BundleMgr::IsReady(LoadingGate::preload));
    EXPECT_THAT(FilesOfGame(), ElementsAre(BundleDownloader::BundleNameFromUrl("Bundles/Game/Units-archer_1.vexa3d")));

    engine::SceneObject* owner = engine::SceneObject::Create("owner");
    EXPECT_FALSE(BundleMgr::AddRef("Units/archer/asset", *owner, false)) << "it isn't loaded yet";
    EXPECT_EQ(LoadText("Units/archer/asset"), "archer");
    EXPECT_TRUE(BundleMgr::AddRef("Units/archer/asset", *owner, true));
    // Paths that lack the bundle or the asset part, or name no known bundle, give nothing instead
    // of failing.
    for (const char* path : {"Units/archer/", "asset", "Units/asset", "/asset"}) EXPECT_EQ(LoadText(path), "none");

    // The next start finds it on this device.
    server.TakeRequests();
    // Requests made so far were taken away above, so a new one would show up at the end of this
    // block.
    BundleMgr::Initialize(bundles);
    EXPECT_TRUE(BundleMgr::IsReady(LoadingGate::install));
    EXPECT_EQ(LoadText("Units/archer/asset"), "archer");
    EXPECT_TRUE(server.TakeRequests().empty());

    // A damaged file is downloaded again by the start after the one that finds it.
    std::filesystem::resize_file(m_folder + "/AssetBundles/Game/" + FilesOfGame().at(0), 20);
    BundleMgr::Initialize(bundles);
    EXPECT_EQ(LoadText("Units/archer/asset"), "none");
    BundleMgr::Initialize(bundles);
    BundleMgr::GrantPermission(LoadingGate::install);
    ASSERT_TRUE(WaitUntil([] { return BundleMgr::IsReady(LoadingGate::install); }));
    EXPECT_EQ(LoadText("Units/archer/asset"), "archer");
}

TEST_F(BundlesTest, OnlyBundlesThatTheGameNeedsMayStopIt) {
    server.Put("Bundles/Game/good_1.vexa3d", Packed("good"));
    server.Put("Bundles/Game/empty_1.vexa3d", "");
    server.Put("Bundles/Game/broken_1.vexa3d", "this isn't packed at all, and never was");
    // The inactive bundle can't be used, as its file is empty, but the gate opens all the same and
    // no failure is reported.
    BundleMgr::Initialize({Bundle("good", LoadingGate::install), Bundle("empty", LoadingGate::install, false)});
    BundleMgr::GrantPermission(LoadingGate::install);
    EXPECT_TRUE(WaitUntil([] { return BundleMgr::IsReady(LoadingGate::install); }));
    EXPECT_EQ(failures, 0);
    EXPECT_EQ(LoadText("good/asset"), "good");

    // Nothing was put up for "away". A bundle behind the preload gate that can't be fetched
    // neither holds up that gate nor counts as a failure.
    BundleMgr::Initialize({Bundle("good", LoadingGate::install), Bundle("away", LoadingGate::preload)});
    BundleMgr::GrantPermission(LoadingGate::preload);
    EXPECT_TRUE(WaitUntil([] { return BundleMgr::IsReady(LoadingGate::preload); })) << "nobody waits for it";
    EXPECT_EQ(failures, 0);

    // Three ways to fail: a file with no content, one that can't be unpacked, and one the server
    // doesn't have.
    for (const char* name : {"empty", "broken", "away"}) {
        failures = 0;
        // The bundle is listed twice on purpose: one broken file must be reported once, not once
        // per entry.
        BundleMgr::Initialize({Bundle(name, LoadingGate::install), Bundle(name, LoadingGate::install)});
        BundleMgr::GrantPermission(LoadingGate::install);
        EXPECT_TRUE(WaitUntil([this] { return failures > 0; })) << name;
        // The count is final only when the background work has ended; a second report might
        // otherwise come after the check.
        BundleMgr::WaitForTermination();
        EXPECT_EQ(failures, 1) << name;
        EXPECT_FALSE(BundleMgr::IsReady(LoadingGate::install)) << name;
    }
}

TEST_F(BundlesTest, AFullDiskIsToldApartFromABadDownload) {
    std::string noise(1 << 20, '\0');  // it can't be packed smaller
    std::ranges::generate(noise, [random = std::minstd_rand()]() mutable { return static_cast<char>(random()); });
    server.Put("good", Packed(noise));
    server.Put("bad", "this isn't packed at all, and never was");
    // -1 is neither 0 nor ENOSPC, so a callback that isn't called can't pass for either answer.
    int32_t reason = -1;
    DownloadControl control;
    control.OnFailure = [&reason](const BundleUrls&, const DownloadError& error) { reason = error.systemError; };
    BundleJob job;
    job.LocalPath = m_folder + "/bundle";
    // The direct call downloads on this thread, so `reason` can be read right after it without
    // waiting.
    BundleDownloader::DownloadBundle({0, "bad", ""}, control, false, &job);
    // 0 means that the system reported no error, so the content is to blame and not the disk.
    EXPECT_EQ(reason, 0);
    EXPECT_EQ(server.TakeRequests().size(), 1u) << "another try would bring the same";

    // The download is written to the ".part" name first. The link sends it to /dev/full, a Linux
    // device where every write fails with ENOSPC, so no disk has to be filled.
    std::filesystem::create_symlink("/dev/full", job.LocalPath + ".part");
    BundleDownloader::DownloadBundle({0, "good", ""}, control, false, &job);
    EXPECT_EQ(reason, ENOSPC);
    EXPECT_FALSE(job.IsComplete);

    // It also takes no room that the player's saves may need.
    reason = -1;
    // Asking to leave the whole capacity free can't be met, so the download is refused as if the
    // disk were full.
    control.RoomToLeave = std::filesystem::space(m_folder).capacity;
    BundleDownloader::DownloadBundle({0, "good", ""}, control, false, &job);
    EXPECT_EQ(reason, ENOSPC);
    // exists() follows links and /dev/full is there, so this also shows that the link from before
    // has been removed.
    EXPECT_FALSE(std::filesystem::exists(job.LocalPath + ".part"));

    control.RoomToLeave = 0;
    // The same job and address succeed once there is room, so the two failures above came from the
    // disk alone. A failed job can be used again.
    BundleDownloader::DownloadBundle({0, "good", ""}, control, false, &job);
    EXPECT_TRUE(job.IsComplete);
    EXPECT_GT(std::filesystem::file_size(job.LocalPath), 1u << 20);
}

TEST_F(BundlesTest, ItemsShareAFileAndItsOlderFormServes) {
    server.Put("new", Packed("new"));
    const std::string folder = m_folder + "/AssetBundles/Game/";
    std::filesystem::create_directories(folder);
    engine::WriteFileAtomically(folder + BundleDownloader::BundleNameFromUrl("old"), "old");
    // Stored for "/here" but asked for as "here" below: a leading slash must not make it another
    // file.
    engine::WriteFileAtomically(folder + BundleDownloader::BundleNameFromUrl("/here"), "here");
    const auto control = std::make_shared<DownloadControl>();
    // Atomic because the callback may run on several of the three threads at once.
    std::atomic<int> found = 0, fetched = 0;
    control->OnItemFinished = [&](const BundleUrls&, bool preexisting) { ++(preexisting ? found : fetched); };
    control->Threads = 3;
    std::deque<BundleUrls> toReplace;
    // Items 0 and 1 want the same file, 2 has only its older form on disk, 3 is there already, and
    // 4 has no address at all.
    const auto jobs = BundleDownloader::Start(
        "Game", {{0, "new", ""}, {1, "new", ""}, {2, "newer", "old"}, {3, "here", ""}, {4, "", ""}}, control,
        toReplace);
    // The callback refers to local variables, and the counts are complete only when no thread runs
    // any more.
    ASSERT_TRUE(WaitUntil([&] { return control->RunningThreads == 0; }));
    // Found are items 2 and 3, fetched 0 and 1. Each item is counted although the pair shares one
    // job and one request; item 4 counts nowhere and gets no job.
    EXPECT_EQ(found, 2);
    EXPECT_EQ(fetched, 2);
    EXPECT_EQ(jobs[0], jobs[1]);
    EXPECT_FALSE(jobs[4]);
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/new"));
    // Item 2 is served by "old" for now and is noted here, so that "newer" can be fetched later.
    ASSERT_EQ(toReplace.size(), 1u);
    EXPECT_EQ(toReplace[0].PreferredUrl, "newer");
}

TEST_F(BundlesTest, ANewerFormTakesTheOlderOnesPlaceUnlessThatIsBeingRead) {
    const auto pathOf = &BundleDownloader::GetGameBundlePathForUrl;
    const std::vector<BundleUrls> items{{0, "read-new", "read-old"}, {1, "idle-new", "idle-old"}};
    std::filesystem::create_directories(m_folder + "/AssetBundles/Game");
    for (const BundleUrls& item : items) {
        server.Put(item.PreferredUrl, Packed("new"));
        // An archive without entries is enough: it has to open when it is loaded, but nothing is
        // read from it.
        engine::WriteFileAtomically(pathOf(item.OtherUrl), engine::ArchiveWriter().Bytes());
    }
    std::deque<BundleUrls> toReplace;
    // Both older files serve at first, so both items land in `toReplace`.
    const auto jobs = BundleDownloader::Start("Game", items, std::make_shared<DownloadControl>(), toReplace);
    // Opens the older file of the first item, which must then stay in place; the second job is
    // left idle.
    jobs[0]->LoadBundle();
    ASSERT_TRUE(jobs[0]->IsLoaded());

    GlobalVars::BundleReplacementConfig = std::make_shared<BundleReplacerConfig>(BundleReplacerConfig{true, 1});
    BundleReplacer replacer;
    EXPECT_TRUE(replacer.EnqueueBundlesToDownloadAndReplace(toReplace, nullptr, jobs));
    // A new batch is refused while the last one hasn't been worked off.
    EXPECT_FALSE(replacer.EnqueueBundlesToDownloadAndReplace(toReplace, nullptr, jobs)) << "those still wait";
    // The replacer moves on only when it is called, so the polling itself drives it: each round
    // may begin the next download. "read-new" is the last to be fetched, so its file and an idle
    // replacer mean that both are done.
    EXPECT_TRUE(WaitUntil([&] {
        replacer.TryBeginNextBundleDownloadAndReplace();
        return std::filesystem::exists(pathOf("read-new")) && !replacer.IsDownloadInProgress();
    }));
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/idle-new", "/read-new"));
    // Nobody reads the idle bundle, so its job is pointed to the new file and the old one is
    // deleted.
    EXPECT_EQ(jobs[1]->LocalPath, pathOf("idle-new"));
    EXPECT_FALSE(std::filesystem::exists(pathOf("idle-old")));
    // The open bundle keeps its path and its file, though the newer one already lies next to it.
    EXPECT_EQ(jobs[0]->LocalPath, pathOf("read-old")) << "until the next start";
    EXPECT_TRUE(std::filesystem::exists(pathOf("read-old")));
    // The setting is global and would switch replacement on for later tests.
    GlobalVars::BundleReplacementConfig = nullptr;
}

TEST_F(BundlesTest, TakesOverWhatAnOlderClientHasDownloaded) {
    const std::string old = m_folder + "/AssetBundles/" + BuildVersion::AssetBundlesBranch + "/Editor/";
    const auto write = [](const std::string& path, const std::string& text) {
        ASSERT_TRUE(engine::WriteFileAtomically(path, text));
    };
    std::string index = "<AssetBundles>";
    // Adds one bundle in three places: its file and index entry in the old cache, and the game's
    // configuration. The configuration expects the checksum "today", so an entry with another one
    // counts as outdated.
    const auto addOld = [&](const std::string& name, const std::string& path, const std::string& checksum) {
        write(old + "HD/" + name, name);
        index += "<AssetBundle><Path>" + path + "</Path><Name>" + name +
                 "</Name><DecompressedChecksum>1</DecompressedChecksum><ContentChecksum>" + checksum +
                 "</ContentChecksum></AssetBundle>";
        const auto legacy = LegacyBundleConfig{name, "1", "today"};
        Main::gameConfig().legacyBundles.Set(name, std::make_shared<const LegacyBundleConfig>(legacy));
        Main::gameConfig().bundles.push_back(Bundle(name, LoadingGate::install));
    };
    addOld("good", "good", "today");
    addOld("outdated", "outdated", "yesterday");
    // Four steps up from HD lead out of the cache to the data folder, where "preferences" is
    // written below. Migration must not move or delete that file.
    addOld("foreign", "../../../../preferences", "today");
    write(old + "AssetBundleCache.xml", index + "</AssetBundles>");
    write(m_folder + "/preferences", "mine");

    BundleMigrator::Migrate();
    // Taken in the order in which addOld added the bundles, so urls[0] belongs to "good".
    const auto urls = BundleMgr::GetUrlsFromConfigs(Main::gameConfig().bundles, {});
    // Only "good" matches in checksum and path; it now lies under the name made from its new
    // address.
    EXPECT_THAT(FilesOfGame(), ElementsAre(BundleDownloader::BundleNameFromUrl(urls[0].PreferredUrl)));
    EXPECT_TRUE(std::filesystem::exists(m_folder + "/preferences"));
    LegacyBundleCache::Initialize();  // now from the binary form
    // Reading the index again shows that the change was saved: "good" has moved out, "foreign" was
    // dropped, and "outdated" keeps its record.
    const auto left = LegacyBundleCache::GetCachedAssetBundleRecords();
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].Name, "outdated");
    EXPECT_EQ(left[0].ContentChecksum, "yesterday");

    // An index that can't be read counts as an empty cache and must not stop the migration.
    write(old + "AssetBundleCache.bxml", "damaged");
    BundleMigrator::Migrate();
    EXPECT_TRUE(LegacyBundleCache::GetCachedAssetBundleRecords().empty());
    // The test filled the global game configuration, so it is thrown away here.
    Main::ResetContext();
}

// Needs neither files nor a server, as priorities and addresses are computed from the
// configuration alone.
TEST(Bundles, OrderAndAddresses) {
    const auto priority = [](LoadingGate gate, BundleConfig::Threads threads, bool active) {
        BundleConfig bundle;
        bundle.loadingGate = gate, bundle.threads = threads, bundle.active = active;
        return BundleMgr::GetPriority(bundle);
    };
    EXPECT_EQ(priority(LoadingGate::install, BundleConfig::Threads::all, true), 0);
    EXPECT_EQ(priority(LoadingGate::preload, BundleConfig::Threads::single, true), 7);
    // Being inactive outweighs gate and threads: an inactive install bundle gets 8, above the 7 of
    // an active preload bundle with a single thread.
    EXPECT_EQ(priority(LoadingGate::install, BundleConfig::Threads::all, false), 8);

    BundleUtil::Variant device{.Compression = BundleUtil::Compression::ETC};
    auto archer = std::make_shared<BundleConfig>();
    // The flags choose which properties of the device go into the name: 3 = 1 + 2 takes
    // compression and quality, hence "_ETC_HD", and leaves out the platform.
    archer->name = "Units/archer", archer->version = "12", archer->variantFlags = 3;
    EXPECT_EQ(BundleMgr::GetUrlsFromConfigs({archer}, device)[0].PreferredUrl,
              "Bundles/Game/Units-archer_12_ETC_HD.bundle");
    auto config = std::make_shared<BundleReplacerConfig>();
    config->IsReplacementEnabled = true;
    // With ETC mapped to DXT, the DXT address becomes the preferred one, and the device's own ETC
    // address stays as the other, which an older file on disk can still serve.
    config->OldToNewMap.Add(BundleUtil::Compression::ETC, BundleUtil::Compression::DXT);
    GlobalVars::BundleReplacementConfig = config;
    const auto urls = BundleMgr::GetUrlsFromConfigs({archer}, device)[0];
    // Cleared before the checks, so the global setting is gone whatever they find.
    GlobalVars::BundleReplacementConfig = nullptr;
    EXPECT_EQ(urls.PreferredUrl, "Bundles/Game/Units-archer_12_DXT_HD.bundle");
    EXPECT_EQ(urls.OtherUrl, "Bundles/Game/Units-archer_12_ETC_HD.bundle");

    device = {BundleUtil::Compression::DXT, BundleUtil::Quality::SD, BundleUtil::Platform::Standalone};
    // The place in the list is the flag value: 1 adds compression, 2 quality, 4 the platform. So
    // entry 5 is "_DXT_Standalone" and entry 7 has all three.
    EXPECT_THAT(device.GetAllFlagCombos(), ElementsAre("", "_DXT", "_SD", "_DXT_SD", "_Standalone", "_DXT_Standalone",
                                                       "_SD_Standalone", "_DXT_SD_Standalone"));
}

}  // namespace
}  // namespace game
