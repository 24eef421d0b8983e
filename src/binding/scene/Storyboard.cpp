/*
 * Keeps one frame current among those collected from the scene. Awaking gathers the frames,
 * starting enters the start frame, and from then on each change exits the old frame before it
 * enters the new one. Frames can ask for the change themselves, and they step through substates of
 * their own without the storyboard's fields changing.
 */
#include "binding/scene/Storyboard.h"

#include <set>

#include "engine/log/Console.h"

namespace merivo {

void StoryboardFrame::StartMe() { Storyboard::Instance()->ChangeFrame(Ref(this)); }

void StoryboardFrame::SetAndPlayNextSubstate(std::string subState) {
    nextSubState = std::move(subState);
    PlayNextSubState();
}

// The next substate is not cleared, so playing again without setting another enters the same one
// once more. With an empty one the current substate stays as it is.
void StoryboardFrame::PlayNextSubState() {
    if (NextSubState().empty()) return Console::Error("Can't change to next SubState. NextSubState not set");
    currentSubState = NextSubState();
    const std::string entered = CurrentSubState(); // the frame may go on to another one at once
    OnSubState(entered);
}

void Storyboard::Describe(TypeBuilder<Storyboard>& type) {
    type.Field("startFrame", &Storyboard::startFrame)
        .Field("currentFrame", &Storyboard::currentFrame)
        .Field("previousFrame", &Storyboard::previousFrame)
        .Field("includeSubChildren", &Storyboard::includeSubChildren)
        .Field("allFrames", &Storyboard::allFrames);
}

void Storyboard::OnAwake() {
    if (includeSubChildren) {
        allFrames = Host().FindAllBelow<StoryboardFrame>();
    } else {
        for (auto& child : Host().Children())
            if (auto frame = child->GetComponent<StoryboardFrame>()) allFrames.push_back(frame);
    }
    // A search by name returns the first match, so a later frame of the same name and type can't
    // be reached by name. Hence the warning.
    std::set<std::string> names;
    for (auto& frame : allFrames)
        if (frame && !names.insert(frame->Name()).second)
            Console::Warning("StoryBoard ~ Frame name duplicate: " + frame->Name(), &frame->Host());
}

void Storyboard::OnStart() {
    // A frame may have been entered before the start. It has to exit first, or it would stay
    // active beside the start frame.
    if (currentFrame && currentFrame->IsActive()) currentFrame->Exit(); // somebody was early
    currentFrame = startFrame;
    if (!currentFrame) throw InvalidOperationException("The storyboard has no start frame.");
    currentFrame->Enter();
}

// The fields move before `Enter`, so a frame that asks for the storyboard's state while entering
// finds itself current. Changing to the current frame exits and enters it again. Example for the
// copy: with B current and A previous, passing `PreviousFrame()` enters A; without the copy, the
// reference would mean B by then.
void Storyboard::ChangeFrame(const Ref<StoryboardFrame>& frame) {
    if (!frame) throw ArgumentNullException("frame");
    Ref<StoryboardFrame> next = frame; // the caller's reference may be one of ours
    if (currentFrame) currentFrame->Exit();
    previousFrame = std::exchange(currentFrame, next);
    next->Enter();
    auto nameOf = [](auto& known) { return known.Get() ? known->ToText() : std::string(); };
    Console::Log("Storyboard ~ Switching frames " + nameOf(previousFrame) + " -> " + nameOf(currentFrame), this);
}

void Storyboard::ReportMissing(std::string_view frameName) const {
    Console::Error("Storyboard ~ Frame not found: '" + std::string(frameName) + "', have you added it in the scene?");
}

StoryboardFrame& Storyboard::Current() const {
    if (!currentFrame) throw InvalidOperationException("The storyboard has no current frame yet.");
    return *currentFrame;
}

void Storyboard::SetAndPlayNextSubstateOnCurrent(std::string subState) {
    Current().SetAndPlayNextSubstate(std::move(subState));
}

void Storyboard::PlayNextSubstateOnCurrent() { Current().PlayNextSubState(); }

}
