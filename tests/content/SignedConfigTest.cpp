/*
 * Downloads configurations from a test server and checks that only correctly signed ones are
 * accepted and which of them stay in the cache; then it tests the transfers underneath, with their
 * hosts, attempts and time limits. In the fixture, Download and Cached share one cache and both
 * return the name of the first section, so a test sees what a download left behind by calling
 * Cached after it. The public key and the hosts are global settings, so they are set before the
 * first transfer.
 */
#include "content/gameconfig/SignedConfig.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "SignedFiles.h"
#include "config/settings/ServerSettings.h"
#include "content/gameconfig/DevelopmentKey.h"
#include "core/DataFolder.h"
#include "engine/Files.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SignedConfigTest : public DataFolder {
  protected:
    SignedConfigTest() {
        SignedConfig::SetPublicKey(DEVELOPMENT_PUBLIC_KEY);
        // Without a wait between attempts, the tests of failing downloads don't take long.
        GlobalVars::CDNRetryWaitTimeIncrementInMS = 0;
    }
    // The name of the only section tells later which of several documents was delivered.
    static std::string Config(const char* name) {
        pugi::xml_document xml;
        xml.append_child("config").append_child(name);
        return SignedFiles::Binary(xml);
    }
    // The name of the first section, or none.
    static std::string Section(const std::shared_ptr<BXmlDocument>& document) {
        return document ? std::string(document->Root().FirstChild().Name()) : "none";
    }
    // The name is given without an ending: "c" is looked for as c.bxml.gz and, if that can't be
    // had, as c.xml.gz.
    std::string Download() { return Section(SignedConfig::DownloadConfig("c", cache, {})); }
    std::string Cached() { return Section(SignedConfig::LoadCached(cache)); }

    SignedFiles server;
    SignedConfig::Cache cache = SignedConfig::CacheFiles();
};

TEST_F(SignedConfigTest, KeepsOnlyWhatIsSigned) {
    EXPECT_EQ(Cached(), "none");
    server.PutSigned("c.bxml.gz", Config("first"));
    EXPECT_EQ(Download(), "first");
    EXPECT_EQ(Cached(), "first");
    EXPECT_EQ(SignedConfig::DownloadedName(), "c.bxml.gz");

    server.TakeRequests();
    // Only the content is replaced. The signature of the first version stays on the server and no
    // longer fits.
    server.Put("c.bxml.gz", Util::CompressGZIP(Config("forged")));
    EXPECT_EQ(Download(), "none");
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/c.bxml.gz", "/c.bxml.gz.sign")) << "no second chance as XML";
    // A refused download leaves the earlier good copy alone.
    EXPECT_EQ(Cached(), "first");
    server.Put("c.bxml.gz.sign", "");
    EXPECT_EQ(Download(), "none");

    // A single added byte is enough for the kept copy to be refused, so the cache isn't believed
    // just because it is on the device.
    std::ofstream(cache.document, std::ios::app) << "x";
    EXPECT_EQ(Cached(), "none");
}

TEST_F(SignedConfigTest, TakesTheXmlTextWhenTheBinaryFormIsAway) {
    const std::string text = "<config><text/></config>";
    server.PutSigned("c.xml.gz", text);
    // The binary file is there but has no signature beside it. That counts as missing, unlike a
    // wrong signature, which ends the download.
    server.Put("c.bxml.gz", Util::CompressGZIP(Config("unsigned")));
    EXPECT_EQ(Download(), "text");
    // Only the binary form is kept on the device; the text form has to be downloaded again.
    EXPECT_EQ(Cached(), "none");
    server.Put("c.xml.gz", Util::CompressGZIP("<config><forged/></config>"));
    EXPECT_EQ(Download(), "none");
}

// The login names the last configuration that was read, so an older one must not wait for the next start.
TEST_F(SignedConfigTest, AnOlderCopyGoesWhenANewerConfigurationCantBeKept) {
    server.PutSigned("c.bxml.gz", Config("old"));
    EXPECT_EQ(Download(), "old");
    EXPECT_EQ(Cached(), "old");
    server.PutSigned("new.xml.gz", "<config><text/></config>");
    EXPECT_EQ(Section(SignedConfig::DownloadConfig("new", cache, {})), "text");
    EXPECT_EQ(Cached(), "none");
}

