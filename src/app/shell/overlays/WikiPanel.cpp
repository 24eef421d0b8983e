/*
 * Opens the article list on ShowWiki events, and adds a menu button that publishes such an event
 * when there are articles.
 */
#include "app/shell/overlays/WikiPanel.h"

#include "app/shell/settings/PlayerMenu.h"
#include "engine/ui/InputField.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/wiki/ArticleList.h"

namespace merivo {

void WikiPanel::Describe(TypeBuilder<WikiPanel>& type) {
    type.Field("articles", &WikiPanel::articles).Field("question", &WikiPanel::question);
}

void WikiPanel::OnAwake() {
    EventBus::Subscribe(Bind<&WikiPanel::HandleShow>(this));
    if (!Wiki::Data().empty())
        PlayerMenu::AddButton("btn_wiki", Bind(this, [] { EventBus::Publish(New<UiEvent::ShowWiki>()); }));
}

void WikiPanel::HandleShow(const UiEvent::ShowWiki& message) {
    question->SetTextQuietly("");
    // An event without articles means all of them; with two articles, just those two are listed.
    articles->Show(message.articles.empty() ? Wiki::Data() : message.articles);
    Show();
}

}
