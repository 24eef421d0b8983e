/*
 * Paints the login background in a company's colours and pictures. Setup takes the colours, shows
 * the copies kept on the device and starts downloads that replace them when they arrive; the panel
 * itself waits for the content needed before login and not for the downloads. TakePicture changes
 * a picture and destroys the one before, so the panel owns its textures until OnDestroyed lets
 * them go.
 */
#include "startup/login/LoginScreenViewModel.h"

#include "engine/drawing/Palette.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/replies/Company.h"
#include "services/content/ResourceProvider.h"
#include "ui/styling/ThemeSheet.h"

namespace merivo {

void LoginScreenViewModel::Describe(TypeBuilder<LoginScreenViewModel>& type) {
    type.Property("BackgroundTexture", &LoginScreenViewModel::backgroundTexture)
        .Property("LogoTexture", &LoginScreenViewModel::logoTexture)
        .Property("BackgroundColor", &LoginScreenViewModel::backgroundColor)
        .Property("PrimaryColor", &LoginScreenViewModel::primaryColor)
        .Property("SecondaryColor", &LoginScreenViewModel::secondaryColor)
        .Property("BackgroundTextureColor", &LoginScreenViewModel::BackgroundTextureColor);
}

Color LoginScreenViewModel::BackgroundTextureColor() const {
    return backgroundTexture.Value().Get() ? Color::White() : Color::Black();
}

/// Whether dark letters are read more easily on it than white ones.
static bool IsBright(Color color) {
    // Each part is brought to linear light and weighted by how bright the eye finds it. Pure red
    // gives 0.21 and counts as dark, pure green 0.72 and counts as bright; a grey of 0.5 gives
    // about 0.22, just below the limit.
    auto light = [](float part) { return std::pow(part, 2.2f); };
    return 0.21f * light(color.r) + 0.72f * light(color.g) + 0.07f * light(color.b) > 0.23f;
}

static Color LettersOn(Color ground) {
    if (!IsBright(ground)) return Color::White();
    const Color ink = *Palette::Find("ink"); // a light one in a dark theme
    // A bright ground needs dark letters, so an ink that is bright itself gives way to black.
    return IsBright(ink) ? Color::Black() : ink;
}

void LoginScreenViewModel::TakeColors(const backend::Company& company) {
    auto take = [this](const std::string& code, ColorObservable& place) {
        // A code that can't be parsed leaves the colour as it was and, returned as nothing, keeps
        // it out of the palette.
        const auto color = Color::Parse(code);
        if (color) place.Set(this, *color);
        return color;
    };
    // Not for the palette: letters were chosen for the paper of the theme, and this can be darker than they are.
    take(company.backgroundHexColorCode, backgroundColor);
    ThemeSheet::NamedColors own;
    if (auto color = take(company.buttonPrimaryHexColorCode, primaryColor)) own.emplace("primary", *color);
    if (auto color = take(company.buttonSecondaryHexColorCode, secondaryColor)) own.emplace("secondary", *color);
    if (own.empty()) return;
    // Up to the menu, which is painted in those of the product.
    ThemeSheet::NameColors(StyleSheet::Parse(ThemeSheet::Text()).Get(), own);
    if (own.contains("primary")) Palette::SetColor("primary-content", LettersOn(primaryColor));
}

Promise<> LoginScreenViewModel::Setup(const backend::Company& company) {
    if (isSetupComplete) return OnSetupComplete();
    TakeColors(company);

    // The local copies come first so that a download, which ends later, has the last word.
    TakePicture(backgroundTexture, H::TryLoadLocalTexture("bg"));
    TakePicture(logoTexture, H::TryLoadLocalTexture("logo"));
    FetchPicture(logoTexture, company.logoUrl, "logo");
    FetchPicture(backgroundTexture, company.backgroundImageUrl, "bg");
    return ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin).Then(this, [this] { return OnSetupComplete(); });
}

Promise<> LoginScreenViewModel::OnSetupComplete() {
    isSetupComplete = true;
    // ShowP gives a promise for the showing; without a supervised panel the result is resolved at
    // once.
    if (auto panel = Supervised()) return panel->ShowP();
    Show();
    return Promise<>::Resolved();
}

