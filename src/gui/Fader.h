#pragma once

#include "binding/scene/TemplateSingleton.h"
#include "engine/math/Color.h"
#include "engine/promises/Promise.h"

namespace merivo {

class CanvasGroup;
class Image;
class Text;

/// What a fade is rejected with when another one takes its place.
MERIVO_EXCEPTION(FadeCancelledException, "The fade was cancelled.");

/// A cover over the whole screen, with a title on it. `FadeOut` closes it, `FadeIn` opens it again. Their promises
/// resolve in a frame of their own, after everything has its final colour. Whoever asks for what is under way already
/// gets the same promise.
///
///     Fader::FadeOut(0.5f, "The next morning").Then(this, [this] { MoveOn(); });
class Fader final : public TemplateSingleton<Fader> {
    TYPE(Fader, TemplateSingleton<Fader>)
    static void Describe(TypeBuilder<Fader>& type);

public:
    struct Defaults {
        static constexpr float FadeDuration = 0.2f;
        static constexpr Color FadeOutColor = Color::Black(), FadeInColor = Color::Black();
        static constexpr Color TitleColor = Color::White();
        static constexpr float TitleDisplayTime = 0.2f, TitleFadeDuration = 0.2f;
    };

    /// The promises of one that is taken away are rejected as cancelled.
    class IQueuedTitle {
        INTERFACE(IQueuedTitle)
        virtual const Promise<>& WhenShown() const = 0;
        virtual const Promise<>& WhenHidden() const = 0;
    };

    /// A text that comes, stays for its time and goes.
    class Title final : public Shared, public IQueuedTitle {
        TYPE(Title, Shared)
    public:
        explicit Title(std::string title, float displayTime = Defaults::TitleDisplayTime,
                       Color color = Defaults::TitleColor, float textFadeTime = Defaults::TitleFadeDuration)
            : title(std::move(title)), displayTime(displayTime), color(color), textFadeTime(textFadeTime) {}

        const Promise<>& WhenShown() const override { return onShown; }
        const Promise<>& WhenHidden() const override { return onHidden; }

        const std::string title;
        const float displayTime;
        const Color color;
        const float textFadeTime;

    private:
        friend class Fader;
        void Abort() const;
        Promise<> onShown, onHidden;
    };

    /// Takes away all titles, and shows this one if there is one. The cover is opaque in the end, whatever the alpha of
    /// the colour.
    static Promise<> FadeOut(float duration = Defaults::FadeDuration, std::optional<std::string> titleText = {},
                             Color toColor = Defaults::FadeOutColor, std::optional<Color> fromColor = {});
    /// Leaves titles alone.
    static Promise<> FadeIn(float duration = Defaults::FadeDuration, Color toColor = Defaults::FadeInColor,
                            std::optional<Color> fromColor = {});
    /// Also when it covers the screen only in part.
    static bool IsFadedOut();
    static bool IsInProgress();

    static Promise<> SetTitle(std::string title, Color color = Defaults::TitleColor,
                              float textFadeTime = Defaults::TitleFadeDuration);
    static Promise<> HideTitle();
    /// Those that wait, too.
    static void ClearTitles();
    /// In place of the present one.
    static Ref<IQueuedTitle> QueueTitle(std::string title, float duration);
    static Ref<IQueuedTitle> QueueTitle(const Ref<Title>& title);
    /// One after the other, in place of all others; resolves when the last one is gone.
    static Promise<> QueueTitles(const std::vector<Ref<Title>>& titles);
    static Promise<> QueueTitles(const std::vector<std::pair<std::string, float>>& titles);
    static std::string TitleText();
    static void SetTitleText(std::string value);

protected:
    void Initialize() override {}
    void OnAwake() override;
    void OnDestroyed() override;
    void Update() override { Deliver(); }
    void LateUpdate() override { Deliver(); }

private:
    /// A way to a colour and an alpha.
    struct Fade {
        Promise<> promise;
        float targetAlpha;
        Color targetColor;
        bool LeadsTo(float alpha, Color color) const;
        void Cancel() const;
    };
    struct Settled {
        Promise<> promise;
        std::exception_ptr error;
    };

    void MakeCanvas();
    void MakeTitle();
    Promise<> FadeTo(float duration, float alpha, Color toColor, std::optional<Color> fromColor);
    Promise<> Begin(float duration, float alpha, Color color);
    void End(const Fade& fade, const std::exception_ptr& error);
    /// Settles what has ended, outside of the tweens' own turn.
    void Deliver();

    Promise<> ShowTitle(std::string title, Color color, float seconds);
    void Enqueue(const Ref<Title>& title);
    void Activate(const Ref<Title>& title);
    void Hide(const Ref<Title>& title);
    void AbortCurrentTitle();
    void AbortTitles();

    bool startFadedOut = false;
    Ref<CanvasGroup> canvasGroup;
    Ref<Text> textComponent;
    Ref<Image> imageComponent;
    std::optional<Fade> currentFade;
    std::vector<Settled> settledFades;
    Ref<Title> currentTitle;
    std::vector<Ref<Title>> queuedTitles;
};

}
