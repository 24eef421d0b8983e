/*
 * Takes the links that open the app, splits their queries into arguments and passes them on to
 * listeners. Init subscribes to later links and then handles the launch address itself, so both
 * kinds go through OnDeepLinkActivated. The most recent link, the arguments and the links that
 * wait for a listener share one state per run, from which the getters answer.
 */
#include "services/config/Deeplink.h"

#include "engine/core/PerRun.h"
#include "engine/device/AppLinks.h"
#include "engine/promises/Promise.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "services/config/App.h"

namespace merivo {

namespace {

class ReceivedEvent : public Event<std::string> {
public:
    // The listener is added before the waiting links are raised, or it would miss them. The list
    // is emptied first, so a listener that adds another in its turn doesn't have the same links
    // raised twice.
    void AddListener(Action<std::string> listener) override {
        Event::AddListener(std::move(listener));
        isListenedTo = true;
        for (auto& link : std::exchange(pending, {})) Invoke(link);
    }
    void Receive(const std::string& link) {
        if (isListenedTo) Invoke(link);
        else pending.push_back(link);
    }

private:
    bool isListenedTo = false; // once and for all, also when the listener has left
    std::vector<std::string> pending;
};

struct Links {
    ReceivedEvent received;
    std::string mostRecent;
    std::map<std::string, std::string> arguments;
};
PerRun<Links> links;

/// "name=value=rest"; the rest is dropped.
void AddArgument(std::string_view part) {
    size_t nameEnd = std::min(part.find('='), part.size());
    // Capped at the length, since substr throws beyond it: "quiz" alone gives an empty value, and
    // "env=qa=x" gives "env" the value "qa".
    std::string_view value = part.substr(std::min(nameEnd + 1, part.size()));
    links->arguments[std::string(part.substr(0, nameEnd))] = value.substr(0, value.find('='));
}

}

void Deeplink::OnDeepLinkActivated(const std::string& link) {
    links->mostRecent = link;
    size_t mark = link.find('?');
    // A link without a query becomes the most recent one, but keeps the earlier arguments and
    // raises nothing.
    if (mark == link.npos) return;
    links->arguments.clear();
    for (std::string_view query = std::string_view(link).substr(mark + 1); !query.empty();) {
        size_t end = query.find('&');
        AddArgument(query.substr(0, end));
        query.remove_prefix(end == query.npos ? query.size() : end + 1);
    }
    // Comes last, so that listeners find the arguments of this link in place.
    links->received.Receive(link);
}

void Deeplink::Init() {
    AppLinks::Activated().AddListener(&OnDeepLinkActivated);
    if (!AppLinks::LaunchAddress().empty()) OnDeepLinkActivated(AppLinks::LaunchAddress());
}

Promise<> Deeplink::Initialized() { return Promise<>::Resolved(); }
IEngineEvent<std::string>& Deeplink::Received() { return links->received; }
const std::string& Deeplink::MostRecentDeeplink() { return links->mostRecent; }
void Deeplink::SetMostRecentDeeplink(std::string link) { links->mostRecent = std::move(link); }

std::optional<std::string> Deeplink::GetArgument(const std::string& argumentName) {
    auto argument = links->arguments.find(argumentName);
    return argument != links->arguments.end() ? std::optional(argument->second) : std::nullopt;
}

std::optional<std::string> Deeplink::PopArgument(const std::string& argumentName) {
    auto value = GetArgument(argumentName);
    ClearArgument(argumentName);
    return value;
}

void Deeplink::ClearArgument(const std::string& argumentName) { links->arguments.erase(argumentName); }

// Presence counts, not the value: a bare "quiz" is enough. Once the argument is popped or cleared,
// it no longer counts.
bool Deeplink::LeadsToContent() { return GetArgument("scenario") || GetArgument("talk") || GetArgument("quiz"); }

std::string Deeplink::Scheme() {
    return UriSchemeValidator::ValidatedSanitized(App::Info::CompanyName() + "-" + App::Info::ProductName());
}

bool Deeplink::UriSchemeValidator::IsInvalidLeadingChar(char32_t character) { return !IsLetter(character); }

bool Deeplink::UriSchemeValidator::IsValidTailChar(char32_t character) {
    return IsLetter(character) || IsDigit(character) || character == '+' || character == '-' || character == '.';
}

std::string Deeplink::UriSchemeValidator::ValidatedSanitized(std::string_view stringToSanitize) {
    std::u32string scheme;
    // Until the first letter everything else is dropped, afterwards only what a tail can't have:
    // "3 Acme-My App" becomes "acme-myapp". Without a letter the result is empty.
    for (char32_t character : ToCharacters(stringToSanitize))
        if (scheme.empty() ? !IsInvalidLeadingChar(character) : IsValidTailChar(character))
            scheme += ToLower(character);
    return ToUtf8(scheme);
}

}
