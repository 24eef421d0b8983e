/*
 * Collects what system files, the environment, the graphics driver and the program's own headers
 * tell into one SystemFacts. `Get` does the work on its first call and keeps the result in a
 * static. The texts of the driver need a current context, so `Get` asks for one before it reads
 * anything. Files and driver texts that tell nothing leave an empty string, while the language
 * falls back to "en-US".
 */
#include "engine/device/SystemFacts.h"

#include <GLES3/gl3.h>
#include <link.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <span>

#include "engine/drawing/GraphicsContext.h"

namespace merivo {

/// What stands behind the first line's name, such as `model name : …`; the whole first line without one.
static std::string ReadFact(const char* file, std::string_view name = {}) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (name.empty()) return line;
        if (!line.starts_with(name)) continue;
        // Skips the separators behind the name: `PRETTY_NAME="Some Linux"` goes on at the S, and
        // the closing quote falls away below. A name with nothing behind it gives an empty fact.
        size_t start = line.find_first_not_of(" \t:=\"", name.size());
        if (start == line.npos) return {};
        size_t end = line.find_last_not_of("\" ");
        return line.substr(start, end - start + 1);
    }
    return {};
}

static std::string GraphicsText(GLenum name) {
    auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

static std::string FindLocale() {
    for (auto* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        // The first variable that isn't empty decides: "nb_NO.UTF-8" is cut to "nb_NO" and becomes
        // "nb-NO".
        const char* value = std::getenv(variable);
        std::string locale = value ? value : "";
        locale = locale.substr(0, locale.find_first_of(".@"));
        if (size_t at = locale.find('_'); at != locale.npos) locale[at] = '-';
        if (!locale.empty()) return locale == "C" || locale == "POSIX" ? "en-US" : locale;
    }
    return "en-US";
}

/// What the linker has written into the program, in hexadecimal digits.
static std::string FindBuild() {
    std::string build;
    auto look = [](dl_phdr_info* program, size_t, void* found) {
        for (int i = 0; i < program->dlpi_phnum; i++) {
            auto& part = program->dlpi_phdr[i];
            if (part.p_type != PT_NOTE) continue;
            auto* at = reinterpret_cast<const char*>(program->dlpi_addr + part.p_vaddr);
            // A note is a header, a name and a content, the last two filled up to multiples of 4:
            // 5 bytes take 8. `at` moves on before the type is looked at, so that `continue` comes
            // to the next note.
            for (auto* end = at + part.p_memsz; at < end;) {
                auto& note = *reinterpret_cast<const ElfW(Nhdr)*>(at);
                auto padded = [](size_t size) { return (size + 3) / 4 * 4; };
                const char* content = at + sizeof note + padded(note.n_namesz);
                at = content + padded(note.n_descsz);
                if (note.n_type != NT_GNU_BUILD_ID) continue;
                // The mask makes up for a signed char: 0xAB is -85, shifted -6, and & 15 gives 10,
                // the "a" of "ab".
                for (auto byte : std::span(content, note.n_descsz))
                    for (int digit : {byte >> 4 & 15, byte & 15})
                        *static_cast<std::string*>(found) += "0123456789abcdef"[digit];
            }
        }
        return 1; // the first one is the program itself
    };
    dl_iterate_phdr(look, &build);
    return build;
}

const SystemFacts& SystemFacts::Get() {
    // If `Require` throws, the static stays unmade, and the next call tries again.
    static const SystemFacts facts = [] {
        GraphicsContext::Require();
        SystemFacts found;
        found.model = ReadFact("/sys/devices/virtual/dmi/id/product_name");
        found.operatingSystem = ReadFact("/etc/os-release", "PRETTY_NAME");
        found.processor = ReadFact("/proc/cpuinfo", "model name");
        // 4194304 pages of 4096 bytes become 4096, then 16777216 kilobytes, then 16384 megabytes.
        found.memoryMegabytes = static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024);
        found.graphicsDevice = GraphicsText(GL_RENDERER);
        found.graphicsVendor = GraphicsText(GL_VENDOR);
        std::string version = GraphicsText(GL_SHADING_LANGUAGE_VERSION); // "OpenGL ES GLSL ES 3.20"
        // "3.20" gives 320. It is rounded because a float holds 3.2 only nearly, and cutting could
        // give 319.
        if (size_t at = version.find_first_of("0123456789"); at != version.npos)
            found.shaderLevel = static_cast<int>(std::lround(std::strtof(version.c_str() + at, nullptr) * 100));
        found.language = FindLocale();
        found.build = FindBuild();
        return found;
    }();
    return facts;
}

}
