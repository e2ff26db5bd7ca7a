#pragma once
#include <memory>
#include <string>

/// Knows who is there and who owns what, and passes on what they tell each other; the game it does not know. Whoever sends
/// what he may not is cut off, with the reason in the log.
class roomServer {
public:
    struct settings {
        int port = 0;                 ///< 0: any that is free.
        bool forThisMachine = false;  ///< Listens to nobody else, and is done half a minute after its last guest.
        std::string version;          ///< Of the game; guests must have the same.
    };

    explicit roomServer(settings);  ///< Logs an error when it can't listen there.
    ~roomServer();

    int port() const;                  ///< 0: it doesn't listen.
    void serve(int waitMilliseconds);  ///< All that has come by now; then it waits so long for more.
    bool isDone() const;
    double time() const;  ///< Seconds since it began: the clock of all its players.
    int guestCount() const;
    int objectCount() const;  ///< In all rooms.

private:
    struct inner;
    std::unique_ptr<inner> inner_;
};
