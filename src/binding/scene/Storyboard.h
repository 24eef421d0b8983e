#pragma once

#include "binding/scene/Highlander.h"

namespace merivo {

/// One of the app's main screens. Its name is that of its scene object.
class StoryboardFrame : public ObservableComponent {
    TYPE(StoryboardFrame, ObservableComponent)
public:
    /// Between `Enter` and `Exit`.
    bool IsActive() const { return isActive; }
    /// Overrides call these two first.
    virtual void Enter() { isActive = true; }
    virtual void Exit() { isActive = false; }
    /// Makes this the current frame of the storyboard.
    virtual void StartMe();

    // A frame can step through states of its own. Entering and leaving it changes none of them.
    virtual const std::string& NextSubState() const { return nextSubState; }
    virtual const std::string& CurrentSubState() const { return currentSubState; }
    virtual void SetNextSubState(std::string subState) { nextSubState = std::move(subState); }
    virtual void SetAndPlayNextSubstate(std::string subState);
    virtual void PlayNextSubState();

protected:
    virtual void OnSubState(const std::string& subState) = 0;

private:
    bool isActive = false;
    std::string nextSubState, currentSubState;
};

/// Switches between the main screens, of which one is current.
class Storyboard final : public Highlander<Storyboard> {
    TYPE(Storyboard, Highlander<Storyboard>)
    static void Describe(TypeBuilder<Storyboard>& type);

public:
    const Ref<StoryboardFrame>& CurrentFrame() const { return currentFrame; }
    const Ref<StoryboardFrame>& PreviousFrame() const { return previousFrame; }
    const std::vector<Ref<StoryboardFrame>>& AllFrames() const { return allFrames; }

    void ChangeFrame(const Ref<StoryboardFrame>& frame);
    /// The first frame of that name which is a T; when there is none, that is logged and the current one stays.
    template <class T = StoryboardFrame>
    void ChangeFrame(std::string_view frameName) {
        if (auto frame = GetFrame<T>(frameName)) ChangeFrame(Ref<StoryboardFrame>(frame));
        else ReportMissing(frameName);
    }
    template <class T = StoryboardFrame>
    Ref<T> GetFrame(std::string_view frameName) const {
        for (auto& frame : allFrames)
            if (auto match = As<T>(frame); match && frame->Name() == frameName) return match;
        return {};
    }

    void SetAndPlayNextSubstateOnCurrent(std::string subState);
    void PlayNextSubstateOnCurrent();

protected:
    void OnAwake() override;
    void OnStart() override;

private:
    void ReportMissing(std::string_view frameName) const;
    StoryboardFrame& Current() const;

    Ref<StoryboardFrame> startFrame, currentFrame, previousFrame;
    bool includeSubChildren = false;
    std::vector<Ref<StoryboardFrame>> allFrames;
};

}
