#pragma once

#include "binding/Observable.h"
#include "binding/scene/IInitializable.h"
#include "engine/input/PointerHandlers.h"

namespace merivo {

class Button;
class CanvasGroup;

/// What the items of all lists do alike: they can be picked, and show that. How a row looks is up to the bindings of
/// its properties.
class SelectableListAlternativeBase : public ObservableComponent,
                                      public IPointerEnter,
                                      public IPointerExit,
                                      public IPointerClick,
                                      public IPointerDown,
                                      public IPointerUp,
                                      public IInitializable {
    TYPE(SelectableListAlternativeBase, ObservableComponent)
    static void Describe(TypeBuilder<SelectableListAlternativeBase>& type);

public:
    /// Whether it can be used at all; an answer that is locked can't.
    bool IsInteractable() const { return isInteractable; }
    void SetIsInteractable(bool value);
    /// Whether it hears the pointer. An item that was picked no longer does, unless it was authored otherwise.
    bool IsResponsive() const { return isResponsive; }
    void SetIsResponsive(bool value);
    bool IsSelected() const { return isSelected; }
    void SetIsSelected(bool value);
    /// A second click takes the choice back.
    bool IsToggle() const { return isToggle; }
    void SetIsToggle(bool value) { isToggle.Set(this, value, "IsToggle"); }

    std::string TextContent() const { return textContent; }
    void SetTextContent(std::string value) { textContent.Set(this, std::move(value), "TextContent"); }
    bool IsIndicatorVisible() const { return isIndicatorVisible; }
    void SetIsIndicatorVisible(bool value);
    Color IndicatorColor() const { return indicatorColor; }
    void SetIndicatorColor(Color value) { indicatorColor.Set(this, value, "IndicatorColor"); }
    Color IndicatorTextColor() const { return indicatorTextColor; }
    void SetIndicatorTextColor(Color value) { indicatorTextColor.Set(this, value, "IndicatorTextColor"); }
    /// Whether the indicator shows under the pointer.
    bool IndicatorHover() const { return indicatorHover; }
    void SetIndicatorHover(bool value) { indicatorHover = value; }

    Ref<CanvasGroup> GetCanvasGroup() const;

    /// As if it was clicked.
    void ClickHandler();
    /// Tells everybody whether it is selected.
    void HandleOnSelectedChanged();
    /// As new, when it is handed out once more. Listeners of the authored events that were added at run time are gone.
    void Initialize() override;

    // Overrides call these.
    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;
    void OnPointerDown(PointerData&) override {}
    void OnPointerUp(PointerData&) override {}

protected:
    /// Overrides call this one.
    virtual void OnInitialize();
    virtual void OnAwake() {}

    /// The events that authors listen to.
    struct SelectableAlternativeEvents {
        Event<> onSelected, onDeselected;
        static void Describe(TypeBuilder<SelectableAlternativeEvents>& type);
    };
    SelectableAlternativeEvents events;

private:
    void Created() final;
    /// The events that carry the item.
    virtual void TellSelected(bool isNowSelected) = 0;
    bool ShowsHover() const { return IsResponsive() && !IsSelected() && indicatorHover; }

    BoolObservable isInteractable{true}, isResponsive{true}, isSelected, isIndicatorVisible, isToggle;
    ColorObservable indicatorColor{Color::White()}, indicatorTextColor{Color::Black()};
    StringObservable textContent{"Alternative Content"};
    bool indicatorHover = true, isUnresponsiveWhileSelected = true, isIndicatorVisibleWhileUninteractable = false;

    struct Colors {
        Color indicator, text;
    };
    std::optional<Colors> originalColors;
    Ref<Button> button; ///< tells of clicks as well, where it was there from the start
};

/// An item that stands for one record.
template <class TData>
class SelectableListAlternative : public SelectableListAlternativeBase {
    TYPE(SelectableListAlternative, SelectableListAlternativeBase)
public:
    static void Describe(TypeBuilder<SelectableListAlternative>& type) {
        type.Refers(&SelectableListAlternative::onSelected)
            .Refers(&SelectableListAlternative::onDeselected)
            .Refers(&SelectableListAlternative::data);
    }

    using ItemEvent = IEngineEvent<Ref<SelectableListAlternative>>;
    ItemEvent& OnSelected() { return onSelected; }
    ItemEvent& OnDeselected() { return onDeselected; }

    const TData& Data() const { return data; }
    void SetData(TData value) {
        if (IsSameValue(data, value)) return;
        data = std::move(value);
        OnDataSet();
    }

protected:
    virtual void OnDataSet() {}

private:
    void TellSelected(bool isNowSelected) final { (isNowSelected ? onSelected : onDeselected).Invoke(this); }

    Event<Ref<SelectableListAlternative>> onSelected, onDeselected;
    TData data{};
};

}
