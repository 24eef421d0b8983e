#pragma once

#include <string>
#include <vector>

namespace merivo {

/// One app at a time for the data on a device: two would report the same runs, and overwrite each other's variables. A
/// later start hands its link to the first one, and ends.
class OnlyApp {
public:
    explicit OnlyApp(std::string dataFolder);
    ~OnlyApp();
    OnlyApp(const OnlyApp&) = delete;

    /// Waits for an app that is just ending. False when another one goes on with the data: it has got the link then, or
    /// knows that somebody looks for it.
    bool Start(const std::string& link);
    /// For a short run that nobody sees: later starts wait for its end. False when the data is in use.
    bool StartUnseen() { return Lock(); }
    /// What later starts have handed over since the last call; an empty link only wants the app to be seen.
    std::vector<std::string> TakeLinks();
    /// Before the last things are written: from then on later starts wait for their turn.
    void StopListening();

private:
    bool Lock();
    void Listen();
    bool HandOver(const std::string& link) const;

    std::string lockFile, linkPipe, received;
    int lock = -1, links = -1;
};

}
