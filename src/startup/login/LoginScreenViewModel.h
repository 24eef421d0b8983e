#pragma once

#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

class TextureRequest;
namespace backend {
struct Company;
}

/// What lies behind all ways to sign in: the company's picture, logo and colours. The pictures are kept on the device,
/// so that they are there at once the next time.
class LoginScreenViewModel final : public ObservablePanel {
    TYPE(LoginScreenViewModel, ObservablePanel)
    static void Describe(TypeBuilder<LoginScreenViewModel>& type);

public:
    /// Resolved when the panel is shown. Later calls only show it again.
    Promise<> Setup(const backend::Company& company);
    Promise<> OnSetupComplete();

    Ref<Texture> BackgroundTexture() const { return backgroundTexture; }
    Ref<Texture> LogoTexture() const { return logoTexture; }
    Color BackgroundColor() const { return backgroundColor; }
    Color PrimaryColor() const { return primaryColor; }
    Color SecondaryColor() const { return secondaryColor; }
    /// The tint of the picture: nothing but black without one.
    Color BackgroundTextureColor() const;

    class H {
    public:
        /// None when there is no copy on the device.
        static Ref<Texture> TryLoadLocalTexture(const std::string& assetName);
        static Promise<Ref<Texture>> DownloadAndCacheTexture(const std::string& url, const std::string& cachingName);
        static Ref<Texture> CacheTexture(TextureRequest& request, const std::string& assetName);
    };

protected:
    void OnDestroyed() override;

private:
    void TakeColors(const backend::Company& company);
    void TakePicture(TextureObservable& place, const Ref<Texture>& picture);
    void FetchPicture(TextureObservable& place, const std::string& url, const std::string& cachingName);

    bool isSetupComplete = false;
    TextureObservable backgroundTexture{{}, DependentProperties{"BackgroundTextureColor"}};
    TextureObservable logoTexture;
    ColorObservable backgroundColor, primaryColor, secondaryColor;
};

}
