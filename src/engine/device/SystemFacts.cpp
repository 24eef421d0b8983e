#include "engine/device/SystemFacts.h"

#include <GLES3/gl3.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "engine/drawing/GraphicsContext.h"

namespace merivo {

/// What stands behind the first line's name, such as `model name : …`; the whole first line without one.
static std::string ReadFact(const char* file, std::string_view name = {}) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (name.empty()) return line;
        if (!line.starts_with(name)) continue;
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
        const char* value = std::getenv(variable);
        std::string locale = value ? value : "";
        locale = locale.substr(0, locale.find_first_of(".@"));
        if (size_t at = locale.find('_'); at != locale.npos) locale[at] = '-';
        if (!locale.empty()) return locale == "C" || locale == "POSIX" ? "en-US" : locale;
    }
    return "en-US";
}

const SystemFacts& SystemFacts::Get() {
    static const SystemFacts facts = [] {
        GraphicsContext::Require();
        SystemFacts found;
        found.model = ReadFact("/sys/devices/virtual/dmi/id/product_name");
        found.operatingSystem = ReadFact("/etc/os-release", "PRETTY_NAME");
        found.processor = ReadFact("/proc/cpuinfo", "model name");
        found.memoryMegabytes = static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024);
        found.graphicsDevice = GraphicsText(GL_RENDERER);
        found.graphicsVendor = GraphicsText(GL_VENDOR);
        std::string version = GraphicsText(GL_SHADING_LANGUAGE_VERSION); // "OpenGL ES GLSL ES 3.20"
        if (size_t at = version.find_first_of("0123456789"); at != version.npos)
            found.shaderLevel = static_cast<int>(std::lround(std::strtof(version.c_str() + at, nullptr) * 100));
        found.language = FindLocale();
        return found;
    }();
    return facts;
}

}
