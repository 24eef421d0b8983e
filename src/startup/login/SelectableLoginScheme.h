#pragma once

#include "engine/input/PointerHandlers.h"
#include "services/texts/LocalizedText.h"
#include "startup/login/LoginFlow.h"

namespace merivo {

/// A row of the choice between ways to sign in.
class SelectableLoginScheme final : public ObservableComponent, public IPointerClick, public ISubmit {
    TYPE(SelectableLoginScheme, ObservableComponent)
    static void Describe(TypeBuilder<SelectableLoginScheme>& type);

public:
    LoginFlow::Type SchemeType() const { return schemeType; }
    Ref<Sprite> Icon() const { return icon; }
    std::string DisplayName() const { return displayName; }
    bool IsSelected() const { return isSelected; }
    IEngineEvent<Ref<SelectableLoginScheme>>& Selected() { return selected; }

    /// To be chosen once more; nobody listens to it from then on.
    void Initialize();
    void OnPointerClick(PointerData&) override { Select(); }
    void OnSubmit() override { Select(); }

protected:
    /// Its name comes with the scene, and has to follow the language.
    void Created() override { Attach(displayName, "DisplayName"); }

private:
    void Select();

    LoginFlow::Type schemeType{};
    SpriteObservable icon;
    LocalizedTextObservable displayName;
    BoolObservable isSelected;
    Event<Ref<SelectableLoginScheme>> selected;
};

}
