/*
 * Declares the two answers, the result and the panel of a true or false question. The panel
 * listens to its answers through OnAnswerSelected, tells them how to look through Reveal, and
 * hands a TrueFalseResult to its base.
 */
#pragma once

#include "engine/ui/Image.h"
#include "gui/lists/SelectableListAlternative.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// One of the two buttons; which one it stands for is authored.
class SelectableTrueFalseAnswer : public SelectableListAlternative<bool> {
    TYPE(SelectableTrueFalseAnswer, SelectableListAlternative<bool>)
    static void Describe(TypeBuilder<SelectableTrueFalseAnswer>& type);

public:
    void Reveal(bool isCorrect, bool isPicked);

protected:
    void OnInitialize() override;

private:
    // Handed to the list item in OnInitialize, which makes it the answer's Data().
    bool authoredData = false;
    // Null when no fitting image was found; Reveal then leaves out the tints.
    Ref<Image> background;
};

// Adds only a type of its own to the base, which takes the panel, the element, the per cents and
// whether the player was forced out.
class TrueFalseResult final : public MinigameElementResultOf<TrueFalseMinigameElement> {
    TYPE(TrueFalseResult, MinigameElementResultOf<TrueFalseMinigameElement>)
public:
    using MinigameElementResultOf::MinigameElementResultOf;
};

class TrueFalsePanel final : public MinigameHandlerPanel<TrueFalseMinigameElement>, public ILocalizable {
    TYPE(TrueFalsePanel, MinigameHandlerPanel<TrueFalseMinigameElement>)
    static void Describe(TypeBuilder<TrueFalsePanel>& type);

public:
    std::string PanelTitle() const { return panelTitle; }
    void Localize() override;
    void OnPopulate(const Ref<TrueFalseMinigameElement>& element) override;
    // Reports 0 per cent even if a right answer was given and only the continue button is
    // outstanding.
    void ForceQuit() override { Answer(0, true); }
    void OnAnswerSelected(const Ref<SelectableListAlternative<bool>>& selection);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Answer(float percent, bool isForceQuit);

    Ref<MediaElementView> mediaElementView;
    Ref<SelectableTrueFalseAnswer> trueSelectable, falseSelectable;
    Ref<Button> continueButton;
    // Stands in until Localize has fetched the text.
    StringObservable panelTitle{"True or False?"};
    int score = -1; ///< none yet
};

}
