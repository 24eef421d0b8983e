#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/time/Routine.h"
#include "engine/ui/Image.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "minigames/portrait/words/DynamicTextWord.h"

namespace merivo {

class AudioSource;
class LayoutElement;
class LayoutGroup;

namespace portrait {

class AnswerLook;
class BlanksMinigameElementControl;
class BlanksTextButton;

/// A blank in a statement. It shows the word that was dropped there, which can be pulled out again.
class BlanksPlaceholder final : public QuizButton,
                                public IPointerDown,
                                public IPointerUp,
                                public IPointerEnter,
                                public IPointerExit {
    TYPE(BlanksPlaceholder, QuizButton)
    static void Describe(TypeBuilder<BlanksPlaceholder>& type);

public:
    static constexpr Color DefaultKeyColor = Color::White();

    void Init(const Ref<BlanksMinigameElementControl>& parent, const std::string& placeholderData);
    /// While it is empty, and with all words that it has room for.
    void SetWidth(float value);
    /// For the white space between it and the next word, which would else begin a line.
    void AddSpace(bool onTheLeft);

    /// A word that was there goes back to its place.
    void SetButton(const Ref<BlanksTextButton>& btn);
    void ResetState();
    void CreateWord(const std::string& word);
    void ClearWord();
    /// Shows the word that it holds, if any.
    void EndPreview(bool overrideDelegateButton);
    Ref<DynamicTextKey> AddKey(const std::string& characters);
    static size_t GetKeyAmount(const std::vector<Ref<DynamicTextWord>>& words);

    const Ref<BlanksTextButton>& DelegatedButton() const { return delegatedButton; }
    const std::string& CorrectWord() const { return correctWord; }
    std::string ToText() const override;
    bool IsCurrentWordCorrect() const;
    /// The finger that carries a word is over it.
    bool IsHovering() const;
    Color ScoreColor() const;
    const Ref<AudioSource>& GetAudioSource();

    /// Where its word stands.
    SceneObject& Box() const { return *container; }
    /// The longest words are smaller there.
    static float ScaleFor(float textWidth);

    void HandleScoring();
    /// The word that stands there is shown by its card from now on.
    void FadeOutText();
    /// Fills its ground with the colour of what the learner had there, a letter of the right word at a time.
    Routine AdjustBarSize(float duration);
    Routine AnimateCorrectWord(float duration);
    Routine AnimateWrongWord(float duration);

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;

protected:
    void Update() override;

private:
    /// Makes room for the word as it is now.
    void FitWord();
    void BeginBar();
    void EndBar();

    float fillSpeed = 10;     ///< the share of the way that the bar goes in a second
    Ref<Image> lineFillImage; ///< fills with the colour of the result
    Ref<DynamicTextWord> wordTemplate;
    Ref<SceneObject> container, filledGround, emptyFrame, hoverFrame;
    Ref<LayoutElement> box;
    Ref<LayoutGroup> margin;
    Ref<SceneObject> positiveParticleSystem, effectParent; ///< the sparks for a right word, and where they fly
    float space = 15, emptyWidth = 216;
    Ref<AnswerLook> look;

    Ref<BlanksMinigameElementControl> owner;
    Ref<BlanksTextButton> delegatedButton;
    std::vector<Ref<DynamicTextWord>> placedWords; ///< at most one
    Ref<AudioSource> audioSource;
    std::string correctWord;
    bool isAnimatingWord = false, isFillingBar = false;
    float targetFill = 0;
};

}

}
