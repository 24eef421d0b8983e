/*
 * Holds one document of texts per run and answers from tables that are read out of it language by
 * language, when one is first asked for. `ParseTexts` puts a new document in place once it has
 * passed its check; `InitializeTexts` then resolves `loaded` and settles the promises that
 * `GetEventually` has collected. Lookups run through `TryGet`, which tries the wanted language and
 * then the fallback one, while `Has` looks in the current language alone. This state lives in
 * `textsState`.
 */
#include "services/texts/Texts.h"

#include "engine/core/PerRun.h"
#include "engine/records/Scalars.h"
#include "engine/records/XmlConverter.h"
#include "engine/records/XmlNodes.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "services/texts/TextTable.h"

namespace merivo {

namespace {

/// Tokens and languages match in any case.
std::string Folded(std::string_view text) {
    std::string folded(text);
    // Plain letters are lowered in place. At the first byte beyond ASCII the work starts over from
    // `text`, because a UTF-8 character there takes several bytes and can't be lowered byte by
    // byte.
    for (char& letter : folded) {
        if (static_cast<unsigned char>(letter) >= 0x80) {
            auto characters = ToCharacters(text);
            for (char32_t& character : characters) character = ToLower(character);
            return ToUtf8(characters);
        }
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    }
    return folded;
}

/// One downloaded document. Languages are read when they are first asked for.
class TextsContainer {
public:
    explicit TextsContainer(std::string textsData) : textsData(std::move(textsData)) {}
    /// Once a language was read.
    bool HasTexts() const { return hasTexts; }

    const TextTable& Get(const std::string& language) {
        if (language.empty()) throw ArgumentNullException("language");
        std::string key = Folded(language);
        auto known = languagesTexts.find(key);
        // A language the document lacks gets an empty table, so the document isn't read for it
        // again. The right side runs first: when `Read` throws, no table is left under the key.
        // References stay good, as a map doesn't move its values.
        return known != languagesTexts.end() ? known->second : languagesTexts[key] = Read(language);
    }

private:
    /// `<Text id="btn_ok"><english>OK</english></Text>`. The attribute can have any name.
    TextTable Read(const std::string& language) {
        TextTable texts;
        std::string_view token;
        bool isInLanguage = false;
        auto take = [&](const XmlNode& node) {
            if (node.element == "Text") {
                token = node.firstAttribute;
                hasTexts = true;
            }
            // Nodes without an element name keep the language of the one before.
            if (!node.element.empty()) isInLanguage = EqualsIgnoringCase(node.element, language);
            if (isInLanguage && !node.text.empty()) texts.Set(Folded(token), node.text);
        };
        try {
            ReadXmlNodes(textsData, take);
        } catch (const XmlException&) {
            // The repaired document replaces the broken one, so later languages are read from it.
            // If it still can't be read, the second exception goes to the caller.
            textsData = WithoutBrokenElements(std::move(textsData), "Text");
            ReadXmlNodes(textsData, take);
        }
        return texts;
    }

