/*
 * Reads, writes, lists and deletes whole files. Write makes the folder, puts the content into a
 * neighbour named `.new` and lets Replace rename it over the target, so the old content stays
 * until the new is complete. The helpers leave their reason in `errno` for Complain, so nothing
 * may disturb it in between. For content that must survive power cuts, a reserve file in the data
 * folder is given up when the disk is full, and made again after a successful write.
 */
#include "engine/files/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace fs = std::filesystem;

namespace {

std::string HomeFolder() {
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder) return folder;
    const char* home = std::getenv("HOME");
    return std::string(home ? home : "/tmp") + "/.local/share";
}

struct Folders {
    std::string data = HomeFolder() + "/merivo", packaged = MERIVO_ASSETS;
};
PerRun<Folders> folders;

/// An open file, closed at the end.
struct Handle {
    // New files can be read and written by their owner only, and programs started from here don't
    // inherit the descriptor.
    Handle(const std::string& path, int flags) : number(open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    ~Handle() {
        if (number >= 0) close(number);
    }
    Handle(const Handle&) = delete;
    int number;
};

bool Complain(const char* what, const std::string& path) {
    Console::Error(std::string("Can't ") + what + " " + path + ": " + std::strerror(errno));
    return false;
}

/// Room that is given up when the disk is full, for what nobody else has: a run that was reported just then would be
/// reported again after the next start.
std::string Reserve() { return folders->data + "/reserve"; }

// Asks for 1 MiB and halves down to 16 KiB until the disk grants it. Each refused attempt is
// unlinked, since a file without its room would pass for a reserve at the next call.
void KeepReserve() {
    constexpr off_t most = 1 << 20, least = 1 << 14;
    if (Files::Exists(Reserve())) return;
    for (off_t size = most; size >= least; size /= 2) {
        Handle file(Reserve(), O_WRONLY | O_CREAT);
        // `posix_fallocate` returns its error instead of setting `errno`, and really claims the
        // blocks, which a mere change of size would not.
        if (file.number < 0 || posix_fallocate(file.number, 0, size) == 0) return;
        unlink(Reserve().c_str());
    }
}

bool GiveUpReserve() {
    const bool wasThere = unlink(Reserve().c_str()) == 0;
    errno = ENOSPC; // still the reason when there was none
    return wasThere;
}

/// False with the reason in `errno`, and without the file.
bool WriteNew(const std::string& path, std::string_view content) {
    Handle file(path, O_WRONLY | O_CREAT | O_TRUNC);
    if (file.number < 0) return false;
    while (!content.empty()) {
        ssize_t count = write(file.number, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) {
            // `unlink` may overwrite `errno`, and Write needs to see whether the disk was full.
            const int reason = errno;
            unlink(path.c_str());
            errno = reason;
            return false;
        }
        // A write may take only part of the content; the loop goes on with the rest.
        content.remove_prefix(count);
    }
    return true;
}

}

const std::string& Files::DataFolder() { return folders->data; }
const std::string& Files::PackagedFolder() { return folders->packaged; }
void Files::SetDataFolder(std::string folder) { folders->data = std::move(folder); }
void Files::SetPackagedFolder(std::string folder) { folders->packaged = std::move(folder); }

// Works on the text alone, so the file need not exist. "a/../b.png" becomes "b.png"; "../b.png"
// leads out, and "a/.." is the folder itself, so both give none. Backslashes count as separators.
std::optional<std::string> Files::Join(const std::string& folder, std::string_view name) {
    std::string plain(name);
    std::ranges::replace(plain, '\\', '/');
    if (plain.empty() || plain.front() == '/' || plain.back() == '/' || plain.find('\0') != plain.npos) return {};
    std::string inside = fs::path(plain).lexically_normal();
    if (inside == "." || inside == ".." || inside.starts_with("../") || inside.ends_with('/')) return {};
    return folder + "/" + inside;
}

