/*
 * Queues the reports of each run, sends them to the backend one at a time and mirrors what is
 * unconfirmed in files of the learner. Start, Update and Finish append a report through Add, which
 * saves the run and then tries to send; a routine started by Init tries the front report of each
 * run again every frame. An answer leads to Confirmed, which takes the report off the run and has
 * the files rewritten at the end of the frame. A file is only written once it has been read, so
 * that stored runs join the shared Queue instead of being overwritten.
 */
#include "services/backend/Playthrough.h"

#include <set>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/backend/Api.h"
#include "services/backend/Crypto.h"
#include "services/backend/PrivateFile.h"
#include "services/backend/ReportedRuns.h"
#include "services/backend/User.h"
#include "services/backend/replies/Product.h"
#include "services/backend/requests/PlaythroughRequests.h"
#include "services/config/App.h"
#include "services/config/ApplicationEvents.h"

namespace merivo {

// A learner can be in several of these sets at once. A failed save puts them into unwritten, which
// holds back the reports of their kept runs, and into awaited, which blocks further reads until
// the timer fires. A save that succeeds takes them out of unwritten only.
struct Playthrough::Queue {
    std::vector<Ref<Playthrough>> runs; ///< of all learners of this run of the app
    std::set<std::string> files;        ///< that were read, and only mirror what is in memory from then on
    std::set<int> stale;                ///< learners whose files are written at the end of the frame
    std::set<int> unwritten;            ///< learners whose files aren't up to date, since they can't be written
    std::set<int> awaited;              ///< learners whose files will be tried again
    Ref<Playthrough> current;

