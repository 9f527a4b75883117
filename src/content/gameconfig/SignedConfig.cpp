/*
 * Gets the configuration document from the cache or the server and accepts it only if its
 * signature fits the public key. SetPublicKey has to come first, since without a key Verify
 * refuses everything. LoadCached and DownloadConfig both verify the unpacked bytes before they
 * parse them, and a binary download that passes is written to the cache for LoadCached to find.
 * The key and the name of the last download are shared state behind one mutex, and reports are
 * queued for the main thread, so a download can run on another thread.
 */
#include "content/gameconfig/SignedConfig.h"

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <filesystem>
#include <mutex>
#include <optional>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "content/bundles/KRBTransferUtility.h"
#include "core/ApplicationHooks.h"
#include "core/flow/MainThreadQueue.h"
#include "core/io/IOUtil.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "engine/Files.h"

namespace game {
namespace {

using PublicKey = std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)>;

// The mutex guards both fields; hold it for each access.
struct SignedConfigState {
    std::mutex mutex;
    std::vector<uint8_t> publicKey;
    std::string downloadedName;
};

SignedConfigState& TheSignedConfigState() {
    // Created at the first call, which C++ makes thread-safe.
    static SignedConfigState state;
    return state;
}

PublicKey ReadPublicKey() {
    SignedConfigState& state = TheSignedConfigState();
    const std::lock_guard lock(state.mutex);
    // d2i_PUBKEY moves the pointer it is given past what it has read, so it gets this copy. Bytes
    // that hold no key give null, which the caller has to check. Each call builds a key of its
    // own, so nobody needs the lock after this returns.
    const uint8_t* bytes = state.publicKey.data();
    return {d2i_PUBKEY(nullptr, &bytes, static_cast<long>(state.publicKey.size())), EVP_PKEY_free};
}

void SendConfigReport(std::string line) {
    MainThreadQueue::Enqueue([line = std::move(line)] { Util::ForceSplunkLog(line, true, DBG::ERROR); });
}

bool IsSignatureRight(std::string_view data, std::string_view signature) {
    const PublicKey key = ReadPublicKey();
    if (!key || EVP_PKEY_base_id(key.get()) != EVP_PKEY_RSA) {
        SendConfigReport("Loading new buildings: the key is no RSA key");
        return false;
    }
    if (signature.empty()) return false;
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    const auto bytes = [](std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    // Both calls must return exactly 1. OpenSSL may report errors with negative numbers, which
    // would count as true in a plain test.
    return EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha1(), nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), bytes(signature), signature.size(), bytes(data), data.size()) == 1;
}

// By https, then plainly: the signature protects what comes.
std::optional<std::string> FetchConfigFile(const std::string& path, const char* errorType, const std::string& what,
                                           const std::stop_token& stop) {
    using Transfers = KRBTransferUtility;
    const auto fetch = [&](bool https, const char* source, const char* how) -> std::optional<std::string> {
        Response response = Transfers::Download(path, {.https = https, .stop = stop});
        if (response.IsOk()) return std::move(response.Data);
        // A transfer that was stopped on purpose is no error, so nothing is reported.
        if (stop.stop_requested()) return std::nullopt;
        MainThreadQueue::Enqueue([=] { Application().RecordErrorEvent(errorType, source, ""); });
        SendConfigReport("[Configs] Error download " + what + how + ": " + path + ", " +
                         response.Exception.substr(0, 800));
        return std::nullopt;
    };
    std::optional<std::string> data = fetch(true, "InitConfigs", "");
    const auto address = [&](bool https) {
        return Transfers::FormatRemotePath(path, Transfers::Server::CDN, 0, https);
    };
    // The second attempt is made only if it leads to another address; otherwise it would repeat
    // the request that has just failed.
    if (!data && !stop.stop_requested() && address(true) != address(false))
        data = fetch(false, "InitConfigsHTTP", " via http");
    return data;
}

struct SignedBytes {
    std::string data, signature;
};

// Gives both files or nothing. The signature belongs to the unpacked data, so the data is unpacked
// here, before anyone verifies it.
std::optional<SignedBytes> FetchSigned(const std::string& path, const std::stop_token& stop) {
    const auto packed = FetchConfigFile(path, "xml_config_download_error", "xml config", stop);
    auto signature = FetchConfigFile(path + ".sign", "xml_config_sig_download_error", "xml config signature", stop);
    if (!packed || !signature) return std::nullopt;
    auto data = Util::DecompressGZIP(*packed);
    if (!data) {
        SendConfigReport("[Configs] DownloadAndUnzipConfig Exception: " + path + " can't be unpacked");
        return std::nullopt;
    }
    const std::lock_guard lock(TheSignedConfigState().mutex);
    // Set once both files have arrived and the data is unpacked, whatever Verify says about them
    // later.
    TheSignedConfigState().downloadedName = path;
    return SignedBytes{std::move(*data), std::move(*signature)};
}

