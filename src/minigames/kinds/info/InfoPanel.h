#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "gui/lists/SelectableListAlternative.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/info/InfoMinigameElement.h"

namespace merivo {

/// The button of a card that was read.
class SelectableInfoAnswer : public SelectableListAlternative<Ref<SelectableInfoAnswer>> {
    TYPE(SelectableInfoAnswer, SelectableListAlternative<Ref<SelectableInfoAnswer>>)
public:
    virtual void Reveal();
};

/// A card to read. With the layout for big images its picture fills it, and the text lies over its lower end.
class InfoPanel final : public MinigameHandlerPanel<InfoMinigameElement> {
    TYPE(InfoPanel, MinigameHandlerPanel<InfoMinigameElement>)
    static void Describe(TypeBuilder<InfoPanel>& type);

public:
    /// Makes the card as wide as its picture.
    void SetWidth(float aspectRatio);
    bool ValidateElement(const Ref<InfoMinigameElement>&, std::string& error) override {
        error.clear();
        return true;
    }
    Promise<Result> HandleRequest(const Ref<InfoMinigameElement>& element) override;
    void OnPopulate(const Ref<InfoMinigameElement>& element) override;
    /// It was read.
    void OnAnswerSelected(const Ref<SelectableListAlternative<Ref<SelectableInfoAnswer>>>& answer);

private:
    void SpreadPicture();
    void ShowContent();

    Ref<MediaElementView> mediaElementView;
    Ref<SelectableInfoAnswer> infoAnswer;
    Ref<Image> frame, image;
    Ref<RichTextUi> text;
};

}
