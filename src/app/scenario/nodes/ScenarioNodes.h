#pragma once

namespace merivo {

/// What flows can do in a scenario.
void AddScenarioNodes();
/// What they have the learner do: reach objectives, play quizzes, watch videos.
void AddAssignmentNodes();

}
