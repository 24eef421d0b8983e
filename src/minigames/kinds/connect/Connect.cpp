/*
 * Registers the connect element and what shows it: first the portrait page with its buttons and
 * lines, then the landscape panel with its list and answers. The panel is also added by name to
 * PanelsOfAllKinds.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/connect/ConnectAnswerBezierLine.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/kinds/connect/ConnectMinigameElementControl.h"
#include "minigames/kinds/connect/ConnectPanel.h"
#include "minigames/kinds/connect/ConnectSelectionView.h"
#include "minigames/kinds/connect/ConnectTextButton.h"

namespace merivo {

void AddConnectElements() {
    Types::Add<ConnectMinigameElement>();
    Types::Add<portrait::ConnectMinigameElementControl, portrait::ConnectTextButton,
               portrait::ConnectAnswerBezierLine>();
    Types::Add<ConnectMinigamePanel, ConnectMinigameSelectionView, SelectableConnectMinigameAnswer>();
    PanelsOfAllKinds::Add("connect/Panel");
}

}
