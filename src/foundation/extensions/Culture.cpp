/*
 * Keeps one culture name in shared run state and writes numbers for it by swapping point and comma
 * after the ordinary conversion.
 */
#include "foundation/extensions/Culture.h"

#include <algorithm>

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct State {
    std::string name = "en-US";
    bool HasDecimalComma() const { return name == "nb-NO"; }
};
PerRun<State> state;

}

const std::string& Culture::Name() { return state->name; }
void Culture::SetName(std::string value) { state->name = std::move(value); }

std::string Culture::ToText(const Value& value) {
    std::string text = value.ToText();
    // The type is tested first, so dots in other values stay: a string "1.5" is left alone while a
    // double 1.5 becomes "1,5".
    if (state->HasDecimalComma() && (value.Is<float>() || value.Is<double>())) std::ranges::replace(text, '.', ',');
    return text;
}

std::string Culture::Percent(long number) { return std::to_string(number) + (state->name == "en-US" ? "%" : " %"); }

std::string Culture::ToPlainNumber(std::string text) {
    if (state->HasDecimalComma()) std::ranges::replace(text, ',', '.');
    return text;
}

}
