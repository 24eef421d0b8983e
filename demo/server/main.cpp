/*
 * Serves the demo backend for one state folder until the listener stops. The options are read
 * first, then the folder is made and its lock taken, then the listener opens its port and one
 * Service answers each request. The lock file also carries the port, so a second start in the same
 * folder can print where the first one listens before it ends with 1. Wrong options end with 2 and
 * the usage text.
 */
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <fstream>
#include <iostream>
#include <thread>

#include "Service.h"

static const char* usage = R"(merivo-server [--port N] --content FOLDER --state FOLDER [--log] [--control]

Plays the learning backend, the content server and the event service on 127.0.0.1.

  --port N          0 or nothing takes a free port; the first line of the output names it
  --content FOLDER  the product to deliver
  --state FOLDER    what learners did, and settings.json with the addresses and keys for the app
  --log             names each request on the error output
  --control         tests may order failures and read the requests
)";

static demo::Options ReadOptions(int count, char** words) {
    demo::Options options;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        // Moves the loop's own index on, so the value is not read as an option in the next round.
        // It takes the next word whatever it is: "--port --log" tries "--log" as the port.
        auto value = [&] {
            if (++i == count) throw std::invalid_argument(word + " needs a value");
            return words[i];
        };
        if (word == "--port") {
            std::string port = value();
            auto [end, failure] = std::from_chars(port.data(), port.data() + port.size(), options.port);
            // The string ends with a zero, so *end is zero only if every character was read: "80a"
            // stops at the a and is refused.
            if (failure != std::errc() || *end) throw std::invalid_argument("No port: " + port);
        } else if (word == "--content") {
            options.content = value();
        } else if (word == "--state") {
            options.state = value();
        } else if (word == "--log") {
            options.logs = true;
        } else if (word == "--control") {
            options.isControlled = true;
        } else {
            throw std::invalid_argument("Unknown option: " + word);
        }
    }
    if (options.content.empty() || options.state.empty()) throw std::invalid_argument("Two folders are needed");
    return options;
}

/// Two servers in one folder would send each other's apps to the wrong port. The other one may just be ending, or only
/// beginning.
static bool IsInUse(const std::filesystem::path& lockFile) {
    // Opened without O_TRUNC, because the file may hold the port of the running server, which main
    // reads next.
    const int lock = open(lockFile.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600); // closed by the end of the process
    // Tries 50 times more, 20 ms apart, so a server that is just ending has about a second to let
    // go.
    for (int tries = 0; lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++tries) {
        if (tries == 50) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return false;
}

int main(int count, char** words) {
    if (count == 2 && words[1] == std::string_view("--help")) {
        std::cout << usage;
        return 0;
    }
    try {
        demo::Options options = ReadOptions(count, words);
        // Has to come before the first folder or file is made: it takes all rights from group and
        // others.
        umask(077);
        std::filesystem::create_directories(options.state);
        const std::filesystem::path lockFile = options.state / "running";
        if (IsInUse(lockFile)) {
            std::string port;
            std::ifstream(lockFile) >> port;
            std::cerr << options.state.string() << " is served already, at port " << port << '.' << std::endl;
            std::cout << port << std::endl; // who only needs a server has one
            return 1;
        }
        // With port 0 the number is known only once the listener exists, and the service needs it
        // for its address.
        demo::Listener listener(options.port);
        demo::Service service(options, "http://127.0.0.1:" + std::to_string(listener.Port()));
        std::ofstream(lockFile) << listener.Port();
        // The flush hands the port to a waiting caller before Run takes over the thread.
        std::cout << listener.Port() << std::endl;
        listener.Run([&](const demo::Request& request) { return service.Answer(request); });
        return 0;
    } catch (const std::invalid_argument& problem) {
        std::cerr << problem.what() << "\n\n" << usage;
        return 2;
    } catch (const std::filesystem::filesystem_error& problem) {
        std::cerr << problem.path1().string() << ": " << problem.code().message() << std::endl;
        return 1;
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << std::endl;
        return 1;
    }
}
