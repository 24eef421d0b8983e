#pragma once

#include "engine/scene/Component.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

/// Shows and hides panels by the names of their objects, for those who hold no reference. Where there is a panel of the
/// same name with "Mobile" behind it, that one is meant. Names are written exactly.
class PanelSupervisor {
public:
    /// What its lines in the log begin with.
    static constexpr std::string_view DebugName = "PanelSupervisor";

    /// False when the name is taken; the first panel keeps it.
    static bool AddPanel(const Ref<ISupervisedPanel>& panel);
    static void RemovePanel(const Ref<ISupervisedPanel>& panel);
    static void RemoveAllPanels();

    static bool PanelExists(std::string_view panelName);
    /// None, with an error in the log, when there is no such panel.
    static Ref<ISupervisedPanel> GetPanel(std::string_view panelName);
    static bool IsPanelShowing(std::string_view panelName);

    /// Rejected when there is no such panel, which is logged.
    static Promise<> ShowPanel(std::string_view panelName);
    static void ShowPanel(std::string_view panelName, Action<> onComplete, Transition transition = {});
    static Promise<> HidePanel(std::string_view panelName);
    static void HidePanel(std::string_view panelName, Action<> onComplete, Transition transition = {});
    // The name is looked up when the time has come.
    static void ShowPanelDelayed(std::string panelName, float delay, Action<> onComplete = {},
                                 Transition transition = {});
    static void HidePanelDelayed(std::string panelName, float delay, Action<> onComplete = {},
                                 Transition transition = {});
};

/// Lets authored listeners show and hide panels by their names.
class PanelHelper final : public Component {
    TYPE(PanelHelper, Component)
    static void Describe(TypeBuilder<PanelHelper>& type);

public:
    void ShowPanel(std::string panelName);
    void HidePanel(std::string panelName);
};

}
