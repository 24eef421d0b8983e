/*
 * Checks how a pool copies a prototype component, hands the copies out and takes them back. The
 * fixture builds a list, a prototype row inside it and a pool over that row. Making the pool
 * renames the prototype and moves it into a container, where unused copies wait as well. The tests
 * then destroy or add objects behind the pool's back and watch its size and what it hands out
 * next.
 */
#include "binding/scene/IInitializable.h"
#include "binding/scene/ObjectPool.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

class Row : public Component, public IInitializable {
    TYPE(Row, Component)
public:
    // Counting instead of setting a flag lets the tests tell a missing call from a repeated one.
    void Initialize() override { initializations++; }
    int initializations = 0;
};

class Plain : public Component {
    TYPE(Plain, Component)
};

struct ObjectPoolTest : EngineTest {
    Ref<SceneObject> list = Object("List");
    // Members are initialised in order of declaration, and each of these three needs the one
    // before it.
    Ref<Row> prototype = Object("Row", list)->AddComponent<Row>();
    Ref<ObjectPool<Row>> pool = New<ObjectPool<Row>>(prototype);
};

TEST_F(ObjectPoolTest, CopiesAreHandedOutAndUsedAgain) {
    EXPECT_EQ(prototype->Name(), "Row-[Proto]");
    // A second pool over the same prototype must not append the suffix again.
    EXPECT_EQ(New<ObjectPool<Row>>(prototype)->Size(), 0);
    EXPECT_EQ(prototype->Name(), "Row-[Proto]");
    EXPECT_EQ(pool->Container().Name(), "ObjectPool-Row-" + std::to_string(prototype->InstanceId()));

    auto first = pool->GetInstance(), second = pool->GetInstance(Initialization::Run);
    EXPECT_FALSE(first->Reference()->Host().IsActiveInHierarchy());
    EXPECT_EQ(first->Reference()->initializations, 0);
    EXPECT_EQ(second->Reference()->initializations, 1);
    // Moving the copy is enough to make it active, so it was its place in the container that hid
    // it.
    first->Reference()->Host().SetParent(pool->OriginalParent().Get());
    EXPECT_TRUE(first->Reference()->Host().IsActiveInHierarchy());
    EXPECT_THAT(pool->ActiveInstances(), testing::ElementsAre(first->Reference(), second->Reference()));

    // Reset initialises the first copy, raising its count from 0 to 1, and puts it back in the
    // container, ready to be handed out first.
    pool->Reset();
    EXPECT_EQ(first->Reference()->initializations, 1);
    EXPECT_EQ(first->Reference()->Host().Parent(), &pool->Container());
    EXPECT_EQ(pool->GetInstance(), first);
    EXPECT_EQ(pool->Size(), 2);
}

TEST_F(ObjectPoolTest, OnlyNewObjectsAreTakenOver) {
    auto own = Object("Own")->AddComponent<Row>(), pooled = pool->GetInstance()->Reference();
    // Of these five entries only the first is new. The repeat, the null, the prototype and the row
    // already pooled are skipped, so the size goes from 1 to 2.
    pool->AddToPool({own, own, nullptr, prototype, pooled});
    EXPECT_EQ(pool->Size(), 2);
    EXPECT_EQ(pool->GetInstance()->Reference(), own);
}

TEST_F(ObjectPoolTest, WhatItsUsersDestroyedIsNotHandedOutAgain) {
    auto pooled = pool->GetInstance();
    DestroyNow(Ref(&pooled->Reference()->Host()));
    EXPECT_EQ(pool->Size(), 0);
    // Releasing a handle whose object is gone must not put it back among the free ones.
    pooled->Release();
    EXPECT_EQ(pool->Container().Children().size(), 1) << "the prototype alone";

    pooled = pool->GetInstance();
    EXPECT_TRUE(pooled->Reference());
    DestroyNow(Ref(&pooled->Reference()->Host()));
    Step();
    Step();
    pooled->Release();
    auto own = Object("Own")->AddComponent<Row>();
    pool->AddToPool({own});
    EXPECT_EQ(pool->GetInstance()->Reference(), own);
    // The prototype lives in the container and dies with it, which leaves nothing to copy.
    DestroyNow(Ref(&pool->Container()));
    EXPECT_THROW(pool->GetInstance(), InvalidOperationException) << "the prototype went as well";
}

TEST_F(ObjectPoolTest, AComponentThatCantBeInitialisedIsHandedOutWithAWarning) {
    // Plain lacks IInitializable, so the requested initialisation is skipped with a warning while
    // the instance is still delivered.
    ObjectPool<Plain> plain(Object("Plain")->AddComponent<Plain>());
    EXPECT_TRUE(plain.GetInstance(Initialization::Run)->Reference());
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Instance was not initializable"));
}

}

}
