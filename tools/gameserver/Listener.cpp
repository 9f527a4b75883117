/*
 * Moves the bytes of all connections in the one thread that calls Run, while a few handler threads
 * compute the answers. A connection reads until its request is whole, waits in its client's queue,
 * is worked on, and then gets its answer written, after which it reads again or leaves. Requests
 * go to the handlers through m_jobs and come back through m_done; m_mutex guards these and the
 * flags that other threads set. Connections, groups and clients belong to Run's thread and need no
 * lock. Other threads change something under the lock and then call Wake.
 */
#include "Listener.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <sys/sendfile.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <stdexcept>
#include <thread>

#include "Limits.h"
#include "ServerClock.h"

namespace gameserver {
namespace {

using namespace std::chrono_literals;

constexpr uint64_t PORT_ID = 0, WAKE_ID = 1;  // connections have higher ones
// Of these, at most Limits::LARGE_AT_ONCE work on large requests, so four stay for small ones.
constexpr int HANDLERS = 6;
constexpr int STEPS = 16;  // of one connection, before the others have their turn
constexpr size_t STEP_BYTES = 65536;
// REST is how long an idle connection may stay, GRACE what a transfer gets on top of the time its
// bytes earn, and PATIENCE the wait after which StartJobs asks whether the client is still there.
constexpr auto REST = 60s, GRACE = 10s, PATIENCE = 1s;

int SetNonBlocking(int socket) {
    // Errors are ignored: neither option is worth refusing a connection, such as one that was accepted elsewhere.
    constexpr int YES = 1, QUIET_SECONDS = 60;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &YES, sizeof YES);
    // A web socket may rest for hours. The system closes one whose client has disappeared.
    ::setsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &YES, sizeof YES);
    ::setsockopt(socket, IPPROTO_TCP, TCP_KEEPIDLE, &QUIET_SECONDS, sizeof QUIET_SECONDS);
    // One thread serves all sockets, so a single blocking call would hold up everybody. Add closes
    // the socket if this fails.
    return ::fcntl(socket, F_SETFL, ::fcntl(socket, F_GETFL) | O_NONBLOCK);
}

// Nobody waits for the answer any more.
bool HasHungUp(int socket) {
    // The timeout of 0 only asks. Errors and a full hang-up are reported without being named in
    // `events`.
    pollfd state{.fd = socket, .events = POLLRDHUP, .revents = 0};
    return ::poll(&state, 1, 0) > 0;
}

size_t MostConnections() {
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    // With 1024 files allowed, 768 may be connections. Dividing first keeps an unlimited value
    // from overflowing.
    return std::min<size_t>(Limits::CONNECTIONS, files.rlim_cur / 4 * 3);  // the rest is for files and the database
}

}  // namespace

Listener::Listener()
    : m_events(::epoll_create1(EPOLL_CLOEXEC)), m_wake(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), m_lastId(WAKE_ID) {
    std::signal(SIGPIPE, SIG_IGN);  // sendfile can't be told to leave it out
    epoll_event event{.events = EPOLLIN, .data = {.u64 = WAKE_ID}};
    if (::epoll_ctl(m_events, EPOLL_CTL_ADD, m_wake, &event) != 0)
        throw std::runtime_error(fmt::format("no events: {}", std::strerror(errno)));
}

// Run drops its connections before it returns. Left over are sockets that were handed to Serve but
// not yet picked up.
Listener::~Listener() {
    for (const int handle : {m_port, m_events, m_wake})
        if (handle != -1) ::close(handle);
    for (const int socket : m_given) ::close(socket);
}

