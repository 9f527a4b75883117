#include "app/Main.h"

#include <thread>

#include "app/MainContext.h"
#include "app/MainHooks.h"
#include "app/lifecycle/MainStart.h"
#include "app/lifecycle/MemoryMgr.h"
#include "app/loading/MainContent.h"
#include "app/saving/MarkedRecords.h"
#include "config/settings/DeviceSettings.h"
#include "content/bundles/AtlasIndex.h"
#include "content/bundles/BundleMgr.h"
#include "content/bundles/UIAssetMgr.h"
#include "core/ApplicationHooks.h"
#include "core/Util.h"
#include "core/log/UtilSplunk.h"
#include "engine/Assets.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/NativeAlert.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Templates.h"
#include "presentation/sprites/UtilSprites.h"
#include "services/analytics/events/LoadEvents.h"

namespace game {
namespace {

engine::Ref<Main::Driver> m_instance;
std::thread::id MainThread;

MainContext& MainContextStorage() {
    static auto* context = new MainContext;  // never destroyed: others may still ask while the process ends
    return *context;
}

std::string s_pictureFolder;  // of the built-in ones

std::string BundleOfAtlas(const std::string& name) {
    return "pictures/" + name;
}

// The downloaded file that each atlas was read from; empty for the built-in version.
SmallerDictionary<std::string, std::string>& AtlasFiles() {
    static SmallerDictionary<std::string, std::string> files;
    return files;
}

// Each atlas is a bundle of its own. The built-in version is used until the bundle has been downloaded.
engine::AtlasPtr LoadPictures(const std::string& name) {
    std::string asset;
    engine::AssetSource* bundle = Application().FindBundle(BundleOfAtlas(name) + "/" + name, asset);
    AtlasFiles().Set(name, BundleMgr::FindFile(BundleOfAtlas(name)));
    engine::SpriteCollectionPtr sprites;
    for (const std::string& index : {asset + ATLAS_INDEX, asset})  // the second from an older server
        if (bundle && !sprites) sprites = bundle->Load<engine::SpriteCollection>(index);
    if (!sprites) sprites = engine::SpriteCollection::Load(s_pictureFolder, name);
    return std::make_shared<engine::Atlas>(engine::Atlas{name, sprites});
}

bool HasDiskSpaceToStart() {
    if (GlobalVars::OUT_OF_DISK_SPACE_THRESHOLD_MB <= MemoryMgr::GetFreeDiskMB()) return true;
    Util::ForceSplunkLog("out_of_disk_space", false, DBG::SEVERE);
    engine::NativeAlert::Show("Not enough disk space", "Please free disk space on your device", {"Done"});
    return false;
}

}  // namespace

const char* ToText(GamePlayState state) {
    static constexpr const char* NAMES[] = {
        "Home",   "Attack_Multi_Player",   "Attack_Single_Player", "Home_Defense", "Visit",
        "Replay", "Attack_Friendly_Battle"};
    const auto index = static_cast<size_t>(state);
    return index < std::size(NAMES) ? NAMES[index] : "";
}

void Main::OpenFiles(const std::string& folder) {
    engine::Assets::AddRoot(folder);
    engine::ParticleEmitter::SetPictures(engine::SpriteCollection::Load(folder + "/pictures", "effects"));
    s_pictureFolder = folder + "/pictures";
    engine::Templates::SetFolder(folder + "/UI/Templates");
    UIAssetMgr::UseFontsOfLanguage();
    engine::Atlases::SetLoader(&LoadPictures);
    // Widgets look for their pictures in every atlas that is there.
    if (engine::AtlasPtr hud = UIAssetMgr::LoadAtlas(UIAssetMgr::HUD_ATLAS)) engine::Atlases::Add(std::move(hud));
}

void Main::RenewPictures() {
    std::vector<std::string> changed;
    for (const auto& [name, file] : AtlasFiles()) {
        const std::string newest = BundleMgr::FindFile(BundleOfAtlas(name));
        // Until a newer version is there, the pictures in memory are better than the built-in ones.
        if (!newest.empty() && newest != file) changed.push_back(name);
    }
    for (const std::string& name : changed) engine::Atlases::Add(LoadPictures(name));
    if (!changed.empty()) Util::ForgetFigures();
}

Main::Driver* Main::Create(const MainSettings& settings) {
    static_cast<MainSettings&>(Context()) = settings;
    return engine::SceneObject::Create("Main")->AddComponent<Main::Driver>();
}

Main::Driver* Main::GetInstance() {
    return m_instance.Get();
}

MainContext& Main::Context() {
    return MainContextStorage();
}

void Main::ResetContext() {
    MainContextStorage() = MainContext{};
    MarkedRecords::Forget();
}

bool Main::IsMainThread() {
    return MainThread == std::thread::id{} || MainThread == std::this_thread::get_id();
}

void Main::Driver::Awake() {
    m_instance = this;
    MainThread = std::this_thread::get_id();
    InstallMainHooks();
    engine::Device::SetKeepScreenOn(true);
    engine::Clock::SetFixedStep(FIXED_UPDATE_TIME);
    Analytics::GetEvent<LoadStepEvent>().StartClock();
    if (!HasDiskSpaceToStart()) return;  // isStarted stays false, so the loops do nothing
    StartInit();
    Analytics::GetEvent<LoadStepEvent>().BeginLoading();  // this event reports the versions, which are known only now
    Context().isStarted = true;
}

void Main::Driver::OnDestroy() {
    if (m_instance == this) m_instance = nullptr;
}

bool Main::LAN() {
    return engine::Device::Reachability() == engine::Device::Network::Local;
}

bool Main::OTA() {
    return engine::Device::Reachability() == engine::Device::Network::Mobile;
}

PlayerModel* Main::pm() {
    return Context().pm.get();
}

Player* Main::player() {
    return Context().player.get();
}

PlayerStatusModel* Main::psm() {
    return Context().psm.get();
}

}  // namespace game