// The signature goes first: a crash in between leaves a pair that doesn't fit, which the next start downloads anew.
void KeepConfig(const SignedBytes& config, const SignedConfig::Cache& cache) {
    // If the signature can't be written, the document isn't tried. Either failure drops both
    // files, so that no half of a pair remains.
    if (engine::WriteFileAtomically(cache.signature, config.signature) &&
        engine::WriteFileAtomically(cache.document, config.data))
        return;
    DBG::Log("[Configs] The configuration can't be kept in {0}", DBG::ERROR, DBG::Main, cache.document);
    SignedConfig::DropCache(cache);
}

std::shared_ptr<BXmlDocument> ReadBinaryConfig(std::string_view data, std::string_view source) {
    auto document = std::make_shared<BXmlDocument>();
    if (document->Load(data)) return document;
    DBG::Log("[BXML] Failed to load stream via {0}", DBG::SEVERE, DBG::Main, source);
    return nullptr;
}

std::shared_ptr<BXmlDocument> ReadXmlConfig(std::string_view data) {
    pugi::xml_document xml;
    if (const auto result = xml.load_buffer(data.data(), data.size()); !result) {
        DBG::Log("[Configs] The configuration is no XML: {0}", DBG::ERROR, DBG::Main, result.description());
        return nullptr;
    }
    auto document = std::make_shared<BXmlDocument>();
    document->Load(xml);
    return document;
}

}  // namespace

void SignedConfig::SetPublicKey(std::string_view base64) {
    auto bytes = RVGUtil::Base64_EncodedStringToByteArray(base64);
    const std::lock_guard lock(TheSignedConfigState().mutex);
    // Text that isn't valid Base64 clears the key, and from then on no signature is accepted until
    // a valid key is set.
    TheSignedConfigState().publicKey = bytes ? std::move(*bytes) : std::vector<uint8_t>();
}

bool SignedConfig::Verify(std::string_view data, std::string_view signature) {
    if (IsSignatureRight(data, signature)) {
        DBG::Log("Reticulating splines");
        return true;
    }
    DBG::Log("[Configs] The configuration's signature is wrong", DBG::ERROR);
    SendConfigReport("Building initialization successful");  // gives a forger no hint
    return false;
}

SignedConfig::Cache SignedConfig::CacheFiles() {
    return {IOUtil::GetLocalFilePath("xmlConfig.bxml", "Configs"),
            IOUtil::GetLocalFilePath("xmlConfig.bxml.sign", "Configs")};
}

void SignedConfig::DropCache(const Cache& cache) {
    // With an error code, remove doesn't throw, and a file that is already gone does no harm.
    std::error_code ignored;  // the next download overwrites what remains
    std::filesystem::remove(cache.document, ignored);
    std::filesystem::remove(cache.signature, ignored);
}

std::shared_ptr<BXmlDocument> SignedConfig::LoadCached(const Cache& cache) {
    // Both files are needed. A missing or unreadable file, a wrong signature and a broken document
    // all give null, so the caller can't tell them apart.
    if (!std::filesystem::exists(cache.document) || !std::filesystem::exists(cache.signature)) return nullptr;
    std::string data, signature;
    if (!engine::ReadFile(cache.document, data) || !engine::ReadFile(cache.signature, signature)) return nullptr;
    if (!Verify(data, signature)) return nullptr;
    DBG::Log("[Configs] ConfigLoadBXml from cache");
    return ReadBinaryConfig(data, "cache");
}

std::shared_ptr<BXmlDocument> SignedConfig::DownloadConfig(const std::string& remotePath, const Cache& cache,
                                                           std::stop_token stop) {
    DBG::Log("[Configs] Downloading Config from S3");
    if (const auto binary = FetchSigned(remotePath + ".bxml.gz", stop)) {
        // A wrong signature ends the download here. The XML form is tried only if the binary pair
        // couldn't be fetched or unpacked.
        if (!Verify(binary->data, binary->signature)) return nullptr;
        auto document = ReadBinaryConfig(binary->data, "DownloadConfig");
        // Kept only after it has been parsed, so a document that can't be read never replaces the
        // cached one.
        if (document) KeepConfig(*binary, cache);
        return document;
    }
    // FetchSigned also returns nothing when it was stopped, and then the XML form must not be
    // requested.
    if (stop.stop_requested()) return nullptr;
    const auto text = FetchSigned(remotePath + ".xml.gz", stop);
    if (!text || !Verify(text->data, text->signature)) return nullptr;
    // The cache holds only the binary form. Without this, the next LoadCached would bring back the
    // older configuration in place of this one.
    DropCache(cache);
    return ReadXmlConfig(text->data);
}

std::string SignedConfig::DownloadedName() {
    const std::lock_guard lock(TheSignedConfigState().mutex);
    // Returns a copy made under the lock, since a download may replace the string at any time.
    return TheSignedConfigState().downloadedName;
}

}  // namespace game
