#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/PixelFormats.h"

namespace engine {

// Decodes pictures in the background, on up to two threads, which end when nothing is queued.
class PictureDecoder {
  public:
    using Deadline = std::chrono::steady_clock::time_point;

    struct Source {
        std::weak_ptr<Texture> texture;
        std::string name;
        std::shared_ptr<const std::vector<uint8_t>> bytes;  // none: they are in the file of that name
    };
    struct Job {
        Source source;
        bool withSmaller = false;
        std::vector<PixelLevel> levels;  // empty: it can't be read, which was reported
    };

    void Add(Job job);
    // Returns a decoded picture, or none if none is queued or ready by the deadline.
    std::optional<Job> Take(Deadline deadline);
    void Stop();

  private:
    void DecodeWaiting();

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<Job> m_waiting, m_decoded;
    int m_threads = 0, m_unfinished = 0;
};

}  // namespace engine
