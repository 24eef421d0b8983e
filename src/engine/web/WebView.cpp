/*
 * Runs a browser for a view and shows its frames in a raw image. Input goes one way: the page
 * object turns pointer and key events into messages in the browser's pixels, and the view passes
 * them on through Tell. News comes the other way: StepAll steps the open views, Step drains the
 * browser's messages, and Hear turns them into pixels of a texture or events. Load starts the
 * browser when there is none, and without one Tell drops its message. Listeners run in the middle
 * of this and may destroy the view, so a reference to it is checked before going on.
 */
#include "engine/web/WebView.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/RenderTexture.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/time/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Selectable.h"
#include "engine/web/WebBrowser.h"
#include "engine/web/WebTypes.h"

namespace merivo {

/// What the learner sees and touches of a page.
class WebPage final : public Selectable, public IDrag, public IPotentialDrag, public IScroll {
    TYPE(WebPage, Selectable)
    static void Describe(TypeBuilder<WebPage>& type) { type.Refers(&WebPage::view); }

public:
    // Set by SetReferenceRect as soon as the page is made, because the handlers below use it
    // without a check.
    Ref<WebView> view;

    /// The mouse over it, which tells of itself only when it is pressed.
    void Follow() {
        // Compares with the place told last, so a mouse that rests sends nothing.
        if (!IsHovered() || !Input::HasMouse() || position == Input::PointerPosition()) return;
        position = Input::PointerPosition();
        Send(WebMessage::Move, position);
    }

    void OnPointerDown(PointerData& data) override {
        Selectable::OnPointerDown(data);
        // Ids from 0 up are fingers; below 0 it is the mouse.
        Send(data.id >= 0 ? WebMessage::TouchDown : WebMessage::Press, data);
    }
    void OnPointerUp(PointerData& data) override {
        Selectable::OnPointerUp(data);
        Send(data.id >= 0 ? WebMessage::TouchUp : WebMessage::Release, data);
    }
    void OnPointerExit(PointerData& data) override {
        Selectable::OnPointerExit(data);
        // A finger needs no Leave: its touch ends with TouchUp.
        if (data.id < 0) view->Tell({WebMessage::Leave});
    }
    // Without the threshold small movements reach the page too, instead of being held back until
    // they count as a drag.
    void OnPotentialDrag(PointerData& data) override { data.usesDragThreshold = false; }
    void OnDrag(PointerData& data) override { Send(data.id >= 0 ? WebMessage::TouchMove : WebMessage::Move, data); }
    void OnScroll(PointerData& data) override {
        // Scrolling is sent in whole numbers, so parts of a notch survive as hundredths: 1.5
        // notches become 150.
        auto hundredths = [](float notches) { return static_cast<int>(std::lround(notches * 100)); };
        Send(WebMessage::Scroll, data.position, hundredths(data.scroll.x), hundredths(data.scroll.y));
    }
    void OnSelect() override {
        Selectable::OnSelect();
        view->Tell({WebMessage::Focus, 1});
    }
    void OnDeselect() override {
        Selectable::OnDeselect();
        view->Tell({WebMessage::Focus, 0});
    }

