#pragma once

#include <variant>

#include "gui/motion/TweenEnumConverter.h"
#include "gui/panels/RectTransformData.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// A place as movable panels store it.
using RectTransformContainer = RectTransformData;

/// A place for a movable panel: one that was stored, or that of another rectangle, followed live.
struct RectTransformPreset {
    RectTransformPreset() = default;
    explicit RectTransformPreset(const RectTransformData& positionData) : positionData(positionData) {}
    static void Describe(TypeBuilder<RectTransformPreset>& type);
    RectTransformData GetRectData() const;

    std::optional<std::string> name; ///< one that code has made for a rectangle to follow has none
    bool trackTransform = false;
    Ref<UiRect> targetPosition; ///< the one that it was made from, or follows
    AuthoredRectData authored;
    std::optional<RectTransformData> positionData; ///< of a place that code has made
};

/// A showable panel that moves between places. Promises of moves resolve when these end, also when they are stopped,
/// and are rejected only for a place that doesn't exist.
class XuiMovable : public XuiShowable, public IHasHome {
    TYPE(XuiMovable, XuiShowable)
    static void Describe(TypeBuilder<XuiMovable>& type);

public:
    enum class MovableType { TwoState, MultiState };
    enum class ExpandedPosition { Center, Left, Right, Top, Bottom };
    using Preset = std::shared_ptr<RectTransformPreset>;

    /// That of a rectangle elsewhere, which it takes or follows.
    struct Target {
        Ref<UiRect> rect;
        bool isTracked = false;
    };
    /// One of its places, by index or name, or one that isn't among them yet.
    using Place = std::variant<int, std::string, Target, Preset>;

    using XuiShowable::Hide;
    using XuiShowable::Show;
    /// With two states it comes to the first place and leaves to the second.
    Promise<> Show() override;
    Promise<> Hide() override;

    Promise<> MoveTo(const Place& place);
    Promise<> MoveTo(int presetIndex) { return MoveTo(Place(presetIndex)); }
    virtual Promise<> MoveTo(const Preset& preset) { return MoveTo(preset, true); }
    virtual Promise<> MoveTo(const Preset& preset, bool entering);
    /// At once.
    Promise<> PositionAt(const Place& place);
    Promise<> PositionAt(int presetIndex) { return PositionAt(Place(presetIndex)); }
    virtual Promise<> PositionAt(const Preset& preset);
    /// Fades in there.
    Promise<> ShowAt(const Place& place);
    Promise<> ShowAndMoveTo(const Place& place);
    Promise<> MoveToAndHide(const Place& place);

    // Filling its parent, and coming from or leaving over one of its edges.
    Promise<> ShowExpanded(ExpandedPosition enterFrom);
    Promise<> HideExpanded(ExpandedPosition exitEdge);
    Promise<> PositionAtExpanded(ExpandedPosition position) { return PositionAt(GetExpandedPreset(position)); }

    Preset AddRectTransformTarget(const Ref<UiRect>& target, bool trackTarget);
    std::vector<Preset>& Presets();
    /// None when the parent has no rectangle.
    UiRect* ParentRectTransform() const { return Host().Parent() ? Host().Parent()->Rect() : nullptr; }
    RectTransformData Home() const override { return home ? *home : RectTransformData::Create(RectTransform()); }
    void SetHome(const RectTransformData& value) override;

    Easing ShowEasing() const { return showEasing; }
    void SetShowEasing(Easing value) { showEasing = value; }
    Easing HideEasing() const { return hideEasing; }
    void SetHideEasing(Easing value) { hideEasing = value; }
    IEngineEvent<>& OnMoveStart() { return onMoveStart; }
    IEngineEvent<>& OnMoveEnd() { return onMoveEnd; }

protected:
    void OnAwake() override;
    void OnDestroyed() override;

private:
    const std::vector<RectTransformPreset>& AuthoredPresets() const {
        auto& own = movableType == MovableType::TwoState ? twoStatePresets : multiStatePresets;
        return own.empty() ? olderPresets : own;
    }
    /// None, with a reason, when there is no such place.
    Preset Find(const Place& place, std::string& problem);
    /// Rejected, without having done anything, when there is no such place.
    template <class Action>
    Promise<> With(const Place& place, Action action);
    void EndMove();
    /// Hides it there, unless somebody shows it on the way.
    Promise<> LeaveTo(const Preset& preset, Transition transition);
    /// False when it is there already.
    bool Enter(const Preset& preset);
    void Apply(const RectTransformPreset& preset);
    void ApplyAnchors(const RectTransformPreset& preset);
    void ApplyRest(const RectTransformPreset& preset);
    Preset GetExpandedPreset(ExpandedPosition position) const;

    bool customEasing = false, resizeToPreset = true;
    Easing showEasing = Easing::OutQuad, hideEasing = Easing::OutQuad;
    MovableType movableType = MovableType::TwoState;
    std::vector<RectTransformPreset> twoStatePresets, multiStatePresets;
    std::vector<RectTransformPreset> olderPresets; ///< of either kind
    int startPreset = -1;                          ///< where it is put at first; -1 leaves it where it was authored
    Event<> onMoveStart, onMoveEnd;

    std::optional<RectTransformData> home;
    std::vector<Preset> presets;
    int currentPreset = -1;
    Ref<Tween> moveTween;
    bool isHiding = false;
};

/// Shows one of several movable panels at a time. The next one pushes it out.
class XuiMovableSlideShow final : public Component {
    TYPE(XuiMovableSlideShow, Component)
    static void Describe(TypeBuilder<XuiMovableSlideShow>& type);

public:
    enum class Direction { Left, Right, Up, Down };

    int SlideCount() const { return static_cast<int>(slides.size()); }
    int Index() const { return index; }
    void NextSlide() { MoveSlide(false); }
    void PreviousSlide() { MoveSlide(true); }
    void JumpToSlide(int slideIndex) { JumpToSlideP(slideIndex); }
    Promise<> NextSlideP() { return MoveSlide(false); }
    Promise<> PreviousSlideP() { return MoveSlide(true); }
    Promise<> JumpToSlideP(int slideIndex) {
        // There is no slide -1, and `MoveSlide` would take it for a step.
        return MoveSlide(slideIndex < index, slideIndex == -1 ? SlideCount() : slideIndex);
    }
    void JumpToSlideInstant(int slideIndex);
    void AddSlide(const Ref<XuiMovable>& newSlide);
    /// To the next or previous one, unless it is told which.
    Promise<> MoveSlide(bool reverse, int indexOverride = -1);
    /// The edge over which slides leave or come.
    static XuiMovable::ExpandedPosition GetPositionForDirection(Direction direction, bool exitTo, bool reverse);

    bool ShowOnStart() const { return startIndex >= 0 && startIndex < SlideCount(); }
    bool NoMovement() const { return noMovement; }
    void SetNoMovement(bool value) { noMovement = value; }
    Event<int>& OnSlideIndexChangedEvent() { return onSlideIndexChangedEvent; }

protected:
    void Started() override;

private:
    void HideAtOnce(XuiMovable& slide) const;

    Direction direction = Direction::Left;
    int startIndex = -1;
    bool instantShowOnStart = false, loopAround = false, noMovement = false;
    std::vector<Ref<XuiMovable>> slides;
    float transitionDuration = 0.3f;
    Event<int> onSlideIndexChangedEvent;
    int index = -1;
};

}
