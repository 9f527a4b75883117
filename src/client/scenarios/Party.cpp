#include "client/scenarios/Party.h"

#include <fcntl.h>
#include <linux/futex.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <ctime>
#include <system_error>

namespace client {

// The content of the mapped file. A new file holds zeros, which is the state at the start: the first player begins once
// all have announced their lines.
struct Party::Shared {
    struct Seat {
        std::atomic<size_t> nextLine, after;
        std::atomic<bool> hasJoined, hasLine;
        std::atomic<int64_t> time;     // 0 while the client doesn't run
        std::atomic<int64_t> returns;  // when it starts again
    };
    std::atomic<bool> hasFailed;
    std::atomic<int64_t> time;
    std::atomic<uint32_t> turn;  // whose it is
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

void Party::SetNextLine(size_t index, size_t after, bool isLine) {
    Shared::Seat& seat = m_shared->seats[m_seat];
    seat.nextLine = index;
    seat.after = after;
    seat.hasLine = isLine;
    seat.hasJoined = true;
}

bool Party::AreOthersPast(size_t index) const {
    return AreOthersPast(m_seat, index);
}

bool Party::AreOthersPast(size_t seat, size_t index) const {
    for (size_t other = 0; other < m_players; ++other)
        if (other != seat && m_shared->seats[other].nextLine < index) return false;
    return true;
}

// A player whose line may run goes ahead in time, and starts the game if it doesn't run. The others follow that clock.
bool Party::WantsTurn(size_t seat) const {
    constexpr int64_t FRAME = 34;
    const Shared::Seat& one = m_shared->seats[seat];
    const bool isRunning = one.time != 0;
    if ((isRunning || one.hasLine) && AreOthersPast(seat, one.after)) return true;
    return isRunning && m_shared->time - one.time >= FRAME;
}

bool Party::WaitForTurn() {
    const auto mayRun = [this] {
        return m_shared->turn == m_seat && std::all_of(m_shared->seats, m_shared->seats + m_players,
                                                       [](const Shared::Seat& seat) { return seat.hasJoined.load(); });
    };
    while (IsShared() && !m_shared->hasFailed && !mayRun()) {
        // Wakes at each change, and now and then to see whether somebody has failed.
        const uint32_t seen = m_shared->turn;
        const timespec pause{0, seen == m_seat ? 1'000'000 : 50'000'000};
        ::syscall(SYS_futex, &m_shared->turn, FUTEX_WAIT, seen, &pause, nullptr, 0);
    }
    return !m_shared->hasFailed;
}

void Party::PassTurn() {
    constexpr int64_t MOST_LEAD = 600;  // how far a clock runs ahead of another one before they change
    if (!IsShared()) return;
    const auto timeOf = [this](size_t seat) { return m_shared->seats[seat].time.load(); };
    size_t next = m_seat;
    bool goesOn = WantsTurn(m_seat);
    for (size_t seat = 0; seat < m_players; ++seat) {
        if (seat == m_seat || !WantsTurn(seat)) continue;
        if (goesOn && timeOf(m_seat) - timeOf(seat) <= MOST_LEAD) continue;
        if (next == m_seat || timeOf(seat) < timeOf(next)) next = seat;
    }
    if (next == m_seat) return;
    m_shared->turn = static_cast<uint32_t>(next);
    ::syscall(SYS_futex, &m_shared->turn, FUTEX_WAKE, INT32_MAX, nullptr, nullptr, 0);
}

void Party::SetTime(int64_t time) {
    m_shared->seats[m_seat].time = time;
    m_shared->time = std::max(m_shared->time.load(), time);
}

void Party::Leave() {
    m_shared->seats[m_seat].time = 0;
}

int64_t Party::Time() const {
    return m_shared->time;
}

void Party::SetReturn(int64_t time) {
    m_shared->seats[m_seat].returns = time;
}

int64_t Party::StartTime() const {
    int64_t start = std::max(Time(), m_shared->seats[m_seat].returns.load());
    for (size_t seat = 0; seat < m_players; ++seat)
        if (m_shared->seats[seat].time == 0 && WantsTurn(seat))
            start = std::max(start, m_shared->seats[seat].returns.load());
    return start;
}

void Party::Fail() {
    m_shared->hasFailed = true;
}

}  // namespace client
