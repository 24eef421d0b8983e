#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/time/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "ui/components/XuiButton.h"

namespace merivo {

class Article;
class FlowModule;

/// How often the learner has met a challenge of the scenario.
class ChallengeSummary final : public ObservableComponent {
    TYPE(ChallengeSummary, ObservableComponent)
    static void Describe(TypeBuilder<ChallengeSummary>& type);

public:
    Ref<Sprite> Icon() const { return icon; }
    int Count() const { return count; }
    std::string Description() const { return description; }
    void SetIcon(const Ref<Sprite>& value) { icon.Set(this, value); }
    void SetCount(int value) { count.Set(this, value); }
    void SetDescription(std::string value) { description.Set(this, std::move(value)); }

private:
    SpriteObservable icon;
    IntObservable count;
    StringObservable description{"Challenge"};
};

/// A row of stars of which some are lit.
class StarDisplay final : public ObservableComponent {
    TYPE(StarDisplay, ObservableComponent)
    static void Describe(TypeBuilder<StarDisplay>& type);

public:
    int LitStars() const { return litStars; }
    void SetLitStars(int value) { litStars.Set(this, value); }
    /// Gives those that are lit once more, one after the other. Returns when the last one is there, in seconds.
    float GiveOneByOne(float delay);

private:
    IntObservable litStars;
    std::vector<Ref<SceneObject>> lights; ///< the first star's first
};

/// Fills the image beside it, when listeners say how far.
class AnimatedProgressBar final : public ObservableComponent {
    TYPE(AnimatedProgressBar, ObservableComponent)
    static void Describe(TypeBuilder<AnimatedProgressBar>& type);

public:
    void AnimateBar(float toPercent);

protected:
    void Created() override { image = GetComponent<Image>(); }

private:
    Ref<Image> image;
    Ref<Tween> tween;
};

/// How a run went: points, stars, badges, challenges and some words about it.
class SummaryPanel final : public Lowlander<SummaryPanel> {
    TYPE(SummaryPanel, Lowlander<SummaryPanel>)
    static void Describe(TypeBuilder<SummaryPanel>& type);

public:
    static void Initialize(const Ref<FlowModule>& module, int score, int stars);
    std::string ModuleName() const { return moduleName; }
    std::string DisplayedFeedback() const { return displayedFeedback; }
    int DisplayedScore() const { return displayedScore; }
    bool HasChallenges() const { return hasChallenges; }
    bool IsCertified() const { return isCertified; }
    bool IsPerfected() const { return isPerfected; }
    Ref<Sprite> CertifyBadge() const { return certifyBadge; }
    Ref<Sprite> PerfectBadge() const { return perfectBadge; }

    /// One tile for each challenge that the run has counted.
    void SetUpChallenges(const std::vector<Ref<ScenarioChallenge>>& challenges);
    /// In lines: about the stars of the run, then about its challenges.
    static std::string GenerateFeedbackText(const Ref<FlowModule>& module);
    void HandleModuleSelected(const ModuleEvent::Selected& message);
    void HandleReplayButtonClicked();
    void HandleMenuButtonClicked();

protected:
    void OnAwake() override;
    void OnStart() override;
    void RectChanged() override { AlignFeedbackSoon(); }

private:
    using Lowlander::Initialize;
    void Fill(const Ref<FlowModule>& module, int score, int stars);
    void Celebrate();
    void AlignFeedbackSoon();
    void AlignFeedback();
    void ShowArticles();
    void SetButtonsInteractable(bool value);

    Ref<ChallengeSummary> challengeSummaryTemplate;
    Ref<UiRect> challengeSummaryParent;
    Ref<StarDisplay> starDisplay;
    Ref<SceneObject> certifySign, perfectSign; ///< they come after the stars, if the run has earned them
    Ref<ScrollView> scrollRect;
    Ref<XuiButton> replayButton, menuButton;
    Ref<SceneObject> certifyEncouragementText, perfectEncouragementText;
    Ref<SceneObject> details; ///< what is there for challenges and feedback only
    Ref<Sprite> defaultCertifyBadge, defaultPerfectBadge;
    StringObservable moduleName{"moduleName"}, displayedFeedback{"feedbackText"};
    IntObservable displayedScore;
    std::vector<Ref<Article>> articles;
    int selections = 0; ///< of scenarios, so far
    BoolObservable hasArticles, hasChallenges{true}, isCertified, isPerfected;
    SpriteObservable certifyBadge, perfectBadge;
};

}
