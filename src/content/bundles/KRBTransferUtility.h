#pragma once

#include <array>
#include <cstdint>
#include <stop_token>
#include <string>
#include <string_view>

namespace game {

// The result of a transfer.
struct Response {
    double DurationSeconds = 0;  // of the last attempt
    std::string Exception;       // why it failed; empty: it succeeded
    std::string Data;

    bool IsOk() const { return Exception.empty(); }
    int64_t DataLength() const { return static_cast<int64_t>(Data.size()); }
};

enum class TransferServer : int32_t { CDN, S3 };

struct TransferOptions {
    static constexpr int32_t DEFAULT_MAX_ATTEMPTS = 5;

    TransferServer server = TransferServer::CDN;
    int32_t maxAttempts = DEFAULT_MAX_ATTEMPTS;
    bool verboseLog = true;
    bool https = true;
    double patience = 60;       // seconds without a byte, after which an attempt has failed
    std::stop_token stop = {};  // ends the transfer with an error
};

// Fetches files from the content servers. Each call blocks its thread until it has the file or has tried often enough,
// so the main thread leaves it to others.
struct KRBTransferUtility {
    using Server = TransferServer;

    // Two content servers, tried in turn, and the storage. A name that starts with "http://" or "https://" keeps that
    // protocol.
    struct Hosts {
        std::array<std::string, 2> CDNs;
        std::string storage;
    };
    static void SetHosts(Hosts hosts);

    static Response Download(std::string_view remotePath, const TransferOptions& options = {});
    // The file appears when it is complete; Data stays empty.
    static Response DownloadToFile(const std::string& localPath, std::string_view remotePath,
                                   const TransferOptions& options = {});
    static int64_t GetDownloadSize(std::string_view remotePath, const TransferOptions& options = {});  // 0: unknown
    static std::string FormatRemotePath(std::string_view remotePath, Server server, size_t hostIndex, bool https);
};

}  // namespace game
