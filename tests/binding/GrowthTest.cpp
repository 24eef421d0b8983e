/*
 * Plays the same scene again and again and checks that the memory in use stops growing. Each
 * Player starts subscriptions, a tween, delayed calls, a promise and a routine, many of which hold
 * a reference back to it. A round loads the scene, adds copies of a row, publishes an event and
 * runs for a moment, leaving much of this pending. Loading the scene for the next round has to end
 * all of it, or the leftovers add up.
 */
#include <malloc.h>

#include "binding/BindingTypes.h"
#include "binding/Observable.h"
#include "binding/PropertyBinder.h"
#include "binding/scene/ObjectPool.h"
#include "binding/scene/ObservableTimer.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneLoading.h"
#include "engine/time/Routine.h"
#include "engine/time/Tween.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "support/EngineTest.h"

#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace merivo {

namespace {

size_t AllocatedBytes() {
#ifdef __SANITIZE_ADDRESS__
    // AddressSanitizer puts its own allocator in the place of malloc, so the count has to come
    // from there.
    return __sanitizer_get_current_allocated_bytes();
#else
    auto info = mallinfo2();
    // Large blocks are mapped on their own and are missing from uordblks, so both counts are
    // needed.
    return info.uordblks + info.hblkhd;
#endif
}

class Rang : public EventMessage {
    TYPE(Rang, EventMessage)
};

// The parameters are taken by value because the routine outlives the call that starts it. Its
// frame then keeps the object and the promise alive while it waits.
Routine WaitAndRing(Ref<SceneObject> object, Promise<int> never) {
    co_await Wait::Seconds(0.05);
    object->SetLayer(7);
    // Nothing here fulfils this promise, so the routine is still suspended when its scene ends.
    co_await never;
}

/// Begins all that can be under way when its scene ends, and refers to others in a ring.
class Player : public ObservableComponent {
    TYPE(Player, ObservableComponent)
    static void Describe(TypeBuilder<Player>& type) {
        type.Field("rival", &Player::rival)
            .Field("won", &Player::won)
            .Refers(&Player::pool)
            .Refers(&Player::never)
            .Property("Score", &Player::Score, &Player::SetScore);
    }

public:
    int Score() const { return score; }
    void SetScore(int value) { score.Set(this, value, "Score"); }

protected:
    void Started() override {
        // The listeners below copy this counted reference, so the player is held by what it holds
        // or has started.
        Ref self = this;
        EventBus::Subscribe(Bind<&Player::OnRang>(this));
        Scenes::FindAllActive<ObservableTimer>().front()->PropertyChanged().AddListener(
            [self] { self->SetScore(self->Score() + 1); });
        if (rival) rival->won.AddListener([self, other = rival] { self->SetScore(other->Score()); });
        Tweens::To(Ref(&Host()), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {2, 2, 2}, 5);
        // A round runs for 0.2 seconds after its rows are made, so their delayed calls are still
        // waiting when it ends.
        Execute::Delayed(0.5, [self] { self->won.Invoke(); });
        Execute::Promise::Wait(0.5).Then(this, [self] { self->won.Invoke(); });
        never.Then([self](int value) { self->SetScore(value); });
        StartRoutine(WaitAndRing(&Host(), never));
        pool = New<ObjectPool<Player>>(self);
        pool->GetInstance();
        pool = {};
        // A Cell leaves its Row and becomes a root, while its rival and its binder still refer to
        // the Row.
        Host().SetParent(nullptr);
    }

private:
    void OnRang(const Rang&) { SetScore(Score() + 1); }

    IntObservable score;
    Ref<Player> rival;
    Event<> won;
    Ref<ObjectPool<Player>> pool;
    Promise<int> never;
};

struct GrowthTest : EngineTest {
    GrowthTest() {
        Types::Add<Player>();
        AddBindingTypes();
        // Scenes and resources are then read from the documents written below, in which the
        // players name each other as rivals.
        Files::SetPackagedFolder(Files::DataFolder());
        Files::Write(Files::DataFolder() + "/Config/Scenes.json", R"({"scenes": ["Level"]})");
        Files::Write(Files::DataFolder() + "/Level.json", R"([
            {"name": "A", "components": [{"type": "Player", "rival": "B", "won": [{"target": "B", "method": "Score"}]}]},
            {"name": "B", "components": [{"type": "Player", "rival": "A"}]},
            {"name": "Timer", "components": ["ObservableTimer"]}])");
        Files::Write(Files::DataFolder() + "/Row.json",
                     R"({"name": "Row", "components": [{"type": "Player", "rival": "Cell"}], "children": [
            {"name": "Cell", "components": [{"type": "Player", "rival": "Row"}, {"type": "PropertyBinder",
                "bindingComponentContainer": "Row", "bindingComponentName": "Player", "bindingPropertyName": "Score",
                "valueChangeEventMapper": {"conversionTarget": "String", "stringChangeEventHandler": {
                    "formatString": "{0} points", "valueModification": "On", "onChanged": [{"method": "tag"}]}}}]}]})");
    }

    void PlayARound() {
        auto loading = Scenes::Load("Level");
        while (!loading->IsDone()) Step();
        for (int i = 0; i < 5; i++) Instantiate(Resources::Load<SceneObject>("Row"));
        ObservableTimer::ResetTimer(60);
        ObservableTimer::StartTimer();
        EventBus::Publish(New<Rang>());
        Run(0.2);
        auto label = Scenes::FindAllActive<PropertyBinder>().back();
        EXPECT_THAT(label->Host().Tag(), testing::EndsWith(" points"));
        // Takes the messages of the round away, so they don't pile up and count as growth.
        TakeLog(true);
    }
};

TEST_F(GrowthTest, AHundredScenesNeedTheMemoryOfOne) {
    // The first rounds fill whatever is made once and kept, so that it is part of the count
    // before.
    for (int i = 0; i < 20; i++) PlayARound();
    size_t before = AllocatedBytes();
    for (int i = 0; i < 100; i++) PlayARound();
    // 2000 bytes over 100 rounds leave 20 for each, too little for even one Player left behind per
    // round.
    EXPECT_LE(AllocatedBytes(), before + 2000);
}

}

}
