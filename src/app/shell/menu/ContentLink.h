#pragma once

#include "engine/promises/Promise.h"
#include "model/scenarios/Scenario.h"

namespace merivo {

/// A link can open one piece of content in place of the menu: `acme-demo://open?scenario=intro`, `talk=14`, or
/// `quiz=hs-hazards` for an element or a whole container. Authors see talks and quizzes again and again. With
/// `test=true` scenarios open that the learner hasn't unlocked.
class ContentLink {
public:
    /// One that is for another learner than the one who is signed in is dropped, which both the log and the screen
    /// tell.
    static Promise<> CheckLearner();
    /// What the last link asks for, once. None when that can't be played, which the log tells; of a locked scenario
    /// also the screen.
    static Ref<Scenario> Take();
    /// The learner doesn't want to go there.
    static void Forget();
};

}
