#pragma once

#include <functional>

#include "services/backend/PersistentDataClient.h"

namespace merivo {

/// The tables of variables that belong together: `User::Variables()->Schedule()->GetInt("PlayTimeInSeconds")`
class OnlineVariablesClient : public Shared {
    TYPE(OnlineVariablesClient, Shared)
public:
    using Factory = std::function<Ref<PersistentDataClient>(int scheduleId)>;
    OnlineVariablesClient(Ref<PersistentDataClient> global, Ref<PersistentDataClient> schedule, Factory create)
        : global(std::move(global)), schedule(std::move(schedule)), create(std::move(create)) {}
    static Ref<OnlineVariablesClient> ForLearner(int learner, int currentScheduleId);

    Ref<PersistentDataClient> Global() const { return Expected(global); }
    /// That of the current schedule. The product has none.
    Ref<PersistentDataClient> Schedule() const { return Expected(schedule); }
    Ref<PersistentDataClient> BySchedule(int scheduleId);

    /// Rejected as soon as one is.
    Promise<> RefreshAll();
    /// Ends all of them; what is not saved yet waits on the device.
    void TearDown();

private:
    static Ref<PersistentDataClient> Expected(const Ref<PersistentDataClient>& client);
    std::vector<Ref<PersistentDataClient>> All() const;

    Ref<PersistentDataClient> global, schedule;
    Factory create;
    std::map<int, Ref<PersistentDataClient>> bySchedule;
};

/// What all who use the product share.
class Data {
public:
    class Product {
    public:
        static const Ref<OnlineVariablesClient>& Variables();
    };
};

}
