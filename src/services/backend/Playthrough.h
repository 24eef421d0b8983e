#pragma once

#include "engine/promises/Promise.h"
#include "services/backend/replies/PlaythroughData.h"

namespace merivo {

class Routine;

/// One run of a scenario, as it is reported to the backend: that it began, what it earned, that it ended.
///
/// The reports of a run go out in order, each until the backend has confirmed it. Until then they lie in a private file
/// of the learner, so that a run which has ended is reported once, whatever happens to the network or the app.
class Playthrough : public Shared {
    TYPE(Playthrough, Shared)
    static void Describe(TypeBuilder<Playthrough>& type);

public:
    using Scores = std::vector<PlaythroughScore>;
    using Tags = std::optional<PlaythroughTags>;

    enum class ActionType { Start = 0, Update = 1, Stop = 2 };
    enum class ActionState { Pending = 0, Processing = 1, Failed = 2, Finished = 3 };
    /// One report.
    struct PlaythroughAction {
        static constexpr double c_failedStateTimeoutSeconds = 10;
        static void Describe(TypeBuilder<PlaythroughAction>& type);
        void SetState(ActionState value);
        bool IsDue() const;

        ActionType type = ActionType::Start;
        ActionState state = ActionState::Pending;
        std::optional<Scores> scores;
        Tags tags;
        PlaythroughData::Time stateUpdatedTime;
        double since = 0; ///< the same in real time, which nobody can set back
    };

    /// After the first scene: from then on the runs of whoever is signed in are reported.
    static void Init();

    static Ref<Playthrough> Start(const std::string& scenarioToken, Tags tags = {});
    /// That of the running scenario; none when its end was reported.
    static const Ref<Playthrough>& Current();
    static bool HasActive();

    struct ScoreInfo {
        static void Describe(TypeBuilder<ScoreInfo>& type);
        bool operator==(const ScoreInfo&) const = default;

        std::string scenarioToken;
        int totalScore = 0, totalPercentageScore = 0;
        bool hasEnded = false; ///< one that still runs, or was cut off, doesn't count as played
    };
    /// What the learner has earned and the backend doesn't know yet.
    static std::vector<ScoreInfo> GetUnreportedPlaythroughScoreInfos();
    // The files are kept up to date all the time. These are one more try after one that failed.
    static void SaveUnreportedPlaythroughsToDisk();
    static void LoadUnreportedPlaythroughsFromDisk();
    // How the runs lie there.
    static std::string Encrypt(const std::string& clearText);
    static std::optional<std::string> Decrypt(const std::string& cypherText);
    /// The learner has earned what neither the backend nor the device could take yet: it would be lost with the app.
    static bool IsAnyAtRisk();

    /// Reports what waits without delay, for who may never come back to this device. Resolved once each report was
    /// taken or has failed, after three seconds at the latest.
    static Promise<> Hurry();

    void Update(Scores scores);
    void Finish(Scores scores, Tags tags = {});
    /// The backend knows the run.
    const Promise<>& WhenStarted() const { return started; }

    const std::string& ScenarioToken() const { return scenarioToken; }
    /// That of the backend; -1 until it knows the run.
    int Id() const { return id; }
    int ScheduleId() const { return scheduleId; }

private:
    struct Queue;

    static void Load(int learner);
    static void Load(int learner, const std::string& file);
    static void Save(int learner);
    static bool Save(int learner, const std::string& file, bool takesNewRuns);
    static void SaveSoon(int learner);
    static Routine ProcessQueue();

    static std::string NewKey();
    bool Revive();
    void Add(ActionType type, std::optional<Scores> scores, Tags tags);
    void ProcessPendingActions();
    Promise<> Send(const PlaythroughAction& action);
    void Confirmed();
    ScoreInfo Result() const;
    bool HasEnded() const;

    std::vector<PlaythroughAction> pendingActions;
    std::string scenarioToken;
    std::string key = NewKey(); ///< by which the backend knows it again when its start is reported once more
    int id = -1, scheduleId = -1, userId = -1;
    bool isFinishedLocally = false;
    int confirmed = 0;   ///< how many reports have been
    std::string file;    ///< in which it waits
    bool isKept = false; ///< nothing will be added to what lies there
    Promise<> started;
};

}
