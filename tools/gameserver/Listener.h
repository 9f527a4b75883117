#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "HttpMessages.h"

namespace gameserver {

// Whose turn a request takes.
struct Turn {
    // Clients who can't be told apart, or cost nothing to invent, are one group, and take their turns together.
    std::string group, client = {};  // a client's requests run one after the other
    int atOnce = 1;                  // how many requests of the group run at a time
    size_t mostWaiting = SIZE_MAX;   // of the client; further ones get HTTP 503
    double seconds = 0;              // of processor time, as far as the request's size tells
    bool isUrgent = false;           // doesn't wait for smaller ones
};

// HTTP on the loopback address. One thread moves all bytes, and some others run the handler.
//
// Friends come through forwarded ports, so every connection has the same address, and limits can't depend on it.
// Instead, when there is no place left, the connection that has rested longest is closed, and when there is no memory
// left, the body of which nothing has come for longest; slow transfers are cut; and the next turn goes to the group,
// and in it to the client, that has taken the least processor time lately. Those who have taken no more than a game
// does are equals: small requests come first, so nobody who only plays waits behind large ones, however many they are.
class Listener {
  public:
    // These two run on the network thread, and must not wait for a lock.
    std::function<size_t(const HttpRequest& head)> mostBytes;  // how long the request's body may be
    std::function<Turn(const HttpRequest& request)> assign;
    // A handler answers 101 to turn the connection into a web socket. It is then called for each message, with the
    // request that opened the socket, the method MESSAGE and the text as the body; any status but 200 ends the socket.
    std::function<HttpAnswer(HttpRequest& request)> answer;

    Listener();
    ~Listener();
    Listener(const Listener&) = delete;

    int Bind(int port);  // port 0 picks a free one. Returns the port; throws when it can't be used
    void Run();          // until Stop
    void Stop();         // from any thread, also before Run
    // As a server does that has gone away: cuts every connection, and every new one.
    void SetSilent(bool silent);
    void Serve(int socket);  // a connection that was accepted elsewhere

  private:
    using Clock = std::chrono::steady_clock;
    enum class Phase : uint8_t {
        Reads,    // the next request or message
        Waits,    // for its turn
        Works,    // a handler has the request
        Answers,  // the answer is on its way
        Leaves    // the answer is sent; further input is discarded
    };
    struct Connection {
        uint64_t id = 0;
        int socket = -1;
        Phase phase = Phase::Reads;
        std::string input, output;
        HttpRequest request;
        bool hasHead = false;  // of the next request
        bool isSocket = false, isForPlayer = false;
        bool asksAtOnce = false;  // whether its client still waits, before its turn begins
        std::shared_ptr<std::FILE> file;
        int64_t fileLeft = 0;
        size_t sent = 0;          // of the output
        Clock::time_point since;  // when the phase began, or the request with its first bytes
        Clock::time_point last;   // when anything last arrived, or the phase began
        size_t moved = 0;         // how many bytes since then
        size_t held = 0;          // memory
    };
    struct Waiting {
        uint64_t connection = 0, number = 0;  // the number tells who came first
        double seconds = 0;                   // of processor time, as they count for the order
        bool isLarge = false, isUrgent = false;
    };
    struct Client {
        std::deque<Waiting> waiting;
        bool isRunning = false;
        bool isDear = false;  // has just sent large requests that looked like small ones
        double seconds = 0;   // of processor time, in about the last minute
    };
    struct Group {
        std::unordered_map<std::string, Client> clients;
        int running = 0, atOnce = 1;
        double seconds = 0;
    };
    struct Job {
        uint64_t connection = 0;
        Group* group = nullptr;  // these two stay while one of their requests runs
        Client* client = nullptr;
        bool isLarge = false, isUrgent = false;
        HttpRequest request;
        HttpAnswer answer;
        double seconds = 0;  // of processor time
    };

    void Work();
    void Wake();
    void Accept();
    void Add(int socket);
    void Move(Connection& connection);  // as far as it goes now
    // False: the connection has ended.
    bool Read(Connection& connection);
    bool TakeInput(Connection& connection);
    bool Write(Connection& connection);
    bool Answer(Connection& connection, const HttpAnswer& answer);
    void Expect(const Connection& connection, uint32_t event);
    void Begin(Connection& connection, Phase phase);
    bool Enqueue(Connection& connection);  // false: too many wait
    std::pair<Group*, Client*> ChooseNext();
    void StartJobs();
    void FinishJobs();
    void Count(Connection& connection);
    void FreeMemory();
    void Drop(uint64_t id);
    bool DropLongestAtRest();
    void DropSlow();
    void ForgetWork();  // slowly: a second of it
    void ObeyOthers();

    int m_port = -1, m_events = -1, m_wake = -1;  // handles
    std::unordered_map<uint64_t, std::unique_ptr<Connection>> m_connections;
    uint64_t m_lastId, m_lastNumber = 0;
    size_t m_held = 0;  // by all connections
    std::unordered_map<std::string, Group> m_groups;
    int m_running = 0, m_runningLarge = 0;
    Clock::time_point m_nextCheck;

    std::mutex m_mutex;  // guards what follows
    std::condition_variable m_changed;
    std::deque<Job> m_jobs, m_done;
    std::vector<int> m_given;  // connections from elsewhere
    bool m_runs = false, m_stops = false, m_isSilent = false;
    bool m_isCut = false;  // no connection is left from before the silence
};

}  // namespace gameserver
