#pragma once

#include <cstdint>
#include <string>

namespace merivo {

namespace preferences {
inline int changes = 0;
}

/// Texts and whole numbers that outlive the run, by key. They are held in memory and saved at the end of a frame that
/// changed one.
class Preferences {
public:
    /// False while the file can't be read: what it holds is missing then, and comes later.
    static bool AreRead();
    static bool Has(const std::string& key);
    static std::string Text(const std::string& key, std::string fallback = {});
    static int64_t Number(const std::string& key, int64_t fallback = 0);
    static void SetText(const std::string& key, std::string value);
    static void SetNumber(const std::string& key, int64_t value);
    static void Delete(const std::string& key);

    /// Inside the call, for what must not be lost from now on.
    static void Save();
    /// The engine's call at the end of a frame. While the disk is full it tries only now and then.
    static void Step();

    /// Another number after each change, for those who ask so often that they remember the answer.
    static int Changes() { return preferences::changes; }
};

}
