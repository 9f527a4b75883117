/*
 * Runs requests in two ways: a queue that the main thread moves along by hand, and a blocking call
 * for other threads. In the queue a transfer stays in m_active while curl works on it, moves to
 * m_finished once its answer or its failure is known, and is completed by Update(), which puts it
 * off in m_late while its delay lasts. Nothing in the queue is locked, so its calls must all come
 * from one thread. Fetch() doesn't touch the queue and works with a curl handle that belongs to
 * the calling thread.
 */
#include "engine/net/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

#include "engine/Clock.h"
#include "engine/Report.h"
#include "engine/net/HttpCall.h"

namespace engine {

// The main thread's requests. They move along inside Update() and Wait(): no other thread has to wake up for a small
// message. Large files are fetched by threads of their own, with Fetch().
class HttpQueue {
  public:
    static HttpQueue& Get() {
        static HttpQueue s_queue;
        return s_queue;
    }

    ~HttpQueue() { Stop(); }

    // The completion never runs inside this call, even if the request fails at once: a failed one
    // goes to m_finished like an answer, and Update() delivers it.
    HttpTransferPtr Start(HttpRequest request, HttpTransfer::Completion completion) {
        StartHttpLibrary();
        // Made on demand, so that requests can be started again after Stop().
        if (!m_multi) m_multi = curl_multi_init();
        const auto transfer = std::make_shared<HttpTransfer>();
        transfer->m_request = std::move(request);
        transfer->m_completion = std::move(completion);
        transfer->m_notBefore = Clock::RealTime() + transfer->m_request.delay;
        CURL* handle = TakeHandle();
        // On the heap, because curl keeps pointers to the call, which must not move when m_active
        // grows.
        auto call = std::make_unique<HttpCall>(handle, *transfer);
        if (call->Prepare()) {
            curl_multi_add_handle(m_multi, handle);
            m_active.push_back({transfer, std::move(call)});
            Move();  // it leaves now, not a frame later
        } else {
            m_spare.push_back(handle);
            m_finished.push_back(transfer);
        }
        return transfer;
    }

    void Update() {
        // Bodies arrive in pieces: take what is there, but don't hold up the frame for it.
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2);
        while (Move() && std::chrono::steady_clock::now() < end) continue;
        // The lists are emptied into a local one first, because a completion may start requests,
        // and one that fails at once is appended to m_finished during the loop.
        std::vector<HttpTransferPtr> finished = std::exchange(m_late, {});
        finished.insert(finished.end(), m_finished.begin(), m_finished.end());
        m_finished.clear();
        for (const HttpTransferPtr& transfer : finished)
            Clock::RealTime() < transfer->m_notBefore ? m_late.push_back(transfer) : Complete(*transfer);
    }

    // An answer that Update() has put off into m_late no longer counts.
    int Running() const { return static_cast<int>(m_active.size() + m_finished.size()); }

    bool Wait(double seconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (m_finished.empty() && MoveBefore(end, 1)) continue;
        return !m_finished.empty();
    }

    bool WaitForAll(double seconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (MoveBefore(end, 1)) continue;
        return m_active.empty();
    }

    // Always takes the whole time: when no request is left, or less than a millisecond, the rest
    // is slept away.
    void MoveFor(double seconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (MoveBefore(end, 0)) continue;
        std::this_thread::sleep_until(end);
    }

    // Finds only a transfer that is still on its way. One that already waits for Update() stays in
    // its list, and Complete() skips it because it is canceled.
    void Drop(HttpTransfer& transfer) {
        for (size_t i = m_active.size(); i-- > 0;)
            if (m_active[i].transfer.get() == &transfer) Remove(i);
    }

    // Completions are not called. The order matters: Remove() takes each handle out of m_multi and
    // puts it among the spare ones, which are then freed, and m_multi goes last.
    void Stop() {
        while (!m_active.empty()) Remove(m_active.size() - 1);
        for (CURL* handle : m_spare) curl_easy_cleanup(handle);
        m_spare.clear();
        m_finished.clear();
        m_late.clear();
        if (m_multi) curl_multi_cleanup(m_multi);
        m_multi = nullptr;
    }

  private:
    // The call refers to the transfer, so it is declared second and destroyed first.
    struct Active {
        HttpTransferPtr transfer;
        std::unique_ptr<HttpCall> call;
    };

    CURL* TakeHandle() {
        if (m_spare.empty()) return curl_easy_init();
        CURL* handle = m_spare.back();
        m_spare.pop_back();
        return handle;
    }

