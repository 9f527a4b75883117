/*
 * Carries links between two runs of the program as datagrams, one link in each, over a Unix socket
 * in the data folder. The running game binds it in the constructor, and each Update takes at most
 * one link and passes it to DeepLinkHandler. HandOver sends from the other side, and finds the
 * game only with the same folder.
 */
#include "client/LinkSocket.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstring>
#include <optional>

#include "core/log/DBG.h"
#include "services/platform/DeepLinkHandler.h"

namespace client {
namespace {

constexpr size_t LONGEST_LINK = 2000;

// Missing when the folder's name is too long for a socket.
std::optional<sockaddr_un> AddressOf(const std::string& path) {
    sockaddr_un address{};
    // The closing zero needs a byte too: of the 108 that Linux has here, a path can use 107.
    if (path.size() >= sizeof address.sun_path) return std::nullopt;
    address.sun_family = AF_UNIX;
    std::memcpy(address.sun_path, path.c_str(), path.size() + 1);
    return address;
}

std::string SocketPath(const std::string& dataFolder) {
    return dataFolder + "/link";
}

}  // namespace

bool LinkSocket::HandOver(const std::string& dataFolder, const std::string& link) {
    const auto address = AddressOf(SocketPath(dataFolder));
    const int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (!address || socket < 0 || link.size() > LONGEST_LINK) return false;
    // A socket file that a crashed game left behind refuses the datagram, so the link counts as
    // not taken.
    const bool isTaken = ::sendto(socket, link.data(), link.size(), 0, reinterpret_cast<const sockaddr*>(&*address),
                                  sizeof *address) == std::ssize(link);
    ::close(socket);
    return isTaken;
}

LinkSocket::LinkSocket(const std::string& dataFolder) : m_path(SocketPath(dataFolder)) {
    const auto address = AddressOf(m_path);
    // Update asks in every frame, so the socket must not block. A file from an earlier run would
    // make bind fail and is removed first.
    m_socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    ::unlink(m_path.c_str());
    // bind creates the file with the rights that the mask leaves, so the mask is narrowed before
    // it and restored after.
    const mode_t usual = ::umask(S_IRWXG | S_IRWXO);
    const bool isOpen = address && m_socket >= 0 &&
                        ::bind(m_socket, reinterpret_cast<const sockaddr*>(&*address), sizeof *address) == 0;
    ::umask(usual);
    if (!isOpen)
        game::DBG::Log("Links can't reach this game: no socket at {0}", game::DBG::WARN, game::DBG::Main, m_path);
}

LinkSocket::~LinkSocket() {
    if (m_socket >= 0) ::close(m_socket);
    ::unlink(m_path.c_str());
}

void LinkSocket::Update(float) {
    char link[LONGEST_LINK];
    const ssize_t size = m_socket < 0 ? -1 : ::recv(m_socket, link, sizeof link, 0);
    if (size > 0) game::DeepLinkHandler::Open(std::string(link, static_cast<size_t>(size)));
    game::DeepLinkHandler::Update();
}

}  // namespace client
