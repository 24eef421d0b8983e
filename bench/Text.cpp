/*
 * Measures with Google Benchmark how fast TextLayout sets random text into lines and turns it into
 * a mesh. NewText makes up words from a language's range of letters, and Encode turns them into
 * UTF-8 bytes. One benchmark lays out unseen words and compares that with shaping alone, one lays
 * out the same words again and again, and one only builds meshes.
 */
#include <benchmark/benchmark.h>
#include <hb.h>

#include <algorithm>
#include <chrono>
#include <random>

#include "engine/text/FontFace.h"
#include "engine/text/TextLayout.h"

namespace merivo {

static constexpr int Letters = 10000;

struct Language {
    const char* name;
    char32_t first, last; ///< of its letters
    int longestWord;
};

/// No word of it was ever seen before.
static std::u32string NewText(const Language& language) {
    // The fixed seed gives the same sequence in each run. As the generator lives on between calls,
    // the next text continues it instead of repeating the last one.
    static std::mt19937 random(1);
    std::u32string text;
    while (text.size() < Letters) {
        // With a `longestWord` of 9 the remainder is 0 to 8, which makes words of 2 to 10 letters.
        for (size_t length = 2 + random() % language.longestWord; length > 0; length--)
            text += language.first + random() % (language.last - language.first);
        text += ' ';
    }
    return text;
}

// Has no branch for four bytes, so characters must lie below 0x10000. For example 0x628 becomes
// 0xD8 0xA8, from its upper bits 0x18 and its lower six 0x28.
static std::string Encode(const std::u32string& text) {
    std::string bytes;
    for (char32_t character : text) {
        if (character < 0x80) bytes += static_cast<char>(character);
        else if (character < 0x800)
            bytes += {static_cast<char>(0xC0 | character >> 6), static_cast<char>(0x80 | (character & 63))};
        else
            bytes += {static_cast<char>(0xE0 | character >> 12), static_cast<char>(0x80 | (character >> 6 & 63)),
                      static_cast<char>(0x80 | (character & 63))};
    }
    return bytes;
}

static double Seconds(auto work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// 10,000 glyphs of new text, set into lines. `ofHarfBuzz` says how many times longer it takes than shaping alone.
static void LayOutNewText(benchmark::State& state, Language language) {
    FontFace* face = &FontFamily::Default().Face(false, false);
    // Shaping alone needs a face that has the letters, or it would only measure missing glyphs.
    // The first letter speaks for the whole range.
    if (!face->Has({&language.first, 1}))
        face = FontFace::ForCharacter({&language.first, 1}, false, false, HanForms::Chinese);
    hb_buffer_t* buffer = hb_buffer_create();
    TextLayout layout;
    layout.SetBox({0, 0, 400, 800});

    double shaping = 0, laying = 0;
    for (auto _ : state) {
        std::u32string text = NewText(language);
        std::string bytes = Encode(text);
        shaping += Seconds([&] {
            hb_buffer_clear_contents(buffer);
            hb_buffer_add_utf8(buffer, bytes.data(), static_cast<int>(bytes.size()), 0, -1);
            hb_buffer_guess_segment_properties(buffer);
            hb_shape(face->Shaper(), buffer, nullptr, 0);
        });
        double seconds = Seconds([&] {
            layout.SetText(bytes);
            benchmark::DoNotOptimize(layout.LineCount());
        });
        laying += seconds;
        // Only the layout counts as the iteration's time. Making the text and shaping it for
        // comparison stay out, which is why these benchmarks are registered with UseManualTime.
        state.SetIterationTime(seconds);
    }
    state.counters["ofHarfBuzz"] = laying / shaping;
    hb_buffer_destroy(buffer);
}
BENCHMARK_CAPTURE(LayOutNewText, Latin, Language{"Latin", 'a', 'z', 9})->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(LayOutNewText, Arabic, Language{"Arabic", 0x628, 0x63A, 7})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(LayOutNewText, Chinese, Language{"Chinese", 0x4E00, 0x9F00, 30})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

/// The same words in another order, as lists and pages repeat them.
static void LayOutKnownWords(benchmark::State& state) {
    std::string text = Encode(NewText({"Latin", 'a', 'z', 9}));
    TextLayout layout;
    layout.SetBox({0, 0, 400, 800});
    for (auto _ : state) {
        // Moves the first word with its blank to the end: "ab cd " becomes "cd ab ". NewText ends
        // every word with a blank, so one is always found.
        std::rotate(text.begin(), text.begin() + static_cast<long>(text.find(' ')) + 1, text.end());
        layout.SetText(text);
        benchmark::DoNotOptimize(layout.LineCount());
    }
}
BENCHMARK(LayOutKnownWords)->Unit(benchmark::kMicrosecond);

// The text is set before the loop, so the loop times BuildMesh alone.
static void BuildMesh(benchmark::State& state) {
    TextLayout layout;
    layout.SetBox({0, 0, 400, 800});
    layout.SetText(Encode(NewText({"Latin", 'a', 'z', 9})));
    TextMesh mesh;
    for (auto _ : state) layout.BuildMesh(mesh, Color::White(), 2);
}
BENCHMARK(BuildMesh)->Unit(benchmark::kMicrosecond);

}
