/*
 * Times three ways to hand a score to a Panel: one message published again and again, a new
 * message for each publishing, and a Boost signal. The first two share the set-up in BusyBus,
 * whose engine exists before anything subscribes. Both handlers write the same field through
 * DoNotOptimize, so the compiler cannot drop their work.
 */
#include <benchmark/benchmark.h>

#include <boost/signals2.hpp>

#include "engine/Engine.h"
#include "foundation/events/EventBus.h"

// Publishing a message, next to raising a signal of a common library.

namespace merivo {

namespace {

template <int number>
class Other : public EventMessage {
    TYPE(Other, EventMessage)
};

class ScoreChanged : public EventMessage {
    TYPE(ScoreChanged, EventMessage)
public:
    explicit ScoreChanged(int score) : score(score) {}
    // PublishOnEventBus sends the same object in each pass.
    bool AllowRepublish() const override { return true; }
    int score;
};

struct Panel : Shared {
    void OnScoreChanged(const ScoreChanged& message) { benchmark::DoNotOptimize(shown = message.score); }
    void OnScore(int score) { benchmark::DoNotOptimize(shown = score); }
    int shown = 0;
};

/// 300 other classes of messages have handlers too.
struct BusyBus {
    Engine engine;
    Ref<Panel> panel = New<Panel>();
    BusyBus() {
        // The fold subscribes one empty handler each for Other<0> to Other<299>, which are 300
        // distinct types.
        [&]<int... i>(std::integer_sequence<int, i...>) {
            (EventBus::Subscribe([](const Other<i>&) {}), ...);
        }(std::make_integer_sequence<int, 300>());
        EventBus::Subscribe(Bind<&Panel::OnScoreChanged>(panel));
    }
};

void PublishOnEventBus(benchmark::State& state) {
    BusyBus bus;
    auto message = New<ScoreChanged>(3);
    for (auto _ : state) EventBus::Publish(message);
}
BENCHMARK(PublishOnEventBus);

void MakeAndPublishOnEventBus(benchmark::State& state) {
    BusyBus bus;
    for (auto _ : state) EventBus::Publish(New<ScoreChanged>(3));
}
BENCHMARK(MakeAndPublishOnEventBus);

void RaiseBoostSignal(benchmark::State& state) {
    auto panel = New<Panel>();
    boost::signals2::signal<void(int)> signal;
    signal.connect([panel](int score) { panel->OnScore(score); });
    for (auto _ : state) signal(3);
}
BENCHMARK(RaiseBoostSignal);

}

}
