#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

class Character;
class DialogContext;

/// A cue that stages a line while it plays. It belongs to the document, and is wound back each time its timeline
/// starts.
class TimelineItem : public Shared {
    TYPE(TimelineItem, Shared)
    static void Describe(TypeBuilder<TimelineItem>& type);

public:
    virtual void Update(float seconds);
    void Stop();

    const Ref<DialogContext>& GetDialogContext() const { return dialogContext; }
    bool Running() const { return isRunning; }
    bool Finished() const { return isFinished; }

    float start = 0;    ///< after the timeline's start
    float duration = 0; ///< 0: until the timeline is stopped

protected:
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnStop() {}
    /// Who speaks the line that runs now.
    Ref<Character> CurrentCharacter() const;

private:
    friend class Timeline;
    void Initialize(Ref<DialogContext> context);
    void ForgetDialog() { dialogContext = {}; }

    float runningTime = 0;
    Ref<DialogContext> dialogContext;
    bool isRunning = false, isFinished = false;
};

/// The cues of one line.
class Timeline : public Shared {
    TYPE(Timeline, Shared)
    static void Describe(TypeBuilder<Timeline>& type);

public:
    void Add(Ref<TimelineItem> item) { timelineItems.push_back(std::move(item)); }
    void Initialize(const Ref<DialogContext>& dialogContext);
    void Update(float seconds);
    void Stop();
    /// A document that held on to its dialogue would keep itself alive.
    void ForgetDialog();

    std::vector<Ref<TimelineItem>> timelineItems;
};

}
