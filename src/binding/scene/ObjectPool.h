#pragma once

#include "engine/scene/SceneObject.h"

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

private:
    Ref<Component> prototype;
    std::string name;
    Ref<SceneObject> object;
};

enum class Initialization { None, Run };

/// One copy of a pool: free, or in use somewhere.
template <class T>
class PooledObject final : public Shared {
    TYPE(PooledObject, Shared)
    static void Describe(TypeBuilder<PooledObject>& type) {
        type.Refers(&PooledObject::container).Refers(&PooledObject::reference);
    }

public:
    PooledObject(Ref<PoolContainer> container, Ref<T> reference)
        : container(std::move(container)), reference(std::move(reference)) {}

    const Ref<T>& Reference() const { return reference; }
    operator const Ref<T>&() const { return reference; }
    bool IsInUse() const { return isInUse; }
    void MarkAsUsed() { isInUse = true; }
    void Release() {
        isInUse = false;
        if (reference) reference->Host().SetParent(&container->Object());
    }

private:
    Ref<PoolContainer> container;
    Ref<T> reference;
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
    /// Those in use, in the order in which they were made.
    std::vector<Ref<T>> ActiveInstances() {
        DropDead();
        std::vector<Ref<T>> active;
        for (auto& pooled : pooledObjects)
            if (pooled->IsInUse()) active.push_back(pooled->Reference());
        return active;
    }

    Ref<PooledObject<T>> GetInstance(Initialization initialization = Initialization::None) {
        DropDead();
        auto free = std::ranges::find_if(pooledObjects, [](auto& pooled) { return !pooled->IsInUse(); });
        auto pooled = free != pooledObjects.end() ? *free : Add(As<T>(container->Copy()));
        if (initialization == Initialization::Run) PoolContainer::Initialize(*pooled->Reference(), true);
        pooled->MarkAsUsed();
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
        return pooledObjects.emplace_back(New<PooledObject<T>>(container, std::move(instance)));
    }
    void DropDead() {
        std::erase_if(pooledObjects, [](auto& pooled) { return !pooled->Reference(); });
    }

    Ref<SceneObject> originalParent;
    Vector3 originalLocalScale;
    Ref<PoolContainer> container;
    std::vector<Ref<PooledObject<T>>> pooledObjects;
};

}
