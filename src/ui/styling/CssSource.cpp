/*
 * Holds style sheet texts that are set by code, read from a packaged file or joined from several
 * sources, and tells listeners of changes. New texts come together in SetCssString, which drops an
 * unchanged one and otherwise calls the listeners. CssSources is itself a listener of its sources
 * and joins their texts anew when one of them reports.
 */
#include "ui/styling/CssSource.h"

#include <set>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"

namespace merivo {

void CssSource::Describe(TypeBuilder<CssSource>& type) {
    type.Implements<ICssSource>()
        .Refers(&CssSource::cssChanged)
        .Property("CssString", &CssSource::CssString, &CssSource::SetCssString);
}

void CssSource::AddCssChangedListener(Listener listener) {
    cssChanged.AddListener(listener);
    if (cssString && !cssString->empty()) listener(this, CssString());
}

void CssSource::SetCssString(std::string value) {
    if (cssString == value) return; // the first empty text counts: a sheet without rules
    cssString = std::move(value);
    InvokeCssChanged();
}

void CssSource::Report(const std::string& problem, int line) const {
    static PerRun<std::set<std::string>> reported;
    // The place is part of the key, so the same problem at another line is logged as well.
    std::string text = problem + " (" + PlaceOf(line) + ")";
    if (reported->insert(text).second) Console::Error(text);
}

void StringCssSource::Describe(TypeBuilder<StringCssSource>& type) {
    type.Field("cssString", &StringCssSource::text).Method("SetCSS", &StringCssSource::SetCSS, {"newCss"});
}

void PackagedFileCssSource::Describe(TypeBuilder<PackagedFileCssSource>& type) {
    type.Field("packagedFileName", &PackagedFileCssSource::packagedFileName)
        .Method("SetPackagedFileName", &PackagedFileCssSource::SetPackagedFileName, {"fileName"});
}

void PackagedFileCssSource::SetPackagedFileName(std::string value) {
    packagedFileName = std::move(value);
    LoadCss();
}

std::optional<std::string> PackagedFileCssSource::PackagedFilePath() const {
    return Files::Join(Files::PackagedFolder(), packagedFileName);
}

void PackagedFileCssSource::LoadCss() {
    if (packagedFileName.empty()) return;
    auto file = PackagedFilePath();
    // Without a path or a readable file the sheet becomes empty, whereas an empty file name above
    // leaves the former text.
    SetCssString(file ? Files::Read(*file).value_or("") : "");
}

void CssSources::Describe(TypeBuilder<CssSources>& type) { type.Field("sources", &CssSources::sources); }

void CssSources::Enabled() {
    // A source that already has a text calls UpdateCssString at once, so the joined text needs no
    // separate call here.
    for (auto& source : sources)
        if (source) source->AddCssChangedListener(Bind<&CssSources::UpdateCssString>(this));
}

void CssSources::Disabled() {
    for (auto& source : sources)
        if (source) source->RemoveCssChangedListener(Bind<&CssSources::UpdateCssString>(this));
}

void CssSources::AddSource(const Ref<CssSource>& source) {
    sources.push_back(source);
    source->AddCssChangedListener(Bind<&CssSources::UpdateCssString>(this));
}

std::string CssSources::PlaceOf(int line) const {
    for (auto& source : sources) {
        if (!source) continue;
        auto lines = static_cast<int>(std::ranges::count(source->CssString(), '\n')) + 1;
        if (line <= lines) return source->PlaceOf(line);
        line -= lines;
    }
    return CssSource::PlaceOf(line);
}

void CssSources::UpdateCssString() {
    std::string all;
    for (auto& source : sources)
        if (source) all += source->CssString() + "\n";
    SetCssString(all);
}

}
