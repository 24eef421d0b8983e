#pragma once

#include "engine/events/Event.h"

namespace merivo {

template <class T>
class Promise;

/// The addresses with which the system opened the app, split into their arguments.
class Deeplink {
public:
    /// Before the first scene.
    static void Init();

    /// The app was opened with one.
    static void OnDeepLinkActivated(const std::string& deeplink);

    /// Links are handled from the start on, so this is resolved already.
    static Promise<void> Initialized();

    /// Raised with each link that has a query. Those that came before the first listener wait for it.
    static IEngineEvent<std::string>& Received();
    /// The last one; empty before the first.
    static const std::string& MostRecentDeeplink();
    static void SetMostRecentDeeplink(std::string link);

    // Of the last link with a query, as they stand there.
    static std::optional<std::string> GetArgument(const std::string& argumentName);
    static std::optional<std::string> PopArgument(const std::string& argumentName);
    static void ClearArgument(const std::string& argumentName);
    /// Whether it leads straight to a scenario, a talk or a quiz, so that nobody is asked anything before.
    static bool LeadsToContent();

    /// What links to this app begin with: "acme-demo".
    static std::string Scheme();

    /// A scheme begins with a letter; letters, digits, "+", "-" and "." follow.
    class UriSchemeValidator {
    public:
        /// In lower case, without what no scheme can have.
        static std::string ValidatedSanitized(std::string_view stringToSanitize);
        static bool IsInvalidLeadingChar(char32_t character);
        static bool IsValidTailChar(char32_t character);
    };
};

}
