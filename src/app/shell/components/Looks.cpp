/*
 * Adjusts interface objects while the app runs: a panel follows the safe area, pictures get room
 * in a layout, slide dots, switches and scores are animated, links in rich text can be seen,
 * clicked and reached by keys, and a key combination toggles a canvas. The components don't call
 * one another; they work on neighbours found with GetComponent or on references registered in
 * Describe. Some react to events they subscribe to early, others poll in Update. Theme colours may
 * arrive late, so the slide dots and the switch paint again once ThemeColors has been set.
 */
#include "app/shell/components/Looks.h"

#include "app/shell/overlays/UiManager.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/resources/Resources.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Touchable.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Enums.h"
#include "foundation/logging/Log.h"
#include "services/backend/DataStore.h"
#include "ui/components/GraphicTweens.h"
#include "ui/styling/ThemeColors.h"

namespace merivo {

void SafeAreaScaler::Describe(TypeBuilder<SafeAreaScaler>& type) { type.Needs<UiRect>(); }

Rect SafeAreaScaler::GetSafeArea() { return Screen::SafeArea(); }

// Runs at creation and in every Update, so it returns early unless the area has changed. Anchors
// are fractions of the screen: an area with y=100 and h=1800 on a height of 2000 gives anchors
// from 0.05 to 0.95.
void SafeAreaScaler::Apply() {
    Rect area = GetSafeArea();
    Vector2 screen = Screen::Size();
    // A screen without extent would mean a division by zero. The area isn't stored in that case,
    // so the next Update tries again.
    if (area == lastSafeArea || screen.x <= 0 || screen.y <= 0) return;
    lastSafeArea = area;
    auto& panel = *Host().Rect();
    panel.SetAnchorMin(Vector2{area.x, area.y} / screen);
    panel.SetAnchorMax(Vector2{area.x + area.width, area.y + area.height} / screen);
    std::vector<std::string> arguments{Name()};
    for (float value : {area.x, area.y, area.width, area.height, screen.x, screen.y})
        arguments.push_back(Value(value).ToText());
    Console::Log(
        CompositeFormat("New safe area applied to {0}: x={1}, y={2}, w={3}, h={4} on full extents w={5}, h={6}",
                        arguments),
        this);
}

void SpriteLayoutFitter::Describe(TypeBuilder<SpriteLayoutFitter>& type) {
    type.Field("layoutDimension", &SpriteLayoutFitter::layoutDimension);
}

// Measures the rectangle once and derives the missing side from the texture's proportions. With a
// 400 by 200 texture the aspect is 2: a width of 300 asks for a height of 150, and a height of 100
// asks for a width of 200.
void SpriteLayoutFitter::Started() {
    auto texture = GetComponent<Graphic>()->GetTexture();
    auto element = GetComponent<LayoutElement>();
    // The lower bound of 1 keeps a texture without height from causing a division by zero.
    float aspect = texture->Size().x / std::max(texture->Size().y, 1.0f);
    Vector2 size = Host().Rect()->Size();
    if (layoutDimension == LayoutDimension::Height) element->SetPreferredSize(Axis::Vertical, size.x / aspect);
    else if (layoutDimension == LayoutDimension::Width) element->SetPreferredSize(Axis::Horizontal, aspect * size.y);
    else ThrowUnknown("dimension", layoutDimension);
    element->SetFlexibleSize(Axis::Horizontal, 0);
}

void SlideShowIndicators::Describe(TypeBuilder<SlideShowIndicators>& type) {
    type.Implements<IInitializable>()
        .Field("slideShow", &SlideShowIndicators::slideShow)
        .Field("indicatorTemplate", &SlideShowIndicators::indicatorTemplate)
        .Refers(&SlideShowIndicators::indicators);
}

// Subscribes apart from Started, so a slide may change before there are dots. HandleSlideChanged
// then only remembers the index, and Started paints it.
void SlideShowIndicators::Initialize() {
    slideShow->OnSlideIndexChangedEvent().Subscribe(Bind<&SlideShowIndicators::HandleSlideChanged>(this));
}

void SlideShowIndicators::HandleSlideChanged(int index) {
    activeIndex = index;
    if (isInitialized) SetActiveIndex(index);
}

void SlideShowIndicators::Started() {
    // The template serves only as a model. Copies of it start out inactive too, so each one is
    // switched on by itself.
    indicatorTemplate->Host().SetActive(false);
    for (int i = 0; i < slideShow->SlideCount(); i++) {
        indicators.push_back(Instantiate(indicatorTemplate, indicatorTemplate->Host().Parent()));
        indicators.back()->Host().SetActive(true);
    }
    // The index is still -1 if no slide has been announced, and then no dot is lit.
    SetActiveIndex(activeIndex);
    isInitialized = true;
    // Without a theme, the dot that counts can't be seen.
    if (!ThemeColors::HasBeenSet())
        Execute::OnCondition(&ThemeColors::HasBeenSet, Bind(this, [this] { SetActiveIndex(activeIndex); }));
}

void SlideShowIndicators::SetActiveIndex(int index) {
    for (int i = 0; auto& dot : indicators) {
        bool isActive = i++ == index;
        dot->SetColor(isActive ? ThemeColors::Primary() : Color(0.7f, 0.7f, 0.7f, 1));
        Vector3 scale = Vector3{1, 1, 1} * (isActive ? 1.5f : 1);
        Ref<SceneObject> object = &dot->Host();
        // In a hidden hierarchy the scale is set at once; a tween is used only where the dots can
        // be seen.
        if (Host().IsActiveInHierarchy())
            Tweens::To(object, &SceneObject::LocalScale, &SceneObject::SetLocalScale, scale, 0.1f);
        else object->SetLocalScale(scale);
    }
}

void Switch::Describe(TypeBuilder<Switch>& type) {
    type.Field("pin", &Switch::pin)
        .Field("background", &Switch::background)
        .Refers(&Switch::toggle)
        .Refers(&Switch::currentTween);
}

void Switch::Created() {
    toggle = GetComponent<Toggle>();
    toggle->Changed().Subscribe(Bind<&Switch::SetSwitch>(this));
    // Paints the first state, as Changed reports only later changes and the colour for "on" comes
    // from the theme.
    Execute::OnCondition(&ThemeColors::HasBeenSet, Bind(this, [this] { SetSwitch(toggle->IsOn()); }));
}

Color Switch::GetColor(bool isOn) { return isOn ? ThemeColors::Primary() : Color(0.63f, 0.63f, 0.63f, 1); }

// Slides the pin and recolours the ground together. It is called for each change of the toggle and
// once when the theme is there.
void Switch::SetSwitch(bool isOn) {
    // A quick second change would otherwise leave two tweens pulling the same pin in different
    // directions.
    if (currentTween) currentTween->Kill();
    float width = background->Rect().Size().x;
    if (width <= 0) width = 128;
    // With a width of 128 and a pin 40 wide, "on" puts the pin at 128 - 40 - 8 = 80 and "off" puts
    // it at 8.
    float x = isOn ? width - pin->Size().x - SidePadding : SidePadding;
    auto sequence = Tweens::Sequence(this);
    sequence->Append(Tweens::To<float>(
        pin, [pin = pin.Get()] { return pin->AnchoredPosition().x; },
        [pin = pin.Get()](float value) {
            // The place is read anew at each step, so that only x is animated and y stays as
            // others set it.
            auto place = pin->AnchoredPosition();
            place.x = value;
            pin->SetAnchoredPosition(place);
        },
        x, TweenTime));
    sequence->Join(Tweens::To(background, &Graphic::GetColor, &Graphic::SetColor, GetColor(isOn), TweenTime));
    currentTween = sequence;
}

void TextBlinkEffect::Describe(TypeBuilder<TextBlinkEffect>& type) {
    type.Field("blinkColor", &TextBlinkEffect::blinkColor)
        .Field("punchScale", &TextBlinkEffect::punchScale)
        .Field("punchDuration", &TextBlinkEffect::punchDuration)
        .Refers(&TextBlinkEffect::localTextMesh)
        .Method("DoBlink", &TextBlinkEffect::DoBlink);
}

void TextBlinkEffect::Created() {
    localTextMesh = GetComponent<RichTextUi>();
    // Taken once, before a blink can change the colour, so that each blink ends in the original
    // one.
    if (localTextMesh) defaultColor = localTextMesh->GetColor();
}

void TextBlinkEffect::DoBlink() {
    // Calls during a running punch are ignored. Otherwise punches would pile up on a scale that is
    // already enlarged. The flag falls when the punch completes.
    if (std::exchange(inScoreAnimation, true)) return;
    if (localTextMesh) {
        localTextMesh->SetColor(blinkColor);
        Tweens::To(localTextMesh, &Graphic::GetColor, &Graphic::SetColor, defaultColor, punchDuration);
    }
    PunchScale(&Host(), punchScale, punchDuration, 2, 0.1f)->OnComplete(Bind(this, [this] {
        inScoreAnimation = false;
    }));
}

void HyperlinkCatcher::Describe(TypeBuilder<HyperlinkCatcher>& type) { type.Refers(&HyperlinkCatcher::keyPlaces); }

void HyperlinkCatcher::Created() { RichTextUi::TextRebuilt().Subscribe(Bind<&HyperlinkCatcher::HandleRebuilt>(this)); }

void HyperlinkCatcher::HandleRebuilt(const Ref<RichTextUi>& text) {
    // TextRebuilt is shared by all rich texts, so those on other objects are filtered out here.
    if (&text->Host() != &Host()) return;
    StyleLinks();
    hasMoved = true;
}

// Lays one focusable object over each link. It runs once after a rebuild, however many rebuilds
// came since the last Update.
void HyperlinkCatcher::Update() {
    if (!std::exchange(hasMoved, false)) return;
    const Ref<RichTextUi> text = GetComponent<RichTextUi>();
    auto& links = text->GetLayout().Links();
    // Places are only added and are used again later; the loop below hides those beyond the
    // present number of links.
    while (keyPlaces.size() < links.size()) {
        auto place = SceneObject::Create("Link", &Host());
        place->AddComponent<LayoutElement>()->SetIgnoresLayout(true);
        place->AddComponent<KeysOnDemand>();
        auto mark = Instantiate(Resources::Load<SceneObject>("Templates/UI/Focus"), place.Get());
        place->AddComponent<Touchable>()->SetFocusMark(mark->GetComponent<Graphic>());
        keyPlaces.push_back(place->Rect());
    }
    for (size_t i = 0; i < keyPlaces.size(); i++) {
        // A surplus place, or a link without visible characters, has no boxes and is switched off.
        // Of several boxes the first is used.
        auto boxes = i < links.size() ? text->GetLayout().Boxes(links[i].characters) : std::vector<Rect>();
        keyPlaces[i]->Host().SetActive(!boxes.empty());
        if (boxes.empty()) continue;
        keyPlaces[i]->SetAnchorMin(text->Rect().Pivot());
        keyPlaces[i]->SetAnchorMax(text->Rect().Pivot());
        keyPlaces[i]->SetSizeDelta(boxes.front().Size());
        keyPlaces[i]->SetLocalPosition(Vector3(boxes.front().Center()));
    }
}

// Wraps each complete link in colour and underline. Links that already have both wrappers are
// copied as they are, so running it again after its own SetText changes nothing.
void HyperlinkCatcher::StyleLinks() {
    static constexpr std::string_view before = "<color=blue><u>", after = "</u></color>", close = "</link>";
    auto text = GetComponent<RichTextUi>();
    if (!text) return;
    std::string styled;
    std::string_view rest = text->GetText();
    while (true) {
        size_t start = rest.find("<link");
        size_t end = start == rest.npos ? rest.npos : rest.find(close, start);
        // A link that is never closed ends the search; the rest of the text is appended unchanged
        // below.
        if (end == rest.npos) break;
        end += close.size();
        bool isStyled = rest.substr(0, start).ends_with(before) && rest.substr(end).starts_with(after);
        styled += rest.substr(0, start);
        if (!isStyled) styled += before;
        styled += rest.substr(start, end - start);
        if (!isStyled) styled += after;
        rest.remove_prefix(end);
    }
    text->SetText(styled += rest);
}

/// Whether all that no address can have as it is was escaped.
static bool IsWellFormed(std::string_view address) {
    static constexpr std::string_view refused = "\"<>\\^`{|}\x7f", hexDigits = "0123456789abcdefABCDEF";
    // Control characters and the space are refused. The test for zero or more keeps bytes above
    // 0x7f from counting as control characters where char is signed.
    auto isRefused = [](char sign) { return (sign >= 0 && sign <= ' ') || refused.find(sign) != refused.npos; };
    if (std::ranges::any_of(address, isRefused)) return false;
    for (size_t at = address.find('%'); at != address.npos; at = address.find('%', at + 1)) {
        // Two hex digits must follow each percent sign: "a%20b" passes, while "50%" leaves an
        // empty code and fails, as does "%2G".
        auto code = address.substr(at + 1, 2);
        if (code.size() < 2 || code.find_first_not_of(hexDigits) != code.npos) return false;
    }
    return true;
}

void HyperlinkCatcher::OnPointerClick(PointerData& data) {
    auto text = GetComponent<RichTextUi>();
    // Without a text, or with no link under the pointer, the index is negative and the click does
    // nothing.
    int link = text ? text->FindLink(data.pressPosition, data.pressCamera.Get()) : -1;
    if (link >= 0 && IsWellFormed(text->Link(link).id))
        UiManager::RequestWebPage(text->Link(link).id, UiManager::RedirectAddress());
}

void UiHider::Describe(TypeBuilder<UiHider>& type) { type.Field("canvas", &UiHider::canvas); }

void UiHider::Update() {
    // Works only with the content of the test server, so learners can't lose their interface by
    // these keys.
    if (DataStore::Server() == ContentServer::Test && Input::Held(Key::LeftControl) && Input::Held(Key::LeftShift) &&
        Input::Down("r"))
        canvas->SetEnabled(!canvas->IsEnabled());
}

}
