#include "engine/files/Preferences.h"

#include <nlohmann/json.hpp>
#include <set>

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

using preferences::changes;

struct State {
    Json values = Json::object();
    bool isChanged = false;
    bool isUnread = false;      ///< the file is there, but can't be read yet
    std::set<std::string> gone; ///< deleted meanwhile
    double nextTry = 0;

    ~State() { changes++; }
    State() { Load(); }

    void Load() {
        auto content = Files::Read(File());
        isUnread = !content && Files::Exists(File());
        if (!content) return;
        auto entries = Entries::Read(*content);
        if (!entries) entries = Entries{{*content}, 0, false}; // earlier versions wrote one document
        for (auto& text : entries->texts) {
            Json stored = Json::parse(text, nullptr, false);
            if (stored.is_object()) values.update(stored);
            else entries->lost++;
        }
        isChanged = entries->isDamaged || entries->lost > 0;
        if (entries->lost == 0) return;
        Console::Warning(std::to_string(entries->lost) + " of the stored preferences are broken. The file is kept as " +
                         File() + ".broken");
        Files::Write(File() + ".broken", *content);
    }

    /// What was set meanwhile is newer than the file.
    void LoadLate() {
        Json newer = std::exchange(values, Json::object());
        Load();
        for (auto& key : gone) values.erase(key);
        values.update(newer);
        if (isUnread) return;
        gone.clear();
        isChanged = true;
        changes++;
    }

    std::string Write() const {
        std::vector<std::string> texts;
        for (auto& [key, value] : values.items()) {
            Json entry;
            entry[key] = value;
            texts.push_back(entry.dump(-1, ' ', false, Json::error_handler_t::replace));
        }
        return texts.empty() ? "{}" : Entries::Write(texts);
    }

    void Set(const std::string& key, Json value) {
        Json& known = values[key];
        if (known == value) return;
        known = std::move(value);
        isChanged = true;
    }
};
PerRun<State> state;

}

bool Preferences::Has(const std::string& key) { return state->values.contains(key); }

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
    if (state->isUnread) state->gone.insert(key);
    state->isChanged |= state->values.erase(key) > 0;
}

void Preferences::Save() {
    if (!state.Exists() || !(state->isChanged || state->isUnread)) return;
    if (state->isUnread) state->LoadLate();
    if (state->isChanged && state->isUnread) Entries::KeepUnread(File());
    if (state->isChanged && Files::Write(File(), state->Write())) state->isChanged = state->isUnread = false;
    if (state->isChanged || state->isUnread) state->nextTry = Clock::UnscaledTime() + RetryDelay;
}

void Preferences::Step() {
    if (state.Exists() && Clock::UnscaledTime() >= state->nextTry) Save();
}

}