    static PerRun<Queue> only;
    static void SaveLater(int learner);
};
PerRun<Playthrough::Queue> Playthrough::Queue::only;

void Playthrough::Describe(TypeBuilder<Playthrough>& type) {
    // These names are the format of the stored files, so renaming one breaks the reading of runs
    // that already lie on a device. What isn't listed, such as file and isKept, is set anew by
    // Load, Save and Revive.
    type.Field("pendingActions", &Playthrough::pendingActions)
        .Field("ScenarioToken", &Playthrough::scenarioToken)
        .Required()
        .Field("Id", &Playthrough::id)
        .Required()
        .Field("ScheduleId", &Playthrough::scheduleId)
        .Required()
        .Field("userId", &Playthrough::userId)
        .Required()
        .Field("Key", &Playthrough::key);
}

void Playthrough::PlaythroughAction::Describe(TypeBuilder<PlaythroughAction>& type) {
    type.Field("Type", &PlaythroughAction::type)
        .Field("State", &PlaythroughAction::state)
        .Field("Scores", &PlaythroughAction::scores)
        .Field("Tags", &PlaythroughAction::tags)
        .Field("StateUpdatedTime", &PlaythroughAction::stateUpdatedTime);
}

void Playthrough::ScoreInfo::Describe(TypeBuilder<ScoreInfo>& type) {
    type.Field("ScenarioToken", &ScoreInfo::scenarioToken)
        .Field("TotalScore", &ScoreInfo::totalScore)
        .Field("TotalPercentageScore", &ScoreInfo::totalPercentageScore)
        .Field("HasEnded", &ScoreInfo::hasEnded);
}

void Playthrough::PlaythroughAction::SetState(ActionState value) {
    state = value;
    // Each change of state also restarts the waiting time that IsDue measures.
    stateUpdatedTime = Clock::Now();
    since = Clock::RealTime();
}

/// One under way is never sent again: each request has an end, and two starts would make two runs.
bool Playthrough::PlaythroughAction::IsDue() const {
    // A report that failed at 50 s is due again from 60 s on, while a pending one is due at once.
    return state == ActionState::Pending ||
           (state == ActionState::Failed && Clock::RealTime() - since >= c_failedStateTimeoutSeconds);
}

// To be called once: a second call would add the listeners again and start a second routine over
// the same queue.
void Playthrough::Init() {
    User::LoggedIn().AddListener([] {
        LoadUnreportedPlaythroughsFromDisk();
        auto& current = Queue::only->current;
        if (current && current->userId != User::Id()) current = nullptr; // nobody will end it any more
    });
    EventBus::Subscribe<ApplicationPauseEvent>([](const ApplicationPauseEvent& event) {
        Console::Log("ApplicationPaused(" + Value(event.Pause()).ToText() + ")");
        // A paused app can be ended by the system without a quit event, so this may be the last
        // chance to write.
        if (event.Pause()) SaveUnreportedPlaythroughsToDisk();
    });
    EventBus::Subscribe<ApplicationQuitEvent>([](const ApplicationQuitEvent&) { SaveUnreportedPlaythroughsToDisk(); });
    Execute::Routine(ProcessQueue());
}

void Playthrough::SaveUnreportedPlaythroughsToDisk() {
    auto& runs = Queue::only->runs;
    auto count = std::ranges::count_if(runs, [](auto& run) { return !run->pendingActions.empty(); });
    if (count > 0)
        Console::Log(Log::Message(TypeOf<Playthrough>(),
                                  "Saving " + std::to_string(count) + " unreported playthroughs to disk"));
    // Starts with the unwritten learners, since one whose last run was confirmed has no run in the
    // queue any more, but may still have an outdated file to delete.
    std::set<int> learners = Queue::only->unwritten;
    for (auto& run : runs) learners.insert(run->userId);
    for (int learner : learners) Save(learner);
}

void Playthrough::LoadUnreportedPlaythroughsFromDisk() {
    if (User::IsLoggedIn()) Load(User::Id());
    else Console::Warning("Not supported yet, core needs to support offline-cached user first.");
}

std::string Playthrough::Encrypt(const std::string& clearText) { return PrivateFile::Encrypt(clearText); }
std::optional<std::string> Playthrough::Decrypt(const std::string& cypherText) {
    return PrivateFile::Decrypt(cypherText);
}

Routine Playthrough::ProcessQueue() {
    for (;;) {
        // Goes over a copy, so that runs which join or leave the queue on the way don't invalidate
        // the loop.
        for (auto& run : std::vector(Queue::only->runs)) run->ProcessPendingActions();
        co_await Wait::NextFrame();
    }
}

/// While the first one can't be read, it is left as it is and new runs go to the second. No run ever changes its file:
/// whenever the app is killed, it lies in one of them.
static std::array<std::string, 2> UnreportedFilesOf(int learner) {
    const std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(learner);
    return {file + ".json", file + "-later.json"};
}

void Playthrough::Load(int learner) {
    // While a retry is awaited the files aren't tried again, or each save in between would repeat
    // the failing read.
    if (learner <= 0 || Queue::only->awaited.contains(learner)) return;
    for (auto& file : UnreportedFilesOf(learner))
        if (!Queue::only->files.contains(file)) Load(learner, file);
}

void Playthrough::Load(int learner, const std::string& file) {
    auto texts = PrivateFile::ReadAll(file);
    if (!texts) return Queue::SaveLater(learner);
    // Noted before the Save further down, which calls Load again: otherwise the same file would be
    // read once more and its runs would be queued twice.
    Queue::only->files.insert(file);
    std::vector<Ref<Playthrough>> runs;
    std::string problem;
    for (auto& json : *texts) { // earlier versions put all runs into one text
        try {
            auto some = JsonConverter::Deserialize<std::vector<Ref<Playthrough>>>(json);
            if (some) runs.insert(runs.end(), some->begin(), some->end());
        } catch (const JsonException& exception) {
            problem = exception.Message();
        }
    }
    // Has to come before any Save, which replaces or deletes the file. The texts that could be
    // read are still used.
    if (!problem.empty()) PrivateFile::SetAside(file, problem);
    std::erase_if(runs, [](auto& run) { return !run || !run->Revive(); });
    if (runs.empty()) return;
    Console::Log(Log::Message(TypeOf<Playthrough>(),
                              "Loaded " + std::to_string(runs.size()) + " unreported playthroughs from disk"));
    std::set<int> others; // earlier versions put the runs of all learners into the file of the last one
    for (auto& run : runs) {
        Queue::only->runs.push_back(run);
        if (run->userId == learner) run->file = file, run->isKept = true;
        else others.insert(run->userId);
    }
    // The others go first, because saving this learner rewrites the file without them. They have
    // no file yet, so Save assigns them one of their own learner's.
    for (int other : others) Save(other);
    Save(learner); // shows whether it can be noted there what was sent
}

std::string Playthrough::NewKey() { return ToHex(Crypto::NewKey()); }

/// False when there is nothing to report of a stored run.
bool Playthrough::Revive() {
    std::erase_if(pendingActions, [](auto& action) { return action.state == ActionState::Finished; });
    // A report stored as Processing has lost whoever waited for its answer, so it is sent again
    // like one that never went out.
    for (auto& action : pendingActions) action.SetState(ActionState::Pending);
    isFinishedLocally = true; // if its end is missing, nobody will tell it any more
    if (id > 0) started.Resolve();
    // Later reports need the id of the run. One with id -1 whose first report is an Update can
    // never be sent, whereas one that begins with its Start will still get an id.
    return userId > 0 && !scenarioToken.empty() && !pendingActions.empty() &&
           (id > 0 || pendingActions.front().type == ActionType::Start);
}

// Writes the files of the learner that have been read so far. With none, it counts as failed and
// is tried again later.
void Playthrough::Save(int learner) {
    if (learner <= 0) return;
    Load(learner);
    std::vector<std::string> files;
    for (auto& file : UnreportedFilesOf(learner))
        if (Queue::only->files.contains(file)) files.push_back(file);
    bool isWritten = !files.empty();
    // The call stands on the right of &=, which doesn't short-circuit: the second file is written
    // even if the first one failed. Only the first readable file takes runs that have none yet.
    for (auto& file : files) isWritten &= Save(learner, file, file == files.front());
    if (isWritten) {
        Queue::only->unwritten.erase(learner);
    } else {
        Queue::only->unwritten.insert(learner);
        Queue::SaveLater(learner);
    }
}

// Writes the unconfirmed runs that belong to this file, each as a text of its own. A run without a
// file gets this one if it takes new runs, and keeps it from then on.
bool Playthrough::Save(int learner, const std::string& file, bool takesNewRuns) {
    std::vector<Ref<Playthrough>> runs;
    std::vector<std::string> texts;
    for (auto& run : Queue::only->runs) {
        if (run->userId != learner || run->pendingActions.empty()) continue;
        if (run->file.empty() && takesNewRuns) run->file = file;
        if (run->file != file) continue;
        runs.push_back(run);
        texts.push_back(JsonConverter::Serialize(std::vector{run}));
    }
    // With nothing left to report the file has to go, or its runs would be loaded and reported
    // again after the next start. If it can't be deleted, that counts as a failed save.
    if (runs.empty()) {
        if (Files::Exists(file)) Files::Delete(file);
        return !Files::Exists(file);
    }
    if (!PrivateFile::WriteAll(file, texts)) return false;
    // Only a run whose end was written is kept: one with just a Start and an Update on the disk
    // can still get more reports.
    for (auto& run : runs) run->isKept |= run->HasEnded();
    return true;
}

void Playthrough::Queue::SaveLater(int learner) {
    // One timer per learner is enough, however many saves fail before it fires.
    if (!only->awaited.insert(learner).second) return;
    auto tryAgain = [learner] {
        // Taken out before saving, because Load skips awaited learners and another failure
        // couldn't set a new timer.
        only->awaited.erase(learner);
        Save(learner);
    };
    Execute::Delayed(PlaythroughAction::c_failedStateTimeoutSeconds, tryAgain, TimeScale::Ignore)->MakeStatic();
}

/// Many reports can be confirmed in one frame.
void Playthrough::SaveSoon(int learner) {
    // The set is empty only while no save is scheduled, so the first call of a frame schedules it
    // and further ones just add their learner. It is emptied before the saving starts.
    if (Queue::only->stale.empty())
        Execute::OnEndOfFrame([] {
            for (int each : std::exchange(Queue::only->stale, {})) Save(each);
        });
    Queue::only->stale.insert(learner);
}

Ref<Playthrough> Playthrough::Start(const std::string& scenarioToken, Tags tags) {
    auto& current = Queue::only->current;
    if (current) Console::Warning("The previous playthrough was not closed/finished");
    if (scenarioToken.empty()) throw ArgumentNullException("scenarioToken");

    current = New<Playthrough>();
    auto run = current;
    run->scenarioToken = scenarioToken;
    run->userId = User::Id();
    if (auto product = App::Info::Product(); product && product->schedule) run->scheduleId = product->schedule->id;
    // Stored runs are loaded first, so that those which can be read stand before the new one in
    // the queue.
    Load(run->userId);
    Queue::only->runs.push_back(run);
    run->Add(ActionType::Start, {}, std::move(tags));
    return run;
}

const Ref<Playthrough>& Playthrough::Current() { return Queue::only->current; }
// After Finish the run stays current until its end is confirmed, but no longer counts as active.
bool Playthrough::HasActive() { return Current() && !Current()->isFinishedLocally; }

void Playthrough::Update(Scores scores) {
    if (isFinishedLocally) throw InvalidOperationException("Playthrough cannot be updated after being stopped.");
    Add(ActionType::Update, std::move(scores), {});
}

void Playthrough::Finish(Scores scores, Tags tags) {
    if (isFinishedLocally) {
        Console::Warning(Log::Message(TypeOf<Playthrough>(), "Playthrough already stopped."));
        return;
    }
    Add(ActionType::Stop, std::move(scores), std::move(tags));
    // Set after Add: if the scores or tags can't be serialized, Add throws before it queues
    // anything, and the run can still be finished.
    isFinishedLocally = true;
}

void Playthrough::Add(ActionType type, std::optional<Scores> scores, Tags tags) {
    PlaythroughAction action;
    action.type = type;
    action.scores = std::move(scores);
    action.tags = std::move(tags);
    action.SetState(ActionState::Pending);
    JsonConverter::Serialize(action); // throws now, not whenever the file is written
    pendingActions.push_back(std::move(action));
    // Saved before it is sent, so that a report is normally on the disk when it goes out. If
    // another one is still ahead of it, the call below does nothing for it and the routine sends
    // it later.
    Save(userId);
    ProcessPendingActions();
}

void Playthrough::ProcessPendingActions() {
    // Runs of other learners stay in the queue until their learner signs in again.
    if (!User::IsLoggedIn() || userId != User::Id()) return;
    if (pendingActions.empty() || !pendingActions.front().IsDue()) return;
    // What the device holds, and can't be told to forget, would be reported again after the next start.
    if (isKept && Queue::only->unwritten.contains(userId)) return;

    // Marked before sending, so that the routine doesn't send it again in the next frame.
    pendingActions.front().SetState(ActionState::Processing);
    Promise<> sent;
    try {
        sent = Send(pendingActions.front());
    } catch (...) {
        // What Send throws directly is treated like a failed request and leads to another try.
        sent.Reject(std::current_exception());
    }
    sent.Catch([self = Ref<Playthrough>(this), step = confirmed](const std::exception_ptr& failure) {
        // The front is still the report that was sent only while the count of confirmed ones is
        // unchanged. Otherwise the failure would be put on the one after it.
        if (step == self->confirmed) self->pendingActions.front().SetState(ActionState::Failed);
        if (!HandleAs<ApiRequestException>(failure, [](auto&) {})) Console::Exception(failure, self);
    });
}

Promise<> Playthrough::Send(const PlaythroughAction& action) {
    // A report that was sent twice is confirmed twice. Only the first answer counts.
    Ref<Playthrough> self = this;
    // Remembers how many reports were confirmed when this one was sent. If 2 were and the count is
    // 3 by the time an answer arrives, the report is already gone and the answer is dropped.
    auto confirm = [self, step = confirmed](const char* what, int newId) {
        if (step != self->confirmed) return;
        self->id = newId;
        Console::Log("Playthrough " + std::to_string(newId) + " " + what + ".");
        self->Confirmed();
    };
    if (action.type == ActionType::Start)
        return API::Request(New<CreatePlaythroughRequest>(scenarioToken, action.tags, key))
            .Then([=](const auto& answer) {
                // Without a usable id no later report could name the run, so this counts as a
                // failure and the start is repeated with the same key.
                if (!answer.response || answer.response->id <= 0)
                    throw FormatException("The backend gave the playthrough no id.");
                self->scheduleId = answer.response->scheduleId;
                confirm("started", answer.response->id);
            });
    const bool isStop = action.type == ActionType::Stop;
    if (!isStop && action.type != ActionType::Update)
        throw NotImplementedException(std::to_string(static_cast<int>(action.type)) + " is not implemented.");
    auto state = isStop ? PlaythroughData::LifetimeState::Stopped : PlaythroughData::LifetimeState::Updated;
    return API::Request(New<ModifyPlaythroughRequest>(id, state, action.scores, action.tags))
        .Then([=, id = id](const auto&) { confirm(isStop ? "stopped" : "updated", id); });
}

/// The id of a run is on the disk before its next report goes out, which is in the next frame: a second start in its
/// place would be a second run.
void Playthrough::Confirmed() {
    // Comes before the erase, since Result takes the scores from the stop report that is about to
    // go.
    if (pendingActions.front().type == ActionType::Stop) ReportedRuns::Add(userId, Result());
    pendingActions.erase(pendingActions.begin());
    confirmed++;
    // A run that is still open stays in the queue even with nothing to report, because Update and
    // Finish can add more.
    if (isFinishedLocally && pendingActions.empty()) {
        std::erase(Queue::only->runs, Ref<Playthrough>(this));
        if (Current() == this) Queue::only->current = nullptr;
    }
    SaveSoon(userId);
    started.Resolve();
}

// Adds up the scores of a pending end; without one, the points stay 0 and hasEnded stays false.
Playthrough::ScoreInfo Playthrough::Result() const {
    ScoreInfo info{scenarioToken};
    for (auto& action : pendingActions) {
        if (action.type != ActionType::Stop) continue;
        info = {scenarioToken, 0, 0, true}; // the last end counts
        int64_t earned = 0, reachable = 0;
        for (auto& score : action.scores.value_or(Scores())) {
            if (score.affectsHighScore) info.totalScore += score.total;
            if (!score.affectsPercentage) continue;
            earned += score.total;
            reachable += score.max;
        }
        // Rounded down: 30 of 40 and 20 of 20 give 100 * 50 / 60 = 83. If nothing counts towards
        // the percentage, it stays 0 and the division is skipped.
        if (reachable) info.totalPercentageScore = static_cast<int>(100 * earned / reachable);
    }
    return info;
}

Promise<> Playthrough::Hurry() {
    const double start = Clock::RealTime();
    for (auto& run : Queue::only->runs)
        if (!run->pendingActions.empty())
            run->pendingActions.front().since -= PlaythroughAction::c_failedStateTimeoutSeconds;
    return Execute::Promise::OnCondition([start] {
        const bool isLate = Clock::RealTime() - start >= 3;
        return isLate || std::ranges::none_of(Queue::only->runs, [start](auto& run) {
                   if (run->userId != User::Id() || run->pendingActions.empty()) return false;
                   auto& next = run->pendingActions.front();
                   // Still to be waited for: a report that hasn't failed, or whose failure dates
                   // from before the call. A new failure at 101 s is later than the start at 100 s
                   // and ends the waiting for that run.
                   return next.state != ActionState::Failed || next.since < start;
               });
    });
}

// Looks for an unconfirmed stop report, not at isFinishedLocally, which Revive also sets for runs
// that were cut off without an end.
bool Playthrough::HasEnded() const {
    return std::ranges::find(pendingActions, ActionType::Stop, &PlaythroughAction::type) != pendingActions.end();
}

bool Playthrough::IsAnyAtRisk() {
    return std::ranges::any_of(Queue::only->runs,
                               [](auto& run) { return run->userId == User::Id() && !run->isKept && run->HasEnded(); });
}

std::vector<Playthrough::ScoreInfo> Playthrough::GetUnreportedPlaythroughScoreInfos() {
    // Brings in the stored runs of the learner, which may not have been read yet.
    Load(User::Id());
    std::vector<ScoreInfo> infos;
    for (auto& run : Queue::only->runs)
        if (run->userId == User::Id()) infos.push_back(run->Result());
    return infos;
}

}
