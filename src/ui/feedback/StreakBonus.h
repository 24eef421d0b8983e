#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

/// About a row of successes.
class StreakBonusEvent : public EventMessage {
    TYPE(StreakBonusEvent, EventMessage)
public:
    class BonusReached; ///< it is full

    const std::string& Identifier() const { return identifier; }

protected:
    explicit StreakBonusEvent(std::string identifier) : identifier(std::move(identifier)) {}

private:
    std::string identifier;
};

class StreakBonusEvent::BonusReached final : public StreakBonusEvent {
    TYPE(BonusReached, StreakBonusEvent)
public:
    explicit BonusReached(std::string identifier) : StreakBonusEvent(std::move(identifier)) {}
};

/// One place of a row: a picture in a ring.
class StreakBonusIcon final : public ObservableComponent {
    TYPE(StreakBonusIcon, ObservableComponent)
    static void Describe(TypeBuilder<StreakBonusIcon>& type);

public:
    Ref<Sprite> IconSprite() const { return iconSprite; }
    void SetIconSprite(Ref<Sprite> value) { iconSprite.Set(this, std::move(value)); }
    const Ref<Image>& Icon() const { return icon; }
    const Ref<Image>& Circle() const { return circle; }
    Ref<SceneObject> IconObject() const { return &icon->Host(); }
    /// Shows what it has below the ring once it is reached.
    void SetIsLit(bool value, float seconds = 0.25f) const;

private:
    SpriteObservable iconSprite;
    Ref<Image> icon, circle;
    Ref<CanvasGroup> lit;
};

/// Lights an icon for each success. A failure puts them all out; a full row is celebrated, announced and begins anew.
class StreakBonusView final : public ObservableComponent {
    TYPE(StreakBonusView, ObservableComponent)
    static void Describe(TypeBuilder<StreakBonusView>& type);

public:
    void SetUp(std::string id, std::string descriptionToken, Ref<Sprite> icon);
    void Init();
    /// What it says without a token.
    void SetDescription(std::string value) { authoredDescription = std::move(value); }
    void SetColors(std::optional<Color> active, std::optional<Color> inactive);

    /// Waits while the row is busy.
    void Progress();
    /// Left out while the row is busy.
    void Rewind(bool showEffect, bool resetTotalCounter = false);
    void RewindWithEffect() { Rewind(true); }
    void BonusReached();
    void ResetIcons(bool instant = false);

    const std::string& Identifier() const { return identifier; }
    int TotalCount() const { return totalCount; }
    /// Those that are lit, of all.
    int CurrentCount() const { return counter + 1; }
    int Count() const { return static_cast<int>(bonusIcons.size()); }
    /// Without animation.
    bool QuietMode() const { return quietMode; }
    void SetQuietMode(bool value) { quietMode = value; }
    bool WaitForBling() const { return waitForBling; }
    /// From a success or failure on until it has been seen. A full row that is emptied would look like a failure.
    bool HasNews() const { return !isCelebrated && (IsBusy() || descriptionText->GetColor().a > 0); }

protected:
    void Started() override;

private:
    bool IsBusy() const { return waitForBling || waitForRewind; }
    std::string Description() const;
    void Light(const StreakBonusIcon& icon);
    void Pop(const Ref<StreakBonusIcon>& icon);
    void FlashBackground();
    void Celebrate();
    void EndCelebration();
    void ShowFailure(int firstUnlit);
    void Shake(float strength);
    void FadeText(float alpha, float seconds);
    /// After seconds of the app's time, as long as the row is there.
    void At(float seconds, std::function<void()> action);
    static void Play(const char* clip);

    IntObservable totalCount;
    std::string identifier, localizedDescription, authoredDescription; ///< the last one is there without a token
    Ref<Sprite> iconSprite;
    Ref<RichTextUi> descriptionText;
    Ref<Image> backgroundImage;
    Color activeColor = Color::White(), inactiveColor{0, 0, 0, 0.2f};
    int counter = -1; ///< the last one that is lit
    std::vector<Ref<StreakBonusIcon>> bonusIcons;
    Ref<Tween> textFadeTween;
    bool hasInitialized = false, waitForRewind = false, quietMode = false, waitForBling = false;
    bool isCelebrated = false; ///< until the next success or failure
};

/// Makes rows, and finds them by their identifiers.
class StreakBonusViewManager final : public Lowlander<StreakBonusViewManager> {
    TYPE(StreakBonusViewManager, Lowlander<StreakBonusViewManager>)
    static void Describe(TypeBuilder<StreakBonusViewManager>& type);

public:
    static Ref<StreakBonusView> CreateView(std::string id, std::string descriptionToken, Ref<Sprite> icon);
    /// None when there is no such row.
    static Ref<StreakBonusView> TryGetView(std::string_view id);
    static void RewindAndResetAll();
    static void ShowAll(const std::vector<std::string>& excludeList = {});
    static void ClearAll();
    static void SetQuietMode(bool quiet);
    static bool IsWaitingForBling();

private:
    static std::vector<Ref<StreakBonusView>> Views();

    Ref<StreakBonusView> streakBonusViewPrefab;
    Ref<UiRect> content;
    std::vector<Ref<StreakBonusView>> bonusViews;
};

}
