#pragma once

#include "dialogue/DialogContext.h"

namespace merivo {

class TimelineDriver;

/// Runs at most one dialogue, and carries out what its nodes ask for.
class DialogController final : public Shared {
    TYPE(DialogController, Shared)
    static void Describe(TypeBuilder<DialogController>& type);

public:
    explicit DialogController(Ref<TimelineDriver> timelineDriver) : timelineDriver(std::move(timelineDriver)) {}

    const Ref<DialogContext>& GetDialogContext() const { return dialogContext; }
    const Ref<TimelineDriver>& GetTimelineDriver() const { return timelineDriver; }
    bool IsInDialog() const { return dialogContext != nullptr; }

    /// Without participants those are taken who are there. A dialogue that is paused makes way and can be resumed
    /// later; one that isn't refuses.
    bool Start(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants = {},
               const Ref<DialogNode>& startAtNode = {});
    bool JumpTo(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants = {});
    /// Another one that is held stays held; one that runs ends.
    void Resume(const Ref<DialogContext>& context);
    void PauseDialog(bool waitUntilNodeCompletes);
    /// For those who want it at once.
    static void WarnOfSchedule();
    void EndDialog();
    void Update();

    /// Each node context calls it when its node is known: scores, tags, feedback.
    void ProcessFor(DialogNodeContext& nodeContext);
    /// False when no feedback may follow.
    bool ProcessTagsFor(const Ref<DialogNode>& node);
    void ForceTagForNPC(const std::string& tag);
    /// "met_boss" of "addplayertag:met_boss"
    static std::string GetSubTag(std::string_view tag);

private:
    friend class DialogContext;
    /// Unless another dialogue has begun meanwhile.
    void Forget(const DialogContext& context);

    Ref<DialogContext> dialogContext;
    Ref<TimelineDriver> timelineDriver;
};

}
