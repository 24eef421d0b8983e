#pragma once

#include "app/shell/UiEvent.h"
#include "app/shell/overlays/OverlayPanel.h"

namespace merivo {

class ArticleList;
class InputField;

/// Where learners look things up. It offers itself in the menu of a product that has articles.
class WikiPanel final : public OverlayPanel {
    TYPE(WikiPanel, OverlayPanel)
    static void Describe(TypeBuilder<WikiPanel>& type);

protected:
    void OnAwake() override;

private:
    void HandleShow(const UiEvent::ShowWiki& message);

    Ref<ArticleList> articles;
    Ref<InputField> question;
};

}
