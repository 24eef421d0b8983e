/*
 * Turns the command line into options, then runs the app in a window or unseen until a picture can
 * be written. main has the graphics driver loaded around Run, which settles whether another
 * process already uses the data folder, makes the engine, registers the rooms and the gallery, and
 * hands over to DrawPicture or ShowWindow. Both load the scene and step the engine, the first
 * counting time in sixtieths of a second, the second following the clock. The exit code is 2 for
 * arguments that can't be read and 1 for an exception caught in main or a picture that can't be
 * written.
 */
#include <unistd.h>

#include <charconv>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <thread>

#include "app/Rooms.h"
#include "app/gallery/Gallery.h"
#include "engine/Engine.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Exceptions.h"
#include "engine/device/AppLinks.h"
#include "engine/device/Device.h"
#include "engine/device/OnlyApp.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Window.h"
#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Selectable.h"
#include "foundation/execution/PromiseAdapters.h"
#include "startup/ApplicationQuitter.h"

using namespace merivo;

namespace {

constexpr const char* Usage = R"(merivo [options] [address]

The address is one that the system would open the app with, such as "acme-demo://open?env=qa". An app that runs
already gets it. The app's data lies in "merivo" in the folder that XDG_DATA_HOME names.

  --scene Gallery      the scene to begin with, in place of the package's first
  --size 1080x1920     the size of the window or the picture, in points
  --density 2          pixels to a point, for pictures
  --picture out.png    draw into a file instead of a window
  --after 1.5          how many seconds the app runs before the picture is taken; else until it waits for the learner
  --background yes     the app goes on while its window is hidden
  --config demo/state  files in this folder come before those of the package
)";

// Sizes are in points. An empty string means that the option was not given, and empty seconds mean
// that DrawPicture decides by itself when to stop.
struct Options {
    int width = 540, height = 960;
    float density = 1;
    std::string scene, picture, configFolder, address;
    std::optional<double> seconds;
    bool runsInBackground = false;
};

// Returns where the number ended, or null when there is none, it doesn't fit, or it isn't above
// zero. Callers compare the result with the end of the word, so "2x" is refused as a density.
template <class T>
const char* Read(const char* from, const char* end, T& number) {
    auto result = std::from_chars(from, end, number);
    return result.ec == std::errc() && number > 0 ? result.ptr : nullptr;
}

std::optional<Options> Parse(std::span<char*> words) {
    Options options;
    for (size_t i = 1; i < words.size(); i += 2) {
        std::string_view name = words[i];
        if (i + 1 == words.size()) {
            // An option that lacks its value, not an address.
            if (name.starts_with('-')) return {};
            options.address = name;
            break;
        }
        std::string_view value = words[i + 1];
        const char *start = value.data(), *end = start + value.size();
        if (name == "--scene") {
            options.scene = value;
        } else if (name == "--picture") {
            options.picture = value;
        } else if (name == "--background" && (value == "yes" || value == "no")) {
            options.runsInBackground = value == "yes";
        } else if (name == "--config") {
            options.configFolder = value;
        } else if (name == "--density") {
            if (Read(start, end, options.density) != end) return {};
        } else if (name == "--after") {
            // The optional has to hold a number before Read can fill it. When reading fails, the
            // options are given up as a whole.
            if (Read(start, end, options.seconds.emplace()) != end) return {};
        } else if (name == "--size") {
            start = Read(start, end, options.width);
            // For "1080x1920" the first read stops at the x and the second starts behind it. For
            // "1080" alone, start is at the closing zero of the word, which can be read and is no
            // x.
            if (!start || *start != 'x' || Read(start + 1, end, options.height) != end) return {};
        } else {
            // Unknown names end here, and so does --background with anything but yes or no.
            return {};
        }
    }
    return options;
}

void LoadScene(const Options& options) {
    if (options.scene.empty()) Scenes::Load(0);
    else Scenes::Load(options.scene);
}

/// Whether something can be pressed, and nothing is on its way.
bool WaitsForLearner() {
    // An open request settles the answer, so the controls are searched only when there is none.
    return !HttpClient::IsBusy() && std::ranges::any_of(Scenes::FindAllActive<Selectable>(),
                                                        [](auto& control) { return control->IsWithinReach(); });
}

int DrawPicture(Engine& engine, const Options& options) {
    // Points become pixels here: 540 points at density 1.5 are 810 pixels.
    auto pixels = [&](int points) { return static_cast<int>(std::lround(points * options.density)); };
    Screen::Resize(pixels(options.width), pixels(options.height), options.density);
    LoadScene(options);
    constexpr double settles = 1, patience = 20; // where there is nothing to press
    double waitsSince = 0;
    for (double time = 0; !Engine::IsQuitting(); time += 1.0 / 60) {
        // Given seconds are the only measure when there are any. Otherwise the app must have
        // waited for the learner for a whole second: if it was last busy at 3, the loop ends at
        // about 4, and at 20 in any case.
        if (options.seconds ? time >= *options.seconds : time - waitsSince >= settles || time >= patience) break;
        engine.Step();
        // Anything on its way starts the second of quiet anew, so a short pause between two
        // requests doesn't end the loop.
        if (!options.seconds && !WaitsForLearner()) waitsSince = time;
        // Only servers take their time.
        if (HttpClient::IsBusy()) std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / 60));
    }
    // Also reached when the app quit by itself, so there is a picture of its last state.
    return Files::Write(options.picture, Renderer::TakePicture()->EncodePng()) ? 0 : 1;
}

