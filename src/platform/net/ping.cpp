#include "platform/net/ping.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QScopeGuard>

namespace {

// The system fills in identifier and check sum, and hands a socket only the replies to its own requests.
struct Packet {
    icmphdr header{};
    char data[32]{};
};

std::optional<sockaddr_in> addressOf(const QString& host) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    if (getaddrinfo(host.toUtf8().constData(), nullptr, &wanted, &found) != 0) return {};
    const sockaddr_in address = *reinterpret_cast<sockaddr_in*>(found->ai_addr);
    freeaddrinfo(found);
    return address;
}

std::optional<Echo> receive(int socket) {
    Packet reply;
    sockaddr_in sender{};
    iovec content{&reply, sizeof reply};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))];
    msghdr message{&sender, sizeof sender, &content, 1, control, sizeof control, 0};
    const ssize_t size = recvmsg(socket, &message, 0);
    if (size < ssize_t(sizeof reply.header) || reply.header.type != ICMP_ECHOREPLY) return {};
    Echo echo{inet_ntoa(sender.sin_addr), int(size - ssize_t(sizeof reply.header))};
    if (const cmsghdr* timeToLive = CMSG_FIRSTHDR(&message))
        memcpy(&echo.timeToLive, CMSG_DATA(timeToLive), sizeof(int));
    return echo;
}

}  // namespace

std::optional<Echo> ping(const QString& host, int sequence, int timeoutMilliseconds) {
    const auto address = addressOf(host);
    const int socket = address ? ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, IPPROTO_ICMP) : -1;
    if (socket < 0) return {};
    const auto closing = qScopeGuard([socket] { close(socket); });
    const int on = 1;
    setsockopt(socket, IPPROTO_IP, IP_RECVTTL, &on, sizeof on);

    Packet request;
    request.header.type = ICMP_ECHO;
    request.header.un.echo.sequence = htons(uint16_t(sequence));
    QElapsedTimer time;
    time.start();
    if (sendto(socket, &request, sizeof request, 0, reinterpret_cast<const sockaddr*>(&*address),
               sizeof *address) < 0)
        return {};
    for (pollfd waiting{socket, POLLIN, 0}; poll(&waiting, 1, 50) <= 0;) {
        if (time.hasExpired(timeoutMilliseconds)) return {};
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
    auto echo = receive(socket);
    if (echo) echo->milliseconds = int(time.elapsed());
    return echo;
}
