/*
 * Carries out one request on a curl easy handle that the caller lends it, for the queue as well as
 * for blocking calls. Prepare() checks the request and sets the handle's options, curl then calls
 * the static callbacks with this object while bytes move, and Finish() turns curl's result into
 * the response. The transfer holds the request and collects the answer, so it must outlive the
 * call. A body meant for a file is written under a temporary name and renamed only when the whole
 * answer is good.
 */
#include "engine/net/HttpCall.h"

#include <curl/curl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstring>
#include <filesystem>
#include <mutex>

namespace engine {
namespace {

// Limits only bodies kept in memory, not those written to a file.
constexpr size_t MOST_BYTES_IN_MEMORY = 64u << 20;  // the largest picture file has 20 MB

// Atomic, because Prepare() reads it on whichever thread makes the request. Requests already on
// their way are not affected.
std::atomic<bool> s_isNetworkDown = false;

// Returns the part in lower case, or nothing if the address can't be parsed. SetLogin() relies on
// that: an empty scheme isn't "https" and an empty host isn't the device, so no credentials are
// sent.
std::string UrlPart(const std::string& url, CURLUPart part) {
    CURLU* parsed = curl_url();
    char* text = nullptr;
    std::string result;
    if (curl_url_set(parsed, CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) == CURLUE_OK &&
        curl_url_get(parsed, part, &text, 0) == CURLUE_OK)
        result = text;
    curl_free(text);
    curl_url_cleanup(parsed);
    std::transform(result.begin(), result.end(), result.begin(), [](unsigned char c) { return std::tolower(c); });
    return result;
}

bool HasLineBreak(std::string_view text) {
    // The length is given because the literal would otherwise end at its zero byte. A zero byte
    // counts as a break since the header is handed to curl as a C string, which would end there.
    return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos;
}

std::string_view TrimHeader(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    // For " text/html\r\n" the first kept character is at 1 and the last at 9, so 9 - 1 + 1 = 9
    // characters remain. The result points into the given text.
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

}  // namespace

void StartHttpLibrary() {
    static std::once_flag s_once;
    // Threads that come here together wait until the first has finished, so none uses curl half
    // initialized.
    std::call_once(s_once, [] { curl_global_init(CURL_GLOBAL_DEFAULT); });
}

bool IsLoopbackHost(const std::string& url) {
    const std::string host = UrlPart(url, CURLUPART_HOST);
    // The prefix alone isn't enough: a name such as "127.example" starts the same way but can
    // belong to any host.
    const bool numeric = host.find_first_not_of("0123456789.") == host.npos;
    return host == "localhost" || host == "[::1]" || (numeric && host.starts_with("127."));
}

HttpCall::HttpCall(CURL* handle, HttpTransfer& transfer) : handle(handle), transfer(transfer) {}

// If Finish() has run, the file is already closed and this only frees the headers. Otherwise the
// partial file is deleted.
HttpCall::~HttpCall() {
    CloseFile(false);
    curl_slist_free_all(m_headers);
}

HttpResponse HttpCall::Run(CURL* handle, const HttpRequest& request, const Http::Progress& progress) {
    HttpTransfer transfer;
    transfer.m_request = request;
    HttpCall call(handle, transfer);
    call.progress = &progress;
    // When Prepare() fails, it has already written the error, and the status stays 0.
    if (call.Prepare()) call.Finish(curl_easy_perform(handle));
    return std::move(transfer.m_response);
}

bool HttpCall::SetLogin() {
    const HttpRequest& request = transfer.m_request;
    if (request.login == HttpLogin::None) return true;
    if (UrlPart(request.url, CURLUPART_SCHEME) != "https" && !IsLoopbackHost(request.url)) {
        transfer.m_response.error = "Credentials are only sent over https";
        return false;
    }
    curl_easy_setopt(handle, CURLOPT_HTTPAUTH, request.login == HttpLogin::Basic ? CURLAUTH_BASIC : CURLAUTH_DIGEST);
    curl_easy_setopt(handle, CURLOPT_USERNAME, request.user.c_str());
    curl_easy_setopt(handle, CURLOPT_PASSWORD, request.password.c_str());
    // To get the challenge, curl first posts without the body. If the server refuses that request, curl also leaves out
    // the body of the next one on the same connection, which may be a save.
    if (request.method == HttpMethod::Post) curl_easy_setopt(handle, CURLOPT_FORBID_REUSE, 1L);
    return true;
}

void Http::SetNetworkDown(bool isDown) {
    s_isNetworkDown = isDown;
}

bool HttpCall::Prepare() {
    const HttpRequest& request = transfer.m_request;
    // Handles are reused, so options of the last request, with pointers into a call that is gone,
    // must be cleared before anything else. Open connections survive the reset.
    curl_easy_reset(handle);
    if (s_isNetworkDown || request.loss == HttpLoss::Request) {
        transfer.m_response.error = "The network is down";
        return false;
    }
    if (!SetLogin()) return false;
    for (const auto& [name, value] : request.headers) {
        if (HasLineBreak(name) || HasLineBreak(value)) {
            transfer.m_response.error = "A header holds a line break";
            return false;
        }
        // An empty value needs a semicolon: with a colon, curl would leave the header out.
        m_headers = curl_slist_append(m_headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
    }
    if (request.method == HttpMethod::Post) {
        // Otherwise curl delays large bodies by a second, waiting for a "continue" that some servers never send.
        m_headers = curl_slist_append(m_headers, "Expect:");
        curl_easy_setopt(handle, CURLOPT_POST, 1L);
        // With the size given, the body may contain zero bytes. Curl doesn't copy the body, which
        // therefore has to stay unchanged in the transfer until the end.
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.data());
    }
    if (request.method == HttpMethod::Head) curl_easy_setopt(handle, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, m_headers);
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, request.followsRedirects ? 1L : 0L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
    // Without this, curl may use signals for its timeouts, which doesn't work with several
    // threads.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_BUFFERSIZE, 128L * 1024);
    // 2.5 seconds become 2500. Negative times become 0, which means no limit, and the upper bound
    // gives 1e9, which still fits a 32-bit long.
    curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(std::clamp(request.timeout, 0.0, 1e6) * 1000));
    curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, m_error);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, ReceiveHeader);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, ReportProgress);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, this);
    // Curl calls ReportProgress() only with this off. Byte counts, canceling and HttpQueue::Move()
    // depend on it.
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    return true;
}

