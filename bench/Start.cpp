// From the start of the app to the drawn menu, for a learner who has been here before. Pauses that are there to be
// seen, such as the splash, pass as fast as the machine can draw. `bench/start/measure.py` runs it beside a browser.

#include <chrono>
#include <cstdio>

#include "app/Rooms.h"
#include "app/shell/client/CompanySelection.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/Engine.h"
#include "engine/device/AppLinks.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "services/backend/User.h"
#include "startup/content/VersionedResourceCache.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "ui/components/LoadingScreen.h"

using namespace merivo;

static bool IsMenuThere() {
    return ScenarioView::CanBeClicked() && !LoadingScreen::IsShown() && !Scenes::FindAllActive<ScenarioView>().empty();
}

/// What the learner taps on the way.
static void Answer(bool& isNewHere) {
    if (isNewHere && Scenes::FindActive<CompanySelection>()) {
        isNewHere = false;
        CompanySelection::SetCompanyAndLoadNextScene("vornak");
    }
    if (User::IsLoggedIn() && !LocalPlayerSettings::HasSeenTutorial()) {
        LocalPlayerSettings::SetHasSeenTutorial(true);
        LocalPlayerSettings::SetLanguage("english");
    }
    if (auto question = Scenes::FindActive<AcceptRejectPanel>()) question->AcceptCommand()->Execute();
    if (auto offer = Scenes::FindActive<VersionedResourceCache>(); offer && !offer->IsInProgress())
        offer->OnDownloadButtonClick();
}

/// CONFIG PICTURE [ACCESS]: with an access token it is the learner's first time.
int main(int count, char** words) {
    if (count < 3) return 2;
    GraphicsContext::LoadDriver(Renderer::Prepare);
    Engine engine;
    Resources::AddFolder(words[1]);
    AddRooms();
    bool isNewHere = count > 3;
    if (isNewHere) {
        AppLinks::SetLaunchAddress("acme-demo://open?access=" + std::string(words[3]));
        User::OfflineUser::SetEnabled(true);
        LocalPlayerSettings::SetLanguage("english"); // else they are asked
    }
    Screen::Resize(540, 960, 1.5f);
    Scenes::Load(0);
    // Frames that only wait for an answer take next to no time.
    using Time = std::chrono::steady_clock;
    for (auto end = Time::now() + std::chrono::seconds(30); !IsMenuThere();) {
        if (Time::now() > end) {
            std::fputs("The menu doesn't come; the picture shows what does.\n", stderr);
            Files::Write(words[2], Renderer::TakePicture()->EncodePng());
            return 1;
        }
        engine.Step(1 / 60.0);
        Answer(isNewHere);
    }
    for (int frame = 0; frame < 30; frame++) engine.Step(1 / 60.0);
    return Files::Write(words[2], Renderer::TakePicture()->EncodePng()) ? 0 : 1;
}
