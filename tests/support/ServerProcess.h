/*
 * Starts the server by fork and exec and learns its port from the first line that it prints, so
 * the constructor returns only once the server has spoken. The destructor ends the process and
 * waits for it.
 */
#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <stdexcept>
#include <string>

namespace tests {

// The local game server as a process of its own, as ./play starts it.
class ServerProcess {
  public:
    explicit ServerProcess(const std::string& data, const std::string& files = BUILD_DIR "/data", int port = 0) {
        const std::string portText = std::to_string(port);
        int output[2];
        // The flag closes both pipe ends at exec. The copy that dup2 makes as standard output
        // lacks it and stays open.
        if (::pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
        m_process = ::fork();
        if (m_process == 0) {
            ::prctl(PR_SET_PDEATHSIG, SIGTERM);
            ::dup2(output[1], STDOUT_FILENO);
            ::execl(BUILD_DIR "/tools/gameserver/gameserver", "gameserver", "--port", portText.c_str(), "--data",
                    data.c_str(), "--files", files.c_str(), nullptr);
            ::_exit(1);
        }
        ::close(output[1]);
        std::string line;
        // If exec fails, the child exits and closes the last writing end, so this stops with an
        // empty line instead of hanging.
        for (char c; ::read(output[0], &c, 1) == 1 && c != '\n';) line += c;
        ::close(output[0]);
        if (line.empty()) throw std::runtime_error("The local server doesn't start");
        // The port is what follows the last space: "on port 8123" gives 8123.
        m_port = std::stoi(line.substr(line.rfind(' ') + 1));
    }
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess() { End(SIGTERM); }

    // Returns the raw status of waitpid, or -1 if the process has ended already.
    int End(int signal) {
        int status = -1;
        if (m_process <= 0) return status;
        ::kill(m_process, signal);
        ::waitpid(m_process, &status, 0);
        // A second call, such as the destructor's, must not signal a process that has got the same
        // number since.
        m_process = 0;
        return status;
    }
    int Port() const { return m_port; }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(m_port); }
    int64_t PeakMemory() const {  // in bytes
        std::ifstream status("/proc/" + std::to_string(m_process) + "/status");
        for (std::string word; status >> word;) {
            if (word != "VmHWM:") continue;
            int64_t kilobytes = 0;
            status >> kilobytes;
            return kilobytes * 1024;
        }
        return -1;
    }

  private:
    pid_t m_process = 0;
    int m_port = 0;
};

}  // namespace tests
