#pragma once

#include "engine/promises/Promise.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Finds out in which language to talk to the learner, before anything is said. It stands below the sign-in.
class ILanguageChoice {
    INTERFACE(ILanguageChoice)
    /// Resolved once the app has that language. Who has chosen before isn't asked again.
    virtual Promise<> ChooseLanguage() = 0;
};

}
