#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Requests to servers. Connections are kept alive and shared. Only http and https; certificates are always checked.
namespace engine {

enum class HttpMethod : uint8_t { Get, Head, Post };
enum class HttpLogin : uint8_t { None, Basic, Digest };
enum class HttpLoss : uint8_t { None, Request, Answer };

struct HttpRequest {
    std::string url;
    HttpMethod method = HttpMethod::Get;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    double timeout = 0;  // seconds for the whole request, 0 for no limit
    // Credentials leave the device only over https, or to the device itself, and never follow to another host.
    HttpLogin login = HttpLogin::None;
    std::string user, password;
    bool followsRedirects = true;  // off for a body or an address that only this server may see
    // Where a good answer's body goes instead of to memory. The file appears when it is complete.
    std::string file;
    // What a scenario's bad connection does to it: it never arrives, or is carried out without an answer; or the answer
    // comes so many seconds late. Only for the main thread's requests.
    HttpLoss loss = HttpLoss::None;
    double delay = 0;
};

struct HttpResponse {
    int status = 0;     // 0 when no answer came
    std::string error;  // why there was none, or why it couldn't be kept
    std::string body;
    int64_t length = -1;                                       // as announced by the server
    std::vector<std::pair<std::string, std::string>> headers;  // of the last answer, names in lower case

    bool IsOk() const { return error.empty() && status >= 200 && status < 300; }
    std::string_view Header(std::string_view lowerCaseName) const;
};

class HttpTransfer {
  public:
    using Completion = std::function<void(const HttpTransfer&)>;

    bool IsDone() const { return m_done; }
    const HttpResponse& Response() const { return m_response; }  // once done
    const HttpRequest& Request() const { return m_request; }
    int64_t Received() const { return m_received; }
    int64_t Total() const { return m_total; }  // -1 while unknown
    // Ends it without calling the completion.
    void Cancel();

  private:
    friend struct HttpCall;
    friend class HttpQueue;
    HttpRequest m_request;
    HttpResponse m_response;
    Completion m_completion;
    int64_t m_received = 0, m_total = -1;
    double m_notBefore = 0;
    bool m_canceled = false, m_done = false;
};
using HttpTransferPtr = std::shared_ptr<HttpTransfer>;

namespace Http {

// Main thread, for messages. The completion runs inside Update().
HttpTransferPtr Start(HttpRequest request, HttpTransfer::Completion completion = {});
void Update();  // once a frame
int Running();
// Waits until Update() has an answer to deliver, at most so long. Returns false if there is none. For runs with manual
// time.
bool Wait(double seconds);
// Waits until every request has its answer, at most so long. False: some have none.
bool WaitForAll(double seconds);
// Sends and receives for so long. A request takes several steps: with one step a frame, a server that answers at once
// would seem to take four frames.
void MoveFor(double seconds);
void Stop();  // cancels everything
// Makes every new request fail as it does without a network. For scenarios.
void SetNetworkDown(bool isDown);

// Any thread: sends and waits. Large files belong on a thread of their own. `progress` may end it early by returning
// false.
using Progress = std::function<bool(int64_t received, int64_t total)>;
HttpResponse Fetch(const HttpRequest& request, const Progress& progress = {});

}  // namespace Http
}  // namespace engine
