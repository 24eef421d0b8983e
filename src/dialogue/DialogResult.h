#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/model/Dialog.h"

namespace merivo {

/// What the learner's choices in a dialogue have earned, beside what the best ones would.
class DialogResult {
public:
    DialogResult() = default;
    /// Only points of these categories count.
    DialogResult(const Dialog& dialog, std::vector<std::string> categories);
    /// All points count.
    explicit DialogResult(const Dialog& dialog);

    /// Whatever was chosen in this dialogue; others can run meanwhile.
    void Count(const DialogEvent::NodeSelected& message);
    /// Whether it is this dialogue that something happens to.
    bool IsOf(const DialogEvent& message) const;

    int Best() const { return best; }
    /// Whether there is anything to earn.
    bool HasPoints() const { return best > 0; }
    bool IsPerfect() const { return earned >= best; }
    /// From 0 to 100.
    float Percent() const;

private:
    std::vector<std::string> categories;
    std::optional<int> dialogId;
    int best = 0, earned = 0;
};

}
