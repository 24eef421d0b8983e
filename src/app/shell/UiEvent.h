#pragma once

#include "foundation/events/PromiseEvent.h"
#include "minigames/framework/wiki/Article.h"
#include "model/surveys/Surveys.h"

namespace merivo {

/// How the rest of the app asks for the overlays of the main scene: whoever can show one listens for its message.
class UiEvent : public EventMessage {
    TYPE(UiEvent, EventMessage)
public:
    class ShowGameSettings;
    class ShowPlayerSettings;
    class ShowAvatarSelector;
    class ShowLanguageSelector;
    class ShowTutorial;
    class UserInfoUpdated; ///< the learner's name, picture or anonymity is another one
    class Overlay;
    class ShowSurveys;
    class ShowWebPage;
    class ShowWiki;
};

class UiEvent::ShowGameSettings final : public UiEvent {
    TYPE(ShowGameSettings, UiEvent)
};
class UiEvent::ShowPlayerSettings final : public UiEvent {
    TYPE(ShowPlayerSettings, UiEvent)
};
class UiEvent::ShowAvatarSelector final : public UiEvent {
    TYPE(ShowAvatarSelector, UiEvent)
};
class UiEvent::ShowLanguageSelector final : public UiEvent {
    TYPE(ShowLanguageSelector, UiEvent)
};
class UiEvent::ShowTutorial final : public UiEvent {
    TYPE(ShowTutorial, UiEvent)
};
class UiEvent::UserInfoUpdated final : public UiEvent {
    TYPE(UserInfoUpdated, UiEvent)
};

/// What overlays tell about themselves.
class UiEvent::Overlay : public UiEvent {
    TYPE(Overlay, UiEvent)
public:
    class Shown;  ///< it begins to come
    class Hidden; ///< it is gone
};
class UiEvent::Overlay::Shown final : public UiEvent::Overlay {
    TYPE(Shown, UiEvent::Overlay)
};
class UiEvent::Overlay::Hidden final : public UiEvent::Overlay {
    TYPE(Hidden, UiEvent::Overlay)
};

/// Resolved when the learner has seen all of them.
class UiEvent::ShowSurveys final : public PromiseEvent<> {
    TYPE(ShowSurveys, PromiseEvent<>)
public:
    explicit ShowSurveys(std::vector<Ref<ProjectSurvey>> surveys) : surveys(std::move(surveys)) {}
    const std::vector<Ref<ProjectSurvey>> surveys;
};

/// What there is to read: these articles, or all when there are none.
class UiEvent::ShowWiki final : public UiEvent {
    TYPE(ShowWiki, UiEvent)
public:
    explicit ShowWiki(std::vector<Ref<Article>> articles = {}) : articles(std::move(articles)) {}
    const std::vector<Ref<Article>> articles;
};

/// Resolved when the page closes, at the latest when it reaches the address at which its task is done.
class UiEvent::ShowWebPage final : public PromiseEvent<> {
    TYPE(ShowWebPage, PromiseEvent<>)
public:
    explicit ShowWebPage(std::string url, std::string closeOnUrl = {})
        : url(std::move(url)), closeOnUrl(std::move(closeOnUrl)) {}
    const std::string url, closeOnUrl;
};

}
