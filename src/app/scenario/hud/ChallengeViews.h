#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"
#include "dialogue/DialogResult.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"
#include "minigames/framework/MinigameResult.h"
#include "model/challenges/Challenges.h"

namespace merivo {

class IDeferredExecution;
class ScoreEventMessage;
class XuiShowable;

class ChallengeViewIcon final : public ObservableComponent {
    TYPE(ChallengeViewIcon, ObservableComponent)
    static void Describe(TypeBuilder<ChallengeViewIcon>& type);

public:
    Ref<Sprite> Icon() const { return icon.Value(); }
    void SetIcon(const Ref<Sprite>& value) { icon.Set(this, value, "Icon"); }
    bool IsActive() const { return isActive; }
    void SetIsActive(bool value) { isActive.Set(this, value, "IsActive"); }

private:
    SpriteObservable icon;
    BoolObservable isActive;
};

/// How far the learner has come with a challenge. Several successes in a row make a combo, which earns a bonus.
class ChallengeView : public Component {
    TYPE(ChallengeView, Component)
    static void Describe(TypeBuilder<ChallengeView>& type);

public:
    const std::string& Identifier() const { return identifier; }
    const Ref<Challenge>& Data() const { return data; }
    /// None until it was fetched.
    const Ref<Sprite>& Icon() const { return picture; }
    /// Of the whole run.
    int TotalCount() const { return totalCount; }
    /// Of the present combo.
    int CurrentCount() const { return currentCount; }

    virtual void SetUp(const Ref<Challenge>& challenge);
    // One at a time: what comes while the view moves waits.
    virtual void Progress();
    virtual void Rewind();
    /// The bonus of a combo counts as well, but completes none, or one would earn the next.
    void ProgressByBonus();
    /// The run ends: all that waits counts now.
    void Settle();
    /// Tells the learner what it is about.
    void Explain();
    /// What a combo earns.
    void PostComboBonusScore();

protected:
    ChallengeView() = default;

    int ComboCount() const { return std::max(data->comboCount, 1); }
    virtual void ShowIcon(const Ref<Sprite>&) {}
    /// One more; the counts are raised by then. Returns what has changed.
    virtual Ref<SceneObject> ShowProgress() { return &Host(); }
    /// The combo is complete, and pays its bonus. Resolved when there is room for the next.
    virtual Promise<> ShowCombo();
    /// The same when it was broken, and pays nothing.
    virtual Promise<> ShowRewind() { return Promise<>::Resolved(); }
    /// Once for each combo, also when the run ends meanwhile.
    void PayDueBonus();

    int totalCount = 0, currentCount = 0;

private:
    void HandleProgressShown();
    void EndMove() { isAnimating = false; }
    void WhenStill(std::function<void()> step);

    std::string identifier;
    Ref<Challenge> data;
    Ref<Sprite> picture;
    bool isAnimating = false, isBonusDue = false;
    std::vector<Ref<IDeferredExecution>> waiting;
};

/// One icon that fills up.
class ChallengeViewCompacted final : public ChallengeView {
    TYPE(ChallengeViewCompacted, ChallengeView)
    static void Describe(TypeBuilder<ChallengeViewCompacted>& type);

public:
    void SetUp(const Ref<Challenge>& challenge) override;

protected:
    void ShowIcon(const Ref<Sprite>& sprite) override { icon->SetIcon(sprite); }
    Ref<SceneObject> ShowProgress() override;
    Promise<> ShowCombo() override;
    Promise<> ShowRewind() override { return FillTo(0); }

private:
    void ShowAnew();
    Promise<> FillTo(float amount);
    Ref<ChallengeViewIcon> icon;
    Ref<Image> backgroundFill, iconFill;
    Ref<XuiShowable> activeShowable;
};

/// An icon for each step.
class ChallengeViewExpanded final : public ChallengeView {
    TYPE(ChallengeViewExpanded, ChallengeView)
    static void Describe(TypeBuilder<ChallengeViewExpanded>& type);

public:
    void SetUp(const Ref<Challenge>& challenge) override;

protected:
    void ShowIcon(const Ref<Sprite>& sprite) override;
    Ref<SceneObject> ShowProgress() override;
    Promise<> ShowRewind() override;

private:
    Ref<ChallengeViewIcon> iconTemplate;
    std::vector<Ref<ChallengeViewIcon>> icons;
};

/// Shows the challenges of the chosen scenario: a single one large, several small.
class ChallengeViewManager final : public Component {
    TYPE(ChallengeViewManager, Component)
    static void Describe(TypeBuilder<ChallengeViewManager>& type);

public:
    /// None when no view has it.
    static Ref<ChallengeView> TryGetView(const std::string& identifier);
    static void SettleAll();

protected:
    void Created() override;

private:
    void HandleSelected(const ModuleEvent::Selected& message);
    void ClearAll();
    void HandleScore(const ScoreEventMessage& message);
    void HandleMinigame(const MinigameEvent::End& message);
    void HandleDialogStart(const DialogEvent::Start& message);
    void HandleChoice(const DialogEvent::NodeSelected& message);
    void HandleDialogEnd(const DialogEvent::End& message);

    Ref<ChallengeView> expandedTemplate, compactedTemplate;
    /// Of the dialogues that run or stand still, for those who wait for a perfect one.
    std::vector<std::pair<Ref<ChallengeView>, DialogResult>> dialogResults; // kept: until they end
};

/// Where challenges will be announced. It shows nothing yet.
class ChallengePopupHandler final : public Lowlander<ChallengePopupHandler> {
    TYPE(ChallengePopupHandler, Lowlander<ChallengePopupHandler>)
    static void Describe(TypeBuilder<ChallengePopupHandler>& type);

public:
    static Promise<> Show(Vector3 startPosition, Vector3 endPosition);

private:
    Ref<SceneObject> challengePopupTemplate;
};

}
