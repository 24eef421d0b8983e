#pragma once

#include "engine/promises/Promise.h"
#include "foundation/QuorlanException.h"

namespace merivo {

/// The texts of the user interface by their tokens, such as "btn_ok": in the learner's language or, where that lacks
/// one, in the fallback language.
class Texts {
public:
    static constexpr std::string_view ConsumerId = "F1620712-4EF4-459A-A8B1-F080F39C75A9";

    class TokenNotFoundException : public QuorlanException {
        using QuorlanException::QuorlanException;
    };

    static Promise<> HandleTextsReady(const std::string& textsData);
    /// Takes the downloaded document in place of the one before, and tells all who wait.
    static Promise<> InitializeTexts(const std::string& textsData);
    /// Throws when it is no XML, or has no texts.
    static void ParseTexts(const std::string& textsData);
    static bool IsReady();
    static Promise<> Loaded();

    /// In the learner's language.
    static bool Has(const std::string& localizationToken);
    /// The token itself when there is no such text. Without a language it is the learner's.
    static std::string Get(const std::string& localizationToken, const std::string& language = {});
    static std::optional<std::string> TryGet(const std::string& localizationToken, const std::string& language = {});
    /// With the arguments in the places of {0}, {1} …, or as it stands where its author has broken them.
    static std::string GetFilled(const std::string& localizationToken, const std::vector<std::string>& arguments);
    /// Once the texts are there; rejected with a `TokenNotFoundException`. Until then all who ask for one text get the
    /// same promise.
    static Promise<std::string> GetEventually(const std::string& localizationToken, const std::string& language = {});
};

}
