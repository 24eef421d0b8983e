/*
 * Declares the panels as separate classes without shared state; they stay in step because they
 * hear the same events. When a choice is due, the NPC panel acts by its setting and the panel with
 * the last answer hides. The choice then fills and shows that one again.
 */
#pragma once

#include "dialogue/nodes/DialogNodeContext.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// There while a dialogue runs.
class XuiDialogPanel final : public XuiShowable {
    TYPE(XuiDialogPanel, XuiShowable)
protected:
    void OnAwake() override;

private:
    void HandleBegin() { Show(); }
    void HandleEnd() { Hide(); }
};

/// What a panel does while the learner has to choose.
enum class SelectionRequiredLogic {
    DoNothing,
    // The next line brings it back, or the choice itself where `receiveSelectEvent` is set.
    HideThisPanel,
    ShowThisPanel ///< and not before
};

/// What an NPC says.
class XuiNpcDialogPanel final : public XuiShowable {
    TYPE(XuiNpcDialogPanel, XuiShowable)
    static void Describe(TypeBuilder<XuiNpcDialogPanel>& type);

public:
    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }

protected:
    void OnAwake() override;

private:
    void HandleText(const DialogTextEvent& message);
    void HandleEnd();
    void HandleSelectionRequired();
    void HandleSelected(const DialogEvent::NodeSelected& message);

    StringObservable bindableBody;
    // The first puts the name of the speaker in bold before the line. The second makes this panel
    // show the chosen phrase as well, in place of what the NPC said.
    bool addNpcDisplayName = false, receiveSelectEvent = false;
    SelectionRequiredLogic selectionRequiredHandling = SelectionRequiredLogic::DoNothing;
};

/// What the learner has chosen to say, in its longer form.
class XuiSelectedNodePanel final : public XuiShowable {
    TYPE(XuiSelectedNodePanel, XuiShowable)
    static void Describe(TypeBuilder<XuiSelectedNodePanel>& type);

public:
    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }

protected:
    void OnAwake() override;

private:
    // The previous answer makes way as soon as a new one is asked for.
    void HandleSelectionRequired() { Hide(); }
    void HandleEnd();
    void HandleSelected(const DialogEvent::NodeSelected& message);

    StringObservable bindableBody;
};

}
