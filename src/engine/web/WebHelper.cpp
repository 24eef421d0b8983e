/*
 * Runs web pages in a program of its own and talks to it through a socket. Messages that the
 * channel doesn't take at once wait in a queue, which Send and Receive both try to empty first.
 * Frames come through shared memory, made anew by each Resize and handed over as a file with the
 * message. The destructor ends the program and removes its folder.
 */
#include "engine/web/WebHelper.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "engine/core/Exceptions.h"
#include "engine/files/Files.h"

namespace merivo {

// Looks beside the running program, then one folder higher.
static std::string FindProgram() {
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // Tests lie in a folder beside it.
    for (auto& place : {folder, folder.parent_path()})
        if (std::filesystem::exists(place / "merivo-web")) return place / "merivo-web";
    throw InvalidOperationException("Web pages can't be shown: this build has no merivo-web, which needs WebKitGTK.");
}

WebHelper::WebHelper() {
    std::string program = FindProgram();
    // Short, since addresses of sockets are; and only for this user.
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    // mkdtemp replaces the six X with a unique ending, in place.
    folder = std::string(runtime && *runtime ? runtime : "/tmp") + "/merivo-web-XXXXXX";
    int ends[2];
    if (!mkdtemp(folder.data())) throw InvalidOperationException("Web pages can't be shown: no place for files.");
    // This kind of socket keeps messages apart, so one read gives one message.
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) {
        Files::Delete(folder);
        throw InvalidOperationException("Web pages can't be shown: no socket is left.");
    }
    channel.Open(ends[0]);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The copy at 3 stays open in the new program, while both original ends close there. Its
    // number goes along as an argument.
    posix_spawn_file_actions_adddup2(&files, ends[1], 3);
    std::string socket = "3";
    char* arguments[] = {program.data(), socket.data(), folder.data(), nullptr};
    int error = posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    // With our copy gone, the channel can notice when the helper's end closes.
    close(ends[1]);
    if (error != 0) {
        // A constructor that throws gets no destructor call, so the folder has to go here.
        Files::Delete(folder);
        throw InvalidOperationException("Web pages can't be shown: " + program + " doesn't start.");
    }
}

WebHelper::~WebHelper() {
    ForgetMemory();
    // Files in the queue are our own duplicates and would leak.
    for (auto& message : waiting)
        if (message.file >= 0) close(message.file);
    channel.Close();
    kill(process, SIGKILL); // it has nothing to save
    // Collects the killed process, which would otherwise stay as a zombie.
    waitpid(process, nullptr, 0);
    Files::Delete(folder);
}

// Older messages go first, so the order holds. What can't go now waits, except for moves.
void WebHelper::Send(const WebMessage& message) {
    SendWaiting();
    if (waiting.empty() && channel.Send(message)) return;
    // The next one tells where the pointer is by then.
    if (message.kind == WebMessage::Move || message.kind == WebMessage::TouchMove) return;
    waiting.push_back(message);
    // The caller may close its file right after this, as Resize does, so the queue keeps a
    // duplicate.
    if (message.file >= 0) waiting.back().file = fcntl(message.file, F_DUPFD_CLOEXEC, 0);
}

void WebHelper::SendWaiting() {
    // A file is closed once its message is sent; a failed send leaves the message at the front for
    // the next try.
    for (; !waiting.empty() && channel.Send(waiting.front()); waiting.pop_front())
        if (waiting.front().file >= 0) close(waiting.front().file);
}

WebChannel::Result WebHelper::Receive(WebMessage& message) {
    SendWaiting();
    return channel.Receive(message);
}

void WebHelper::ForgetMemory() {
    if (pixels) munmap(const_cast<Color32*>(pixels), Pixels().size_bytes());
    pixels = nullptr;
    width = height = 0;
}

// The old page is gone even if this throws: then there are no pixels and the size is 0.
void WebHelper::Resize(int newWidth, int newHeight, float density) {
    ForgetMemory();
    size_t bytes = static_cast<size_t>(newWidth) * newHeight * sizeof(Color32);
    int file = memfd_create("web", MFD_CLOEXEC | MFD_ALLOW_SEALING);
    // Sealed: a helper that a page has taken over could cut it under our eyes.
    void* memory = MAP_FAILED;
    // The size has to be set before the seals, which forbid any change of it.
    if (file >= 0 && ftruncate(file, static_cast<off_t>(bytes)) == 0 &&
        fcntl(file, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0)
        memory = mmap(nullptr, bytes, PROT_READ, MAP_SHARED, file, 0);
    if (memory == MAP_FAILED) {
        if (file >= 0) close(file);
        throw InvalidOperationException("There is no memory for the page.");
    }
    pixels = static_cast<const Color32*>(memory);
    width = newWidth;
    height = newHeight;
    // Density travels as whole thousandths: 1.5 becomes 1500.
    Send({.kind = WebMessage::Resize, .a = width, .b = height, .c = static_cast<int>(density * 1000), .file = file});
    // The mapping outlives the file's number.
    close(file);
}

}
