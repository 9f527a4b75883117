#pragma once

#include <memory>
#include <stop_token>
#include <string>
#include <string_view>

namespace game {

class BXmlDocument;

// The configuration as it is published: a document and its signature. Nothing is read before the signature has been
// checked, and the copy on this device is replaced only by what has passed. All of it may run on any thread.
namespace SignedConfig {

// An RSA key as SubjectPublicKeyInfo (DER) in Base64. Until there is one, every signature is wrong.
void SetPublicKey(std::string_view base64);
// SHA-1 with RSA, PKCS #1 version 1.5.
bool Verify(std::string_view data, std::string_view signature);

// Where the copy of this device lies.
struct Cache {
    std::string document, signature;
};
Cache CacheFiles();
void DropCache(const Cache& cache);  // also when a newer one can't be kept: the next start would take it for that one

std::shared_ptr<BXmlDocument> LoadCached(const Cache& cache);  // none: there is no sound copy
// The remote path lacks its ending: the binary form is preferred to the XML text, which is never kept.
std::shared_ptr<BXmlDocument> DownloadConfig(const std::string& remotePath, const Cache& cache, std::stop_token stop);
// The remote path of what was downloaded last.
std::string DownloadedName();

}  // namespace SignedConfig
}  // namespace game
