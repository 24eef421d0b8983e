/*
 * Shows rows of icons that light up one by one with each success. Progress raises counter and
 * lights the icon at that index; the last one leads through BonusReached to a timed celebration,
 * and Rewind puts the row out. The flags waitForBling and waitForRewind mark a running celebration
 * or failure: meanwhile Progress waits and Rewind does nothing. Quiet mode sets the colours at
 * once and announces a full row without the celebration. The manager creates the rows, finds them
 * by identifier and passes calls on to them.
 */
#include "ui/feedback/StreakBonus.h"

#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Sequences.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void StreakBonusIcon::Describe(TypeBuilder<StreakBonusIcon>& type) {
    type.Field("icon", &StreakBonusIcon::icon)
        .Field("circle", &StreakBonusIcon::circle)
        .Field("lit", &StreakBonusIcon::lit)
        .Property("IconSprite", &StreakBonusIcon::iconSprite);
}

void StreakBonusIcon::SetIsLit(bool value, float seconds) const {
    if (!lit) return;
    // An earlier fade would otherwise go on and overwrite the new alpha.
    Tweens::Kill(lit);
    const float alpha = value ? 1 : 0;
    if (seconds > 0) TweenAlpha(lit, alpha, seconds);
    else lit->SetAlpha(alpha);
}

void StreakBonusView::Describe(TypeBuilder<StreakBonusView>& type) {
    using Self = StreakBonusView;
    type.Field("identifier", &Self::identifier)
        .Field("iconSprite", &Self::iconSprite)
        .Field("localizedDescription", &Self::localizedDescription)
        .Field("descriptionText", &Self::descriptionText)
        .Field("backgroundImage", &Self::backgroundImage)
        .Field("activeColor", &Self::activeColor)
        .Field("inactiveColor", &Self::inactiveColor)
        .Refers(&Self::bonusIcons)
        .Refers(&Self::textFadeTween)
        .Property("TotalCount", &Self::totalCount)
        .Method("Progress", &Self::Progress)
        .Method("RewindWithEffect", &Self::RewindWithEffect);
}

void StreakBonusView::SetUp(std::string id, std::string descriptionToken, Ref<Sprite> icon) {
    identifier = std::move(id);
    localizedDescription = std::move(descriptionToken);
    iconSprite = std::move(icon);
    Init();
}

void StreakBonusView::Started() {
    // Init has already run for a row that went through SetUp, and a second run would put its icons
    // out again.
    if (!hasInitialized) Init();
}

std::string StreakBonusView::Description() const {
    return localizedDescription.empty() ? authoredDescription : Texts::Get(localizedDescription);
}

void StreakBonusView::Init() {
    // Only the first run reads the label, since later it holds what SetText put there. The text
    // read here replaces what SetDescription gave before.
    if (!hasInitialized) authoredDescription = descriptionText->GetText();
    bonusIcons = Host().FindAllBelow<StreakBonusIcon>();
    for (auto& icon : bonusIcons) icon->SetIconSprite(iconSprite);
    descriptionText->SetText(Description());
    descriptionText->SetColor(descriptionText->GetColor().WithAlpha(0));
    Rewind(false, true);
    hasInitialized = true;
}

// A missing colour keeps the present one. Nothing is repainted here; the next lighting or reset
// uses the new colours.
void StreakBonusView::SetColors(std::optional<Color> active, std::optional<Color> inactive) {
    activeColor = active.value_or(activeColor);
    inactiveColor = inactive.value_or(inactiveColor);
}

void StreakBonusView::At(float seconds, std::function<void()> action) {
    Execute::Delayed(seconds, Bind(this, std::move(action)));
}

void StreakBonusView::Play(const char* clip) { AudioManager::Instance()->PlayClipByName(clip); }

void StreakBonusView::Shake(float strength) {
    if (Host().IsActiveInHierarchy()) ShakePosition(&Host(), strength, 1, 10, 5);
}

void StreakBonusView::FadeText(float alpha, float seconds) {
    if (textFadeTween) textFadeTween->Kill();
    textFadeTween = TweenAlpha(descriptionText, alpha, seconds);
}

/// In place of what is under way.
static void Paint(const Ref<Image>& image, Color color, float seconds, Ease ease = Ease::OutQuad) {
    Tweens::Kill(image);
    if (seconds > 0) TweenColor(image, color, seconds)->SetEase(ease);
    else image->SetColor(color);
}

void StreakBonusView::Light(const StreakBonusIcon& icon) {
    const Ref<Image> picture = icon.Icon(), circle = icon.Circle();
    const Ref<SceneObject> whole = &icon.Host(), object = icon.IconObject();
    icon.SetIsLit(true);
    object->SetLocalScale({5, 5, 5});
    TweenScale(object, 1, 0.5f)->SetEase(Ease::OutExpo)->OnComplete(Bind(this, [this, whole, circle] {
        PunchScale(whole, {0.5f, 0.5f, 0.5f}, 0.25f, 0, 0.1f);
        Paint(circle, activeColor, 0.25f);
    }));
    TweenColor(picture, activeColor, 0.25f)->OnComplete(Bind(this, [] { Play("TinyHit"); }));
}

