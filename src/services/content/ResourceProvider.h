#pragma once

#include "engine/promises/Promise.h"
#include "services/content/ResourceConsumers.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

/// A part of the app that reads a downloaded document. The text of an optional one can be empty.
struct DocumentReader {
    std::string_view ClassName() const { return std::string_view(name).substr(0, name.find('.')); }

    std::string name; ///< for the log, with that of its method: "Texts.HandleTextsReady"
    std::string guid; ///< of its entry in `ResourceConsumers`
    ResourceDependencyAttribute dependency;
    std::function<Promise<>(const std::string& text)> read;

    // The files that the document refers to, to be fetched before they are needed.
    std::string listGroup = {};
    std::function<std::vector<VersionedResourceDependency>()> list = {};

    bool isVital = false; ///< no run can do without it, nor the app
};

/// Brings the downloaded documents to those who read them: some at the start, the others once a learner is signed in.
class ResourceProvider {
public:
    enum class AccessMomentState { Pending = 0, Resolving = 1, Completed = 2, Failed = 3 };
    /// A reset came before the document's reader was through.
    class ResourceConsumerWasResetException : public CancelledException {
        using CancelledException::CancelledException;
    };

    /// Before the first scene.
    static void AddReader(DocumentReader reader);
    static const std::vector<DocumentReader>& Readers();
    /// After all readers were added.
    static void Start();
    /// Makes the test of whether a moment may begin. Counts when it is set before the start.
    static void UseMomentCheckerFactoryMethod(std::function<std::function<bool()>(AccessMoment)> factory);

    // Rejected as cancelled when the moment fails.
    static Promise<> WhenResolving(AccessMoment moment);
    static Promise<> WhenCompleted(AccessMoment moment);
    /// When these documents were read, whichever moment they belong to.
    static Promise<> WhenResolved(std::vector<std::string> resourceNames);
    /// Brings all documents of the moment again, as soon as it may begin.
    static void ResetMoment(AccessMoment moment);
    /// For authors who have switched it on (`DeveloperSettings`): has the documents read again if something was
    /// published since they were. Resolved also when that fails, and soon when the server doesn't answer.
    static Promise<> BringNew();

    /// Whether the moment could do without the server.
    static bool IsOnDevice(AccessMoment moment);
    static int CountDependencies(AccessMoment moment);
    static int CountPendingDependencies(AccessMoment moment);
    static IEngineEvent<ResourceDependency>& DependencyResolved();
    static IEngineEvent<ResourceDependency, std::exception_ptr>& DependencyFailed();
};

}
