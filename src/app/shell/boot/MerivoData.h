#pragma once

#include "binding/scene/Highlander.h"
#include "engine/drawing/Sprite.h"

namespace merivo {

enum class MainMenuBackgroundType { Scene = 0, Sprite = 1 };

/// How this build of the app looks, packaged as "MerivoSettings/MerivoSettings".
class MerivoSettingsData final : public Object {
    TYPE(MerivoSettingsData, Object)
    static void Describe(TypeBuilder<MerivoSettingsData>& type);

public:
    static constexpr const char* SettingsPath = "MerivoSettings";

    merivo::MainMenuBackgroundType MainMenuBackgroundType() const { return mainMenuBackgroundType; }
    const std::string& MenuScene() const { return menuScene; }
    bool BlurBackground() const { return blurBackground; }
    const std::string& MenuCamera() const { return menuCamera; }
    const Ref<Sprite>& BackgroundSprite() const { return backgroundSprite; }
    const Ref<Sprite>& DefaultAvatar() const { return defaultAvatar; }

private:
    merivo::MainMenuBackgroundType mainMenuBackgroundType = merivo::MainMenuBackgroundType::Scene;
    std::string menuScene; ///< what is seen behind the menu
    bool blurBackground = true;
    std::string menuCamera = "MenuCamera";
    Ref<Sprite> backgroundSprite, defaultAvatar;
};

/// Starts the app proper once the learner is signed in: it fetches what is about the learner and opens the main scene.
class MerivoData final : public Lowlander<MerivoData> {
    TYPE(MerivoData, Lowlander<MerivoData>)
public:
    /// After the first scene of the app.
    static void LoadSettings();
    /// None, which is logged, when the package lacks them.
    static const Ref<MerivoSettingsData>& Settings();

    bool IsTransient() const override { return false; }

protected:
    void OnStart() override;
};

}
