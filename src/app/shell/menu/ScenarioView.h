#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/ui/ScrollView.h"
#include "model/scenarios/Scenario.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiButton.h"

namespace merivo {

class Notification;

/// The card of a scenario in the menu. A tap on it starts a run.
class ScenarioView final : public ObservableComponent, public ILocalizable {
    TYPE(ScenarioView, ObservableComponent)
    static void Describe(TypeBuilder<ScenarioView>& type);

public:
    /// One tap, one run: it closes all cards, and the next visit of the menu opens them.
    static bool CanBeClicked();
    static void SetCanBeClicked(bool value);
    /// "First play “First day”.": what learners hear of a locked scenario, if the product has words for it.
    static std::optional<std::string> DescribeWhatOpens(const merivo::Scenario& scenario);

    const Ref<merivo::Scenario>& Scenario() const { return scenario; }
    void SetScenario(const Ref<merivo::Scenario>& value);

    // What the card shows.
    std::string ScenarioName() const { return scenarioName; }
    void SetScenarioName(std::string value) { scenarioName.Set(this, std::move(value)); }
    int HighScore() const { return highScore; }
    void SetHighScore(int value) { highScore.Set(this, value); }
    std::string HighScoreText() const { return highScoreText; }
    void SetHighScoreText(std::string value) { highScoreText.Set(this, std::move(value)); }
    int HighScoreStars() const { return highScoreStars; }
    void SetHighScoreStars(int value) { highScoreStars.Set(this, value); }
    Ref<Sprite> Image() const { return image; }
    void SetImage(const Ref<Sprite>& value) { image.Set(this, value); }
    /// A downloaded one. An empty id leaves the picture as it is.
    void SetImage(const std::string& resourceId);
    bool IsLocked() const { return isLocked; }
    void SetIsLocked(bool value) { isLocked.Set(this, value); }

    void Localize() override;
    void CheckScenarioLock();
    void HandleButtonClicked();
    void HandlePlayerDataUpdated();

protected:
    void Created() override;

private:
    void ShowHighScore(int stars);
    void ShowPoints();
    void TellWhatOpensIt();
    void TakeBackLockNotice();

    Ref<merivo::Scenario> scenario;
    StringObservable scenarioName{"scenarioName"}, highScoreText;
    IntObservable highScore, highScoreStars;
    FloatObservable highScoreShare; ///< of the highest score that there is
    SpriteObservable image;
    std::string imageId; ///< the last one asked for: an earlier one may come later
    BoolObservable isLocked;
    Ref<XuiButton> button;
    Ref<Notification> lockNotice;
};

/// The row of cards, one for each scenario of the catalogue's root.
class ScenarioViewManager final : public Lowlander<ScenarioViewManager> {
    TYPE(ScenarioViewManager, Lowlander<ScenarioViewManager>)
    static void Describe(TypeBuilder<ScenarioViewManager>& type);

public:
    void UpdateViews(const std::vector<Ref<Scenario>>& scenarios);
    Ref<ScenarioView> GetOrCreateView(int scenarioId);
    void UpdateFromRootScenarioCategory();
    void HandleScenariosUpdated() { UpdateFromRootScenarioCategory(); }
    /// For who may play nothing: somebody may have changed that.
    void AskAgain();

protected:
    void OnAwake() override;
    void OnStart() override;
    void RectChanged() override { Arrange(); }

private:
    /// In the middle while all cards fit, else from the left and scrolling.
    void Arrange();

    Ref<ScenarioView> scenarioViewTemplate;
    Ref<ScrollView> scrollRect;
    std::vector<Ref<ScenarioView>> scenarioViews;
    BoolObservable hasNothing; ///< the learner may not play any scenario
};

}
