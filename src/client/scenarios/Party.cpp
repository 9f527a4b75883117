#include "client/scenarios/Party.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <system_error>

namespace client {

// A new file holds zeros, which is the state at the start.
struct Party::Shared {
    struct Seat {
        std::atomic<size_t> nextLine;
        std::atomic<int64_t> time;  // 0 while the client doesn't run
    };
    std::atomic<bool> hasFailed;
    std::atomic<int64_t> time;
    Seat seats[MOST_PLAYERS];
};

Party::Party(const std::string& file, size_t players, size_t seat) : m_players(players), m_seat(seat) {
    const int handle = file.empty() ? -1 : ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    void* memory = MAP_FAILED;
    if (file.empty() || (handle >= 0 && ::ftruncate(handle, sizeof(Shared)) == 0)) {
        memory = ::mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE,
                        MAP_SHARED | (file.empty() ? MAP_ANONYMOUS : 0), handle, 0);
    }
    const int error = errno;
    if (handle >= 0) ::close(handle);
    if (memory == MAP_FAILED) throw std::system_error(error, std::generic_category(), file);
    m_shared = static_cast<Shared*>(memory);
}

Party::~Party() {
    ::munmap(m_shared, sizeof(Shared));
}

void Party::SetNextLine(size_t index) {
    m_shared->seats[m_seat].nextLine = index;
}

bool Party::AreOthersPast(size_t index) const {
    for (size_t seat = 0; seat < m_players; ++seat)
        if (seat != m_seat && m_shared->seats[seat].nextLine < index) return false;
    return true;
}

void Party::SetTime(int64_t time) {
    m_shared->seats[m_seat].time = time;
    RaiseTime(time);
}

void Party::Leave() {
    m_shared->seats[m_seat].time = 0;
}

void Party::RaiseTime(int64_t time) {
    int64_t latest = m_shared->time;
    while (latest < time && !m_shared->time.compare_exchange_weak(latest, time)) continue;
}

int64_t Party::Time() const {
    return m_shared->time;
}

bool Party::IsAhead(int64_t time) const {
    return std::any_of(m_shared->seats, m_shared->seats + m_players, [time](const Shared::Seat& seat) {
        const int64_t other = seat.time;
        return other != 0 && time - other > MOST_LEAD;
    });
}

void Party::Fail() {
    m_shared->hasFailed = true;
}

bool Party::HasFailed() const {
    return m_shared->hasFailed;
}

void Party::Pause() {
    ::usleep(300);
}

}  // namespace client
