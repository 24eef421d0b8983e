#include "services/backend/ReportedRuns.h"

#include "engine/files/Files.h"
#include "engine/records/JsonConverter.h"
#include "services/backend/PrivateFile.h"

namespace merivo {

static std::string ReportedFileOf(int learner) {
    return Files::DataFolder() + "/reported-" + std::to_string(learner) + ".json";
}

/// What one disk error spoils can't be earned again, so it stands there twice.
static void Write(int learner, const ReportedRuns::Results& results) {
    const std::string json = JsonConverter::Serialize(results);
    PrivateFile::WriteAll(ReportedFileOf(learner), {&json, 1});
}

ReportedRuns::Results ReportedRuns::Of(int learner) {
    auto json = PrivateFile::Read(ReportedFileOf(learner));
    if (!json) return {};
    try {
        return JsonConverter::Deserialize<Results>(*json).value_or(Results());
    } catch (const JsonException& exception) {
        PrivateFile::SetAside(ReportedFileOf(learner), exception.Message());
        return {};
    }
}

void ReportedRuns::Add(int learner, const Playthrough::ScoreInfo& run) {
    if (!run.hasEnded) return;
    auto results = Of(learner);
    auto known = std::ranges::find(results, run.scenarioToken, &Playthrough::ScoreInfo::scenarioToken);
    if (known == results.end()) results.push_back(run);
    else if (run.totalScore > known->totalScore) *known = run;
    else return;
    Write(learner, results);
}

void ReportedRuns::Forget(int learner, const Results& known) {
    if (known.empty()) return;
    auto results = Of(learner);
    std::erase_if(results, [&](auto& run) { return std::ranges::count(known, run) > 0; });
    if (results.empty()) Files::Delete(ReportedFileOf(learner));
    else Write(learner, results);
}

}
