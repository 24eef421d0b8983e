#pragma once

#include "engine/scene/SceneObject.h"
#include "foundation/extensions/LazySequence.h"

namespace merivo {

/// What a pool copies, and the inactive object under which the free copies wait.
class PoolContainer final : public Shared {
    TYPE(PoolContainer, Shared)
    static void Describe(TypeBuilder<PoolContainer>& type);

public:
    PoolContainer(Ref<Component> prototype, std::string_view className);

    const Ref<Component>& Prototype() const { return prototype; }
    /// Made again when it went with its scene.
    SceneObject& Object();
    Ref<Component> Copy();
    static void Initialize(Component& component, bool isExpected);

    /// No copy before this one is free, so that nobody looks through the whole pool for each item.
    size_t firstFree = 0;

private:
    Ref<Component> prototype;
    std::string name;
    Ref<SceneObject> object;
};

enum class Initialization { None, Run };

template <class T>
class ObjectPool;

/// One copy of a pool: free, or in use somewhere.
template <class T>
class PooledObject final : public Shared {
    TYPE(PooledObject, Shared)
    static void Describe(TypeBuilder<PooledObject>& type) {
        type.Refers(&PooledObject::container).Refers(&PooledObject::reference);
    }

public:
    PooledObject(Ref<PoolContainer> container, Ref<T> reference, size_t index)
        : container(std::move(container)), reference(std::move(reference)), index(index) {}

    const Ref<T>& Reference() const { return reference; }
    operator const Ref<T>&() const { return reference; }
    bool IsInUse() const { return isInUse; }
    static void MarkAsUsed(PooledObject& target) { target.isInUse = true; }
    void Release() {
        isInUse = false;
        if (container.Get()) container->firstFree = std::min(container->firstFree, index);
        if (reference) reference->Host().SetParent(&container->Object());
    }

private:
    friend class ObjectPool<T>;
    Ref<PoolContainer> container;
    Ref<T> reference;
    size_t index; ///< in the pool
    bool isInUse = false;
};

/// Copies of a component's object that are used again and again. They are handed out inactive, under the pool's
/// container: the caller moves one to `OriginalParent()`, gives it `OriginalLocalScale()`, and fills it.
template <class T>
class ObjectPool final : public Shared {
    TYPE(ObjectPool, Shared)
    static void Describe(TypeBuilder<ObjectPool>& type) {
        type.Refers(&ObjectPool::container).Refers(&ObjectPool::originalParent).Refers(&ObjectPool::pooledObjects);
    }

public:
    explicit ObjectPool(const Ref<T>& prototype)
        : originalParent(prototype->Host().Parent()),
          originalLocalScale(prototype->Host().LocalScale()),
          container(New<PoolContainer>(prototype, TypeOf<T>().Name())) {}

    const Ref<SceneObject>& OriginalParent() const { return originalParent; }
    Vector3 OriginalLocalScale() const { return originalLocalScale; }
    SceneObject& Container() { return container->Object(); }

    size_t Size() {
        DropDead();
        return pooledObjects.size();
    }
    /// Those in use whenever somebody looks, in the order in which they were made.
    LazySequence<Ref<T>> ActiveInstances() {
        return LazySequence<Ref<T>>([pool = Ref(this)]() -> LazySteps<Ref<T>> {
            pool->DropDead();
            for (auto& pooled : std::vector(pool->pooledObjects))
                if (pooled->IsInUse()) co_yield pooled->Reference();
        });
    }

    Ref<PooledObject<T>> GetInstance(Initialization initialization = Initialization::None) {
        size_t& next = container->firstFree;
        while (next < pooledObjects.size() && (pooledObjects[next]->IsInUse() || !pooledObjects[next]->Reference()))
            next++;
        auto pooled = next < pooledObjects.size() ? pooledObjects[next] : Add(As<T>(container->Copy()));
        if (initialization == Initialization::Run) PoolContainer::Initialize(*pooled->Reference(), true);
        PooledObject<T>::MarkAsUsed(*pooled);
        return pooled;
    }

    /// Takes all of them back, free ones too, after the action or else their own initialisation.
    void Reset(const std::function<void(const Ref<T>&)>& resetFunction = {}) {
        DropDead();
        for (auto& pooled : std::vector(pooledObjects)) {
            if (resetFunction) resetFunction(pooled->Reference());
            else PoolContainer::Initialize(*pooled->Reference(), false);
            pooled->Release();
        }
    }

    /// Takes over free objects that are there already; they stay where they are.
    void AddToPool(const std::vector<Ref<T>>& instances) {
        DropDead();
        for (auto& instance : instances) {
            auto isSameObject = [&](auto& pooled) { return &pooled->Reference()->Host() == &instance->Host(); };
            if (instance && instance != container->Prototype() && std::ranges::none_of(pooledObjects, isSameObject))
                Add(instance);
        }
    }

private:
    Ref<PooledObject<T>> Add(Ref<T> instance) {
        return pooledObjects.emplace_back(New<PooledObject<T>>(container, std::move(instance), pooledObjects.size()));
    }
    void DropDead() {
        if (std::erase_if(pooledObjects, [](auto& pooled) { return !pooled->Reference(); }) == 0) return;
        container->firstFree = 0;
        for (size_t i = 0; i < pooledObjects.size(); i++) pooledObjects[i]->index = i;
    }

    Ref<SceneObject> originalParent;
    Vector3 originalLocalScale;
    Ref<PoolContainer> container;
    std::vector<Ref<PooledObject<T>>> pooledObjects;
};

}