    bool KeepsTab() const override { return true; }
    // Works on a copy of the strokes, and looks before each one whether the page still exists:
    // Escape or a listener of keyCode can destroy it, and the remaining strokes are then dropped.
    bool TakeKeys() override {
        Ref<WebPage> self(this);
        for (auto& stroke : std::vector(Input::KeyStrokes().begin(), Input::KeyStrokes().end())) {
            if (!self) return true;
            Take(stroke);
        }
        return true;
    }

private:
    void Send(WebMessage::Kind kind, const PointerData& data) {
        // The mouse sends 0 for left, 1 for right and 2 for any other button; a touch sends the
        // finger's id in the same place.
        int button = data.button == MouseButton::Left ? 0 : data.button == MouseButton::Right ? 1 : 2;
        Send(kind, data.position, data.id >= 0 ? data.id : button);
    }
    // Turns a point of the screen into a pixel of the page, by its share of the rectangle. The
    // rectangle counts y upwards and the page downwards, hence 1 - share.y. With a browser of 800
    // by 600, a point a quarter in from the left and a quarter up from the bottom becomes 200,
    // 450. Nothing is sent when the point can't be mapped or no browser runs.
    void Send(WebMessage::Kind kind, Vector2 at, int c = 0, int d = 0) {
        auto* camera = GetComponent<RawImage>()->GetCanvas()->ViewCamera().Get();
        auto point = Host().Rect()->ScreenToLocal(at, camera);
        if (!point || !view->browser) return;
        auto rect = Host().Rect()->Rect();
        Vector2 share = (*point - Vector2{rect.x, rect.y}) / rect.Size();
        view->Tell({kind, static_cast<int>(share.x * static_cast<float>(view->browser->Width())),
                    static_cast<int>((1 - share.y) * static_cast<float>(view->browser->Height())), c, d});
    }

    // The order decides: text is typed as it is, then listeners hear of the key, then Escape and
    // paste are handled, and what is left goes out as a key symbol if it has one.
    void Take(const KeyStroke& stroke) {
        if (!stroke.text.empty()) return view->Tell({.kind = WebMessage::Type, .text = stroke.text});
        // The window system's numbers for keys
        static constexpr std::pair<Key, int> symbols[] = {
            {Key::Return, 0xff0d},  {Key::KeypadEnter, 0xff8d}, {Key::Tab, 0xff09},  {Key::Backspace, 0xff08},
            {Key::Delete, 0xffff},  {Key::Up, 0xff52},          {Key::Down, 0xff54}, {Key::Left, 0xff51},
            {Key::Right, 0xff53},   {Key::Home, 0xff50},        {Key::End, 0xff57},  {Key::PageUp, 0xff55},
            {Key::PageDown, 0xff56}};
        // Strokes with text have returned above, so listeners don't hear of those.
        view->keyCode.Invoke(static_cast<int>(stroke.key));
        if (stroke.key == Key::Escape) return view->AskToClose();
        if (stroke.withControl && stroke.key == Key::V)
            return view->Tell({.kind = WebMessage::Type, .text = Clipboard::Text()});
        // Shift is 1 and Control 2, so both together are 3.
        int modifiers = (stroke.withShift ? 1 : 0) | (stroke.withControl ? 2 : 0), symbol = 0;
        // A letter's symbol is its lower-case character: Control and C give 'a' + 2, which is 'c'.
        // This needs the keys A to Z to be numbered in a row.
        if (stroke.withControl && stroke.key >= Key::A && stroke.key <= Key::Z)
            symbol = 'a' + static_cast<int>(stroke.key) - static_cast<int>(Key::A);
        for (auto& [key, number] : symbols)
            if (key == stroke.key) symbol = number;
        if (symbol == 0) return;
        // One stroke stands for the whole key, so press and release go out together.
        view->Tell({WebMessage::KeyDown, symbol, modifiers});
        view->Tell({WebMessage::KeyUp, symbol, modifiers});
    }