int ShowWindow(Engine& engine, const Options& options, OnlyApp& app) {
    Window window("Merivo", options.width, options.height);
    Mixer::OpenLoudspeakers();
    LoadScene(options);
    using Clock = std::chrono::steady_clock;
    auto before = Clock::now();
    bool hasRested = false;
    while (window.TakeEvents() && !Engine::IsQuitting()) {
        for (auto& link : app.TakeLinks()) {
            window.ComeForward();
            // An empty link only brings the window forward.
            if (!link.empty()) Console::Guard(nullptr, [&] { AppLinks::Activated().Invoke(link); });
        }
        auto now = Clock::now();
        // After a stop, such as a laptop's sleep, the app goes on where it was.
        double passed = std::min(std::chrono::duration<double>(now - before).count(), 0.25);
        // Takes the real time even where passed was cut to 0.25, so the rest of a long stop is
        // dropped and not made up in the next turn.
        before = now;
        // A rest is made up for in frames as short as others, until something begins to move: it should do so smoothly.
        double frame = hasRested ? std::min(passed, 1.0 / 60) : passed;
        // After a rest of 0.04 seconds, two steps of a sixtieth are made, and the remaining 0.007
        // are dropped. Without a rest, frame equals passed and one step is made. The test for a
        // frame above zero ends the loop when no time has passed, since 0 >= 0 would hold forever.
        do engine.Step(frame);
        while ((passed -= frame) >= frame && frame > 0 && window.IsStill());
        hasRested = window.Rest();
    }
    app.StopListening();
    Mixer::CloseLoudspeakers();
    return 0;
}

/// The backend may still hear of the learner's last runs, and that the session is over. Nobody has to watch that: the
/// window is gone. But they may want to open the app again, and what is unsent lies on the disk.
void FinishSignOut(Engine& engine) {
    constexpr double patience = 1.5, frame = 1.0 / 60;
    // Time is counted in steps, about 90 at most. When nobody is signing out, the loop isn't
    // entered.
    for (double time = 0; ApplicationQuitter::IsSigningOut() && time < patience; time += frame) {
        engine.Step(frame);
        std::this_thread::sleep_for(std::chrono::duration<double>(frame));
    }
}

/// For a picture that is taken while the app runs.
struct EmptyDataFolder {
    EmptyDataFolder() {
        // mkdtemp writes the name it chose over the six X in place, so path then names the real
        // folder, which the destructor deletes.
        if (mkdtemp(path.data())) Files::SetDataFolder(path);
    }
    ~EmptyDataFolder() { Files::Delete(path); }
    std::string path = std::filesystem::temp_directory_path() / "merivo-XXXXXX";
};

int Run(const Options& options) {
    const std::string folder = Files::DataFolder();
    OnlyApp app(folder);
    // A start with a window passes its address along, while one for a picture stays unseen and may
    // go on beside a running app.
    bool isFirst = options.picture.empty() ? app.Start(options.address) : app.StartUnseen();
    if (!isFirst) std::fprintf(stderr, "Merivo runs already with the data in %s.\n", folder.c_str());
    if (!isFirst && options.picture.empty()) return 0;
    // Declared before the engine and so destroyed after it: the folder is still there while the
    // engine shuts down.
    std::optional<EmptyDataFolder> emptyFolder;
    // Only a picture gets here when another app runs. It works in a folder of its own, so the two
    // don't share data.
    if (!isFirst) emptyFolder.emplace();
    Engine engine;
    if (!options.configFolder.empty()) Resources::AddFolder(options.configFolder);
    // This and the registrations below come before the branch, because DrawPicture and ShowWindow
    // load the first scene at once.
    AppLinks::SetLaunchAddress(options.address);
    Device::SetRunsInBackground(options.runsInBackground);
    AutoListenToUnhandledExceptions();
    AddRooms();
    AddGallery();
    if (!options.picture.empty()) return DrawPicture(engine, options);
    const int result = ShowWindow(engine, options, app);
    // ShowWindow has returned, so its window is destroyed, but the engine still lives and can be
    // stepped.
    FinishSignOut(engine);
    return result;
}

}

int main(int count, char** words) {
    auto options = Parse({words, static_cast<size_t>(count)});
    if (!options) {
        // Parse refuses a lone --help as an option without a value, so it is recognised here: the
        // usage then goes to the standard output with code 0.
        const bool isAsked = count == 2 && words[1] == std::string_view("--help");
        std::fputs(Usage, isAsked ? stdout : stderr);
        return isAsked ? 0 : 2;
    }
    const bool hasWindow = options->picture.empty();
    // A picture has Renderer::Prepare passed along, a window an empty function.
    GraphicsContext::LoadDriver(hasWindow ? std::function<void()>() : Renderer::Prepare);
    // Stays 1 when Run throws one of the exceptions below.
    int result = 1;
    try {
        result = Run(*options);
    } catch (const NotSupportedException& e) {
        // The hint at --picture is given only when a window was wanted; a picture that failed has
        // no use for it.
        std::fprintf(stderr, "%s\n%s", e.what(), hasWindow ? "--picture out.png draws it into a file.\n" : "");
    } catch (const Exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
    }
    // Also reached after a caught exception, so main doesn't return while the driver is still
    // being loaded.
    GraphicsContext::AwaitDriver();
    return result;
}
