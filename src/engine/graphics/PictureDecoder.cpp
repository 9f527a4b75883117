/*
 * Decodes queued pictures on detached threads and hands them back in the order in which they are
 * finished. A job goes from m_waiting through a thread to m_decoded, where Take fetches it; m_lock
 * guards the queues and counters, and m_changed wakes whoever waits for them. Stop has to run
 * before the object is destroyed, since the threads use it.
 */
#include "engine/graphics/PictureDecoder.h"

#include <thread>
#include <utility>

#include "engine/Files.h"

namespace engine {
namespace {

constexpr int MOST_DECODING_THREADS = 2;
constexpr size_t MOST_DECODED_PICTURES = 4;  // they are large, and must not pile up

void DecodeJob(PictureDecoder::Job& job) {
    const auto& [texture, name, bytes] = job.source;
    // Nobody holds the texture any more. The job still goes back, without levels, so that the
    // count of unfinished ones stays right.
    if (texture.expired()) return;
    std::vector<uint8_t> read;
    if (bytes || ReadFile(name, read)) job.levels = DecodeLevels(bytes ? *bytes : read, name, job.withSmaller);
}

}  // namespace

void PictureDecoder::Add(Job job) {
    const std::lock_guard guard(m_lock);
    m_waiting.push_back(std::move(job));
    ++m_unfinished;
    if (m_threads == MOST_DECODING_THREADS) return m_changed.notify_all();
    ++m_threads;
    std::thread([this] { DecodeWaiting(); }).detach();
}

std::optional<PictureDecoder::Job> PictureDecoder::Take(Deadline deadline) {
    std::unique_lock guard(m_lock);
    // Counts jobs until they are taken, also those being decoded; at 0 waiting for the deadline
    // would be in vain.
    if (m_unfinished == 0) return std::nullopt;
    if (!m_changed.wait_until(guard, deadline, [this] { return !m_decoded.empty(); })) return std::nullopt;
    Job job = std::move(m_decoded.front());
    m_decoded.pop_front();
    --m_unfinished;
    m_changed.notify_all();
    return job;
}

void PictureDecoder::Stop() {
    std::unique_lock guard(m_lock);
    m_waiting.clear();
    m_changed.notify_all();
    // With nothing waiting, threads also leave when m_decoded is full. A picture that is being
    // decoded is finished first.
    m_changed.wait(guard, [this] { return m_threads == 0; });
    m_decoded.clear();
    m_unfinished = 0;
}

void PictureDecoder::DecodeWaiting() {
    std::unique_lock guard(m_lock);
    while (true) {
        // Checked before decoding, so two threads that both see 3 decoded pictures can bring them
        // to 5.
        m_changed.wait(guard, [this] { return m_waiting.empty() || m_decoded.size() < MOST_DECODED_PICTURES; });
        if (m_waiting.empty()) break;
        Job job = std::move(m_waiting.front());
        m_waiting.pop_front();
        guard.unlock();
        DecodeJob(job);
        guard.lock();
        m_decoded.push_back(std::move(job));
        m_changed.notify_all();
    }
    --m_threads;
    // Signalled with the lock held, so Stop can't return before this call is over.
    m_changed.notify_all();
}

}  // namespace engine
