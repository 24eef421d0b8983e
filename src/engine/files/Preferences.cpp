/*
 * Keeps keyed JSON values in one per-run state that merges two files on loading, the main one
 * first and the later one over it. Setters change only the memory and mark it; `Step` or `Save`
 * then writes it out. While a file exists but can't be read, changes go to the later file, and
 * each save tries to load again.
 */
#include "engine/files/Preferences.h"

#include <nlohmann/json.hpp>

#include "engine/core/PerRun.h"
#include "engine/files/Entries.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

using Json = nlohmann::json;

namespace {

constexpr double RetryDelay = 10;

std::string File() { return Files::DataFolder() + "/Preferences.json"; }
/// What was changed while that one couldn't be read, which is left as it is meanwhile.
std::string LaterFile() { return Files::DataFolder() + "/Preferences-later.json"; }

using preferences::changes;

struct State {
    Json values = Json::object(); ///< null for what was deleted before the file could be read
    bool isChanged = false;
    bool isUnread = false; ///< the file is there, but can't be read yet
    double nextTry = 0;

    // The counter outlives the state, so answers remembered from this run don't pass as current in
    // the next.
    ~State() { changes++; }
    State() { Load(Json::object()); }

    /// What was changed in this run is newer than the files.
    void Load(const Json& newer) {
        // The order decides who wins: each update overwrites equal keys. Nulls must stay while a
        // file is unread, since they still have to hide its values; once all is read they have
        // done so and go.
        isUnread = false;
        Take(File());
        Take(LaterFile());
        values.update(newer);
        if (isUnread) return;
        for (auto value = values.begin(); value != values.end();)
            value = value->is_null() ? values.erase(value) : std::next(value);
    }

    void Take(const std::string& file) {
        auto content = Files::Read(file);
        isUnread |= !content && Files::Exists(file);
        if (!content) return;
        auto entries = Entries::Read(*content);
        if (!entries) entries = Entries{{*content}, 0, false}; // earlier versions wrote one document
        for (auto& text : entries->texts) {
            Json stored = Json::parse(text, nullptr, false);
            if (stored.is_object()) values.update(stored);
            else entries->lost++;
        }
        // Marks the state for saving, so that the next save writes repaired or merged values into
        // the main file.
        isChanged |= entries->isDamaged || entries->lost > 0 || file == LaterFile();
        if (entries->lost == 0) return;
        Console::Warning(std::to_string(entries->lost) + " of the stored preferences are broken. The file is kept as " +
                         file + ".broken");
        Files::Write(file + ".broken", *content);
    }

    void Save() {
        if (isUnread) {
            // The values held so far, nulls included, go back in as the newer ones and win over
            // what the files bring.
            Load(std::exchange(values, Json::object()));
            isChanged |= !isUnread;
            changes++;
        }
        if (isChanged && Files::Write(isUnread ? LaterFile() : File(), Write())) {
            isChanged = false;
            // Only after the main file has been written, or a failure between the two would lose
            // the later changes.
            if (!isUnread && Files::Exists(LaterFile())) Files::Delete(LaterFile());
        }
        if (isChanged || isUnread) nextTry = Clock::UnscaledTime() + RetryDelay;
    }

    std::string Write() const {
        std::vector<std::string> texts;
        for (auto& [key, value] : values.items()) {
            Json entry;
            entry[key] = value;
            texts.push_back(entry.dump(-1, ' ', false, Json::error_handler_t::replace));
        }
        // One entry for each key, so that a broken one costs only itself. Invalid UTF-8 is
        // replaced, where `dump` would throw by default.
        return texts.empty() ? "{}" : Entries::Write(texts);
    }

    void Set(const std::string& key, Json value) {
        // A new key starts as null here, which differs from any text or number and so counts as a
        // change.
        Json& known = values[key];
        if (known == value) return;
        known = std::move(value);
        isChanged = true;
    }
};
PerRun<State> state;

}

bool Preferences::AreRead() { return !state->isUnread; }

bool Preferences::Has(const std::string& key) {
    auto found = state->values.find(key);
    return found != state->values.end() && !found->is_null();
}

std::string Preferences::Text(const std::string& key, std::string fallback) {
    auto found = state->values.find(key);
    return found != state->values.end() && found->is_string() ? found->get<std::string>() : std::move(fallback);
}

int64_t Preferences::Number(const std::string& key, int64_t fallback) {
    auto found = state->values.find(key);
    return found != state->values.end() && found->is_number_integer() ? found->get<int64_t>() : fallback;
}

void Preferences::SetText(const std::string& key, std::string value) {
    changes++;
    state->Set(key, std::move(value));
}
void Preferences::SetNumber(const std::string& key, int64_t value) {
    changes++;
    state->Set(key, value);
}
void Preferences::Delete(const std::string& key) {
    changes++;
    // While unread, nobody can tell whether the file has the key, so the deletion is kept as a
    // null.
    state->isChanged |= state->isUnread || state->values.contains(key);
    if (state->isUnread) state->values[key] = nullptr;
    else state->values.erase(key);
}

void Preferences::Save() {
    if (state.Exists() && (state->isChanged || state->isUnread)) state->Save();
}

void Preferences::Step() {
    // After a failed try at 42 s the next comes from 52 s on; a direct `Save` doesn't wait.
    if (state.Exists() && Clock::UnscaledTime() >= state->nextTry) Save();
}

}
