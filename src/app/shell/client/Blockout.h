#pragma once

#include <chrono>

#include "app/scenario/lifecycle/Popup.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Once a week no scenario can be started for some hours. The time comes from a server, so that a device whose clock is
/// wrong keeps nobody in or out.
class Blockout final : public Component {
    TYPE(Blockout, Component)
public:
    static constexpr std::chrono::weekday StartOnDay = std::chrono::Monday;
    static constexpr double UpdateInterval = 300; ///< seconds

    /// Never on the test server, and not before the time is known.
    static bool IsBlocked();
    /// Tells the learner how long it lasts.
    static Promise<PopupAnswer> ShowPopup();

    using Time = std::chrono::sys_seconds;
    struct Window {
        Time start, end;
        bool Contains(Time time) const { return start < time && time < end; }
    };
    /// That of the week to which the day belongs; weeks begin on Monday.
    static Window WindowOf(Time day, int fromMidnightMondayInHours, int lengthInHours);
    /// As HTTP writes it: "Mon, 05 Jan 2026 01:30:00 GMT".
    static std::optional<Time> ParseDate(const std::string& text);

protected:
    void Created() override;
    void Started() override { RequestTime(); }
    void Update() override;

private:
    void RequestTime();
    void TakeTime(const std::string& date);
    void HandleFailure(const std::string& reason);
};

}
