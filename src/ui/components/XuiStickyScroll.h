#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/math/Curve.h"
#include "engine/time/Routine.h"
#include "engine/time/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "ui/components/XuiBase.h"

namespace merivo {

/// One of the things that a sticky list scrolls through.
class XuiStickyScrollItem : public Component, public IPointerClick {
    TYPE(XuiStickyScrollItem, Component)
    static void Describe(TypeBuilder<XuiStickyScrollItem>& type);

public:
    void RegisterCallBack(Action<Ref<XuiStickyScrollItem>> callback);
    void OnPointerClick(PointerData& data) override;

    virtual void SetToSelect();
    virtual void SetToUnselect();
    virtual void SetScale(float size);
    virtual void SetZRotation(float degrees);
    virtual void TweenToZeroRotation(float seconds);
    virtual void SetAlpha(float alpha);

private:
    Action<Ref<XuiStickyScrollItem>> eventOnClick;
    Ref<CanvasGroup> canvasGroup;
    Ref<Tween> rotationTween;
};

/// Makes the scroll view beside it a carousel: one item is the current one, and glides to the middle of the list
/// whenever nobody moves the content. Whoever fills the list calls `LoadItems` then.
class XuiStickyScroll : public XuiBase, public IBeginDrag, public IEndDrag {
    TYPE(XuiStickyScroll, XuiBase)
    static void Describe(TypeBuilder<XuiStickyScroll>& type);

public:
    using Item = Ref<XuiStickyScrollItem>;

    void LoadItems();
    const Item& CurrentItem() const { return currentItem; }
    void PrevItem();
    void NextItem();
    /// When the list is switched off, once it is on again.
    void SetAndStickItem(const Item& item, bool instantly = false);
    void OnClickItem(const Item& item) { SetAndStickItem(item); }
    /// The nearest one comes to the middle.
    virtual void Stick();
    /// Unless the content still glides.
    virtual void StickWithDragEnd();

    void OnBeginDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;

    IEngineEvent<Item>& OnCurrentItemChange() { return onCurrentItemChange; }
    IEngineEvent<int>& OnCurrentIndexChange() { return onCurrentIndexChange; }
    IEngineEvent<int>& OnCollectionSizeChange() { return onCollectionSizeChange; }

protected:
    void OnAwake() override;
    void Disabled() override;
    /// The current item stays in the middle.
    void RectChanged() override;

private:
    int IndexOf(const Item& item) const;
    void SelectAt(int index, bool instantly = false);
    void SetCurrentItem(const Item& item);
    void OnScroll(Vector2 position);
    void SetPosition(Vector2 position);
    void ChooseItem(Vector2 position);
    void ShowDistances();
    void Tilt(float target, float seconds);
    void ArrangeItems();

    Vector2 AlongAxes(Vector2 way) const;
    /// From where the content is now.
    Vector2 WayTo(Vector2 place) const;
    /// Where the content is when the item is in the middle.
    Vector2 PlaceForCurrentItem() const;
    void MoveContentTo(Vector3 start, Vector2 way);
    void StickToSelectItem(bool instantly);
    Routine StickRoutine(bool instantly);

    // As authored
    Ref<Canvas> canvas;
    bool autoContentPadding = true, stickToCenter = true, rotateElements = false, scaleElements = true,
         fadeElements = true;
    Curve stickAnimCurve = Curve::EaseInOut(0, 0, 0.25f, 1);
    Curve scaleCurve = Curve::Linear(0, 0.75f, 1, 1), fadeCurve = Curve::Linear(0, 0.75f, 1, 1);
    float leavesFree = -1; ///< how much narrower than the list its items are; negative: they have widths of their own
    float minMoveDelta = 0.002f, minStickSpeed = 0.01f, minStickDistance = 1, stickOnEndDragSpeed = 1.5f;
    float rotationAmount = 150, smoothTime = 0.3f;
    Event<Item> onCurrentItemChange;
    Event<int> onCurrentIndexChange, onCollectionSizeChange;

    Ref<ScrollView> scrollRect;
    std::vector<Item> items;
    Item currentItem;
    bool isDragging = false, isSticking = false;
    Vector2 previousPosition;
    Vector2 fromPosition, toPosition; ///< of the content, when the movement was asked for and at its end
    float keyParam = 0;
    float zRotation = 0, zVelocity = 0;
    bool didFinishRotation = false, canRotate = false;
};

}
