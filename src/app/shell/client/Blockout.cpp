/*
 * Keeps an estimate of the current UTC time and tells from it whether a weekly window is running
 * in which no scenario may start. Each request reads the date header of a time server's answer and
 * ends in TakeTime or HandleFailure; both store when Update may ask again. The result lives in a
 * per-run state that the static queries share. Until that state holds a time, nothing is blocked.
 */
#include "app/shell/client/Blockout.h"

#include <iomanip>
#include <sstream>

#include "engine/core/PerRun.h"
#include "engine/http/HttpRequest.h"
#include "engine/time/Clock.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/DataStore.h"
#include "services/config/DeploymentSettings.h"
#include "services/config/Settings.h"
#include "services/texts/Texts.h"

namespace merivo {

using namespace std::chrono;

namespace {

constexpr double RetryInterval = 15;

struct State {
    int fromMidnightMondayInHours = 1, blockOutPeriodLengthInHours = 2;
    std::optional<Blockout::Time> lastTime; ///< as it was at the moment `lastUpdate`
    double lastUpdate = 0, nextUpdate = 0;
    bool isUpdating = false;

    // Needs lastTime, so callers check it first. Fractions are dropped: 12.9 seconds after the
    // last update this adds 12.
    Blockout::Time Now() const { return *lastTime + seconds(static_cast<int64_t>(Clock::RealTime() - lastUpdate)); }
    Blockout::Window Window() const {
        return Blockout::WindowOf(*lastTime, fromMidnightMondayInHours, blockOutPeriodLengthInHours);
    }
};
PerRun<State> state;

Blockout::Time DeviceTime() { return floor<seconds>(Clock::Now()); }

}

Blockout::Window Blockout::WindowOf(Time day, int fromMidnightMondayInHours, int lengthInHours) {
    // For Wednesday 7 January 2026, 15:00, the weekday difference is 2 days, which leads back to
    // Monday the 5th at 00:00; with 1 and 2 hours the window is 01:00 to 03:00. The difference
    // lies between 0 and 6, so a Sunday belongs to the Monday before it.
    sys_days date = floor<days>(day);
    Time start = date - (weekday(date) - StartOnDay) + hours(fromMidnightMondayInHours);
    return {start, start + hours(lengthInHours)};
}

std::optional<Blockout::Time> Blockout::ParseDate(const std::string& text) {
    constexpr const char* format = "%a, %d %b %Y %H:%M:%S GMT";
    std::tm parts{};
    std::istringstream in(text);
    // The names of days and months are English in HTTP, whatever the locale of the device.
    in.imbue(std::locale::classic());
    in >> std::get_time(&parts, format);
    if (in.fail()) return {};
    auto time = floor<seconds>(system_clock::from_time_t(timegm(&parts)));
    // Reading alone accepts too much. timegm corrects the parts, so a 31 February turns into a day
    // in March and a wrong weekday into the right one; written out again, such a date differs from
    // the text and is refused. The same goes for text after the date.
    std::ostringstream again;
    again.imbue(std::locale::classic());
    again << std::put_time(&parts, format);
    if (again.str() != text) return {};
    return time;
}

void Blockout::Created() {
    state->fromMidnightMondayInHours = Truncated(Settings::GetValueOr("FromMidnightMondayInHours", 1.0f));
    state->blockOutPeriodLengthInHours = Truncated(Settings::GetValueOr("BlockOutPeriodLengthInHours", 2.0f));
}

void Blockout::Update() {
    // A nextUpdate of 0 means that no request has ended yet; the first one comes from Started. The
    // flag keeps a slow answer from causing a second request.
    if (!state->isUpdating && state->nextUpdate > 0 && Clock::RealTime() > state->nextUpdate) RequestTime();
}

void Blockout::RequestTime() {
    state->isUpdating = true;
    WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get(Settings::Get<DeploymentSettings>().timeServerUrl))
        .Then(
            this, [this](const Ref<HttpRequest>& answer) { TakeTime(answer->Header("date")); },
            [this](const std::exception_ptr& failure) { HandleFailure(MessageOf(failure)); })
        .MarkHandled();
}

void Blockout::TakeTime(const std::string& date) {
    auto time = ParseDate(date);
    if (!time) return HandleFailure("The answer has no date.");
    // A clock that is nearly right is as good, and doesn't jump.
    auto device = DeviceTime();
    // At 59 seconds of difference the device's time is taken, at 60 the server's.
    state->lastTime = abs(*time - device) < minutes(1) ? device : *time;
    state->lastUpdate = Clock::RealTime();
    state->nextUpdate = state->lastUpdate + UpdateInterval;
    state->isUpdating = false;
}

void Blockout::HandleFailure(const std::string& reason) {
    Console::Error("Cant update: " + reason, this);
    state->isUpdating = false;
    state->nextUpdate = Clock::RealTime() + RetryInterval;
    // A time that is already known stays and runs on through Now(); the device's clock only fills
    // in when there is none.
    if (state->lastTime) return;
    state->lastTime = DeviceTime();
    state->lastUpdate = Clock::RealTime();
    Console::Error("Using local UTC for now", this);
}

bool Blockout::IsBlocked() {
    // lastTime has to be tested before the next line, where both calls dereference it.
    if (DataStore::Server() == ContentServer::Test || !state->lastTime) return false;
    return state->Window().Contains(state->Now());
}

Promise<PopupAnswer> Blockout::ShowPopup() {
    // RunRules asks for this popup only while blocked, so the end is still ahead. At 01:30:20 with
    // an end at 03:00, 1:29:40 is left, which is told as 1 hour and 29 minutes.
    auto left = state->lastTime ? state->Window().end - state->Now() : seconds(0);
    auto wholeHours = duration_cast<hours>(left);
    auto rest = duration_cast<minutes>(left - wholeHours);
    return Popup::ShowMessage(
        Texts::Get("blockout_header"),
        Texts::GetFilled("blockout_body", {std::to_string(wholeHours.count()), std::to_string(rest.count())}),
        Texts::Get("btn_ok"));
}

}
