#pragma once

#include "engine/ui/Button.h"
#include "gui/panels/ObservablePanel.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/framework/RequestCachingHandler.h"

namespace merivo {

/// What panels for all kinds of elements do alike.
class MinigamePanelBase : public ObservablePanel, public IMinigameContext, public IMinigamePlayer {
    TYPE(MinigamePanelBase, ObservablePanel)
    static void Describe(TypeBuilder<MinigamePanelBase>& type);

public:
    /// Which panels play an element: those of the layout that it is marked with.
    enum class MinigameLayout { Default = 0, BigImageLayout = 1, CustomLayout = 2 };
    enum class SoundOnStart { Default = 0, Off = 1, Bubbles = 2 };

    Ref<ISupervisedPanel> Panel() const override { return Supervised(); }
    MinigameStage Stage() const override { return MinigameStage::Panels; }
    /// What it plays now; none otherwise.
    virtual Ref<MinigameElementBase> AnyCurrentElement() const = 0;
    /// Ends the element that is played.
    virtual void ForceQuit() = 0;
    /// Whether an element is marked for this layout, or for none and this is the default one.
    bool LayoutFilterGeneric(const MinigameElementBase& element) const;

protected:
    /// Who overrides these calls them.
    void Enabled() override;
    void Disabled() override;
    void OnDestroyed() override;
    virtual void OnAwake() {}
    void ShowInternal(Transition transition) override;

    virtual void Subscribe();
    virtual void Suspend();

    void PlayStartSound() const;
    static void PlaySound(const std::string& clipName);

    /// Does nothing when the element is over by then.
    void Later(double seconds, std::function<void()> action);
    /// The next click on it; none that comes when the element is over.
    void OnNextClick(const Ref<Button>& button, std::function<void()> action);
    /// Shows the button's parent, and goes on when it was clicked; without a button after a while.
    void WhenContinued(const Ref<Button>& button, double secondsWithoutButton, std::function<void()> action);
    static void ShowContinue(const Ref<Button>& button, bool isShown);
    /// What waits from here on belongs to a new element.
    void BeginRequest() { request++; }

    MinigameLayout layout = MinigameLayout::Default;
    SoundOnStart soundOnStart = SoundOnStart::Default;

private:
    void Created() final;
    virtual void UseLayoutFilter() = 0;
    /// Runs it only while the present element is played.
    Action<> ForThisRequest(std::function<void()> action);

    int request = 0;
};

/// Base of the panels that play elements of one kind. `Minigamer` asks for somebody who does, and of those on its stage
/// the panel that was enabled longest ago takes the element. It fills itself, shows itself, and gives the result once;
/// whoever gets that hides it.
///
///     class CodePanel : public MinigameHandlerPanel<CodeInputMinigameElement> { … };
///     void CodePanel::OnPopulate(const Ref<CodeInputMinigameElement>& element) { … }
///     … Finish(100);
template <class T>
class MinigameHandlerPanel : public MinigamePanelBase {
    TYPE(MinigameHandlerPanel, MinigamePanelBase)
    static void Describe(TypeBuilder<MinigameHandlerPanel>& type) {
        type.Refers(&MinigameHandlerPanel::currentElement)
            .Refers(&MinigameHandlerPanel::resultPromise)
            .Refers(&MinigameHandlerPanel::typedRequestHandler)
            .Refers(&MinigameHandlerPanel::genericRequestHandler);
    }

public:
    using Result = Minigamer::Result;
    template <class Input>
    using Filter = std::function<bool(const Ref<Input>&)>;

    const Ref<T>& CurrentElement() const { return currentElement; }
    Ref<MinigameElementBase> AnyCurrentElement() const final { return currentElement; }
    bool CanPlay(const Ref<MinigameElementBase>& element) const override {
        return As<T>(element) && ShouldHandleFilterGeneric(element);
    }

    void ForceQuit() override { Finish(0, true); }

    // Which requests it takes: those for its layout, until somebody says otherwise once it was created.
    Filter<MinigameElementBase> requestFilterOverrideGeneric;
    Filter<T> requestFilterOverride;
    virtual bool ShouldHandleFilter(const Ref<T>& input) {
        return !requestFilterOverride || requestFilterOverride(input);
    }
    bool ShouldHandleFilterGeneric(const Ref<MinigameElementBase>& input) const {
        return !requestFilterOverrideGeneric || requestFilterOverrideGeneric(input);
    }