bool Files::IsInside(const std::string& folder, const std::string& path) {
    std::error_code none;
    // Compares whole path parts after resolving links: "/a/bc" seen from "/a/b" is "../bc", thus
    // outside, though the text begins alike. The folder counts as inside itself.
    fs::path place = fs::weakly_canonical(path, none).lexically_relative(fs::weakly_canonical(folder, none));
    return !place.empty() && *place.begin() != "..";
}

bool Files::Exists(const std::string& path) {
    std::error_code trouble;
    // A missing file leaves `trouble` empty. A name that is too long sets it, but no file can bear
    // such a name, so it still counts as missing.
    return fs::exists(path, trouble) || (trouble && trouble != std::errc::filename_too_long);
}

std::vector<std::string> Files::List(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator file(folder, error), end; !error && file != end; file.increment(error))
        if (std::error_code none; file->is_regular_file(none)) names.push_back(file->path().filename());
    std::ranges::sort(names);
    return names;
}

std::optional<std::string> Files::Read(const std::string& path) {
    Handle file(path, O_RDONLY);
    if (file.number < 0) {
        // A missing file, or a path that leads through something that is no folder, is an ordinary
        // answer and not logged.
        if (errno != ENOENT && errno != ENOTDIR) Complain("read", path);
        return {};
    }
    std::error_code none;
    uintmax_t size = fs::file_size(path, none);
    // One byte more than the size, so that the read that finds the end has room: for 100 bytes the
    // second read asks for 1 and gets 0, without doubling. It also keeps the buffer from being
    // empty, which doubling could never enlarge.
    std::string content(none ? 4096 : size + 1, '\0');
    for (size_t done = 0;;) {
        if (done == content.size()) content.resize(done * 2); // it has grown meanwhile
        ssize_t count = read(file.number, content.data() + done, content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) {
            Complain("read", path);
            return {};
        }
        done += count;
        if (count == 0) {
            content.resize(done);
            return content;
        }
    }
}

static std::error_code MakeFolder(const std::string& file) {
    std::error_code trouble;
    fs::create_directories(fs::path(file).parent_path(), trouble);
    return trouble;
}

void Files::MakeFolderFor(const std::string& file) { MakeFolder(file); } // trouble shows when the file is written

bool Files::Write(const std::string& path, std::string_view content, Survives survives) {
    const std::error_code noFolder = MakeFolder(path);
    // In the same folder, because `rename` can't move a file from one file system to another.
    const std::string beside = path + ".new";
    const bool mayUseReserve = survives == Survives::PowerCuts;
    bool isWritten = WriteNew(beside, content);
    // One more attempt, only for a full disk and only when there was a reserve to free.
    if (!isWritten && errno == ENOSPC && mayUseReserve && GiveUpReserve()) isWritten = WriteNew(beside, content);
    // Without its folder the file fails with a plain "not found"; the reason why the folder
    // couldn't be made says more.
    if (!isWritten && noFolder) errno = noFolder.value(); // not that there is none
    if (!isWritten) return Complain("write", path);
    if (!Replace(path, beside, survives)) return false;
    if (mayUseReserve) KeepReserve();
    return true;
}

bool Files::Replace(const std::string& path, const std::string& written, Survives survives) {
    bool waits = survives == Survives::PowerCuts;
    // Without the first sync a power cut could leave the new name with no content, without the second the old name.
    bool isSafe = !waits || fsync(Handle(written, O_RDONLY).number) == 0;
    // When the sync fails the rename is skipped, so the target keeps its old content.
    if (!isSafe || rename(written.c_str(), path.c_str()) != 0) {
        Complain("write", path);
        unlink(written.c_str());
        return false;
    }
    if (waits) fsync(Handle(fs::path(path).parent_path(), O_RDONLY | O_DIRECTORY).number);
    return true;
}

void Files::Delete(const std::string& path) {
    std::error_code trouble;
    // A path that doesn't exist is no error here, so deleting twice stays silent.
    fs::remove_all(path, trouble);
    if (trouble) Console::Error("Can't delete " + path + ": " + trouble.message());
}

}
