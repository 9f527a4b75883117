#include "server/ServerSaves.h"

#include <algorithm>
#include <cerrno>
#include <deque>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "core/ApplicationHooks.h"
#include "core/io/JsonText.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "engine/Files.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"

namespace game {
namespace {

constexpr std::string_view ANSWERED = "answered";  // in place of a path: that change needs no login any more

struct KeptSave {
    std::string request, path, body;
    std::string name = {};  // of a change that isn't a save
};

struct KeptSaves {
    std::deque<KeptSave> saves;
    std::string newest;      // that the server has acknowledged: the first one kept follows it
    int64_t newestTime = 0;  // by the server's clock, in milliseconds; 0 when it isn't known
    std::string server;      // whose clock that is: a player may have cities on several
    bool waitForLogin = false;
    std::vector<std::string> lateAnswers;
    std::string file;
    std::ofstream stream;
};

KeptSaves& Kept() {
    static auto* kept = new KeptSaves;
    return *kept;
}

// Two lines for each save. The first has a checksum, the request's id, its path and the save that it follows; the
// second its body. A change that isn't a save has its name behind the path. Files of earlier versions have no
// checksums.
std::string RecordOf(const KeptSave& save, const std::string& follows) {
    const std::string path = save.name.empty() ? save.path : save.path + '#' + save.name;
    const std::string record = save.request + ' ' + path + ' ' + follows + '\n' + save.body + '\n';
    return '#' + Util::Checksum(record) + ' ' + record;
}

bool ReadKeptSave(std::istream& file, KeptSave& save, std::string& follows) {
    std::string head, checksum, error;
    if (!std::getline(file, head) || !std::getline(file, save.body) || file.eof()) return false;
    std::istringstream words(head);
    if (head.starts_with('#')) words >> checksum;
    words >> save.request >> save.path >> follows;
    if (const size_t end = save.path.find('#'); end != save.path.npos) {
        save.name = save.path.substr(end + 1);
        save.path.resize(end);
    }
    if (!checksum.empty()) return RecordOf(save, follows) == head + '\n' + save.body + '\n';
    JsonValue body;
    return save.path.find('/') != std::string::npos && std::isalnum(static_cast<unsigned char>(head[0])) &&
           ReadJson(save.body, body, error);
}

// A save builds on the one before it, so none is taken after a damaged one.
void ReadKeptSaves(KeptSaves& kept) {
    std::ifstream file(kept.file, std::ios::binary);
    std::string sound;
    while (file.peek() != EOF) {
        KeptSave save;
        std::string follows;
        if (!ReadKeptSave(file, save, follows)) {
            DBG::Log("{0} is damaged or cut off after {1} saves. Later changes to the city are lost", DBG::WARN,
                     DBG::Server, kept.file, kept.saves.size());
            engine::KeepFileAside(kept.file);
            engine::WriteFileAtomically(kept.file, sound);
            return;
        }
        sound += RecordOf(save, follows);
        if (save.path == ANSWERED) {
            std::erase_if(kept.saves, [&save](const KeptSave& other) { return other.request == save.request; });
            continue;
        }
        if (kept.saves.empty()) kept.newest = std::move(follows);
        kept.saves.push_back(std::move(save));
    }
}

void ForgetAll(KeptSaves& kept) {
    kept.saves.clear();
    std::error_code error;
    if (!kept.file.empty()) std::filesystem::resize_file(kept.file, 0, error);
    if (!kept.file.empty() && !kept.stream.is_open())  // after a full disk there may be room again
        kept.stream.open(kept.file, std::ios::binary | std::ios::app);
    if (error) DBG::Log("The kept saves can't be removed: {0}", DBG::ERROR, DBG::Server, error.message());
}

void Forget(KeptSaves& kept, const std::string& request) {
    const auto isMeant = [&request](const KeptSave& save) { return save.request == request; };
    const auto save = std::ranges::find_if(kept.saves, isMeant);  // nearly always the first
    if (save != kept.saves.end()) kept.saves.erase(save);
    if (kept.saves.empty()) ForgetAll(kept);
}

// The server knows which saves it has, but after a crash it would be asked for an answered change once more.
void ForgetChange(KeptSaves& kept, const std::string& request) {
    Forget(kept, request);
    if (!kept.saves.empty() && kept.stream.is_open())
        kept.stream << RecordOf({request, std::string(ANSWERED), "{}"}, kept.newest) << std::flush;
}

// The server hasn't carried it out, and does so for the session that the next login begins.
bool NeedsLogin(const ServerTransportData& reply) {
    constexpr int32_t STATUSES[] = {ServerStatus::LOGIN_AGAIN, ServerStatus::FORBIDDEN, ServerStatus::OTHER_DEVICE,
                                    ServerStatus::STORAGE_FAILURE};
    return reply.Success && std::ranges::count(STATUSES, reply.StatusCode) > 0;
}

std::string TimeFile(const KeptSaves& kept) {
    return kept.file + ".time";
}

// It outlives the process, so that a server whose files have lost saves learns of it at the next login. Half a file
// after a crash is no harm: it reads as an earlier time.
void RememberTime(KeptSaves& kept, double milliseconds) {
    if (milliseconds <= 0) return;
    kept.newestTime = static_cast<int64_t>(milliseconds);
    if (!kept.file.empty()) std::ofstream(TimeFile(kept)) << kept.newestTime << ' ' << kept.server;
}

void Settle(const ServerTransportData& reply) {
    KeptSaves& kept = Kept();
    if (reply.IsGood()) {
        RememberTime(kept, reply.ServerTime);
        kept.newest = reply.Id;
        return Forget(kept, reply.Id);
    }
    // An outdated one goes with the login, too: it may report a battle, which still counts.
    if (reply.StatusCode == ServerStatus::DECLINED)
        Forget(kept, reply.Id);
    else
        kept.waitForLogin = true;
    // Other statuses are reported to the player by CheckStatus.
    if (!reply.Success) Util::ShowNetworkErrorPopup(reply.Name, reply.Error);
}

}  // namespace

void ServerSaves::Open(const std::string& file) {
    KeptSaves& kept = Kept() = {};
    kept.file = file;
    if (file.empty()) return;
    ReadKeptSaves(kept);
    std::ifstream(TimeFile(kept)) >> kept.newestTime >> kept.server;
    kept.waitForLogin = !kept.saves.empty();
    kept.stream.open(file, std::ios::binary | std::ios::app);
    if (!kept.stream) DBG::Log("Saves can't be kept in {0}", DBG::ERROR, DBG::Server, file);
}

void ServerSaves::Keep(const ServerTransportData& save) {
    KeptSaves& kept = Kept();
    kept.saves.push_back({save.Id, save.Path, save.Body, save.IsForLogin ? save.Name : std::string()});
    if (!kept.stream.is_open()) return;
    kept.stream << RecordOf(kept.saves.back(), kept.newest) << std::flush;
    if (kept.stream) return;
    ServerRequests::RunLater([error = errno] { Application().OnWriteTextFileFailed(error); });
    DBG::Log("Saves can't be kept in {0} any more", DBG::ERROR, DBG::Server, kept.file);
    kept.stream.close();
}

void ServerSaves::Send(ServerTransportDataPtr save, std::function<void(const ServerTransportData&)> OnEnd) {
    if (ServerHVMREST::GetBaseURL().empty()) return ServerRequests::Send(std::move(save), std::move(OnEnd));
    Keep(*save);
    if (Kept().waitForLogin) {
        ServerRequests::RunLater([save = std::shared_ptr(std::move(save)), OnEnd = std::move(OnEnd)] { OnEnd(*save); });
        return;
    }
    ServerRequests::Send(std::move(save), [OnEnd = std::move(OnEnd)](const ServerTransportData& reply) {
        Settle(reply);
        OnEnd(reply);
    });
}

std::function<void(const ServerTransportData&)> ServerSaves::KeepUntilAnswered(
    const ServerTransportData& change, std::function<void(const ServerTransportData&)> OnEnd) {
    Keep(change);
    return [OnEnd = std::move(OnEnd)](const ServerTransportData& reply) {
        if (NeedsLogin(reply)) Kept().waitForLogin = true;
        if (OnEnd) OnEnd(reply);
        if (!NeedsLogin(reply)) ForgetChange(Kept(), reply.Id);
    };
}

void ServerSaves::WaitForLogin() {
    Kept().waitForLogin = !Kept().saves.empty();
}

bool ServerSaves::WaitsForLogin() {
    return Kept().waitForLogin;
}

bool ServerSaves::IsKeepingAny() {
    return !Kept().saves.empty();
}

bool ServerSaves::AreOnlyInMemory() {
    return !Kept().file.empty() && !Kept().stream.is_open();
}

std::string_view ServerSaves::Newest() {
    return Kept().newest;
}

bool ServerSaves::AddToLogin(JsonValue& login) {
    const KeptSaves& kept = Kept();
    if (kept.newestTime > 0) login.Set("newest_save_time", kept.newestTime);
    login.Set("newest_save_server", kept.server);
    if (kept.saves.empty()) return false;
    JsonValue saves = JsonValue::MakeList(), unanswered = JsonValue::MakeList();
    for (const KeptSave& save : kept.saves) {
        saves.Append(JsonValue::MakeMap({{"request", save.request}, {"path", save.path}, {"body", save.body}}));
        if (!save.name.empty()) unanswered.Append(save.request);
    }
    login.Set("saves", std::move(saves));
    if (unanswered.Count() > 0) login.Set("unanswered", std::move(unanswered));
    login.Set("newest_save", kept.newest);
    return true;
}

void ServerSaves::OnLoggedIn(const JsonValue& reply) {
    KeptSaves& kept = Kept();
    // During an attack on the city the server takes none, and the game logs in again after it.
    if (reply["pendingattack"].ToBool() && !kept.saves.empty()) return;
    if (reply["saves_outdated"].ToBool()) {
        DBG::Log("{0} saves from before the login were outdated", DBG::WARN, DBG::Server, kept.saves.size());
    }
    kept.lateAnswers.clear();
    for (const KeptSave& save : kept.saves)
        if (std::ranges::count(reply["done"].Items(), JsonValue(save.request)) > 0)
            kept.lateAnswers.push_back(save.name);
        else if (!save.name.empty())
            DBG::Log("{0} hasn't been done before the login", DBG::WARN, DBG::Server, save.name);
    ForgetAll(kept);
    kept.newest = reply["newest_save"].ToText();
    kept.server = reply["server"].ToText();
    RememberTime(kept, reply["time"].ToDouble());
    kept.waitForLogin = false;
}

std::vector<std::string> ServerSaves::TakeLateAnswers() {
    return std::exchange(Kept().lateAnswers, {});
}

}  // namespace game
