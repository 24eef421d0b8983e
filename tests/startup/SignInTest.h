#pragma once

#include "app/Rooms.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/device/AppLinks.h"
#include "engine/files/Files.h"
#include "engine/input/Focus.h"
#include "engine/resources/Resources.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "services/backend/User.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"

namespace merivo {

/// Somebody in front of the sign-in, with a finger and a keyboard. The demo server is the backend, and the scene behind
/// the sign-in is empty.
struct SignInTest : ScreenTest {
    explicit SignInTest(int width = 360, int height = 640) : ScreenTest(width, height) {}
    ~SignInTest() override { EndEngine(); }

    /// The app's start, also once more on the same device.
    void Open(const std::string& link = {}) {
        if (std::exchange(isOpen, true)) Restart();
        AppLinks::SetLaunchAddress(link);
        SetDensity(1.5);
        Resources::AddFolder(server.ConfigFolder());
        Resources::AddFolder(Files::DataFolder() + "/package");
        Files::Write(Files::DataFolder() + "/package/Scenes/Inside.json", R"([{"name": "Inside"}])");
        Files::Write(Files::DataFolder() + "/package/Config/Scenes.json",
                     R"({"scenes": [")" + scene + R"(", "Scenes/Inside"]})");
        AddRooms();
        if (hasLanguage) LocalPlayerSettings::SetLanguage("english");
        Scenes::Load(0);
        Step();
    }
    void RegisterByPhone(const std::string& onboardingSteps = "") {
        server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme",
            "default_locale": "en-US", "default_country_code": "47", "supported_locales": [{"en-US": "English"}],
            "supported_login_flows": ["company_username_password", "sms_verification"],
            "supported_registration_flows": ["register_phone_number"], "onboarding_steps": [)" +
                                                 onboardingSteps + "]}");
        // The scene tells which of the two ways its button leads.
        std::string text = Resources::LoadText("Scenes/SignIn").value();
        const std::string byEmail = R"("registrationMethod": "Email")";
        text.replace(text.find(byEmail), byEmail.size(), R"("registrationMethod": "Phone")");
        Files::Write(Files::DataFolder() + "/package/Scenes/SignIn.json", text);
    }
    bool IsInside() { return Scenes::Active()->BuildIndex() == 1; }
    /// The next start knows her.
    void SignInToStay() {
        Tap("Choice/UserCredentials");
        Tap("DemoLearners/kari");
        Tap("KeepSignedIn/Switch");
        Tap("Password/Submit");
        ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    }

    /// Some object of the scene, by the end of its path. Looks only where somebody could see it.
    Ref<SceneObject> Part(std::string_view path) {
        size_t end = path.find('/');
        for (auto& rect : Scenes::FindAllActive<UiRect>())
            if (rect->Name() == path.substr(0, end))
                if (auto part =
                        end == path.npos ? Ref<SceneObject>(&rect->Host()) : rect->Host().Find(path.substr(end + 1)))
                    if (part->IsActiveInHierarchy()) return part;
        return {};
    }
    bool Sees(std::string_view path) {
        return RunUntil([&] { return static_cast<bool>(Part(path)); });
    }
    std::string TextOf(std::string_view path) {
        auto part = Part(path);
        return part ? part->GetComponent<Text>()->GetText() : "";
    }
    /// Once it is there, rests and takes input: panels come when the server has answered, and some switches wait for a
    /// text to be read.
    void Tap(std::string_view path) {
        auto isReady = [&] {
            auto part = Part(path);
            auto control = part ? part->GetComponent<Selectable>() : nullptr;
            return part && (!control || control->TakesInput());
        };
        Vector3 place;
        do {
            ASSERT_TRUE(RunUntil(isReady)) << path << " is not there, or switched off";
            place = Part(path)->Position();
            Run(0.7); // who taps sooner, where the last tap was, is taken to mean that
        } while (!isReady() || Part(path)->Position() != place);
        TapOn(Part(path)->Rect());
    }
    void TapOn(const Ref<Component>& component) {
        pointer.Press(component);
        Step();
        pointer.Release();
        Step();
    }
    void Write(std::string_view path, const std::string& text) {
        Tap(path);
        ASSERT_TRUE(Sees(path)) << path << " is gone after the tap";
        keys.Tap(Key::End);
        for (size_t i = 0; i < Part(path)->GetComponent<InputField>()->GetText().size(); i++) keys.Tap(Key::Backspace);
        Run(0.7);
        keys.Type(text);
        Step();
    }

    /// With Tab alone.
    void GoTo(std::string_view path) {
        ASSERT_TRUE(Sees(path)) << path;
        Run(0.7); // to see it
        for (int i = 0; i < 30 && Focus::Selected() != Part(path); i++) Press(Key::Tab);
        ASSERT_EQ(Focus::Selected(), Part(path)) << path << " can't be reached";
    }
    void Press(Key key) {
        keys.Tap(key);
        Step();
        Step();
    }
    void Type(const std::string& text) {
        keys.Type(text);
        Step();
    }

    /// Real time, for other processes.
    void Wait(double seconds) {
        auto start = Clock::RealTime();
        RunUntil([&] { return Clock::RealTime() - start > seconds; });
    }
    /// Waits for what comes or doesn't, without the test having to.
    void PassTime(double seconds) {
        HurryUntil([] { return false; }, seconds);
    }

    int CountRequests(std::string_view path) {
        return static_cast<int>(
            std::ranges::count_if(server.Requests(), [&](auto& request) { return request["path"] == path; }));
    }

    DemoServer server;
    std::string scene = "Scenes/SignIn";
    bool isOpen = false;
    bool hasLanguage = true; ///< the learner has chosen one before
};

}
