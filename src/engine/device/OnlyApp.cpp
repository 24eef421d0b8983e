#include "engine/device/OnlyApp.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <thread>
#include <utility>

#include "engine/files/Files.h"

namespace merivo {

using namespace std::chrono_literals;

static constexpr int patience = 500; ///< in steps of 20 ms

OnlyApp::OnlyApp(std::string dataFolder) : lockFile(dataFolder + "/running"), linkPipe(dataFolder + "/links") {}

OnlyApp::~OnlyApp() {
    StopListening();
    if (lock >= 0) close(lock); // which the system does for an app that was killed
}

bool OnlyApp::Start(const std::string& link) {
    Files::MakeFolderFor(lockFile);
    for (int tries = 0; !Lock(); tries++) {
        if (HandOver(link) || tries == patience) return false;
        std::this_thread::sleep_for(20ms);
    }
    Listen();
    return true;
}

bool OnlyApp::Lock() {
    if (lock < 0) lock = open(lockFile.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // A device that knows no locks is used by one app all the same.
    return lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void OnlyApp::Listen() {
    unlink(linkPipe.c_str());
    // Open for writing as well, it doesn't end with the first who has written.
    if (mkfifo(linkPipe.c_str(), 0600) == 0) links = open(linkPipe.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
}

void OnlyApp::StopListening() {
    if (links < 0) return;
    unlink(linkPipe.c_str());
    close(std::exchange(links, -1));
}

/// Only what was read counts: the other app may be about to end. One that is busy for long reads it later.
bool OnlyApp::HandOver(const std::string& link) const {
    std::signal(SIGPIPE, SIG_IGN);
    int pipe = open(linkPipe.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC);
    if (pipe < 0) return false;
    std::string line = link.substr(0, link.find('\n')) + "\n";
    bool isTaken = false;
    if (write(pipe, line.data(), line.size()) == static_cast<ssize_t>(line.size()))
        for (int tries = 0; !isTaken; tries++) {
            int unread = 0;
            isTaken = (ioctl(pipe, FIONREAD, &unread) == 0 && unread == 0) || tries == patience;
            pollfd other{pipe, 0, 0};
            if (!isTaken && poll(&other, 1, 20) > 0 && (other.revents & POLLERR)) break; // it is gone
        }
    close(pipe);
    return isTaken;
}

std::vector<std::string> OnlyApp::TakeLinks() {
    char some[4096];
    for (ssize_t count; links >= 0 && (count = read(links, some, sizeof some)) > 0;)
        received.append(some, static_cast<size_t>(count));
    std::vector<std::string> taken;
    for (size_t end; (end = received.find('\n')) != received.npos; received.erase(0, end + 1))
        taken.push_back(received.substr(0, end));
    return taken;
}

}
