/*
 * Builds the XML of quiz elements whose texts are as long as the caller wants, for tests that
 * deserialize them and look at the layout. Text makes a localized string, Media wraps one together
 * with an optional picture, and Element fits these into the shape that each kind is given. The
 * pieces are joined as plain strings without escaping, so what is passed in must hold no markup
 * characters.
 */
#pragma once

#include <string>

namespace merivo::longtexts {

/// What needs most room: a question and answers with the longest words, in two languages.
inline constexpr const char* Longest[][2] = {
    {"Welche Mindesthaltbarkeitsdatumskontrolle gehört zur morgendlichen Wareneingangsprüfung?",
     "Lebensmittelunverträglichkeitsberatung am Kühlregal"},
    {"ما الذي يجب أن تتحقق من تاريخ صلاحيته أولاً في الصباح قبل افتتاح المتجر؟",
     "الوجبات الجاهزة والسمك الطازج من شحنة الصباح"}};

// The words are filed under english whatever language they are in, so the German and Arabic ones
// go through the same entry.
inline std::string Text(const std::string& tag, const std::string& text) {
    return "<" + tag + "><Elements><Element><Language>english</Language><Value>" + text +
           "</Value></Element></Elements></" + tag + ">";
}
// Without a picture the Image tag is left out altogether, not written empty.
inline std::string Media(const std::string& tag, const std::string& text, const std::string& picture = {}) {
    return "<" + tag + ">" + Text("Text", text) + (picture.empty() ? "" : "<Image>" + picture + "</Image>") + "</" +
           tag + ">";
}
/// As long as authors may write the halves of pairs.
inline constexpr const char* Half = "Om nabohyllene tåler tilleggsvekten av malingsspannene i dag";

/// An element of this kind, in which everything is as long as that.
inline std::string Element(const std::string& kind, const std::string& question, const std::string& answer,
                           const std::string& picture = {}) {
    const std::string card = Media("Alternative", answer), plain = "<CompetenceAnswer>" + card + "</CompetenceAnswer>";
    const std::string choice = "<MultipleChoiceAnswer>" + card + "<IsCorrect>true</IsCorrect></MultipleChoiceAnswer>";
    std::string asked = Media("Question", question, picture), answers;
    if (kind == "ConnectMinigameElement") {
        // Pairs are asked for with a bare text, so a picture passed in is dropped here, as it is
        // for the swipe kind.
        asked = Text("Question", question);
        const std::string pair = "<ConnectAnswer><Left>" + card + "</Left><Right>" + card + "</Right></ConnectAnswer>";
        answers = "<Answers>" + pair + pair + pair + "</Answers>";
    } else if (kind == "SwipeMinigameElement") {
        asked = Text("Question", question);
        for (const char* side : {"Left", "Right"})
            answers += std::string("<") + side + ">" + Media("Hint", answer) + "<Answers>" + plain + "</Answers></" +
                       side + ">";
    } else if (kind == "ChoiceChainMinigameElement") {
        const std::string pair = "<ChoiceChainAnswerPair><Correct>" + card + "</Correct><Incorrect>" + card +
                                 "</Incorrect></ChoiceChainAnswerPair>";
        answers = "<AnswerPairs>" + pair + pair + pair + "</AnswerPairs>";
    } else if (kind == "BlanksMinigameElement") {
        // The question goes unused: the answer fills both gaps, so "tea" gives "1. [tea] 2.
        // [tea]".
        asked = Text("Statement", "1. [" + answer + "] 2. [" + answer + "]");
        answers = picture.empty() ? "" : "<Image>" + picture + "</Image>";
    } else if (kind == "InfoMinigameElement") {
        asked = Media("Info", question, picture);
    } else {
        // Goes by the start of the name, so SurveyMultipleChoiceMinigame gets plain answers
        // without IsCorrect.
        const bool isChoice =
            kind.starts_with("Multiple") || kind.starts_with("Bubbles") || kind.starts_with("ImageCarousel");
        for (int i = 0; i < 4; i++) answers += isChoice ? choice : plain;
        answers = "<Answers>" + answers + "</Answers>";
        // These two kinds replace the four answers just built with one text; for code input it is
        // 12.50, whatever answer was passed.
        if (kind == "UserInputMinigameElement") answers = Text("Answer", answer);
        if (kind == "CodeInputMinigameElement") answers = Text("Answer", "12.50");
    }
    return "<" + kind + ">" + asked + answers + "</" + kind + ">";
}

}