// Returning fewer bytes than were given makes curl end the transfer. The error set here is kept by
// Finish(), which would otherwise report curl's general one.
size_t HttpCall::Receive(char* data, size_t size, size_t count, void* self) {
    auto& call = *static_cast<HttpCall*>(self);
    const size_t bytes = size * count;
    long status = 0;
    curl_easy_getinfo(call.handle, CURLINFO_RESPONSE_CODE, &status);
    const std::string& path = call.transfer.m_request.file;
    if (path.empty() || status < 200 || status >= 300) {  // the body of a refusal goes to memory, not to the file
        HttpResponse& response = call.transfer.m_response;
        if (response.body.size() + bytes > MOST_BYTES_IN_MEMORY) {
            response.body = {};
            response.error = "The answer is too long";
            return 0;
        }
        response.body.append(data, bytes);
        return bytes;
    }
    if (!call.m_file) {
        // A failure shows up right below, when the file can't be opened.
        std::error_code ignored;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
        // Next to the target, so that renaming stays within one file system. The process and the
        // address of the call keep simultaneous downloads of the same file apart.
        call.m_filePath = fmt::format("{}.new{}.{}", path, ::getpid(), static_cast<const void*>(&call));
        call.m_file = std::fopen(call.m_filePath.c_str(), "wbe");
    }
    if (call.m_file && std::fwrite(data, 1, bytes, call.m_file) == bytes) return bytes;
    call.transfer.m_response.error = fmt::format("Can't write \"{}\": {}", path, std::strerror(errno));
    return 0;
}

size_t HttpCall::ReceiveHeader(char* data, size_t size, size_t count, void* self) {
    auto& response = static_cast<HttpCall*>(self)->transfer.m_response;
    const std::string_view line(data, size * count);
    if (line.starts_with("HTTP/")) {  // a new answer, after a redirect or a question for credentials
        response.headers.clear();
        response.body.clear();
        return line.size();
    }
    // Only the first colon separates, so a value such as a time keeps its own. The status line and
    // the empty last line never get past these checks.
    const size_t colon = line.find(':');
    if (colon == line.npos) return line.size();
    std::string name(line.substr(0, colon));
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    response.headers.emplace_back(std::move(name), TrimHeader(line.substr(colon + 1)));
    return line.size();
}

int HttpCall::ReportProgress(void* self, int64_t total, int64_t received, int64_t, int64_t) {
    auto& call = *static_cast<HttpCall*>(self);
    call.transfer.m_received = received;
    // Curl passes 0 while the length is unknown, and the total then stays at -1.
    if (total > 0) call.transfer.m_total = total;
    const bool goOn = !call.progress || !*call.progress || (*call.progress)(received, call.transfer.m_total);
    // Anything but 0 makes curl abort, which Finish() reports as "Canceled".
    return goOn && !call.transfer.m_canceled ? 0 : 1;
}

void HttpCall::CloseFile(bool keep) {
    if (!m_file) return;
    // The data must reach the disk before the rename. Otherwise a power loss could leave the final
    // name on an incomplete file.
    const bool written = std::fflush(m_file) == 0 && ::fsync(::fileno(m_file)) == 0;
    const bool closed = std::fclose(m_file) == 0;
    m_file = nullptr;
    const std::string& path = transfer.m_request.file;
    // The rename replaces an older file in one step. If anything before it fails, the older file
    // stays as it was.
    if (keep && written && closed && std::rename(m_filePath.c_str(), path.c_str()) == 0) return;
    // The status is already set by now, but an error is enough for IsOk() to be false.
    if (keep) transfer.m_response.error = fmt::format("Can't write \"{}\": {}", path, std::strerror(errno));
    std::remove(m_filePath.c_str());
}

void HttpCall::Finish(int result) {
    HttpResponse& response = transfer.m_response;
    long status = 0;
    curl_off_t length = -1;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    // The request has really been sent and carried out. Only its result is replaced here, as if
    // the connection had broken.
    const auto code = transfer.m_request.loss == HttpLoss::Answer ? CURLE_RECV_ERROR : static_cast<CURLcode>(result);
    if (code != CURLE_OK && response.error.empty())
        response.error = code == CURLE_ABORTED_BY_CALLBACK ? "Canceled" : *m_error ? m_error : curl_easy_strerror(code);
    // A transfer may break after a good status. An incomplete answer counts as none.
    response.status = code == CURLE_OK ? static_cast<int>(status) : 0;
    response.length = length;
    const bool good = response.IsOk();
    // A good but empty answer makes an empty file.
    if (good && !m_file && !transfer.m_request.file.empty() && transfer.m_request.method != HttpMethod::Head) {
        char nothing = 0;
        // Zero bytes are enough to create the file, and CloseFile() then gives it its name. HEAD
        // is left out above because it never brings a body, and would replace a file with an empty
        // one.
        Receive(&nothing, 1, 0, this);
    }
    CloseFile(good);
}

}  // namespace engine
