#pragma once

#include "binding/Observable.h"
#include "engine/ui/CornerImage.h"
#include "services/texts/LocalizedText.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiButtonCollection.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// What a tab of the main menu shows and does. Both actions may be missing.
struct MainMenuButtonSetup {
    std::string labelToken;
    Ref<Sprite> icon;
    Action<> onSelected, onDeselected;
};

/// A tab of the main menu.
class MainMenuButton final : public ObservableComponent, public ILocalizable {
    TYPE(MainMenuButton, ObservableComponent)
    static void Describe(TypeBuilder<MainMenuButton>& type);

public:
    /// Only the ends of the row are round.
    enum class MainMenuButtonAlignment { Left = 0, Right = 1, None = 2 };
    static constexpr float EdgeRadius = 50;

    Ref<Sprite> Icon() const { return icon; }
    void SetIcon(const Ref<Sprite>& value) { icon.Set(this, value); }
    std::string Label() const { return label; }
    void SetLabel(std::string value) { label.Set(this, std::move(value)); }
    void Initialize(const MainMenuButtonSetup& setup);
    void Localize() override;
    void SetAlignment(MainMenuButtonAlignment alignment);

protected:
    void Started() override;

private:
    SpriteObservable icon;
    StringObservable label{"Button"};
    std::string labelToken;
    Ref<CornerImage> deselectedBackground, selectedBackground;
};

/// The panel with the scenarios, its tabs and the logo.
class MainMenu final : public ObservableComponent {
    TYPE(MainMenu, ObservableComponent)
    static void Describe(TypeBuilder<MainMenu>& type);

public:
    // All of them do nothing while there is no menu.
    static void SetBackgroundImage(const Ref<Sprite>& image);
    static void SetButtonAlignments();
    /// As the last tab.
    static void AddButton(const MainMenuButtonSetup& setup);
    /// When the menu shows, or as soon as it does.
    static void ForceButtonSelection(int buttonIndex);
    static void AddLogoButtonAction(Action<> action);

    Ref<Sprite> BackgroundImage() const { return backgroundImage; }
    bool HasBackgroundImage() const { return backgroundImage.Value() != nullptr; }

protected:
    void Created() override;
    void Started() override;
    void Update() override;

private:
    Ref<MainMenuButton> buttonTemplate;
    Ref<XuiButtonCollection> buttonCollection;
    Ref<XuiButton> logoButton;
    SpriteObservable backgroundImage{{}, DependentProperties{"HasBackgroundImage"}};
    BoolObservable hasNotice;
    LocalizedTextObservable notice;
};

}
