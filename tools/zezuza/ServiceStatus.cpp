#include "tools/zezuza/ServiceStatus.h"

#include <stdlib.h>
#include <string.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

ServiceStatus::ServiceStatus() {
    if (const char* address = getenv("NOTIFY_SOCKET")) m_address = address;
    unsetenv("NOTIFY_SOCKET");
}

bool ServiceStatus::SetStatus(ServicePhase phase, std::chrono::milliseconds waitHint) {
    if (!isService()) return true;
    std::lock_guard guard(m_lock);
    auto pending = [&](const char* name) {
        auto hint = std::chrono::microseconds(waitHint).count();
        return "STATUS=" + std::string(name) + ", step " + std::to_string(++m_checkPoint) +
               "\nEXTEND_TIMEOUT_USEC=" + std::to_string(hint);
    };
    switch (phase) {
        case ServicePhase::StartPending:
            return send(pending("Starting"));
        case ServicePhase::StopPending:
            return send("STOPPING=1\n" + pending("Stopping"));
        case ServicePhase::Running:
            m_checkPoint = 0;
            return send("READY=1\nSTATUS=Running");
        case ServicePhase::Stopped:
            m_checkPoint = 0;
            return send("STATUS=Stopped");
    }
    return false;
}

bool ServiceStatus::send(const std::string& text) const {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (m_address.size() >= sizeof address.sun_path) return false;
    memcpy(address.sun_path, m_address.data(), m_address.size());
    if (m_address[0] == '@') address.sun_path[0] = '\0';  // no file, a name only
    auto length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + m_address.size());

    int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket < 0) return false;
    ssize_t sent = sendto(socket, text.data(), text.size(), MSG_NOSIGNAL,
                          reinterpret_cast<sockaddr*>(&address), length);
    close(socket);
    return sent == static_cast<ssize_t>(text.size());
}
