/*
 * Holds the thread limit that downloads share, opens and closes a finished file as an asset
 * source, and turns addresses into file paths. LoadBundle does nothing until IsComplete is set,
 * and UnloadBundle drops what it opened. File names are hashes of the address, so a changed
 * address means another file.
 */
#include <openssl/evp.h>

#include <fmt/format.h>

#include <filesystem>

#include "content/bundles/BundleDownloader.h"
#include "content/container/RVGAssetLoader.h"
#include "engine/Device.h"

namespace game {

// A failed exchange rereads the value, so a lower limit set meanwhile stands: asked for 2 while it
// fell from 4 to 1, it stays 1.
void DownloadControl::ReduceThreads(int32_t count) {
    if (count <= 0) return;
    int32_t threads = Threads;
    while (count < threads && !Threads.compare_exchange_weak(threads, count)) {
    }
}

void DownloadControl::Cancel() {
    Abort();
    m_stop.request_stop();
}

void BundleJob::LoadBundle() {
    if (!IsComplete || Bundle) return;
    if (IsRVGBundle)
        Bundle = RVGAssetLoader::Open(LocalPath);
    else
        Bundle = engine::AssetBundle::Open(LocalPath);
    std::error_code ignored;
    if (!Bundle) std::filesystem::remove(LocalPath, ignored);  // it is damaged; the next start downloads it again
}

void BundleJob::UnloadBundle() {
    if (auto* bundle = dynamic_cast<engine::AssetBundle*>(Bundle.get())) bundle->Unload(true);
    Bundle.reset();
}

std::string BundleDownloader::BundleFolder() {
    return engine::Device::DataFolder() + "/AssetBundles";
}

std::string BundleDownloader::BundleNameFromUrl(std::string_view url) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(url.data(), url.size(), digest, &size, EVP_md5(), nullptr);
    std::string name;
    // The 16 bytes of an MD5 digest become 32 hex digits.
    for (unsigned int i = 0; i < size; ++i) name += fmt::format("{:02x}", digest[i]);
    return name;
}

std::string BundleDownloader::GetGameBundlePathForUrl(std::string_view url) {
    return BundleFolder() + "/Game/" + BundleNameFromUrl(url);
}

}  // namespace game
