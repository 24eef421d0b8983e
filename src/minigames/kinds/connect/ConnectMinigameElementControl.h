#pragma once

#include "engine/ui/LineLayout.h"
#include "engine/ui/Touchable.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class PointerData;
class ScrollView;

namespace portrait {

class BezierStroke;
class ConnectAnswerBezierLine;
class ConnectTextButton;

/// Two columns of answers, in which a finger draws lines between those that belong together. There are as many attempts
/// as pairs.
class ConnectMinigameElementControl final : public QuestionPanel, public ICarrier {
    TYPE(ConnectMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<ConnectMinigameElementControl>& type);

public:
    static constexpr float HandleOffsetX = 200;

    float TimeBonusGracePeriod() const override { return static_cast<float>(Attempts()); }
    float TimeBonusPeriod() const override { return std::sqrt(static_cast<float>(Attempts())) * 5; }
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::MultiplyTimeBonus; }
    std::string GetWikiWords() const override;

    const Ref<ConnectMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    /// How many attempts are left.
    std::string CounterText() const { return counterText; }
    /// The share of the way to their places that buttons go in a frame.
    float ButtonMovementSpeed() const { return buttonMovementSpeed; }
    int Attempts() const { return static_cast<int>(connectTextButtons.size()); }
    bool IsCompleted() const { return selections >= Attempts(); }

    // The buttons' calls.
    /// A line begins, and ends where the button's finger is.
    void Select(const Ref<ConnectTextButton>& button);
    bool HasSelection() const { return selectedButton.Get(); }
    /// Other fingers have no say.
    bool IsDrawnBy(const PointerData& pointer) const;
    /// The finger that draws has come to a button, or left it.
    void Attach(const Ref<ConnectTextButton>& button);
    void Detach() { attachedButton = nullptr; }
    /// The line has reached one.
    bool IsAttached() const { return attachedButton.Get(); }
    /// The line ends. One that has reached a button is an attempt.
    void Deselect();
    /// The second tap joins two halves without a line.
    void Tap(const Ref<ConnectTextButton>& button);
    /// The other side of a half that keys carry.
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void StopMinigameInternal() override;
    void Update() override;

private:
    using Button = Ref<ConnectTextButton>;
    Button CreateButton(bool isLeft, const ConnectAnswer& pair);
    void UpdateCounter();
    /// Near an end of the view, the columns come along with the line.
    void ScrollToFinger();
    void Pick(const Button& button);
    void Judge(const Button& from, const Button& to);
    void CreateSolutionLine(const Button& button, Color color);
    void RevealMissed();

    Ref<ConnectTextButton> buttonTemplate;
    Ref<ScrollView> scrollView;
    Ref<ColumnLayout> leftColumn, rightColumn; ///< of invisible places that the buttons follow
    Ref<SceneObject> overlayParent, lineParent, effectParent;
    Ref<SceneObject> positiveParticleSystem; ///< for each pair that was found
    Ref<ConnectAnswerBezierLine> lineTemplate;
    Ref<UiRect> interactionPoint;
    Ref<BezierStroke> bezierLineStroke, bezierStrokeFill;
    Color notSelectedColor = Color::Gray();
    float buttonMovementSpeed = 0.5f, interactionPointFollowSpeed = 0.5f; ///< the share of the way that a frame takes

    StringObservable questionText, counterText;
    Ref<ConnectMinigameElement> element;
    std::vector<Button> connectTextButtons; ///< those at the left
    Button selectedButton, attachedButton, picked;
    Vector2 fromVector2, lerpVector2;
    int selections = 0;
    std::vector<ChosenAnswer> chosenAnswers;
};

}

}
