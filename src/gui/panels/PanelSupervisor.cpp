/*
 * Keeps the panels by name and turns requests by name into calls on them. Showing and hiding share
 * one routine, which is driven by two tables of states and member pointers. It finds the panel,
 * compares its state with the wanted one, and then starts a transition, joins the one under way or
 * reports completion at once.
 */
#include "gui/panels/PanelSupervisor.h"

#include "engine/core/PerRun.h"
#include "foundation/execution/Execute.h"
#include "services/config/App.h"

namespace merivo {

using Panels = std::map<std::string, Ref<ISupervisedPanel>, std::less<>>;
// The key is the name that the object had when it was added. The transparent comparison lets a
// string view be looked up without making a string.
static PerRun<Panels> allPanels;

// An entry whose reference is empty counts as absent, so a new panel can take over its name.
static Ref<ISupervisedPanel> Find(std::string_view name) {
    auto known = allPanels->find(name);
    return known != allPanels->end() && known->second ? known->second : nullptr;
}

static bool Logs(DebugLevel level) { return Allow(App::GetDebugLevel(), level); }
static std::string Line(std::string_view text) {
    return std::string(PanelSupervisor::DebugName) + " => " + std::string(text);
}

// True only when the panel was entered. With a name already in use the first panel stays, whether
// the second is the same one or another.
bool PanelSupervisor::AddPanel(const Ref<ISupervisedPanel>& panel) {
    auto& object = panel->GetSceneObject();
    auto known = Find(object.Name());
    if (!known) {
        (*allPanels)[object.Name()] = panel;
        return true;
    }
    if (known == panel) {
        if (Logs(DebugLevel::Warning)) Console::Warning("Panel already registered: " + object.Name(), &object);
    } else if (Logs(DebugLevel::Error)) Console::Error("Already have panel with name: " + object.Name(), &object);
    return false;
}

void PanelSupervisor::RemovePanel(const Ref<ISupervisedPanel>& panel) {
    // Its object may have got another name since, and another panel may have the present one.
    std::erase_if(*allPanels, [&](auto& entry) { return entry.second == panel; });
}

void PanelSupervisor::RemoveAllPanels() { allPanels->clear(); }

// Looks for exactly this name, without the mobile version and without logging a miss.
bool PanelSupervisor::PanelExists(std::string_view panelName) { return IsAlive(Find(panelName)); }

// The plain name must be registered even where a mobile version exists. For "Shop", both "Shop"
// and "ShopMobile" give the second, but "ShopMobile" alone gives nothing.
Ref<ISupervisedPanel> PanelSupervisor::GetPanel(std::string_view panelName) {
    const std::string name(panelName);
    auto panel = Find(name);
    if (!panel) {
        if (Logs(DebugLevel::Error)) Console::Error(Line("Panel with name: " + name + " not found"));
        return {};
    }
    auto mobile = Find(name + "Mobile");
    if (!mobile) return panel;
    auto& object = mobile->GetSceneObject();
    if (Logs(DebugLevel::Info)) Console::Log(Line("Returning mobile version of panel: " + object.Name()), &object);
    return mobile;
}

// Asks the mobile version when there is one. A missing panel counts as not showing, but the lookup
// still logs an error.
bool PanelSupervisor::IsPanelShowing(std::string_view panelName) {
    auto panel = GetPanel(panelName);
    return panel && panel->IsShownOrInShowTransision();
}

namespace {

/// The two kinds of requests, by what they do.
struct Request {
    // In both tables, end is the state that a request leads to and running is the transition
    // towards it.
    std::string_view verb, progress;
    TransitionState end, running;
    IEngineEvent<>& (IPanelTransitionEvents::*completed)();
    void (ISupervisedPanel::*start)(Action<>, Transition);
    Promise<> (ISupervisedPanel::*promise)();

    /// None when there is no panel or nothing to do for it.
    Ref<ISupervisedPanel> FindPanel(std::string_view name) const {
        auto panel = PanelSupervisor::GetPanel(name);
        if (!panel && Logs(DebugLevel::Warning))
            Console::Warning(
                Line("Can't " + std::string(verb) + " " + std::string(name) + " panel, because it can't be found!"));
        return panel;
    }
    void LogStart(const ISupervisedPanel& panel) const {
        auto& object = panel.GetSceneObject();
        // Silent for a request that starts nothing, because the panel is already there or on its
        // way.
        if (panel.State() != end && panel.State() != running && Logs(DebugLevel::Info))
            Console::Log(Line(std::string(progress) + " panel: " + object.Name()), &object);
    }

