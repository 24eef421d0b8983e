/*
 * Gives dialogue nodes their voice, their choices and their end, and tells listeners about it over
 * the event bus. An activation calls `Play` first, which sets node and owner, and then `Speak`,
 * which needs both to find the audio source. The clip arrives later; its progress and its end set
 * `hasStarted` and `hasFinished`, and `UpdateState` waits for the latter before a line completes
 * on its own. Any listener may end the dialogue, so the activations ask `IsDialogOver` before they
 * publish more.
 */
#include "dialogue/nodes/AudioNodeContexts.h"

#include <charconv>

#include "dialogue/DialogSettings.h"
#include "dialogue/DialogUtility.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/AudioClips.h"
#include "foundation/extensions/Strings.h"
#include "model/records/OptionalData.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "services/content/VersionHandler.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/player/Player.h"

namespace merivo {

Ref<AudioSource> DialogAudioNodeContext::GetAudioSource() const {
    Ref<SceneObject> speaker;
    if (GetDialogNode() && GetDialogNode()->isPlayer) {
        if (Player::Exists()) speaker = &Player::Instance()->Host();
    } else if (auto participant = Participant()) speaker = participant->GetSceneObject();
    return speaker ? speaker->GetOrAddComponent<AudioSource>() : nullptr;
}

void DialogAudioNodeContext::Speak(float startTime) {
    if (IsDialogOver()) return;
    std::string name = GetDialogNode()->GetAudioFilename();
    auto source = VersionHandler::HasResourceVersion(name, App::State::Language()) ? GetAudioSource() : nullptr;
    // Without a voice the beginning is still told, so that listeners learn who talks.
    // `hasFinished` is set directly, which leaves only the minimum time to wait for and makes a
    // later `TellEnd` do nothing.
    if (!source) {
        TellBeginning();
        hasFinished = true;
        return;
    }
    if (!source->Output() && AudioManager::Exists()) AudioManager::Instance()->SetToDialogMixerOutput(source);
    AudioClipCatalog::GetClip(name)
        .Then(this, [=, this](const Ref<AudioClip>& clip) { PlayClip(source, clip, startTime); })
        .Catch(this, [this](const std::exception_ptr& problem) { TellFailure(problem); });
}

void DialogAudioNodeContext::PlayClip(const Ref<AudioSource>& source, const Ref<AudioClip>& clip, float startTime) {
    if (State() == DialogNodeContextState::Complete) return; // skipped before its voice was there
    if (startTime > clip->Length()) {
        Console::Error("Start " + Value(startTime).ToText() + " exceeds clip length " + Value(clip->Length()).ToText());
        return TellEnd();
    }
    source->SetVolume(1);
    // Set before playback starts, because the progress handler stops the source as soon as it
    // finds this false, and `StopSpeaking` does nothing without it.
    isSpeaking = true;
    auto playing = AudioClipExtensions::Play(source, clip);
    if (startTime > 0) source->SetTime(startTime);
    playing.OnProgress([node = Ref(this), source](float) {
        if (!node || !node->isSpeaking) return source->Stop(); // a sound that was asked for twice begins late
        // Progress comes again and again, but the exchange lets only the first report tell the
        // beginning, so it is told when sound really runs and not when it was asked for.
        if (!std::exchange(node->hasStarted, true)) node->TellBeginning();
    });
    playing.Then(this, [this] { TellEnd(); }).Catch(this, [this, source](const std::exception_ptr& problem) {
        // Who has left the scene takes their voice along, which is no failure.
        if (source && source->IsActiveAndEnabled()) TellFailure(problem);
        else TellEnd();
    });
}

void DialogAudioNodeContext::TellBeginning() {
    if (GetDialogNode()->isPlayer)
        EventBus::Publish(New<DialogEvent::PlayerBeganTalking>(GetDialogContext(), GetDialogNode()));
    else EventBus::Publish(New<DialogEvent::NpcBeganTalking>(GetDialogContext(), GetDialogNode()));
}

void DialogAudioNodeContext::TellEnd() {
    // The end can be reached by the clip's end, a failure or `StopSpeaking`. Whichever comes first
    // sets the flag and publishes; the others return here, so listeners hear of one end at most.
    if (std::exchange(hasFinished, true)) return;
    if (!hasStarted) Console::Warning("Dialog audio didn't actually play");
    if (GetDialogNode()->isPlayer)
        EventBus::Publish(New<DialogEvent::PlayerFinishedTalking>(GetDialogContext(), GetDialogNode()));
    else EventBus::Publish(New<DialogEvent::NpcFinishedTalking>(GetDialogContext(), GetDialogNode()));
}

void DialogAudioNodeContext::TellFailure(const std::exception_ptr& problem) {
    Console::Exception(problem, this);
    TellEnd();
}

void DialogAudioNodeContext::StopSpeaking() {
    if (!std::exchange(isSpeaking, false) || hasFinished) return;
    if (auto source = GetAudioSource()) source->Stop();
    if (hasStarted) TellEnd(); // else nobody has heard of it
    // A line skipped before its first progress has told no beginning, so it tells no end either.
    // Setting the flag here keeps the playback promise from telling one when it settles later.
    hasFinished = true;
}

void VocalizationNodeContext::OnActivate() {
    auto settings = GetDialogSettings();
    const float own = GetDialogNode()->meta.overrideTime;
    // A node's own time wins only when it is above 0: with 4 the line stays at least 4 seconds,
    // with 0 the minimum from the settings applies.
    Play(GetDialogNode(), own > 0 ? own : settings->minimumNpcDialogBoxDisplayWaitTime);
    Speak();
    if (IsDialogOver()) return;
    EventBus::Publish(New<DialogTextEvent>(this));
}

void VocalizationNodeContext::UpdateState() {
    auto touches = Input::Touches();
    bool wasTapped = !touches.empty() && touches.front().phase == Touch::Began;
    // A tap completes the line at once, whatever time or audio is left, and `OnComplete` then
    // silences the voice. Otherwise both conditions must hold: with a minimum of 2 seconds and a
    // clip of 5, the line ends after the clip.
    if ((wasTapped && GetDialogSettings()->allowTapToProgress) ||
        (SecondsActive() > MinimumActiveSeconds() && HasFinishedPlayingDialogAudio()))
        Complete();
}

ReflectionNodeContext::ReflectionNodeContext(Ref<DialogContext> context, Ref<DialogNode> node)
    : DialogAudioNodeContext(std::move(context), std::move(node)) {
    // Asks the stored node, since the parameter has been moved from by now.
    if (!DialogUtility::IsReflectionNode(*GetDialogNode())) throw ArgumentOutOfRangeException("node");
}

void ReflectionNodeContext::OnActivate() {
    Play(GetDialogNode());
    Speak();
    if (IsDialogOver()) return;
    EventBus::Publish(New<DialogReflectionEvent>(this));
}

DialogNodeSelectionContext::DialogNodeSelectionContext(Ref<DialogContext> context, std::vector<Ref<DialogNode>> nodes)
    : DialogAudioNodeContext(std::move(context)), selectableNodes(std::move(nodes)) {
    if (selectableNodes.empty()) throw ArgumentOutOfRangeException("nodes");
    // Taken before the shuffle, so the first node as passed in decides the owner and not chance.
    // No node is set yet; `GetDialogNode` stays empty until a choice is made.
    SetOwner(selectableNodes.front()->npc);
    std::ranges::shuffle(selectableNodes, Random::Generator());
}

void DialogNodeSelectionContext::OnActivate() { Offer(); }

bool DialogNodeSelectionContext::Offer() {
    std::vector<Ref<DialogNode>> offered;
    for (auto& node : selectableNodes) {
        if (node->GetLanguageSpecification()) offered.push_back(node);
        else Console::Error("Node without Phrase object: " + std::to_string(node->id));
    }
    if (offered.empty()) {
        Complete();
        return false;
    }
    // Subscribes before asking, so that a choice made while the message is still being handled is
    // not missed.
    EventBus::Subscribe(Bind<&DialogNodeSelectionContext::HandleNodeSelected>(this));
    EventBus::Publish(New<DialogEvent::NodeSelectionRequired>(GetDialogContext(), std::move(offered)));
    return true;
}

void DialogNodeSelectionContext::HandleNodeSelected(const DialogEvent::NodeSelected& message) {
    if (State() == DialogNodeContextState::Complete)
        return Console::Warning("Trying to select node after context is complete");
    // The choice may belong to another context. It is ignored, and the subscription stays for the
    // right one.
    if (std::ranges::find(selectableNodes, message.GetDialogNode()) == selectableNodes.end()) return;
    EventBus::Unsubscribe(Bind<&DialogNodeSelectionContext::HandleNodeSelected>(this));
    SetSelectedAlternative(message.GetDialogNode());
}

void DialogNodeSelectionContext::SetSelectedAlternative(const Ref<DialogNode>& node) {
    Play(node, node->meta.overrideTime);
    Speak();
}

void DialogNodeSelectionContext::UpdateState() {
    // Without a choice there is no node, and the context waits on. The seconds count from
    // activation, so time spent choosing counts too: with a minimum of 3 and a choice after 5
    // seconds, only the audio is waited for.
    if (GetDialogNode() && SecondsActive() >= MinimumActiveSeconds() && HasFinishedPlayingDialogAudio()) Complete();
}

void DialogNodeSelectionContext::OnComplete() {
    // Needed when the context is completed before anybody has chosen; the handler would otherwise
    // stay subscribed.
    EventBus::Unsubscribe(Bind<&DialogNodeSelectionContext::HandleNodeSelected>(this));
    DialogAudioNodeContext::OnComplete();
}

// The first matching tag decides. "quick_decision: 15" gives 15, and "quick_decision" without a
// colon leaves it to the setting, or 10 when there is none. "quick_decision:8s" is logged and
// gives 10 without asking the setting, because the number has to fill all that follows the last
// colon.
static int ReadTimeLimit(const DialogNode& node) {
    constexpr float usual = 10;
    for (auto& [name] : node.tags) {
        if (!ToLower(name).starts_with("quick_decision")) continue;
        size_t colon = name.rfind(':');
        if (colon == std::string::npos) break;
        int seconds = 0;
        auto limit = Trim(std::string_view(name).substr(colon + 1));
        auto [end, error] = std::from_chars(limit.data(), limit.data() + limit.size(), seconds);
        if (error == std::errc() && end == limit.data() + limit.size()) return seconds;
        Console::Error("The tag '" + name + "' of " + node.GetName() + " names no number of seconds.");
        return static_cast<int>(usual);
    }
    return Truncated(Settings::GetValueOr("QuickDecisionTime", usual));
}

QuickDialogNodeSelectionContext::QuickDialogNodeSelectionContext(Ref<DialogContext> context,
                                                                 const Ref<DialogNode>& node)
    : DialogNodeSelectionContext(std::move(context), node->children), timeLimit(ReadTimeLimit(*node)) {}

void QuickDialogNodeSelectionContext::OnActivate() {
    // `Offer` returns false once it has completed the context, and then no timer is announced.
    // Nothing here counts down; the message only carries the limit.
    if (Offer() && !IsDialogOver())
        EventBus::Publish(
            New<DialogEvent::QuickDecisionTimerStarted>(GetDialogContext(), static_cast<float>(timeLimit)));
}

SummaryNodeContext::SummaryNodeContext(Ref<DialogContext> context, Ref<DialogNode> node)
    : DialogNodeContext(std::move(context), std::move(node)) {
    if (!DialogUtility::IsSummaryNode(*GetDialogNode())) throw ArgumentOutOfRangeException("node");
}

void SummaryNodeContext::OnActivate() {
    Play(GetDialogNode());
    if (IsDialogOver()) return;
    EventBus::Publish(New<DialogSummaryEvent>(this));
    // Completes within its own activation, so `UpdateState` has nothing to do.
    Complete();
}

}
