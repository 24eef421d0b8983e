#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/drawing/Sprite.h"

namespace merivo {

class Frondler;
class ISingleDialogNodeContextFactory;
class StringCssSource;

/// Makes the main scene look and sound as the product and the learner want it.
class MerivoManager final : public Lowlander<MerivoManager> {
    TYPE(MerivoManager, Lowlander<MerivoManager>)
    static void Describe(TypeBuilder<MerivoManager>& type);

public:
    /// Mutes what the learner has switched off.
    static void UpdateAudioSettings();
    void OnQuitButton() {}
    /// None until it has come.
    Ref<Sprite> CompanyLogo() const { return companyLogo; }
    void SetCompanyLogo(const Ref<Sprite>& value) { companyLogo.Set(this, value, "CompanyLogo"); }
    bool HasCompanyLogo() const { return companyLogo.Value() != nullptr; }

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnDestroyed() override;

private:
    void LoadLogo();
    void LoadTheme();
    void ApplyTheme(const std::string& theme);

    Ref<Frondler> frondler;
    Ref<StringCssSource> cssSource;
    SpriteObservable companyLogo{{}, DependentProperties{"HasCompanyLogo"}};
    Ref<ISingleDialogNodeContextFactory> minigameDialogNodeContextFactory, minigameContainerDialogNodeContextFactory;
};

/// Lets a scene before the main one sound as the learner wants it.
class SoundSettings final : public Component {
    TYPE(SoundSettings, Component)
protected:
    void Started() override { MerivoManager::UpdateAudioSettings(); }
};

}
