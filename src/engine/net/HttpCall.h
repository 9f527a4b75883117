#pragma once

#include <cstdio>
#include <string>

#include "engine/net/Http.h"

typedef void CURL;
struct curl_slist;

namespace engine {

// One request on its way through the transfer library. Used by one thread at a time.
struct HttpCall {
    HttpCall(CURL* handle, HttpTransfer& transfer);
    ~HttpCall();
    HttpCall(const HttpCall&) = delete;

    // Sends a request and waits for its end.
    static HttpResponse Run(CURL* handle, const HttpRequest& request, const Http::Progress& progress);

    bool Prepare();           // false if the request is refused: the response says why
    void Finish(int result);  // the library's result code

    CURL* const handle;
    HttpTransfer& transfer;
    const Http::Progress* progress = nullptr;

  private:
    static size_t Receive(char* data, size_t size, size_t count, void* call);
    static size_t ReceiveHeader(char* data, size_t size, size_t count, void* call);
    static int ReportProgress(void* call, int64_t total, int64_t received, int64_t, int64_t);
    bool SetLogin();
    void CloseFile(bool keep);

    curl_slist* m_headers = nullptr;
    std::FILE* m_file = nullptr;
    std::string m_filePath;
    char m_error[256] = "";
};

void StartHttpLibrary();
// True for names and addresses that never leave the device.
bool IsLoopbackHost(const std::string& url);

}  // namespace engine