int Listener::Bind(int port) {
    m_port = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    // A restarted server takes its port again at once. A second one can't share it.
    constexpr int YES = 1;
    ::setsockopt(m_port, SOL_SOCKET, SO_REUSEADDR, &YES, sizeof YES);
    sockaddr_in address{.sin_family = AF_INET,
                        .sin_port = htons(static_cast<uint16_t>(port)),
                        .sin_addr = {htonl(INADDR_LOOPBACK)},
                        .sin_zero = {}};
    socklen_t size = sizeof address;
    if (::bind(m_port, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(m_port, SOMAXCONN) != 0) {
        const char* hint = errno == EADDRINUSE ? " Another server may be running there already." : "";
        throw std::runtime_error(fmt::format("port {} can't be used: {}.{}", port, std::strerror(errno), hint));
    }
    ::getsockname(m_port, reinterpret_cast<sockaddr*>(&address), &size);
    // Without EPOLLONESHOT the port is reported as long as somebody waits there, so Accept may
    // stop early and nobody is forgotten.
    epoll_event event{.events = EPOLLIN, .data = {.u64 = PORT_ID}};
    ::epoll_ctl(m_events, EPOLL_CTL_ADD, m_port, &event);
    // For port 0 the system has picked one, which getsockname has just filled in.
    return ntohs(address.sin_port);
}

// --- other threads

void Listener::Wake() {
    constexpr uint64_t ONE = 1;
    [[maybe_unused]] const ssize_t written = ::write(m_wake, &ONE, sizeof ONE);  // a full counter wakes up, too
}

void Listener::Stop() {
    // The flag changes under the lock, or a handler could check it, miss the notification and then
    // sleep on.
    std::lock_guard lock(m_mutex);
    m_stops = true;
    m_changed.notify_all();
    Wake();
}

// Returns once Run's thread has closed the connections, so the caller can rely on the silence. It
// returns at once if nothing runs or the silence is being lifted. Called from Run's own thread, it
// would wait for itself.
void Listener::SetSilent(bool silent) {
    std::unique_lock lock(m_mutex);
    m_isSilent = silent;
    m_isCut = false;
    Wake();
    m_changed.wait(lock, [this] { return !m_runs || !m_isSilent || m_isCut; });
}

// The socket belongs to the listener from here on, which also closes it if it can't be used.
void Listener::Serve(int socket) {
    std::lock_guard lock(m_mutex);
    m_given.push_back(socket);
    Wake();
}

void Listener::Work() {
    std::unique_lock lock(m_mutex);
    while (true) {
        m_changed.wait(lock, [this] { return m_stops || !m_jobs.empty(); });
        if (m_stops) return;
        Job job = std::move(m_jobs.front());
        m_jobs.pop_front();
        // The lock is free during the answer, so that the other handlers and Run's thread go on.
        // `answer` mustn't throw, as an exception that leaves a thread ends the process.
        lock.unlock();
        const double start = SecondsOfWork();
        job.answer = answer(job.request);
        job.seconds = SecondsOfWork() - start;
        lock.lock();
        m_done.push_back(std::move(job));
        Wake();
    }
}

// --- the thread that moves all bytes

void Listener::Run() {
    {
        std::lock_guard lock(m_mutex);
        m_runs = true;
    }
    std::vector<std::thread> handlers;
    for (int i = 0; i < HANDLERS; ++i) handlers.emplace_back([this] { Work(); });
    const auto stops = [this] {
        std::lock_guard lock(m_mutex);
        return m_stops;
    };
    while (!stops()) {
        epoll_event events[256];
        // The timeout of a second lets the checks below run even when nothing happens.
        const int count = ::epoll_wait(m_events, events, std::size(events), 1000);
        ObeyOthers();
        for (int i = 0; i < count; ++i) {
            const uint64_t id = events[i].data.u64;  // a copy, as a reference into a packed event is misaligned
            if (id == PORT_ID) Accept();
            // An event may be for a connection that was closed earlier in this round. As events
            // carry ids, which aren't used again, the search then finds nothing instead of a dead
            // pointer. Nor does it find the two special ids.
            const auto found = m_connections.find(id);
            if (found != m_connections.end()) Move(*found->second);
        }
        // Finished jobs come first, as they free the handlers and clients that StartJobs then
        // chooses from.
        FinishJobs();
        StartJobs();
        if (Clock::now() < m_nextCheck) continue;
        m_nextCheck = Clock::now() + 1s;
        DropSlow();
        ForgetWork();
    }
    for (std::thread& handler : handlers) handler.join();
    while (!m_connections.empty()) Drop(m_connections.begin()->first);
    // Whoever waits in SetSilent must be released, as nobody is left to cut the connections.
    std::lock_guard lock(m_mutex);
    m_runs = false;
    m_changed.notify_all();
}

void Listener::ObeyOthers() {
    // The counter is emptied before the lists are read. What comes in between is then seen now or
    // raises the counter again; the other way round it could be lost.
    uint64_t times = 0;
    while (::read(m_wake, &times, sizeof times) > 0) continue;
    std::vector<int> given;
    {
        std::lock_guard lock(m_mutex);
        given.swap(m_given);
        if (m_isSilent && !m_isCut) {
            while (!m_connections.empty()) Drop(m_connections.begin()->first);
            m_isCut = true;
            m_changed.notify_all();
        }
    }
    // Outside the lock, because Add takes it itself. During a silence Add closes these sockets.
    for (const int socket : given) Add(socket);
}

void Listener::Accept() {
    for (int step = 0; step < STEPS; ++step) {
        if (m_connections.size() >= MostConnections()) DropLongestAtRest();
        const int socket = ::accept4(m_port, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket != -1)
            Add(socket);
        else if ((errno != EMFILE && errno != ENFILE) || !DropLongestAtRest())
            return;
    }
}

void Listener::Add(int socket) {
    bool isSilent;
    {
        std::lock_guard lock(m_mutex);
        isSilent = m_isSilent;
    }
    // The event names the id before the connection exists. That works because this same thread
    // collects the events, and only after the connection is stored.
    epoll_event event{.events = EPOLLIN | EPOLLONESHOT, .data = {.u64 = m_lastId + 1}};
    if (isSilent || SetNonBlocking(socket) != 0 || ::epoll_ctl(m_events, EPOLL_CTL_ADD, socket, &event) != 0) {
        ::close(socket);
        return;
    }
    auto connection = std::make_unique<Connection>();
    connection->id = ++m_lastId;
    connection->socket = socket;
    connection->since = Clock::now();
    m_connections.emplace(connection->id, std::move(connection));
}

// The id must exist, and references to the connection are dead afterwards. Queues and running jobs
// needn't be searched: StartJobs and FinishJobs skip an id that they no longer find.
void Listener::Drop(uint64_t id) {
    const auto found = m_connections.find(id);
    m_held -= found->second->held;
    ::close(found->second->socket);
    m_connections.erase(found);
}

// While a connection waits or is worked on, no event is wanted from it, so it comes here only to
// read, write or leave. FreeMemory may drop this very connection and thus has to be last.
void Listener::Move(Connection& connection) {
    const bool isOpen = connection.phase == Phase::Answers ? Write(connection) : Read(connection);
    if (!isOpen) return Drop(connection.id);
    Count(connection);
    FreeMemory();
}

// A connection reports one event, and then none until the next call.
void Listener::Expect(const Connection& connection, uint32_t event) {
    epoll_event wanted{.events = event | EPOLLONESHOT, .data = {.u64 = connection.id}};
    ::epoll_ctl(m_events, EPOLL_CTL_MOD, connection.socket, &wanted);
}

void Listener::Begin(Connection& connection, Phase phase) {
    connection.phase = phase;
    connection.since = connection.last = Clock::now();
    // `moved` counts the bytes of this phase only, as DropSlow compares it with the time since the
    // phase began.
    connection.moved = 0;
}

bool Listener::Read(Connection& connection) {
    static thread_local char s_bytes[STEP_BYTES];
    for (int step = 0; step < STEPS; ++step) {
        const ssize_t count = ::recv(connection.socket, s_bytes, sizeof s_bytes, 0);
        if (count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR)) return false;
        if (count < 0) break;
        connection.last = Clock::now();
        // The time at rest before the first byte mustn't count as slowness. After 50 idle seconds,
        // a request still gets its full time.
        if (connection.moved == 0) connection.since = connection.last;
        connection.moved += static_cast<size_t>(count);
        // The answer is sent and the rest is thrown away, up to a limit, until the client closes.
        if (connection.phase == Phase::Leaves) {
            if (connection.moved > Limits::REQUEST_BYTES) return false;
            continue;
        }
        connection.input.append(s_bytes, static_cast<size_t>(count));
        if (!TakeInput(connection)) return false;
        // A request is on its way, so no event is asked for. The client's further bytes stay in
        // the system's buffer, which slows it down, until the answer is written.
        if (connection.phase != Phase::Reads) return true;
    }
    // If the steps ran out with bytes left, the event comes again at once, but after the other
    // connections.
    Expect(connection, EPOLLIN);
    return true;
}