    Vector2 position;
};

void WebView::Describe(TypeBuilder<WebView>& type) {
    type.Field("referenceRect", &WebView::frame)
        .Field("userAgent", &WebView::userAgent)
        .Refers(&WebView::page)
        .Refers(&WebView::texture)
        .Refers(&WebView::pageStarted)
        .Refers(&WebView::pageFinished)
        .Refers(&WebView::pageError)
        .Refers(&WebView::keyCode);
}

// Cuts at the first question mark or hash, whichever comes first: "/login?key=1#top" becomes
// "/login". Without either, the whole text stays.
std::string WebView::WithoutQuery(std::string_view url) { return std::string(url.substr(0, url.find_first_of("?#"))); }

// The page

namespace {
// Views that have tried to start a browser. They stay listed when it ends, until Free takes them
// out.
struct OpenViews {
    std::vector<Ref<WebView>> all;
};
PerRun<OpenViews> open;
}

void AddWebTypes() { Types::Add<WebView>(); }

void WebView::Load(const std::string& url) {
    // Has to come first, since Tell drops the message without a browser. If the start fails, the
    // load is dropped and the next step raises the error.
    Start();
    constexpr int patience = 30; // seconds until the first answer
    Tell({.kind = WebMessage::Load, .a = patience, .text = url});
}
void WebView::StopLoading() { Tell({WebMessage::Stop}); }
void WebView::ClearCookies() { Tell({WebMessage::ClearCookies}); }
void WebView::ClearCache() { Tell({WebMessage::ClearCache}); }

// Kept as well as told, so that Start can repeat it to a browser that begins later.
void WebView::SetUserAgent(std::string value) {
    userAgent = std::move(value);
    Tell({.kind = WebMessage::SetUserAgent, .text = userAgent});
}

void WebView::SetLanguage(std::string locale) {
    language = std::move(locale);
    Tell({.kind = WebMessage::SetLanguage, .text = language});
}

void WebView::Tell(const WebMessage& message) {
    if (browser) browser->Send(message);
}

// Does nothing while a browser runs. The page is made first, so that FitSize has a rectangle to
// measure, and the view is listed before the attempt, because a failure is told from Step, which
// only listed views get.
void WebView::Start() {
    if (browser) return;
    if (!frame && Host().Rect()) SetReferenceRect(Host().Rect());
    if (std::ranges::find(open->all, this, &Ref<WebView>::Get) == open->all.end()) open->all.emplace_back(this);
    try {
        browser = WebBrowser::Start();
        Tell({.kind = WebMessage::SetUserAgent, .text = userAgent});
        if (!language.empty()) Tell({.kind = WebMessage::SetLanguage, .text = language});
        FitSize();
        // The view may have been shown or hidden before there was a browser to tell.
        Tell({WebMessage::Visible, isShown});
    } catch (const InvalidOperationException& e) {
        browser = nullptr;
        whyNoBrowser = e.what(); // told in the next step, when callers are ready to hear it
    }
}

// The page object and the place in the list stay, so a later Load can start a new browser in the
// same view.
void WebView::End() {
    browser = nullptr;
    texture = nullptr;
    if (page) page->GetComponent<RawImage>()->SetTexture({});
}

// Pages load in views that never were active, too.
void WebView::Free() {
    if (open.Exists()) std::erase_if(open->all, [this](auto& view) { return view.Get() == this; });
    End();
    // The page lies under the reference rectangle, which can belong to another object, so it has
    // to be destroyed separately.
    if (page) Destroy(Ref<SceneObject>(&page->Host()));
}

// Its place

void WebView::SetReferenceRect(const Ref<UiRect>& value) {
    // Moves the page by building a new one. Browser and texture live on, so the last frame shows
    // at once in the new place. An empty value leaves the view without a page.
    frame = value;
    if (page) Destroy(Ref<SceneObject>(&page->Host()));
    page = nullptr;
    if (!frame) return;
    auto object = SceneObject::Create("[Page]", &frame->Host());
    auto image = object->AddComponent<RawImage>();
    if (texture) image->SetTexture(texture);
    FillParent(*object->Rect());
    object->AddComponent<CanvasGroup>()->SetAlpha(isShown ? 1 : 0);
    page = object->AddComponent<WebPage>();
    page->view = this;
    page->SetNavigationMode(NavigationMode::None);
    // White in every state and no fade time, so that hovering or pressing doesn't tint the page.
    page->SetColors({Color::White(), Color::White(), Color::White(), Color::White(), Color::White(), 0});
    object->SetActive(isShown);
    FitSize();
}

void WebView::TakeKeys() {
    if (page) page->Select();
}

void WebView::SetShown(bool value, float seconds) {
    if (!frame && Host().Rect()) SetReferenceRect(Host().Rect());
    // Remembered even without a page or browser: SetReferenceRect and Start read it when they make
    // them.
    isShown = value;
    Tell({WebMessage::Visible, value});
    if (!page) return;
    Ref<SceneObject> object(&page->Host());
    auto group = object->GetComponent<CanvasGroup>();
    // A fade-out still under way would switch the object off at its end, even though it has been
    // shown again since.
    Tweens::Kill(group);
    if (value) {
        object->SetActive(true);
        TakeKeys();
    }
    if (seconds <= 0) {
        group->SetAlpha(value ? 1 : 0);
        object->SetActive(value);
        return;
    }
    auto fade =
        Tweens::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, value ? 1.0f : 0.0f, seconds)->SetUnscaled();
    // The object stays active until it has faded. The callback holds the object and not the view,
    // which may be gone by then.
    if (!value) fade->OnComplete(Bind(object.Get(), [object] { object->SetActive(false); }));
}

