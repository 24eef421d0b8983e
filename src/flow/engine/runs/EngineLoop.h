#pragma once

#include "engine/core/Ref.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Calls those who need it in each frame, from a hidden object of the active scene. When that scene is unloaded, nobody
/// is called until the next one is added.
class EngineLoop {
public:
    /// Whoever is called, at whatever time.
    class IEngineLoopListener {
        INTERFACE(IEngineLoopListener)
    };
    // Whoever implements several is called for the first of them.
    class IUpdateListener : public IEngineLoopListener {
        INTERFACE(IUpdateListener)
        virtual void OnUpdate() = 0;
    };
    class ILateUpdateListener : public IEngineLoopListener {
        INTERFACE(ILateUpdateListener)
        virtual void OnLateUpdate() = 0;
    };
    class IEndOfFrameListener : public IEngineLoopListener {
        INTERFACE(IEndOfFrameListener)
        virtual void OnEndOfFrame() = 0;
    };

    static void Add(const Ref<Shared>& listener);
    /// Once for each time that it was added.
    static void Remove(const Ref<Shared>& listener);

    // What the object does in each frame, at its times.
    static void InvokeUpdate();
    static void InvokeLateUpdate();
    static void InvokeEndOfFrameUpdate();
    static void EnsureLoopComponent();
};

}
