#include "tests/scenes/otherGame.h"
#include "online/MultiplayerManager.h"
#include "tests/support/ownProcess.h"
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/time.h>

static long nanosecondsByFrames;  // 0: the machine's own clock

/// In place of the C library's, also for the network's code.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    if (!nanosecondsByFrames) return static_cast<int>(syscall(SYS_clock_gettime, clock, time));
    *time = {nanosecondsByFrames / 1'000'000'000, nanosecondsByFrames % 1'000'000'000};
    return 0;
}

extern "C" int gettimeofday(timeval* time, void*) noexcept {
    timespec exact{};
    clock_gettime(CLOCK_REALTIME, &exact);
    *time = {exact.tv_sec, exact.tv_nsec / 1000};
    return 0;
}

otherGame::otherGame(const std::function<void()>& play) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) return;
    isSecond_ = fork() == 0;
    partner_ = ends[isSecond_];
    close(ends[!isSecond_]);
    nanosecondsByFrames = 1'000'000'000'000'000;
    int port = 0;
    if (isSecond_) {
        server_ = std::make_unique<roomServer>(roomServer::settings{0, true, MultiplayerManager::newestVersion});
        tell(port = server_->port());
    } else port = hear<int>();
    setenv("ANTIPODE_ROOMS", ("127.0.0.1:" + std::to_string(port)).c_str(), 1);
    world().install(*this);
    if (!isSecond_) return;
    [&]() noexcept { play(); }();
    _exit(0);
}

void otherGame::frameEnded() {
    if (isOver_) return;
    while (threadCount() > 1) std::this_thread::yield();  // one looks up the server's address
    nanosecondsByFrames += 1'000'000'000 / rate;
    if (isSecond_) hear<char>(), server_->serve(0), tell('.');  // while the first one waits
    else tell('.'), hear<char>();
}

template <class T>
void otherGame::tell(T what) {
    isOver_ |= send(partner_, &what, sizeof what, MSG_NOSIGNAL) != sizeof what;
}

template <class T>
T otherGame::hear() {
    T what{};
    isOver_ |= recv(partner_, &what, sizeof what, MSG_WAITALL) != sizeof what;
    if (isOver_ && isSecond_) _exit(0);
    return what;
}