    /// Fills the panel, shows it, and promises the result.
    virtual Promise<Result> HandleRequest(const Ref<T>& element) {
        resultPromise = Promise<Result>().OwedBy(this);
        auto promise = resultPromise;
        Populate(element);
        if (promise.IsPending()) Show(); // else it was over before it began
        return promise;
    }
    /// Whether an element can be played here. The error says why not, and is empty otherwise.
    virtual bool ValidateElement(const Ref<T>& element, std::string& error) {
        error = element ? "" : "Null element";
        return error.empty();
    }
    virtual void OnPopulate(const Ref<T>& element) = 0;

    /// Makes the panel ready for an element. Throws when it is invalid.
    void Populate(const Ref<T>& element) {
        if (!element) throw ArgumentNullException("element");
        if (std::string error; !ValidateElement(element, error)) {
            error = "Element invalid: " + error;
            Console::Error(error, this);
            Console::Log("This is " + element->GetType().Name() + " " + element->Whereabouts() + ".");
            throw InvalidMinigameElementException(error);
        }
        PlayStartSound();
        BeginRequest();
        currentElement = element;
        OnPopulate(element);
    }

    /// The end of the element. Only the first result of a request counts.
    void OnResultReady(const Result& result) {
        if (auto promise = std::exchange(resultPromise, nullptr)) promise.Resolve(result);
    }

protected:
    Promise<Result> resultPromise = nullptr; ///< of the present element

    void Finish(float correctPercent, bool isForceQuit = false) {
        if (currentElement)
            OnResultReady(New<MinigameElementResultOf<T>>(this, currentElement, correctPercent, isForceQuit));
    }

    void Subscribe() override {
        MinigamePanelBase::Subscribe();
        if (!typedRequestHandler) {
            typedRequestHandler =
                New<Handler<T>>(Bind<&MinigameHandlerPanel::TypedRequestHandler>(this), [this](const Ref<T>& input) {
                    return !IsBusy() && Minigamer::IsPlayedOn(Stage(), input) && ShouldHandleFilter(input);
                });
            genericRequestHandler = New<Handler<MinigameElementBase>>(
                Bind<&MinigameHandlerPanel::GenericRequestHandler>(this),
                [this](const Ref<MinigameElementBase>& input) {
                    return !IsBusy() && Minigamer::IsPlayedOn(Stage(), input) && CanPlay(input);
                });
        }
        typedRequestHandler->Enlist();
        genericRequestHandler->Enlist();
    }
    void Suspend() override {
        MinigamePanelBase::Suspend();
        if (!typedRequestHandler) return;
        typedRequestHandler->Suspend();
        genericRequestHandler->Suspend();
    }

private:
    void UseLayoutFilter() final {
        requestFilterOverride = requestFilterOverrideGeneric = [this](const Ref<MinigameElementBase>& input) {
            return LayoutFilterGeneric(*input);
        };
    }

    template <class Input>
    using Handler = RequestCachingHandler<Ref<Input>, Result>;

    bool IsBusy() const { return typedRequestHandler->HasRequest() || genericRequestHandler->HasRequest(); }

    void TypedRequestHandler(const Ref<IReplyRequest<Ref<T>, Result>>& request) { Answer(request, request->Input()); }
    void GenericRequestHandler(const Ref<IReplyRequest<Ref<MinigameElementBase>, Result>>& request) {
        Answer(request, As<T>(request->Input()));
    }
    template <class Request>
    void Answer(const Request& request, const Ref<T>& element) {
        HandleRequestInternal(element).Then([request](const Result& result) { request->Complete(result); },
                                            [request](const std::exception_ptr& reason) { request->Fail(reason); });
    }

    Promise<Result> HandleRequestInternal(const Ref<T>& element) {
        Promise<Result> result;
        try {
            result = HandleRequest(element);
        } catch (...) {
            result.Reject(std::current_exception());
        }
        // Before the request is answered: whoever asked may ask for the next element at once.
        auto end = [this] {
            BeginRequest();
            resultPromise = nullptr;
        };
        result.Then(
            this,
            [this, end](const Result&) {
                end();
                currentElement = nullptr;
            },
            [this, end](const std::exception_ptr& failure) {
                end();
                const bool isLogged = HandleAs<InvalidMinigameElementException>(failure, [](auto&) {});
                if (!isLogged) Console::Exception(failure, this);
            });
        return result;
    }

    Ref<T> currentElement;
    Ref<Handler<T>> typedRequestHandler;
    Ref<Handler<MinigameElementBase>> genericRequestHandler;
};

}