TEST_F(SignedConfigTest, NothingIsRightWithoutAKey) {
    const std::string text = "text", signature = SignedFiles::Sign(text);
    EXPECT_TRUE(SignedConfig::Verify(text, signature));
    EXPECT_FALSE(SignedConfig::Verify(text, signature.substr(1)));
    // The key is global, but the fixture's constructor sets the right one again for the next test.
    SignedConfig::SetPublicKey("bm8ga2V5");
    EXPECT_FALSE(SignedConfig::Verify(text, signature));
}

struct TransferTest : SignedConfigTest {};

TEST_F(TransferTest, AsksTheOtherServerAndRemembersIt) {
    server.Put("there", "content");
    const std::string good = KRBTransferUtility::FormatRemotePath("", TransferServer::CDN, 0, true);
    // Nothing is expected to listen at the first address, so the first attempt fails. The second
    // host is the test server, given without the slash at its end.
    KRBTransferUtility::SetHosts({{"http://127.0.0.1:1", good.substr(0, good.size() - 1)}, ""});
    EXPECT_EQ(KRBTransferUtility::Download("there").Data, "content");
    EXPECT_EQ(CountLines("FAIL"), 1);
    EXPECT_EQ(KRBTransferUtility::Download("there").Data, "content");
    // Still one failure: the second download starts with the host that worked and doesn't try the
    // dead one again.
    EXPECT_EQ(CountLines("FAIL"), 1);
    EXPECT_EQ(KRBTransferUtility::GetDownloadSize("there"), 7);
}

TEST_F(TransferTest, AnAnswerThatSaysNoIsAnError) {
    const Response response = KRBTransferUtility::Download("away", {.maxAttempts = 3});
    EXPECT_EQ(response.Exception, "status 404");
    EXPECT_EQ(response.DataLength(), 0);
    // An answer of 404 uses up an attempt like any other failure, so all three reach the server.
    EXPECT_EQ(server.TakeRequests().size(), 3u);
    // With no attempt allowed nothing is asked, and that must not look like success.
    EXPECT_FALSE(KRBTransferUtility::Download("away", {.maxAttempts = 0}).IsOk());

    const std::string file = m_folder + "/new/file";
    EXPECT_FALSE(KRBTransferUtility::DownloadToFile(file, "away", {.maxAttempts = 1}).IsOk());
    EXPECT_FALSE(std::filesystem::exists(file));
    server.Put("there", "content");
    // The folder "new" doesn't exist yet, so the download has to create it.
    EXPECT_TRUE(KRBTransferUtility::DownloadToFile(file, "there").IsOk());
    std::string text;
    EXPECT_TRUE(engine::ReadFile(file, text));
    EXPECT_EQ(text, "content");
}

TEST(Transfer, OnlySilenceEndsIt) {
    // Twenty parts at 100 milliseconds each take about 2 seconds, longer than the patience of 1.5.
    // The download may still succeed, since the limit applies to the pause between parts and not
    // to the whole.
    constexpr int PARTS = 20;
    // Atomic because the test changes it while the server's handler reads it on another thread.
    std::atomic<bool> isSilent = false;
    tests::SocketServer server([&](tests::SocketServer::Connection& connection) {
        connection.ReadUntil("\r\n\r\n");
        connection.Write("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(PARTS) + "\r\n\r\n");
        for (int i = 0; i < PARTS && !isSilent && connection.Write("x"); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // Waits for a text that the client doesn't send, which keeps the connection open. Closing
        // it would end the download at once instead of letting the patience run out.
        connection.ReadUntil("never");
    });
    KRBTransferUtility::SetHosts({{server.Url(""), server.Url("")}, ""});
    const TransferOptions options{.maxAttempts = 1, .patience = 1.5};
    EXPECT_EQ(KRBTransferUtility::Download("large", options).Data, std::string(PARTS, 'x')) << "it takes longer";
    isSilent = true;
    EXPECT_FALSE(KRBTransferUtility::Download("large", options).IsOk());
}

TEST(Transfer, Addresses) {
    KRBTransferUtility::SetHosts({{"one.example", "http://two.example"}, "store.example"});
    const auto address = KRBTransferUtility::FormatRemotePath;
    EXPECT_EQ(address("a/b", TransferServer::CDN, 0, true), "https://one.example/a/b");
    EXPECT_EQ(address("a/b", TransferServer::CDN, 0, false), "http://one.example/a/b");
    EXPECT_EQ(address("a/b", TransferServer::CDN, 1, true), "http://two.example/a/b");
    // The store has a single host, so the index 1 makes no difference. A slash at the start of the
    // path is kept, hence the double one.
    EXPECT_EQ(address("/a", TransferServer::S3, 1, true), "https://store.example//a");
}

}  // namespace
}  // namespace game