// Gives the browser the size of the page in pixels of the screen: 400.4 wide at a scale of 1.5 is
// 600.6, so 601. It runs in every step while a browser is there, and resizes only when the rounded
// size differs.
void WebView::FitSize() {
    if (!browser || !page) return;
    auto canvas = page->GetComponent<RawImage>()->GetCanvas();
    if (!canvas) return;
    Vector2 size = page->Host().Rect()->Size() * canvas->ScaleFactor();
    int width = std::clamp(static_cast<int>(std::lround(size.x)), 1, 4096);
    int height = std::clamp(static_cast<int>(std::lround(size.y)), 1, 4096);
    if (width != browser->Width() || height != browser->Height()) browser->Resize(width, height, Screen::Density());
}

// What it tells

void WebView::StepAll() {
    if (!open.Exists()) return;
    // A copy, because listeners can start or destroy views and so change the list during the loop.
    for (auto& view : std::vector(open->all))
        if (view) Console::Guard(view, [&] { view->Step(); });
}

void WebView::Step() {
    // Empties the reason before listeners run, so it is told once and a listener that loads again
    // can leave a new one.
    if (!whyNoBrowser.empty()) return pageError.Invoke(-4, std::exchange(whyNoBrowser, {}));
    if (!browser) return;
    FitSize();
    if (page) page->Follow();
    Ref<WebView> self(this);
    // The copy keeps the browser alive through the loop. The loop ends when a listener has
    // destroyed the view or ended or replaced its browser; self is tested first, as the browser
    // can't be read from a destroyed view.
    auto present = browser; // listeners may end it
    for (WebMessage message; self && browser == present;) {
        auto result = present->Receive(message);
        if (result == WebChannel::Result::Nothing) return;
        if (result == WebChannel::Result::Gone) {
            // Ends before telling, so that a listener that calls Load gets a new browser; Start
            // would return early if the old one were still set.
            End();
            return pageError.Invoke(-3, "The web helper has ended.");
        }
        Hear(message);
    }
}

void WebView::Hear(const WebMessage& message) {
    switch (message.kind) {
        case WebMessage::Frame: {
            int width = browser->Width(), height = browser->Height();
            if (!texture) {
                texture = New<RenderTexture>(static_cast<float>(width), static_cast<float>(height));
                if (page) page->GetComponent<RawImage>()->SetTexture(texture);
            }
            // Taken follows only after the pixels have been handed over, since the program draws
            // into that same memory.
            texture->SetPixels(width, height, browser->Pixels());
            return Tell({WebMessage::Taken});
        }
        case WebMessage::Started:
            return pageStarted.Invoke(message.text);
        case WebMessage::Finished:
            return pageFinished.Invoke(message.a, message.text);
        case WebMessage::Failed:
            return pageError.Invoke(message.a, message.text);
        default:
            return;
    }
}

void WebView::AskToClose() {
    Ref<WebView> self(this);
    if (shouldClose && !shouldClose()) return;
    // The question itself may have destroyed the view.
    if (self) Destroy(self);
}

}
