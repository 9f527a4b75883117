/*
 * Fetches the text file of the player's language if needed, loads the texts and resets what
 * depends on them. InitLocalization is a coroutine that first waits until LocMgr is ready and the
 * download permissions have been gathered. DownloadLocFile then asks for permission, fetches and
 * unpacks the file in the background and writes it to where LocMgr keeps that language. A failed
 * download is reported but doesn't stop the sequence, so initLocComplete is still set at the end.
 */
#include <cstring>
#include <optional>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/MainContent.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/bundles/Background.h"
#include "content/bundles/KRBTransferUtility.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/ContentFailure.h"
#include "content/texts/LocMgr.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "core/log/SetLibGCDivisorScope.h"
#include "core/log/UtilSplunk.h"
#include "core/text/Utf8.h"
#include "engine/Files.h"
#include "engine/Task.h"
#include "services/analytics/Analytics.h"

// Brings the texts in the player's language, once a login.
namespace game {
namespace {

// An empty error means success; the caller tests that and not the text.
struct LocDownload {
    std::string text, error;
};

// Runs in the background and touches no game state: everything it needs comes in as arguments, and
// problems go back as an error text.
LocDownload FetchLocFile(const std::string& remotePath, std::stop_token stop) {
    const Response response = KRBTransferUtility::Download(remotePath, {.stop = std::move(stop)});
    if (!response.IsOk()) return {{}, response.Exception};
    const std::optional<std::string> text = Util::DecompressGZIP(response.Data);
    // An empty text counts as a failure, so it can't overwrite a usable file from an earlier
    // download.
    if (!text || text->empty()) return {{}, remotePath + " isn't a compressed text"};
    return {RepairUtf8(*text), {}};
}

// The game goes on with the texts that are there, and the next login asks for the file again.
void ReportLocDownload(const std::string& error) {
    DBG::Log("Failed to load loc file from s3 \n" + error);
    Analytics::ErrorEvent("loc_download_error", "InitLocalization", "");
    Util::ForceSplunkLog("Error download loc file: " + error, false, DBG::SEVERE);
}

engine::Task DownloadLocFile(std::string fileName, int64_t fileSize) {
    // Repeated requests are merged into the question that is already open.
    while (!Main::HasPermission(DownloadGate::event_loc)) {
        // The loop ends only with a permission. If the question is closed without one, the next
        // frame asks again.
        Main::HardPromptForDownload({{DownloadGate::event_loc, fileSize}},
                                    [] { Main::ChangePermission(DownloadGate::event_loc, true); });
        co_await engine::NextFrame();
    }
    // Read once, after the permission, and used for both the remote path and the local file. A
    // change of language during the download therefore can't store one language's texts under
    // another's name.
    const std::string language = LocMgr::GetCurrentLanguage();
    const std::string remotePath =
        "Loc/" + BuildVersion::AssetBundlesBranch + "/" + language + "/" + fileName + ".csv.gz";
    Background<LocDownload> download([remotePath](std::stop_token stop) { return FetchLocFile(remotePath, stop); });
    // Looks at the download once in a while instead of blocking, so frames go on; the reference
    // stays valid because the download lives in this coroutine's frame.
    co_await engine::Until([&download] { return download.IsDone(); });
    const LocDownload result = download.Take();
    if (!result.error.empty()) {
        ReportLocDownload(result.error);
    } else if (!engine::WriteFileAtomically(LocMgr::LanguageFile(language), result.text)) {
        DBG::Log("The texts can't be kept: {0}", DBG::ERROR, DBG::Main, std::strerror(errno));
    }
}

}  // namespace

engine::Task Main::InitLocalization(std::string fileName, bool resetForConfig, int64_t fileSize) {
    MainContext& main = Context();
    // Lives in the coroutine's frame, so the setting holds across all the waits below until the
    // method ends.
    const SetLibGCDivisorScope scope(GlobalVars::LIB_GC_DIVISOR_SAVE_MEMORY, GlobalVars::LIB_GC_DIVISOR_DEFAULT);
    while (!LocMgr::IsReadyToBeLoaded() || main.downloadPermissions.Count() == 0) co_await engine::NextFrame();
    // A new player isn't asked before the first steps are done. Where nobody has to be asked, the texts come at once.
    const bool mayDownload = main.postFTUEAssetsRequired || HasPermission(DownloadGate::event_loc);
    const bool downloads = !fileName.empty() && mayDownload && LocMgr::GetCurrentLanguage() != "en-us";
    if (downloads) co_await DownloadLocFile(fileName, fileSize);
    // A download attempt leads to a load even if it failed, which then takes the texts that are on
    // the disk.
    if (downloads || resetForConfig || !LocMgr::IsLoaded() || LocMgr::IsOutOfDate())
        LocMgr::Load(BuildVersion::LocWithID);
    // A file name alone is enough for the reset, even if nothing was downloaded, as with "en-us".
    // The flag languageChange is read here and so may be cleared only afterwards.
    if (resetForConfig || main.languageChange || !fileName.empty()) ResetForChanges();
    main.initLocComplete = true;
    main.languageChange = false;
}

void Main::OnLocLoadFailed(int32_t systemError) {
    constexpr ContentFailure FAILURE{.title = "asset_bundle_downloader_Error",
                                     .diskFullBody = "error_loc_out_of_disk_space",
                                     .otherBody = "error_loc_unknown_exception",
                                     .otherDetail = "FAILED_TO_LOAD_LOC",
                                     .eventType = "loc_failed_to_load",
                                     .source = "OnLocLoadFailed"};
    FAILURE.Report(systemError, std::strerror(systemError));
}

}  // namespace game