    // A panel in the opposite transition is neither at the end nor running towards it, so the
    // request goes to the panel, which then has to turn around. When no panel is found, the
    // callback is never called.
    void Run(std::string_view name, Action<> onComplete, Transition transition) const {
        auto panel = FindPanel(name);
        if (!panel) return;
        // A second request joins the transition instead of starting it again; its callback hears
        // the completion once.
        if (panel->State() == running) {
            if (onComplete) (panel->Events().*completed)().AddOneTimeListener(std::move(onComplete));
        } else if (panel->State() == end) {
            // Nothing is left to wait for, so the callback runs before this call returns.
            onComplete();
        } else {
            LogStart(*panel);
            (panel.Get()->*start)(std::move(onComplete), transition);
        }
    }
    Promise<> Run(std::string_view name) const {
        if (auto panel = FindPanel(name)) {
            LogStart(*panel);
            // Read before the promise is asked for, because that call may itself start the
            // transition and the first caller would then look like a latecomer.
            const bool isUnderWay = panel->State() == running;
            auto done = (panel.Get()->*promise)();
            // The panel itself tells latecomers a frame later.
            if (isUnderWay) (panel->Events().*completed)().AddOneTimeListener([done] { done.Resolve(); });
            return done;
        }
        // The caller still gets a promise that fails, so code waiting on it doesn't hang. Marking
        // it as handled covers callers that ignore the result.
        auto missing = Promise<>::Rejected(KeyNotFoundException("There is no panel " + std::string(name) + "."));
        return missing.MarkHandled(); // the log has it
    }
};

// The field types choose the overloads of the panel's methods: the one with callback and
// transition for start, the one without parameters for promise.
const Request show{"show",
                   "Showing",
                   TransitionState::Shown,
                   TransitionState::ShowTransition,
                   &IPanelTransitionEvents::OnShowComplete,
                   &ISupervisedPanel::Show,
                   &ISupervisedPanel::ShowP};
const Request hide{"hide",
                   "Hiding",
                   TransitionState::Hidden,
                   TransitionState::HideTransition,
                   &IPanelTransitionEvents::OnHideComplete,
                   &ISupervisedPanel::Hide,
                   &ISupervisedPanel::HideP};

}

Promise<> PanelSupervisor::ShowPanel(std::string_view panelName) { return show.Run(panelName); }

void PanelSupervisor::ShowPanel(std::string_view panelName, Action<> onComplete, Transition transition) {
    show.Run(panelName, std::move(onComplete), transition);
}

Promise<> PanelSupervisor::HidePanel(std::string_view panelName) { return hide.Run(panelName); }

void PanelSupervisor::HidePanel(std::string_view panelName, Action<> onComplete, Transition transition) {
    hide.Run(panelName, std::move(onComplete), transition);
}

// The name is taken by value and copied into the closure, since a view could outlive its text
// during the delay. The panel is looked up only when the delay is over, so one that is registered
// meanwhile is found.
void PanelSupervisor::ShowPanelDelayed(std::string panelName, float delay, Action<> onComplete, Transition transition) {
    Execute::Delayed(delay, [=] { ShowPanel(panelName, onComplete, transition); });
}

void PanelSupervisor::HidePanelDelayed(std::string panelName, float delay, Action<> onComplete, Transition transition) {
    // The state is judged then too: a panel that is hidden by that time just gets its callback.
    Execute::Delayed(delay, [=] { HidePanel(panelName, onComplete, transition); });
}

void PanelHelper::Describe(TypeBuilder<PanelHelper>& type) {
    type.Method("ShowPanel", &PanelHelper::ShowPanel, {"panelname"})
        .Method("HidePanel", &PanelHelper::HidePanel, {"panelname"});
}

// The promise is dropped here, so a missing panel shows only in the log.
void PanelHelper::ShowPanel(std::string panelName) { PanelSupervisor::ShowPanel(panelName); }
void PanelHelper::HidePanel(std::string panelName) { PanelSupervisor::HidePanel(panelName); }

}
