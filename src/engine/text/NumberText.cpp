/*
 * Writes numbers plainly at zero and from 1e-5 up to 1e15, otherwise with an exponent, in their
 * own precision: 0.1f gives "0.1" and 2e15 gives "2e+15".
 */
#include "engine/text/NumberText.h"

#include <charconv>
#include <cmath>

namespace merivo {

template <class Number>
static std::string Shortest(Number number) {
    const Number size = std::abs(number);
    const bool isPlain = size == 0 || (size >= Number(1e-5) && size < Number(1e15));
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, number,
                                isPlain ? std::chars_format::fixed : std::chars_format::scientific)
                      .ptr};
}

std::string NumberText(float number) { return Shortest(number); }
std::string NumberText(double number) { return Shortest(number); }

}