void StreakBonusView::Progress() {
    // Neither counter nor totalCount has changed yet, so a success that has to wait is counted
    // once, when the row is free.
    if (IsBusy()) {
        Execute::OnCondition([this] { return !IsBusy(); }, Bind<&StreakBonusView::Progress>(this));
        return;
    }
    isCelebrated = false;
    counter++;
    totalCount.Set(this, totalCount + 1);
    if (counter >= Count()) return;
    // With three icons the third success brings counter to 2, and 2 + 1 is the count.
    const bool isFull = counter + 1 == Count();
    auto& icon = *bonusIcons[counter];
    if (quietMode) {
        icon.SetIsLit(true, 0);
        icon.Circle()->SetColor(activeColor);
        icon.Icon()->SetColor(activeColor);
        if (isFull) BonusReached();
        return;
    }
    descriptionText->SetText(Description());
    FadeText(1, 0.25f);
    Light(icon);
    if (isFull) return BonusReached();
    // Starts after 2.5 seconds, when the text has long faded in. It takes the place of the fade-in
    // in textFadeTween, so a further success kills this fade-out and the text stays. A full row
    // doesn't get here, because Celebrate holds the text until its end.
    textFadeTween = TweenAlpha(descriptionText, 0, 0.25f)->SetDelay(2.5f);
}

void StreakBonusView::BonusReached() {
    if (!quietMode) return Celebrate();
    EventBus::Publish(New<StreakBonusEvent::BonusReached>(identifier));
    ResetIcons(); // whoever looks sees a dent, though the colours go at once
    Rewind(true);
}

// Takes 0.1 seconds up and 0.3 down, together the 0.4 between two pops in Celebrate, so one icon
// lands as the next one starts.
void StreakBonusView::Pop(const Ref<StreakBonusIcon>& icon) {
    TweenScale(icon->IconObject(), 3, 0.1f)->OnComplete(Bind(this, [this, icon] {
        At(0.15f, [] { Play("TinyHit"); });
        TweenScale(icon->IconObject(), 1, 0.3f)->SetEase(Ease::InOutExpo)->OnComplete(Bind(this, [this] { Shake(1); }));
    }));
}

void StreakBonusView::FlashBackground() {
    const Ref<SceneObject> background = &backgroundImage->Host();
    background->SetActive(true);
    TweenScale(background, 3, 0.05f)->OnComplete(Bind(this, [this, background] {
        Paint(backgroundImage, activeColor, 0.4f, Ease::InOutExpo);
        TweenScale(background, 1, 0.4f)->SetEase(Ease::InOutExpo);
    }));
}

// Runs as a set of delayed steps. With three icons iconsEnd is 0.5 + 0.4 * 3 = 1.7: the row grows
// at 0.5, icons pop at 0.9, 1.3 and 1.7, the background flashes at 2.2, the event goes out at 2.5,
// the icons go dark from 5.0 and the row is free at 5.5. Until then waitForBling holds back
// Progress and Rewind.
void StreakBonusView::Celebrate() {
    waitForBling = true;
    descriptionText->SetText(std::to_string(Count()) + " x " + Description());
    FadeText(1, 0.5f);
    const float iconsEnd = 0.5f + 0.4f * static_cast<float>(Count());
    At(0.5f, [this] { TweenScale(&Host(), 1.3f, 0.2f)->SetEase(Ease::OutBack); });
    for (int i = 0; i < Count(); i++)
        At(0.5f + 0.4f * static_cast<float>(i + 1), [this, icon = bonusIcons[i]] { Pop(icon); });
    At(iconsEnd + 0.5f, [this] { FlashBackground(); });
    At(iconsEnd + 0.8f, [this] {
        if (Host().IsActiveInHierarchy()) {
            for (auto& icon : bonusIcons)
                BlingExtensions::BlingMe(icon->Circle()->Host(), "BlingDotsBig", BlingMaster::EmitType::EllipseEdge,
                                         BlingMaster::ScaleMethod::HeightBased, true, 5);
            Shake(1.5f);
            BlingMaster::PlayParticle("180GreenPop", backgroundImage->Host().Position());
        }
        Play("RocketPop");
        // Stands outside the check above, so a hidden row announces its bonus too.
        EventBus::Publish(New<StreakBonusEvent::BonusReached>(identifier));
    });
    // Comes 0.3 seconds before the icons go out, so HasNews is already false by then.
    At(iconsEnd + 3, [this] { isCelebrated = true; });
    At(iconsEnd + 3.3f, [this] {
        TweenScale(&Host(), 1, 0.35f)->SetEase(Ease::OutBack);
        ResetIcons();
    });
    At(iconsEnd + 3.8f, [this] { EndCelebration(); });
}

void StreakBonusView::EndCelebration() {
    FadeText(0, 0.5f);
    // Must come before Rewind, which returns at once while the row is busy; counter would stay at
    // the full row and later successes would light nothing.
    waitForBling = false;
    Rewind(false);
}

