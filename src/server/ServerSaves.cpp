#include "server/ServerSaves.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"

namespace game {
namespace {

struct KeptSave {
    std::string request, path, body;
};

struct KeptSaves {
    std::deque<KeptSave> saves;
    std::string newest;  // that the server has acknowledged: the first one kept follows it
    bool waitForLogin = false;
    std::string file;
    std::ofstream stream;
};

KeptSaves& Kept() {
    static auto* kept = new KeptSaves;
    return *kept;
}

// Two lines for each save: which it is, where it goes and which it follows; and its body.
void ReadKeptSaves(KeptSaves& kept) {
    std::ifstream file(kept.file, std::ios::binary);
    std::string head;
    while (std::getline(file, head)) {
        KeptSave save;
        std::string follows;
        std::istringstream(head) >> save.request >> save.path >> follows;
        // The process may have ended while it wrote the last one.
        if (!std::getline(file, save.body) || file.eof()) break;
        if (kept.saves.empty()) kept.newest = std::move(follows);
        kept.saves.push_back(std::move(save));
    }
}

void ForgetAll(KeptSaves& kept) {
    kept.saves.clear();
    std::error_code error;
    if (kept.stream.is_open()) std::filesystem::resize_file(kept.file, 0, error);
    if (error) DBG::Log("The kept saves can't be removed: {0}", DBG::ERROR, DBG::Server, error.message());
}

void Forget(KeptSaves& kept, const std::string& request) {
    const auto isMeant = [&request](const KeptSave& save) { return save.request == request; };
    const auto save = std::ranges::find_if(kept.saves, isMeant);  // nearly always the first
    if (save != kept.saves.end()) kept.saves.erase(save);
    if (kept.saves.empty()) ForgetAll(kept);
}

void Settle(const ServerTransportData& reply) {
    KeptSaves& kept = Kept();
    if (reply.IsGood()) {
        kept.newest = reply.Id;
        return Forget(kept, reply.Id);
    }
    const bool isRefused = reply.StatusCode == ServerStatus::DECLINED || reply.StatusCode == ServerStatus::OUTDATED;
    if (isRefused)
        Forget(kept, reply.Id);
    else
        kept.waitForLogin = true;
    // Of other statuses the player learns where they are checked.
    if (!reply.Success) Util::ShowNetworkErrorPopup(reply.Name, reply.Error);
}

}  // namespace

void ServerSaves::Open(const std::string& file) {
    KeptSaves& kept = Kept() = {};
    kept.file = file;
    if (file.empty()) return;
    ReadKeptSaves(kept);
    kept.waitForLogin = !kept.saves.empty();
    kept.stream.open(file, std::ios::binary | std::ios::app);
    if (!kept.stream) DBG::Log("Saves can't be kept in {0}", DBG::ERROR, DBG::Server, file);
}

void ServerSaves::Keep(const ServerTransportData& save) {
    KeptSaves& kept = Kept();
    kept.saves.push_back({save.Id, save.Path, save.Body});
    if (!kept.stream.is_open()) return;
    kept.stream << save.Id << ' ' << save.Path << ' ' << kept.newest << '\n' << save.Body << '\n' << std::flush;
    if (kept.stream) return;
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

void ServerSaves::WaitForLogin() {
    Kept().waitForLogin = !Kept().saves.empty();
}

bool ServerSaves::WaitsForLogin() {
    return Kept().waitForLogin;
}

std::string_view ServerSaves::Newest() {
    return Kept().newest;
}

bool ServerSaves::AddToLogin(JsonValue& login) {
    const KeptSaves& kept = Kept();
    if (kept.saves.empty()) return false;
    JsonValue saves = JsonValue::MakeList();
    for (const KeptSave& save : kept.saves)
        saves.Append(JsonValue::MakeMap({{"request", save.request}, {"path", save.path}, {"body", save.body}}));
    login.Set("saves", std::move(saves));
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
    ForgetAll(kept);
    kept.newest = reply["newest_save"].ToText();
    kept.waitForLogin = false;
}

}  // namespace game
