#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <string>

namespace tests {

// The local game server as a process of its own, as ./play starts it.
class ServerProcess {
  public:
    explicit ServerProcess(const std::string& data) {
        int output[2];
        if (::pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
        m_process = ::fork();
        if (m_process == 0) {
            ::prctl(PR_SET_PDEATHSIG, SIGTERM);
            ::dup2(output[1], STDOUT_FILENO);
            ::execl(BUILD_DIR "/tools/gameserver/gameserver", "gameserver", "--port", "0", "--data", data.c_str(),
                    "--files", BUILD_DIR "/data", nullptr);
            ::_exit(1);
        }
        ::close(output[1]);
        std::string line;
        for (char c; ::read(output[0], &c, 1) == 1 && c != '\n';) line += c;
        ::close(output[0]);
        if (line.empty()) throw std::runtime_error("The local server doesn't start");
        m_address = "http://127.0.0.1:" + line.substr(line.rfind(' ') + 1);
    }
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess() { End(SIGTERM); }

    void End(int signal) {
        if (m_process <= 0) return;
        ::kill(m_process, signal);
        ::waitpid(m_process, nullptr, 0);
        m_process = 0;
    }
    const std::string& Address() const { return m_address; }

  private:
    pid_t m_process = 0;
    std::string m_address;
};

}  // namespace tests