// Returns false if the connection is to be closed. True can mean that more bytes are needed, that
// the request waits for its turn, or that a refusal is being sent.
bool Listener::TakeInput(Connection& connection) {
    std::string& input = connection.input;
    HttpRequest& request = connection.request;
    if (connection.isSocket) {
        std::string pong;
        const SocketInput found = TakeMessage(input, request.body, pong);
        // A client that doesn't read its pongs can do without them.
        if (!pong.empty()) ::send(connection.socket, pong.data(), pong.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (found == SocketInput::Message) Enqueue(connection);
        // After control frames alone the connection rests again.
        else if (input.empty() && request.body.empty())
            Begin(connection, Phase::Reads);
        return found != SocketInput::End;
    }
    const auto refuse = [&](int status) {
        // After a refusal it isn't certain where the next request begins, so the connection must
        // not go on.
        request.isLast = true;
        return Answer(connection, {.status = status});
    };
    if (!connection.hasHead) {
        constexpr std::string_view END = "\r\n\r\n";
        const size_t end = input.find(END);
        // Before the end is found, `end` is the largest number and the size of the input counts.
        // So an endless head is refused as well as a finished one that is too long.
        if (std::min(end, input.size()) > Limits::HEAD_BYTES) return refuse(431);
        if (end == input.npos) return true;
        request = {};
        // The two bytes more keep the line end of the last header, which ReadHead cuts at.
        const int refusal = ReadHead(std::string_view(input).substr(0, end + 2), request);
        if (refusal != 0) return refuse(refusal);
        input.erase(0, end + END.size());
        connection.hasHead = true;
        request.isTooLong = request.bodySize > mostBytes(request);
        constexpr std::string_view GO_ON = "HTTP/1.1 100 Continue\r\n\r\n";
        // A client that has already sent a part of the body doesn't wait for this.
        if (request.isAwaited && !request.isTooLong && input.empty())
            ::send(connection.socket, GO_ON.data(), GO_ON.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    }
    // The request is still queued, without its body, so that a handler writes the answer. The
    // unread body would look like the next request, so this one is the last.
    if (request.isTooLong) {
        request.isLast = true;
        std::string().swap(input);
    } else if (input.size() == request.bodySize) {
        request.body = std::exchange(input, {});
    } else if (input.size() > request.bodySize) {
        // A client may send its next request early. Of 25 bytes with a body of 10, the other 15
        // stay in the input, and Write takes them up after this answer.
        request.body = input.substr(0, request.bodySize);
        input.erase(0, request.bodySize);
    } else {
        return true;
    }
    connection.hasHead = false;
    return Enqueue(connection) || refuse(503);
}

bool Listener::Answer(Connection& connection, const HttpAnswer& reply) {
    HttpRequest& request = connection.request;
    connection.isForPlayer |= reply.isForPlayer;
    if (connection.isSocket) {
        request.body.clear();
        // A message gets no HTTP answer. With status 200 the output stays empty, and Write goes
        // straight back to reading.
        if (reply.status != 200) return false;
    } else {
        connection.isSocket = reply.status == 101;
        connection.output = WriteHead(reply, request.isLast);
        // The head still states the length that the body would have.
        if (request.method != "HEAD") {
            connection.output += reply.body;
            connection.file = reply.file;
            connection.fileLeft = reply.file ? reply.fileSize : 0;
        }
    }
    Begin(connection, Phase::Answers);
    return Write(connection);
}

bool Listener::Write(Connection& connection) {
    std::string& output = connection.output;
    for (int step = 0; connection.sent < output.size() || connection.fileLeft > 0; ++step) {
        // The file follows once the head is out. Without an offset, sendfile goes on from the
        // file's own position, so a later call continues there.
        const bool isFile = connection.sent == output.size();
        const ssize_t count =
            isFile ? ::sendfile(connection.socket, ::fileno(connection.file.get()), nullptr,
                                std::min<size_t>(static_cast<size_t>(connection.fileLeft), STEP_BYTES))
                   : ::send(connection.socket, output.data() + connection.sent, output.size() - connection.sent,
                            MSG_NOSIGNAL | (connection.fileLeft > 0 ? MSG_MORE : 0));
        // A count of 0 means that the file is shorter than announced. The promised length can't be
        // kept then, and only closing tells the client.
        if (count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR)) return false;
        if (count < 0 || step == STEPS) {
            Expect(connection, EPOLLOUT);
            if (count < 0) return true;
        }
        // When the steps have run out, the bytes of this last one are counted before leaving, or
        // they would be sent twice.
        connection.moved += static_cast<size_t>(count);
        if (isFile)
            connection.fileLeft -= count;
        else
            connection.sent += static_cast<size_t>(count);
        if (step == STEPS) return true;
    }
    // Swapping gives the memory back, where clear would keep the capacity that Count adds up.
    std::string().swap(output);
    connection.sent = 0;
    connection.file.reset();
    if (connection.request.isLast && !connection.isSocket) {
        // Closing at once would take the answer back from a client that still sends.
        ::shutdown(connection.socket, SHUT_WR);
        Begin(connection, Phase::Leaves);
    } else {
        Begin(connection, Phase::Reads);
        // Bytes of the next request may be here already, and no event would report them. They
        // count as moved, so that the connection isn't taken for one at rest.
        connection.moved = connection.input.size();
        if (connection.moved > 0 && !TakeInput(connection)) return false;
        if (connection.phase != Phase::Reads) return true;
    }
    Expect(connection, EPOLLIN);
    return true;
}

// --- turns

bool Listener::Enqueue(Connection& connection) {
    const Turn turn = assign(connection.request);
    Group& group = m_groups[turn.group];
    Client& client = group.clients[turn.client];
    // False means that the client has too many requests waiting, and nothing has changed for the
    // connection.
    if (client.waiting.size() >= turn.mostWaiting) return false;
    Begin(connection, Phase::Waits);
    // A client may close its sending side first, or send a last save and go, so only costly work asks at once.
    connection.asksAtOnce = turn.mostWaiting != SIZE_MAX;
    group.atOnce = turn.atOnce;
    // A request is large by its own estimate or because its client is dear. Only the first kind,
    // if it isn't urgent, also carries its estimate as a handicap in ChooseNext.
    const bool looksLarge = turn.seconds > Limits::SMALL_REQUEST_SECONDS, isLarge = looksLarge || client.isDear;
    client.waiting.push_back(
        {connection.id, ++m_lastNumber, looksLarge && !turn.isUrgent ? turn.seconds : 0, isLarge, turn.isUrgent});
    return true;
}

// Picks the best client within each group and then the best group, by work above the free share
// plus the handicap. A client with 0.35 seconds used ranks at 0.15, behind one with 0.1 used and a
// request of 0.02, which ranks at 0.02. Among equals the oldest number wins. A client with a
// running job is passed over, so its requests run one after another.
std::pair<Listener::Group*, Listener::Client*> Listener::ChooseNext() {
    const auto rank = [](double used, const Client& client) {
        const Waiting& next = client.waiting.front();
        return std::pair(std::max(0.0, used - Limits::FREE_SECONDS) + next.seconds, next.number);
    };
    std::pair<Group*, Client*> next;
    for (auto& [groupName, group] : m_groups) {
        if (group.running >= group.atOnce) continue;
        Client* first = nullptr;
        for (auto& [name, client] : group.clients)
            if (!client.waiting.empty() && !client.isRunning &&
                (m_runningLarge < Limits::LARGE_AT_ONCE || !client.waiting.front().isLarge) &&
                (!first || rank(client.seconds, client) < rank(first->seconds, *first)))
                first = &client;
        if (first && (!next.first || rank(group.seconds, *first) < rank(next.first->seconds, *next.second)))
            next = {&group, first};
    }
    return next;
}

void Listener::StartJobs() {
    while (m_running < HANDLERS) {
        const auto [group, client] = ChooseNext();
        if (!client) return;
        const Waiting waiting = client->waiting.front();
        client->waiting.pop_front();
        const auto next = m_connections.find(waiting.connection);
        if (next == m_connections.end()) continue;  // it was closed meanwhile
        Connection& connection = *next->second;
        // Asking costs a system call, so it is left out for cheap requests that have waited only
        // briefly.
        if ((connection.asksAtOnce || Clock::now() - connection.since > PATIENCE) && HasHungUp(connection.socket)) {
            Drop(next->first);
            continue;
        }
        client->isRunning = true;
        ++group->running;
        ++m_running;
        m_runningLarge += waiting.isLarge;
        Begin(connection, Phase::Works);
        std::lock_guard lock(m_mutex);
        m_jobs.push_back(
            {next->first, group, client, waiting.isLarge, waiting.isUrgent, std::move(connection.request), {}});
        // Set in the job, as the connection's request has just been moved there. FinishJobs brings
        // it back, since Answer needs its method and isLast.
        m_jobs.back().request.isLarge = waiting.isLarge;
        if (connection.isSocket) m_jobs.back().request.method = "MESSAGE";
        m_changed.notify_one();
    }
}

void Listener::FinishJobs() {
    std::deque<Job> done;
    {
        std::lock_guard lock(m_mutex);
        done.swap(m_done);
    }
    for (Job& job : done) {
        // The work is booked even if the connection is gone, or the handler and the client would
        // stay busy for good.
        --m_running;
        m_runningLarge -= job.isLarge;
        --job.group->running;
        job.group->seconds += job.seconds;
        job.client->isRunning = false;
        job.client->seconds += job.seconds;
        const auto found = m_connections.find(job.connection);
        if (found == m_connections.end()) continue;
        Connection& connection = *found->second;
        connection.request = std::move(job.request);
        if (job.answer.isPutOff) {
            job.client->isDear |= !job.isUrgent;  // a login takes long only on a slow machine
            // It goes to the front, so the client's requests keep their order, and is now large,
            // so it waits for one of the few large places. The body is still in the request for
            // the second try.
            job.client->waiting.push_front({job.connection, ++m_lastNumber, 0, true, job.isUrgent});
            Begin(connection, Phase::Waits);
            continue;
        }
        // Before Answer, because that may already read the client's next request into the same
        // place.
        std::string().swap(connection.request.body);
        if (!Answer(connection, job.answer)) {
            Drop(job.connection);
            continue;
        }
        Count(connection);
        FreeMemory();
    }
}

// --- limits

void Listener::Count(Connection& connection) {
    const size_t held = connection.input.capacity() + connection.output.capacity() + connection.request.body.capacity();
    // If the connection holds less than before, the unsigned difference wraps around, and so does
    // the sum, which ends up right.
    m_held += held - connection.held;
    connection.held = held;
}

static bool HasUnreadBytes(int socket) {
    int count = 0;
    return ::ioctl(socket, FIONREAD, &count) == 0 && count > 0;
}

// Closing the largest would let many small bodies cut off a long one, and closing the oldest would let many new ones
// cut off a slow one. So the one goes that has rested longest, unfinished or waiting for its turn, whoever sends it;
// those with an answer on its way last.
void Listener::FreeMemory() {
    constexpr size_t LEAST = 4096;  // less isn't worth it
    const auto rank = [](const Connection& connection) {
        return std::tuple(connection.phase > Phase::Works, connection.last);
    };
    // A connection that is spared gets a time after `begin`, so it is spared once at most and the
    // loop ends.
    const Clock::time_point begin = Clock::now();
    while (m_held > Limits::HELD_BYTES) {
        Connection* next = nullptr;
        for (const auto& [id, connection] : m_connections)
            if (connection->phase != Phase::Works && connection->held >= LEAST &&
                (!next || rank(*connection) < rank(*next)))
                next = connection.get();
        if (!next) return;
        // What has sent more that is still to be read doesn't rest: this thread is behind.
        if (next->last < begin && HasUnreadBytes(next->socket))
            next->last = Clock::now();
        else
            Drop(next->id);
    }
}

// Connections whose answer is on its way are closed only when no others are left.
bool Listener::DropLongestAtRest() {
    const Connection* longest = nullptr;
    // False sorts before true: first strangers at rest, then players, and within each the one
    // whose phase began first.
    const auto rank = [](const Connection& connection) {
        return std::tuple(connection.phase == Phase::Answers, connection.isForPlayer, connection.since);
    };
    for (const auto& [id, connection] : m_connections)
        if (connection->phase != Phase::Works && connection->phase != Phase::Waits &&
            (!longest || rank(*connection) < rank(*longest)))
            longest = connection.get();
    if (longest) Drop(longest->id);
    return longest != nullptr;
}

void Listener::DropSlow() {
    const Clock::time_point now = Clock::now();
    std::vector<uint64_t> slow;
    for (const auto& [id, connection] : m_connections) {
        if (connection->phase == Phase::Waits || connection->phase == Phase::Works) continue;
        const bool rests = connection->phase == Phase::Reads && connection->moved == 0;
        if (rests && connection->isSocket) continue;
        // 163,840 bytes earn 10 seconds, so with GRACE such a transfer may have taken 20.
        const auto earned = std::chrono::seconds(connection->moved / Limits::LEAST_BYTES_A_SECOND);
        if (now - connection->since > (rests ? REST : GRACE + earned)) slow.push_back(id);
    }
    // Dropping within the loop above would erase from the map that it walks through.
    for (const uint64_t id : slow) Drop(id);
}

void Listener::ForgetWork() {
    // Taken off once a second, a sixtieth makes the sum settle at about a minute's work: 0.01
    // seconds of work in each second lead to 0.6. So it can be compared with FREE_SECONDS.
    constexpr double KEPT = 59.0 / 60, NOTHING = 0.001;
    for (auto& [groupName, group] : m_groups) {
        group.seconds *= KEPT;
        for (auto& [name, client] : group.clients) {
            client.seconds *= KEPT;
            // A dear client becomes an ordinary one when its work has faded to the free share.
            client.isDear &= client.seconds > Limits::FREE_SECONDS;
        }
        // A running job points to its client and group, so neither may go before FinishJobs has
        // booked it.
        std::erase_if(group.clients, [](const auto& entry) {
            const Client& client = entry.second;
            return client.waiting.empty() && !client.isRunning && client.seconds < NOTHING;
        });
    }
    std::erase_if(m_groups,
                  [](const auto& entry) { return entry.second.clients.empty() && entry.second.seconds < NOTHING; });
}

}  // namespace gameserver
