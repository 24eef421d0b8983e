#pragma once

#include "dialogue/model/Dialog.h"
#include "engine/promises/Promise.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

/// All dialogues of the content.
class Dialogs {
public:
    static constexpr std::string_view ConsumerId = "1335FE5A-32B7-4D5D-AF4F-90064F0492D1";

    /// Takes those of a document in place of all before; without a document, those of the package. One that can't be
    /// read is left out. Rejected when none can: those before stay then.
    static Promise<> Initialize(const std::string& serializedDialogData);
    /// The voices of all lines.
    static std::vector<VersionedResourceDependency> GetResources();

    static const std::vector<Ref<Dialog>>& All();
    /// Another one tells that all of them are new.
    static int LoadCount();
    // The first one, or none.
    static Ref<Dialog> GetDialog(std::string_view name); ///< also as "12_Greeting"
    static Ref<Dialog> GetDialog(int id);
    static Ref<Dialog> GetDialogByResourceId(std::string_view resourceId);
    /// By a link such as "D12F7". Throws when it has no number.
    static Ref<DialogNode> GetNodeFor(std::string_view nodeName);
};

}
