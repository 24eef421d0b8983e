#pragma once

#include "gui/panels/RectTransformData.h"
#include "gui/panels/SlidingPanel.h"

namespace merivo {

/// Moves between two layouts, the start where it is hidden and the end where it is shown. Either can follow a rectangle
/// elsewhere on the screen. Documents write what is different from the panel itself: `"startRectData": {"pivot": [0.5,
/// 1]}` lets a sheet come from below.
class TwoStatePanel final : public SlidingPanel, public IHasHome {
    TYPE(TwoStatePanel, SlidingPanel)
    static void Describe(TypeBuilder<TwoStatePanel>& type);

public:
    RectTransformData StartRectData() const { return LayoutFor(Way::Hide).data; }
    void SetStartRectData(const RectTransformData& value) { startRectData = value, authoredStart = value; }
    RectTransformData EndRectData() const { return LayoutFor(Way::Show).data; }
    void SetEndRectData(const RectTransformData& value) { endRectData = value, authoredEnd = value; }
    RectTransformData Home() const override { return home ? *home : RectTransformData::Create(RectTransform()); }
    void SetHome(const RectTransformData& value) override;
    /// Whether it follows the target below, in place of the layout above.
    bool UseSyncStart() const { return useSyncStart; }
    void SetUseSyncStart(bool value) { useSyncStart = value; }
    const Ref<UiRect>& StartRectTransformTarget() const { return startRectTransformReference; }
    void SetStartRectTransformTarget(const Ref<UiRect>& value) { startRectTransformReference = value; }
    bool UseSyncEnd() const { return useSyncEnd; }
    void SetUseSyncEnd(bool value) { useSyncEnd = value; }
    const Ref<UiRect>& EndRectTransformTarget() const { return endRectTransformReference; }
    void SetEndRectTransformTarget(const Ref<UiRect>& value) { endRectTransformReference = value; }

protected:
    void OnInitialize() override;
    void LateUpdate() override;
    void ShowInternal(Action<> onComplete, Transition transition) override;
    void HideInternal(Action<> onComplete, Transition transition) override;
    void Move(TweenSequence& movement, const Journey& journey) override;
    void Place(Way way) override;
    void Complete(Way way, const Action<>& onComplete) override;

private:
    struct Layout {
        RectTransformData data;
        const UiRect* parent;               ///< that it was made for
        RectTransformData::Anchors anchors; ///< for the same place below the panel's own parent
    };
    /// Where the panel follows another rectangle at this end of its way.
    const Ref<UiRect>& ReferenceFor(Way way) const;
    /// Where no size was authored, its content may give it another one meanwhile.
    bool KeepsItsSize() const;
    Layout LayoutFor(Way way) const;
    /// Where a layout group arranges the panel, that is where it is shown, whatever was authored.
    void FollowLayoutGroup();
    /// To a layout that may have changed since the panel came there. Its scale stays.
    void SyncTo(Way way);

    bool useSyncStart = false, useSyncEnd = false;
    AuthoredRectData authoredStart, authoredEnd;
    std::optional<RectTransformData> home, startRectData, endRectData;
    Ref<UiRect> startRectTransformReference, endRectTransformReference;
};

}
