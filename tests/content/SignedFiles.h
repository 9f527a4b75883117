/*
 * Serves test files over a local HTTP server, together with signatures made with the development
 * key. The constructor points KRBTransferUtility at this server, so downloads from the configured
 * hosts end up in Serve. Put and PutSigned fill a map that Serve looks up by request path, and
 * each path is also recorded until TakeRequests empties the list. One mutex guards both the map
 * and the list.
 */
#pragma once

#include <openssl/evp.h>
#include <openssl/pem.h>

#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>
#include <sstream>
#include <string>
#include <vector>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlStats.h"
#include "content/bundles/KRBTransferUtility.h"
#include "core/io/UtilCompression.h"
#include "support/SocketServer.h"

namespace game {

// A content server that has the files which a test puts there, and signs with the development key.
class SignedFiles {
  public:
    SignedFiles() : m_server([this](tests::SocketServer::Connection& connection) { Serve(connection); }) { Use(); }
    void Use() { KRBTransferUtility::SetHosts({{m_server.Url(""), m_server.Url("")}, m_server.Url("")}); }

    void Put(const std::string& path, std::string content) {
        const std::lock_guard lock(m_mutex);
        m_files["/" + path] = std::move(content);
    }
    // The signature covers the plain content, while the file itself is stored compressed, so a
    // reader has to unpack before it can verify.
    void PutSigned(const std::string& path, const std::string& content) {
        Put(path, Util::CompressGZIP(content));
        Put(path + ".sign", Sign(content));
    }
    std::vector<std::string> TakeRequests() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_requests, {});
    }

    static std::string Sign(const std::string& text) {
        const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(SOURCE_DIR "/data/keys/development.pem", "r"),
                                                         std::fclose);
        EVP_PKEY* key = PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr);
        EVP_MD_CTX* context = EVP_MD_CTX_new();
        // EVP_DigestSign takes size as the room in the buffer; 256 bytes is what a 2048-bit RSA
        // key produces.
        std::string signature(256, '\0');
        size_t size = signature.size();
        EVP_DigestSignInit(context, nullptr, EVP_sha1(), nullptr, key);
        EVP_DigestSign(context, reinterpret_cast<uint8_t*>(signature.data()), &size,
                       reinterpret_cast<const uint8_t*>(text.data()), text.size());
        EVP_MD_CTX_free(context);
        EVP_PKEY_free(key);
        return signature;
    }
    static std::string Binary(const pugi::xml_document& xml) {
        BXmlDocument document;
        document.Load(xml);
        std::ostringstream text;
        document.Save(text, true);
        return text.str();
    }

  private:
    void Serve(tests::SocketServer::Connection& connection) {
        while (true) {
            const std::string head = connection.ReadUntil("\r\n\r\n");
            if (head.empty()) return;
            // For "GET /a.xml HTTP/1.1" start is 4 and the path is "/a.xml", which is why Put
            // stores names with a leading slash.
            const size_t start = head.find(' ') + 1;
            const std::string path = head.substr(start, head.find(' ', start) - start);
            const std::lock_guard lock(m_mutex);
            m_requests.push_back(path);
            const auto file = m_files.find(path);
            connection.Write(file == m_files.end() ? tests::HttpAnswer("404 Not Found", "no such thing")
                                                   : tests::HttpAnswer("200 OK", file->second));
        }
    }

    std::mutex m_mutex;
    std::map<std::string, std::string> m_files;
    std::vector<std::string> m_requests;
    // Declared last, so it is built after the mutex, map and list that Serve uses, and destroyed
    // before them.
    tests::SocketServer m_server;
};

}  // namespace game