void LoginScreenViewModel::TakePicture(TextureObservable& place, const Ref<Texture>& picture) {
    if (!picture) return;
    Ref<Texture> before = place;
    // The new picture is in place before the old one is destroyed, so the observable never holds a
    // dead texture in between.
    place.Set(this, picture);
    if (before) Destroy(before);
}

void LoginScreenViewModel::FetchPicture(TextureObservable& place, const std::string& url,
                                        const std::string& cachingName) {
    H::DownloadAndCacheTexture(url, cachingName)
        .Then(this, [this, &place](const Ref<Texture>& picture) { TakePicture(place, picture); })
        .Catch(this, [=, this, &place](const std::exception_ptr& failure) {
            Console::Error("Something went wrong while trying to download the logo or background: " +
                               TypeNameOf(failure) + ": " + MessageOf(failure),
                           this);
            // Other failures are tried again after the delay, without a limit, including an answer
            // that CacheTexture finds to be no picture.
            if (url.empty()) return; // the company has none
            constexpr double untilTheNetworkMayBeBack = 20;
            Execute::Delayed(untilTheNetworkMayBeBack,
                             Bind(this, [=, this, &place] { FetchPicture(place, url, cachingName); }),
                             TimeScale::Ignore);
        });
}

void LoginScreenViewModel::OnDestroyed() {
    for (auto* place : {&backgroundTexture, &logoTexture}) {
        if (Ref<Texture> picture = *place) Destroy(picture);
        place->Set(this, {});
    }
}

static std::string PlaceOf(const std::string& assetName, const char* ending) {
    return Files::DataFolder() + "/" + assetName + ending;
}

Ref<Texture> LoginScreenViewModel::H::TryLoadLocalTexture(const std::string& assetName) {
    for (auto* ending : {".jpg", ".png"}) {
        std::string file = PlaceOf(assetName, ending);
        if (!Files::Exists(file)) continue;
        auto texture = New<Texture>();
        if (!texture->DecodeLater(Files::Read(file).value_or(""))) return {};
        texture->SetName(assetName);
        return texture;
    }
    return {};
}

Promise<Ref<Texture>> LoginScreenViewModel::H::DownloadAndCacheTexture(const std::string& url,
                                                                       const std::string& cachingName) {
    auto request = HttpRequestHelper::GetTexture(url, ReadableCopy::Keep);
    // The request is captured because CacheTexture needs it as a TextureRequest, while Then hands
    // over a plain HttpRequest.
    return WebRequestPromiseExtensions::Promise(request)
        .Then([request, cachingName](const Ref<HttpRequest>&) { return CacheTexture(*request, cachingName); })
        .Catch([](const std::exception_ptr& failure) -> Ref<Texture> {
            Console::Exception(failure);
            std::rethrow_exception(failure);
        });
}

Ref<Texture> LoginScreenViewModel::H::CacheTexture(TextureRequest& request, const std::string& assetName) {
    const std::string& url = request.Url();
    std::string file = PlaceOf(assetName, ".jpg"), old = PlaceOf(assetName, ".png");
    // The ending of the url alone decides: one that ends in .JPG goes to the .jpg file, everything
    // else to .png, and old becomes the other of the two.
    if (!ToLower(url).ends_with(".jpg")) std::swap(file, old);
    auto texture = request.GetTexture();
    // Thrown before anything is written, so a wrong answer leaves the kept copy alone.
    if (!texture) throw FormatException("The answer is no picture.");
    texture->SetName(url.substr(url.rfind('/')));
    Console::Log("Caching to : " + file);
    const bool isKnown = Files::Read(file) == request.Body();
    // The other ending is deleted only when the new file is there; after a failed write the old
    // copy stays for the next start. TryLoadLocalTexture looks for .jpg first, so a stale logo.jpg
    // would hide a new logo.png.
    if (isKnown || Files::Write(file, request.Body(), Survives::Kills)) Files::Delete(old); // it could be found first
    return texture;
}

}