    std::string textsData;
    bool hasTexts = false;
    std::map<std::string, TextTable> languagesTexts;
};

/// Somebody waits for it since before the texts were there.
struct LocalizedStringPromise {
    // An empty language means the one in force when the promise is settled, not when it was asked
    // for.
    std::string token, language;
    Promise<std::string> promise;
};

struct TextsState {
    std::optional<TextsContainer> container;
    Promise<> loaded;
    std::vector<LocalizedStringPromise> awaited;
};
PerRun<TextsState> textsState;

std::optional<std::string> Find(const std::string& token, const std::string& language) {
    // Callers check `IsReady` first. The text is copied, since the table gives a mere view into
    // its letters.
    auto text = textsState->container->Get(language).Find(Folded(token));
    return text ? std::optional(std::string(*text)) : std::nullopt;
}

void Settle(const LocalizedStringPromise& awaited) {
    auto& [token, language, promise] = awaited;
    if (auto text = Texts::TryGet(token, language)) promise.Resolve(*text);
    else
        promise.Reject(Texts::TokenNotFoundException(
            token + " (language: " + (language.empty() ? App::State::Language() : language) + ")"));
}

}

void Texts::ParseTexts(const std::string& textsData) {
    TextsContainer container(textsData);
    // `Get` comes before `HasTexts`, which turns true only by reading. If either step throws, the
    // earlier container stays.
    bool hasLanguage = !container.Get(App::State::Language()).IsEmpty();
    // Another document, such as the page of a hotel's network, would leave tokens on every label.
    if (!container.HasTexts()) throw FormatException("The document has no texts.");
    // The document is taken all the same, as `TryGet` can still answer in the fallback language.
    if (!hasLanguage) Console::Error("Couldn't parse texts! " + App::State::Language());
    textsState->container = std::move(container);
}

Promise<> Texts::HandleTextsReady(const std::string& textsData) { return InitializeTexts(textsData); }

Promise<> Texts::InitializeTexts(const std::string& textsData) {
    ParseTexts(textsData);
    textsState->loaded.Resolve();
    // The list is emptied before anybody is told, so nothing that is asked meanwhile disturbs the
    // loop.
    for (auto& awaited : std::exchange(textsState->awaited, {})) Settle(awaited);
    return Promise<>::Resolved();
}

bool Texts::IsReady() { return textsState->container.has_value(); }
Promise<> Texts::Loaded() { return IsReady() ? Promise<>::Resolved() : textsState->loaded; }

bool Texts::Has(const std::string& token) { return IsReady() && Find(token, App::State::Language()).has_value(); }

std::optional<std::string> Texts::TryGet(const std::string& token, const std::string& wantedLanguage) {
    if (!IsReady()) {
        Console::Error(Log::Method(TypeOf<Texts>(), "TryGet", token).Error("Texts not loaded yet."));
        return {};
    }
    if (token.empty()) return {};
    auto& language = wantedLanguage.empty() ? App::State::Language() : wantedLanguage;
    if (auto text = Find(token, language)) return text;

    auto& fallback = App::Config::FallbackLanguage();
    bool isFallback = EqualsIgnoringCase(language, fallback);
    // The test for an empty name must come first, because `Get` throws on one. When the wanted
    // language is the fallback itself, a missing token is passed over without a message.
    if (fallback.empty() || textsState->container->Get(fallback).IsEmpty()) {
        Console::Error("Fallback language not found: " + fallback);
    } else if (!isFallback) {
        if (auto text = Find(token, fallback)) return text;
        Console::Error("Token " + token + " not found, while using fallback language " + fallback);
    }
    return {};
}

std::string Texts::Get(const std::string& token, const std::string& language) {
    return TryGet(token, language).value_or(token);
}

std::string Texts::GetFilled(const std::string& token, const std::vector<std::string>& arguments) {
    std::string text = Get(token);
    auto isolated = arguments;
    for (auto& argument : isolated) argument = Isolated(argument, text);
    try {
        return CompositeFormat(text, isolated);
    } catch (const FormatException& e) {
        Console::Error("The text '" + token + "' can't be filled in: " + e.Message());
        return text;
    }
}

Promise<std::string> Texts::GetEventually(const std::string& token, const std::string& language) {
    if (token.empty())
        return Promise<std::string>::Rejected(
            ArgumentOutOfRangeException("localizationToken", "cannot be null or empty"));
    // An empty language matches only another empty one, even if the other names the current
    // language.
    if (!IsReady()) // from then on nobody waits, even while those who did are still being told
        for (auto& awaited : textsState->awaited)
            if (EqualsIgnoringCase(awaited.token, token) && EqualsIgnoringCase(awaited.language, language))
                return awaited.promise;
    LocalizedStringPromise wanted{token, language, Promise<std::string>("Localize:" + token)};
    if (IsReady()) Settle(wanted);
    else textsState->awaited.push_back(wanted);
    return wanted.promise;
}

}