    // Waits for the next step of a request. False when no request is on its way, or no time is left.
    bool MoveBefore(std::chrono::time_point<std::chrono::steady_clock, std::chrono::duration<double>> end,
                    int millisecondsMore) {
        const std::chrono::duration<double, std::milli> left = end - std::chrono::steady_clock::now();
        // The fraction is cut off, so Wait() adds 1 to avoid polling with 0 again and again: 0.4
        // ms left gives 0 + 1 = 1. MoveFor() adds 0, gets 0 and stops, so it doesn't poll past its
        // end. One poll lasts about a second at most, and the callers' loops repeat it.
        const int milliseconds = static_cast<int>(std::clamp(left.count(), 0.0, 1000.0)) + millisecondsMore;
        if (m_active.empty() || left.count() <= 0 || milliseconds == 0) return false;
        curl_multi_poll(m_multi, nullptr, 0, milliseconds, nullptr);
        Move();
        return true;
    }

    // Sends and receives what is possible without waiting. True if bytes came, so that there may be more.
    bool Move() {
        if (m_active.empty()) return false;
        const auto received = [this] {
            int64_t sum = 0;
            for (const Active& active : m_active) sum += active.transfer->m_received;
            return sum;
        };
        const int64_t before = received();
        int running = 0, left = 0;
        curl_multi_perform(m_multi, &running);
        // Compared before the loop below, since Finish() takes transfers out of m_active and the
        // sum would drop with them.
        const bool moved = received() != before;
        // Removing a handle makes its message invalid, so the handle and the result are passed on
        // by value and the message isn't used afterwards.
        while (const CURLMsg* message = curl_multi_info_read(m_multi, &left))
            if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
        return moved;
    }

    void Finish(CURL* handle, CURLcode result) {
        const auto active = std::find_if(m_active.begin(), m_active.end(), [handle](const Active& candidate) {
            return candidate.call->handle == handle;
        });
        if (active == m_active.end()) return;
        // Must come before Remove(), which destroys the call: its destructor throws away a file
        // that hasn't been finished.
        active->call->Finish(result);
        m_finished.push_back(Remove(static_cast<size_t>(active - m_active.begin())));
    }

    // Returns the transfer, so that it can outlive its place in the list. The call ends with this
    // function, after its handle has left m_multi, because until then curl may use the call's
    // header list and buffers. The handle still holds old options, which Prepare() resets before
    // its next use.
    HttpTransferPtr Remove(size_t index) {
        Active active = std::move(m_active[index]);
        m_active.erase(m_active.begin() + static_cast<ptrdiff_t>(index));
        curl_multi_remove_handle(m_multi, active.call->handle);
        m_spare.push_back(active.call->handle);
        return active.transfer;
    }

    static void Complete(HttpTransfer& transfer) {
        if (transfer.m_canceled) return;
        // Set before the completion runs, so that it sees a transfer that is done.
        transfer.m_done = true;
        // Moved out first, because it may own the transfer itself.
        const HttpTransfer::Completion completion = std::exchange(transfer.m_completion, {});
        if (!completion) return;
        try {
            completion(transfer);
        } catch (const std::exception& error) {
            ReportException("the answer to a request", error.what());
        }
    }

    CURLM* m_multi = nullptr;
    std::vector<Active> m_active;
    std::vector<HttpTransferPtr> m_finished;  // until the next Update
    std::vector<HttpTransferPtr> m_late;      // nothing waits for these
    std::vector<CURL*> m_spare;
};

// Compares exactly, which works because the names were stored in lower case. Of repeated headers
// the first one counts. A missing header and an empty one look the same, and the view is valid
// only as long as the response.
std::string_view HttpResponse::Header(std::string_view lowerCaseName) const {
    for (const auto& [name, value] : headers)
        if (name == lowerCaseName) return value;
    return {};
}

void HttpTransfer::Cancel() {
    // Besides keeping Complete() from calling the completion, this makes curl's progress callback
    // abort the transfer.
    m_canceled = true;
    HttpQueue::Get().Drop(*this);
}

namespace Http {

HttpTransferPtr Start(HttpRequest request, HttpTransfer::Completion completion) {
    return HttpQueue::Get().Start(std::move(request), std::move(completion));
}
void Update() {
    HttpQueue::Get().Update();
}
int Running() {
    return HttpQueue::Get().Running();
}
bool Wait(double seconds) {
    return HttpQueue::Get().Wait(seconds);
}
bool WaitForAll(double seconds) {
    return HttpQueue::Get().WaitForAll(seconds);
}
void MoveFor(double seconds) {
    HttpQueue::Get().MoveFor(seconds);
}
void Stop() {
    HttpQueue::Get().Stop();
}

HttpResponse Fetch(const HttpRequest& request, const Progress& progress) {
    StartHttpLibrary();
    // One handle for each thread, so that its connections stay open for its next request.
    struct Handle {
        CURL* value = curl_easy_init();
        ~Handle() { curl_easy_cleanup(value); }
    };
    thread_local Handle t_handle;
    return HttpCall::Run(t_handle.value, request, progress);
}

}  // namespace Http
}  // namespace engine