void StreakBonusView::Rewind(bool showEffect, bool resetTotalCounter) {
    if (IsBusy()) return;
    // The first icon that isn't lit shows the failure: with one of three lit, counter is 0 and the
    // index 1. The min keeps the index within a full row.
    if (showEffect && !quietMode && !bonusIcons.empty()) ShowFailure(std::min(counter + 1, Count() - 1));
    else ResetIcons(true);
    if (resetTotalCounter) totalCount.Set(this, 0);
    // ShowFailure has its index as an argument, so counter can go back at once while the animation
    // is still under way.
    counter = -1;
}

void StreakBonusView::ShowFailure(int firstUnlit) {
    waitForRewind = true;
    isCelebrated = false;
    const Ref<StreakBonusIcon> icon = bonusIcons[firstUnlit];
    icon->IconObject()->SetLocalScale({4, 4, 4});
    Paint(icon->Icon(), inactiveColor, 0.25f);
    TweenScale(icon->IconObject(), 1, 0.5f)->SetEase(Ease::OutExpo)->OnComplete(Bind(this, [this, icon, firstUnlit] {
        PunchScale(&icon->Circle()->Host(), {0.1f, 0.1f, 0.1f}, 0.25f, 0, 0.1f);
        for (int i = firstUnlit; i >= 0; i--) {
            bonusIcons[i]->SetIsLit(false);
            Paint(bonusIcons[i]->Circle(), inactiveColor, 0.25f);
            Paint(bonusIcons[i]->Icon(), inactiveColor, 0.25f);
        }
        Play("failboom");
        // Calls ShakePosition itself, since the end of the shake has to free the row. Shake
        // returns nothing and skips a hidden row, which would then stay busy.
        ShakePosition(&Host(), 1, 1, 10, 5)->OnComplete(Bind(this, [this] {
            ResetIcons();
            waitForRewind = false;
        }));
    }));
}

// With instant the durations are 0, which SetIsLit and Paint take as setting the value at once.
// counter is left alone, so starting the row anew needs Rewind too.
void StreakBonusView::ResetIcons(bool instant) {
    constexpr Vector3 dent(-0.1f, -0.1f, -0.1f);
    for (auto& icon : bonusIcons) {
        icon->SetIsLit(false, instant ? 0 : 0.25f);
        Paint(icon->Icon(), inactiveColor, instant ? 0 : 0.25f);
        Paint(icon->Circle(), inactiveColor, instant ? 0 : 0.25f);
        PunchScale(icon->IconObject(), dent, instant ? 0 : 0.4f, 0, 0);
    }
    const float seconds = instant ? 0 : 0.5f;
    Paint(backgroundImage, Color32(255, 255, 255, 170), seconds);
    PunchScale(&backgroundImage->Host(), dent, seconds, 0, 0);
}

void StreakBonusViewManager::Describe(TypeBuilder<StreakBonusViewManager>& type) {
    type.Field("streakBonusViewPrefab", &StreakBonusViewManager::streakBonusViewPrefab)
        .Field("content", &StreakBonusViewManager::content)
        .Refers(&StreakBonusViewManager::bonusViews);
}

std::vector<Ref<StreakBonusView>> StreakBonusViewManager::Views() { return Living(Self()->bonusViews); }

Ref<StreakBonusView> StreakBonusViewManager::CreateView(std::string id, std::string descriptionToken,
                                                        Ref<Sprite> icon) {
    auto manager = Self();
    auto view = Instantiate(manager->streakBonusViewPrefab, &manager->content->Host());
    view->SetUp(std::move(id), std::move(descriptionToken), std::move(icon));
    manager->bonusViews.push_back(view);
    return view;
}

// With equal identifiers the row made first wins, as CreateView doesn't look for duplicates.
Ref<StreakBonusView> StreakBonusViewManager::TryGetView(std::string_view id) {
    for (auto& view : Views())
        if (view->Identifier() == id) return view;
    return {};
}

// A busy row is left out entirely and keeps its total, as Rewind returns before it gets that far.
void StreakBonusViewManager::RewindAndResetAll() {
    for (auto& view : Views()) view->Rewind(false, true);
}

void StreakBonusViewManager::ShowAll(const std::vector<std::string>& excludeList) {
    for (auto& view : Views())
        view->Host().SetActive(std::ranges::find(excludeList, view->Identifier()) == excludeList.end());
}

void StreakBonusViewManager::ClearAll() {
    if (auto& content = Self()->content) // none before a scene has brought its manager
        for (auto& row : std::vector(content->Host().Children())) Destroy(row);
    Self()->bonusViews.clear();
}

void StreakBonusViewManager::SetQuietMode(bool quiet) {
    for (auto& view : Views()) view->SetQuietMode(quiet);
}

// A failure under way doesn't count, only a celebration.
bool StreakBonusViewManager::IsWaitingForBling() {
    return std::ranges::any_of(Views(), [](auto& view) { return view->WaitForBling(); });
}

}
