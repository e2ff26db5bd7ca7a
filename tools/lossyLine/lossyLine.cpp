// A bad line, for trials: passes packets on to a server and back, loses some of them and lets the others wait.
//     lossyLine PORT SERVER'S-PORT LOST-PERCENT MILLISECONDS-EACH-WAY
// Each player comes to the server from an address of his own, as he would from elsewhere. It tells every ten seconds what each carries.
#include <arpa/inet.h>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <memory>
#include <poll.h>
#include <queue>
#include <random>
#include <string>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

using steadyClock = std::chrono::steady_clock;

static int socketAt(const char* address, int port) {
    const int s = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in here{AF_INET, htons(static_cast<std::uint16_t>(port)), {inet_addr(address)}, {}};
    if (s < 0 || bind(s, reinterpret_cast<sockaddr*>(&here), sizeof here)) std::perror("lossyLine"), std::exit(1);
    return s;
}

struct player {
    sockaddr_in address;
    int toServer;
    double up = 0, down = 0;
};

struct packet {
    steadyClock::time_point due;
    int from;
    sockaddr_in to;
    std::string bytes;

    bool operator<(const packet& o) const { return due > o.due; }
};

int main(int count, char** words) {
    if (count != 5) return std::fputs("lossyLine PORT SERVER'S-PORT LOST-PERCENT MILLISECONDS-EACH-WAY\n", stderr), 2;
    const int lost = std::atoi(words[3]);
    const std::chrono::milliseconds latency(std::atoi(words[4]));
    const int here = socketAt("127.0.0.1", std::atoi(words[1]));
    const sockaddr_in server{AF_INET, htons(static_cast<std::uint16_t>(std::atoi(words[2]))), {inet_addr("127.0.0.1")}, {}};
    std::vector<std::unique_ptr<player>> players;
    std::priority_queue<packet> waiting;
    std::minstd_rand dice(1);
    auto lastReport = steadyClock::now();
    char bytes[65536];
    const auto forward = [&](int from, sockaddr_in to, ssize_t length, double& totalBytes) {
        totalBytes += static_cast<double>(length) + 28;  // with the heads of IP and UDP
        if (static_cast<int>(dice() % 100) >= lost)
            waiting.push({steadyClock::now() + latency, from, to, std::string(bytes, static_cast<std::size_t>(length))});
    };
    while (true) {
        std::vector<pollfd> all{{here, POLLIN, 0}};
        for (const auto& p : players) all.push_back({p->toServer, POLLIN, 0});
        poll(all.data(), all.size(), 1);
        for (std::size_t i = 0; i < all.size(); ++i) {
            if (!(all[i].revents & POLLIN)) continue;
            sockaddr_in from{};
            socklen_t size = sizeof from;
            const ssize_t length = recvfrom(all[i].fd, bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&from), &size);
            if (length <= 0) continue;
            if (i) {
                forward(here, players[i - 1]->address, length, players[i - 1]->down);
                continue;
            }
            player* who = nullptr;
            for (const auto& p : players)
                if (p->address.sin_port == from.sin_port) who = p.get();
            if (!who) {
                const std::string address = "127.0.0." + std::to_string(2 + players.size() % 250);
                who = players.emplace_back(std::make_unique<player>(player{from, socketAt(address.c_str(), 0)})).get();
            }
            forward(who->toServer, server, length, who->up);
        }
        for (; !waiting.empty() && waiting.top().due <= steadyClock::now(); waiting.pop()) {
            const packet& p = waiting.top();
            sendto(p.from, p.bytes.data(), p.bytes.size(), 0, reinterpret_cast<const sockaddr*>(&p.to), sizeof p.to);
        }
        const double passed = std::chrono::duration<double>(steadyClock::now() - lastReport).count();
        if (passed < 10) continue;
        lastReport = steadyClock::now();
        for (const auto& p : players)
            if (p->up > 0)
                std::printf("%d: %.1f kB/s up, %.1f kB/s down\n", ntohs(p->address.sin_port), p->up / passed / 1000,
                        p->down / passed / 1000),
                        p->up = p->down = 0;
        std::fflush(stdout);
    }
}
