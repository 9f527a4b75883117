#pragma once

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <string>

namespace gameserver {

// Keeps a second server out of the folder, also after this one was killed and another has started.
class FolderLock {
  public:
    explicit FolderLock(const std::string& folder) {
        std::filesystem::create_directories(folder);
        m_file = ::open((folder + "/server.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (m_file == -1) throw std::runtime_error(folder + " can't be written: " + std::strerror(errno));
        if (::flock(m_file, LOCK_EX | LOCK_NB) == 0) return;
        ::close(m_file);
        throw std::runtime_error("another server uses " + folder + " already");
    }
    FolderLock(const FolderLock&) = delete;
    ~FolderLock() { ::close(m_file); }

  private:
    int m_file;
};

}  // namespace gameserver
