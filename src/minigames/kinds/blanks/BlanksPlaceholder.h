#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/time/Routine.h"
#include "engine/ui/Image.h"
#include "minigames/portrait/words/DynamicTextWord.h"

namespace merivo {

class LayoutElement;
class LayoutGroup;

namespace portrait {

class AnswerLook;
class BlanksMinigameElementControl;
class BlanksTextButton;

/// A blank in a statement. It shows the word that was dropped there, which can be pulled out again.
class BlanksPlaceholder final : public Component, public IPointerDown, public IPointerUp {
    TYPE(BlanksPlaceholder, Component)
    static void Describe(TypeBuilder<BlanksPlaceholder>& type);

public:
    void Init(const Ref<BlanksMinigameElementControl>& parent, const std::string& answer);
    /// While it is empty, and with all words that it has room for.
    void SetWidth(float value);
    /// For the white space between it and the next word, which would else begin a line.
    void AddSpace(bool onTheLeft);

    void SetButton(const Ref<BlanksTextButton>& word);
    void ResetState();
    const Ref<BlanksTextButton>& DelegatedButton() const { return delegatedButton; }
    const std::string& CorrectWord() const { return correctWord; }
    std::string ToText() const override;
    bool IsCurrentWordCorrect() const;
    void SetAimed(bool value);

    /// Where its word stands.
    SceneObject& Box() const { return *container; }
    /// The longest words are smaller there.
    static float ScaleFor(float textWidth);

    void HandleScoring();
    /// The word that stands there is shown by its card from now on.
    void FadeOutText();
    /// Fills its ground with the colour of what the learner had there, a letter of the right word at a time.
    static Routine AdjustBarSize(Ref<BlanksPlaceholder> blank, float duration);

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;

protected:
    void Update() override;

private:
    void CreateWord(const std::string& word);
    void ClearWord();

    float fillSpeed = 10;     ///< the share of the way that the bar goes in a second
    Ref<Image> lineFillImage; ///< fills with the colour of the result
    Ref<DynamicTextWord> wordTemplate;
    Ref<SceneObject> container, filledGround, emptyFrame, hoverFrame;
    Ref<LayoutElement> box;
    Ref<LayoutGroup> margin;
    Ref<AnswerLook> look;
    Ref<SceneObject> positiveParticleSystem, effectParent; ///< the sparks for a right word, and where they fly
    float space = 15, emptyWidth = 216;

    Ref<BlanksMinigameElementControl> owner;
    Ref<BlanksTextButton> delegatedButton;
    Ref<DynamicTextWord> placedWord;
    std::string correctWord;
    bool isAnimatingWord = false, isFillingBar = false;
    float targetFill = 0;
};

}

}
