/*
 * Brings documents to the readers registered for them, grouped into access moments. `Start` turns
 * the settings entries of the reader classes into deliveries, and a routine then looks in every
 * frame for pending moments that may begin. `Begin` asks the server what there is, hands each
 * delivery's text to its reader, and ends the moment as completed or failed. All steps share the
 * one `Provider` of the run. They are asynchronous, so each compares the moment's round with the
 * one it started in, and gives up when a reset has come between.
 */
#include "services/content/ResourceProvider.h"

#include <set>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/AggregateException.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Localizer.h"

namespace merivo {

namespace {

using AccessMomentState = ResourceProvider::AccessMomentState;

/// One document for one reader.
struct Delivery : Shared {
    Delivery(const DocumentReader& reader, ResourceDependency dependency)
        : reader(reader), dependency(std::move(dependency)) {}
    /// "Texts.HandleTextsReady('Texts')@BeforeLogin"
    std::string ToText() const override {
        return reader.name + "('" + dependency.resourceName + "')@" + Value(dependency.accessMoment).ToText();
    }

    const DocumentReader reader;
    const ResourceDependency dependency;
    // Also set when the app goes on without the document. `Begin` clears it, and so does `Fail`.
    bool isComplete = false;
    // Kept until the moment begins again; meanwhile `WhenResolved` rejects at once for this
    // document.
    std::exception_ptr failure;
    std::string text; ///< while its reader is at it
};

struct Moment {
    AccessMomentState state = AccessMomentState::Pending;
    int round = 0; ///< one more with each reset; what belongs to an earlier one comes too late
    bool isRetried = false;
    bool hasFailed = false; ///< at least once since it was last completed
    bool hadServer = false; ///< whether the documents could come from there
    int edition = 0;        ///< of the server's content, when they were asked for
    // Empty until `Start`, which recognizes a second call by it.
    std::function<bool()> mayBegin;
    Event<AccessMomentState> changed;
};

std::function<bool()> DefaultChecker(AccessMoment moment);

struct Provider {
    std::vector<DocumentReader> readers;
    std::function<std::function<bool()>(AccessMoment)> checkerFactory = &DefaultChecker;
    std::vector<Ref<Delivery>> deliveries;
    // References into a map stay valid when other moments are added, so a `Moment&` can be held.
    std::map<AccessMoment, Moment> moments;
    Event<ResourceDependency> resolved;
    Event<ResourceDependency, std::exception_ptr> failed;
};
PerRun<Provider> provider;

Moment& Get(AccessMoment moment) { return provider->moments[moment]; }
std::string NameOf(AccessMoment moment) { return Value(moment).ToText(); }

// The new state is stored before the listeners are called, so they already see it. Setting the
// same state again tells nobody.
void SetState(AccessMoment moment, AccessMomentState state) {
    if (std::exchange(Get(moment).state, state) != state) Get(moment).changed.Invoke(state);
}

std::vector<Ref<Delivery>> DeliveriesOf(AccessMoment moment) {
    std::vector<Ref<Delivery>> found;
    for (auto& delivery : provider->deliveries)
        if (delivery->dependency.accessMoment == moment) found.push_back(delivery);
    return found;
}

// Counts names, not deliveries: two readers of "Texts" and one of another document make 2.
template <class Predicate>
int CountDocuments(AccessMoment moment, Predicate counts) {
    std::set<std::string> names;
    for (auto& delivery : DeliveriesOf(moment))
        if (counts(delivery)) names.insert(delivery->dependency.resourceName);
    return static_cast<int>(names.size());
}

/// For the reader's whole class. Throws when the build lists a document for it that none of its methods reads.
void AddDeliveries(const DocumentReader& reader) {
    // One reader stands for its class here: its GUID finds the entry, and `FindMethod` then picks
    // the right method for each document listed.
    auto* consumer = ResourceConsumers::TryResolve(reader.guid);
    if (!consumer)
        return Console::Warning("ResourceConsumer configuration '" + reader.guid + "' not found for '" +
                                std::string(reader.ClassName()) +
                                "' it will be ignored, it's dependencies will not be requested.");
    if (!consumer->isActive) return;
    for (auto& dependency : consumer->resourceDependencies)
        provider->deliveries.push_back(New<Delivery>(dependency.FindMethod(reader.ClassName()), dependency));
}

// Tells the listeners when the last delivery of a document under one GUID is done. If two classes
// share the entry and both read "Texts", the first to finish returns early and the second raises
// the event.
void Complete(const Ref<Delivery>& delivery) {
    delivery->isComplete = true;
    // Several readers can share an entry.
    for (auto& other : provider->deliveries)
        if (other->reader.guid == delivery->reader.guid && !other->isComplete &&
            other->dependency.resourceName == delivery->dependency.resourceName)
            return;
    provider->resolved.Invoke(delivery->dependency);
}

// The failure is stored before the event, so a listener that calls `WhenResolved` already finds
// it. A reset is no fault and isn't logged as one, but the listeners hear of it like of any other
// failure.
void Fail(const Ref<Delivery>& delivery, const std::exception_ptr& failure) {
    delivery->failure = failure;
    // By somebody who was told that it is there.
    const bool wasComplete = std::exchange(delivery->isComplete, false);
    const bool wasReset = Get(delivery->dependency.accessMoment).state == AccessMomentState::Pending;
    if (!HandleAs<ResourceProvider::ResourceConsumerWasResetException>(failure, [](auto&) {})) {
        if (wasComplete || wasReset)
            Console::Warning(std::string("Unexpectedly failed while ") + (wasComplete ? "Completed" : "Cancelled"));
        Console::Exception(failure);
    }
    provider->failed.Invoke(delivery->dependency, failure);
}

/// In 16-bit units, as the content's authors know it from their own tools.
size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    // A lead byte of a four-byte sequence counts 2, any other lead byte 1, and a continuation byte
    // 0. "a", "é" and an emoji are 1 + 2 + 4 = 7 bytes and give 1 + 1 + 2 = 4.
    for (unsigned char byte : text) count += byte >= 0xF0 ? 2 : (byte & 0xC0) != 0x80;
    return count;
}

/// What a reset has cut off changes nothing any more, but who listens hears of it until the documents come anew.
Promise<> Finish(const Ref<Delivery>& delivery, const Promise<>& read, const std::function<void()>& expectRound) {
    return read.Then(expectRound).Catch([=](const std::exception_ptr& failure) {
        // Pending means that the new round hasn't begun. Once it has, the delivery belongs to that
        // round, and a late failure of the old one must not be recorded in it.
        const bool wasReset = Get(delivery->dependency.accessMoment).state == AccessMomentState::Pending;
        if (wasReset) Fail(delivery, failure);
        std::rethrow_exception(failure);
    });
}

/// The text of an optional document. The others can't be done without.
std::string GoWithout(const Delivery& delivery) {
    if (delivery.dependency.isOptional) return {};
    throw MissingResourceException(delivery.dependency.resourceName + " (Dependency is not optional for " +
                                   std::string(delivery.reader.ClassName()) + ")");
}

Promise<> Read(const Ref<Delivery>& delivery, const std::function<void()>& expectRound) {
    return VersionedText::Get(delivery->dependency.resourceName)
        .Catch<MissingResourceException>([=] { return GoWithout(*delivery); })
        .Then([=](const std::string& text) {
            // The text may arrive after a reset, and must not reach the reader then.
            expectRound();
            // Whoever empties a document on the server wants it empty, unless nobody could play any more.
            if (text.empty() && delivery->reader.isVital) GoWithout(*delivery);
            Console::Log("DependencyConsumer ~ " + delivery->ToText() + " [" + std::to_string(CountCharacters(text)) +
                         " chars]");
            // Stored before the reader is called, so that `ReadBest` knows which text was refused
            // even when the reader throws at once.
            delivery->text = text;
            return Finish(delivery, delivery->reader.read(text), expectRound);
        });
}

/// A document that its reader can't make anything of gives way to the one before it, and that to the package's own.
Promise<> ReadBest(const Ref<Delivery>& delivery, const std::function<void()>& expectRound) {
    // Calls itself with the next best text after each refusal. There is no counter: it ends when
    // the reader accepts a text or fails on an empty one, when the round is over, or when
    // `GiveWay` throws.
    return Read(delivery, expectRound).Catch([=](const std::exception_ptr& failure) {
        expectRound();
        // Taken out of the delivery, so that a next attempt that fails before it has a text
        // doesn't blame this one.
        std::string text = std::exchange(delivery->text, {});
        const bool isMissing = HandleAs<MissingResourceException>(failure, [](auto&) {});
        // An empty text has nothing to give way to. The delivery then counts as done, although its
        // reader failed. A missing document is empty here, too, but goes on to `GiveWay`.
        if (text.empty() && !isMissing) {
            Console::Log(delivery->ToText() + " has no use for an empty text: " + MessageOf(failure));
            return Promise<>::Resolved();
        }
        VersionedText::GiveWay(delivery->dependency.resourceName, text, failure);
        return ReadBest(delivery, expectRound);
    });
}

/// One bad document locks nobody out, unless no run can do without it. What the server keeps back is asked for once
/// more before.
bool CanDoWithout(const Delivery& delivery, const std::exception_ptr& failure) {
    if (delivery.reader.isVital || HandleAs<CancelledException>(failure, [](auto&) {})) return false;
    bool isMissing = HandleAs<MissingResourceException>(failure, [](auto&) {});
    // A missing document fails the moment the first time, which sets `hasFailed`. If it is still
    // missing in the next round, the answer is true and the app goes on without it. Other
    // failures, such as a text the reader can't use, are let through at once.
    return !isMissing || Get(delivery.dependency.accessMoment).hasFailed;
}

Promise<> Deliver(const Ref<Delivery>& delivery) {
    // Keeps the round as it is now. If that is 3 and a reset makes it 4, the next call throws,
    // which ends the chain at that step.
    auto expectRound = [moment = delivery->dependency.accessMoment,
                        round = Get(delivery->dependency.accessMoment).round] {
        if (Get(moment).round != round) throw ResourceProvider::ResourceConsumerWasResetException();
    };
    std::string file = VersionHandler::FileName(delivery->dependency.resourceName);
    return ReadBest(delivery, expectRound)
        .Then([=] {
            expectRound();
            std::exchange(delivery->text, {}); // its memory, too
            Complete(delivery);
        })
        .Catch([=](const std::exception_ptr& failure) {
            // Throws again after a reset, so an old round can neither complete the delivery nor
            // mark it as failed.
            expectRound();
            // A delivery that is still complete is being brought anew by `DeliverNew`. Its failure
            // is reported instead of being passed over.
            if (!delivery->isComplete && CanDoWithout(*delivery, failure)) {
                Console::Error(file + " can't be used, so the app goes on without it: " + MessageOf(failure));
                // Resolves the chain, so this document doesn't make the whole moment fail.
                return Complete(delivery);
            }
            Fail(delivery, failure);
            std::rethrow_exception(failure);
        });
}

Promise<> DeliverAll(AccessMoment moment) {
    // Both are noted before anything is requested. A manifest that comes while the documents are
    // on their way then shows up as a difference in `IsBehind` or `DeliverNew`.
    Get(moment).hadServer = VersionHandler::HasServerVersions();
    Get(moment).edition = VersionHandler::Edition();
    std::vector<Promise<>> all;
    for (auto& delivery : DeliveriesOf(moment)) all.push_back(Deliver(delivery));
    return Promises::All(all);
}

/// For who can do without the answer.
Promise<> Soon(const Promise<>& asked) {
    constexpr double patience = 2;
    // Ends as soon as the request is settled, also by a failure, or when the clock is 2 past the
    // start. The request itself isn't stopped, and its failure isn't passed on.
    return Execute::Promise::OnCondition(
        [asked, end = Clock::RealTime() + patience] { return !asked.IsPending() || Clock::RealTime() > end; });
}

/// What the device has goes together, also when something was published since the start.
bool IsUpToDate(AccessMoment moment) {
    // Without a manifest nothing can be compared, so the answer is false. With one, a moment that
    // has no documents is up to date.
    return VersionHandler::HasServerVersions() && std::ranges::none_of(DeliveriesOf(moment), [](auto& delivery) {
               return VersionHandler::ShouldDownloadResource(delivery->dependency.resourceName);
           });
}

/// Before it is tried again, and before the documents of a sign-in are fetched: the start may have had no network, and
/// much can be published while somebody looks for a password.
Promise<> AskWhatThereIs(AccessMoment moment) {
    // The flag is used up here, so one reset leads to one full refresh.
    if (std::exchange(Get(moment).isRetried, false)) return VersionHandler::Refresh();
    const bool isSignIn = moment == AccessMoment::OnLoggedIn && !User::OfflineUser::IsInUse();
    if (!isSignIn || IsUpToDate(moment)) return Promise<>::Resolved();
    // Waiting is cut short only if there is something to go on with: a manifest, or every needed
    // document on the device. Otherwise the sign-in depends on the answer and waits for it.
    const bool canDoWithout = VersionHandler::HasServerVersions() || ResourceProvider::IsOnDevice(moment);
    const Promise<> asked = VersionHandler::Refresh(VersionHandler::Manifest::Incomplete);
    return canDoWithout ? Soon(asked) : asked;
}

/// The server's manifest has come since the documents were asked for: late, or with the network.
bool IsBehind(AccessMoment moment) { return !Get(moment).hadServer && VersionHandler::HasServerVersions(); }

Promise<> DeliverNew(AccessMoment moment) {
    // `DeliverAll` notes the edition at its start, so an edition whose delivery fails isn't tried
    // again here until another one comes. The moment stays completed throughout, and the failure
    // is only logged, so callers can chain on.
    const bool isNew = Get(moment).edition != VersionHandler::Edition();
    if (!isNew || Get(moment).state != AccessMomentState::Completed) return Promise<>::Resolved();
    Console::Log("AccessMomentHandler ~ " + NameOf(moment) + " has new content.");
    return DeliverAll(moment)
        .Catch([](const std::exception_ptr& failure) { Console::Exception(failure); })
        .Then(&Localizer::RefreshLocalizedElements);
}

void Begin(AccessMoment moment) {
    Console::Log("AccessMomentHandler ~ " + NameOf(moment) + " resolving.");
    SetState(moment, AccessMomentState::Resolving);
    for (auto& delivery : DeliveriesOf(moment)) {
        // `WhenResolved` and the counts go by these, so what an earlier round left must not pass
        // for this one's result.
        delivery->isComplete = false;
        delivery->failure = nullptr;
    }
    // The steps below run later, perhaps after a reset. By then another `Begin` may be at work,
    // and this one must not change the state.
    auto isCurrent = [moment, round = Get(moment).round] { return Get(moment).round == round; };
    AskWhatThereIs(moment)
        .Then([=] { // new scenarios come with new texts
            return moment == AccessMoment::OnLoggedIn ? DeliverNew(AccessMoment::BeforeLogin) : Promise<>::Resolved();
        })
        .Then([=] { return isCurrent() ? DeliverAll(moment) : Promise<>::Resolved(); })
        .Then(
            [=] {
                if (!isCurrent()) return;
                // Begins again in the same round. `DeliverAll` then notes that the server was
                // there, which makes `IsBehind` false, so this doesn't go round in circles.
                if (IsBehind(moment)) return Begin(moment); // some may be old, and some new
                Console::Log("AccessMomentHandler ~ " + NameOf(moment) + " completed.");
                Get(moment).hasFailed = false;
                SetState(moment, AccessMomentState::Completed);
            },
            [=](const std::exception_ptr& failure) {
                if (!isCurrent()) return;
                Console::Error("AccessMomentHandler ~ " + NameOf(moment) + " failed: " + TypeNameOf(failure) + ": " +
                               MessageOf(failure));
                // Lets `CanDoWithout` pass over documents that are still missing in the next
                // round.
                Get(moment).hasFailed = true;
                SetState(moment, AccessMomentState::Failed);
            });
}

/// What failed for want of a server is tried again as soon as there is one.
void RetryAfterReconnection(AccessMoment moment) {
    // A moment that failed although it had the server's manifest isn't touched here; it stays
    // failed until somebody calls `ResetMoment`.
    if (Get(moment).state != AccessMomentState::Failed || !IsBehind(moment)) return;
    ResourceProvider::ResetMoment(moment);
    Get(moment).isRetried = false; // the server has just been asked
}

// The state of the first moment is read at each call, so a sign-in waits again when that moment
// has been reset. For `AfterLoginDeferred` the answer is always false: it begins only with a
// checker from another factory.
std::function<bool()> DefaultChecker(AccessMoment moment) {
    if (moment == AccessMoment::BeforeLogin) return &VersionHandler::HasFetchedVersions;
    return [moment] {
        return moment == AccessMoment::OnLoggedIn &&
               Get(AccessMoment::BeforeLogin).state == AccessMomentState::Completed &&
               VersionHandler::HasFetchedVersions() && User::IsLoggedIn();
    };
}

// In the order in which they are looked at in a frame. `Start` uses the first to see whether it
// has run before.
constexpr std::array Moments{AccessMoment::BeforeLogin, AccessMoment::OnLoggedIn, AccessMoment::AfterLoginDeferred};

Routine BeginMoments() {
    for (;;) {
        for (auto moment : Moments) {
            RetryAfterReconnection(moment);
            // `Begin` leaves the pending state at once, so the next frame doesn't begin the moment
            // a second time. One reset by the line above can begin again in the same pass.
            if (Get(moment).state == AccessMomentState::Pending && Get(moment).mayBegin()) Begin(moment);
        }
        co_await Wait::NextFrame();
    }
}

// Settles at once if the state is already there, and otherwise listens until it is. The comparison
// relies on the order of the enum's values, which has to be kept when a state is added.
Promise<> When(AccessMoment moment, AccessMomentState wanted) {
    Promise<> promise;
    auto settle = [=](AccessMomentState state) {
        if (state == AccessMomentState::Failed) promise.Reject(CancelledException(NameOf(moment) + " failed."));
        else if (state >= wanted) promise.Resolve();
        return !promise.IsPending();
    };
    if (!settle(Get(moment).state)) Get(moment).changed.AddListenerUntilTrue(settle);
    return promise;
}

}

// Has to happen before `Start`: deliveries are made there, and a reader added later gets none.
void ResourceProvider::AddReader(DocumentReader reader) { provider->readers.push_back(std::move(reader)); }
const std::vector<DocumentReader>& ResourceProvider::Readers() { return provider->readers; }

void ResourceProvider::Start() {
    if (Get(Moments.front()).mayBegin) throw ArgumentException("The moments have been started already.");
    std::set<std::string_view> consumers;
    // Once for each class, because `AddDeliveries` covers all documents of its entry. A second
    // call would deliver them twice.
    for (auto& reader : provider->readers)
        if (consumers.insert(reader.ClassName()).second) AddDeliveries(reader);
    // Must come before the routine, which calls the checkers without testing whether they are set.
    for (auto moment : Moments) Get(moment).mayBegin = provider->checkerFactory(moment);
    Execute::Routine(BeginMoments());
}

// Has an effect only before `Start`, which asks the factory once for each moment.
void ResourceProvider::UseMomentCheckerFactoryMethod(std::function<std::function<bool()>(AccessMoment)> factory) {
    provider->checkerFactory = std::move(factory);
}

Promise<> ResourceProvider::WhenResolving(AccessMoment moment) { return When(moment, AccessMomentState::Resolving); }
Promise<> ResourceProvider::WhenCompleted(AccessMoment moment) { return When(moment, AccessMomentState::Completed); }

// Names are compared exactly. One that no delivery has is passed over, so a list of nothing but
// such names resolves at once.
Promise<> ResourceProvider::WhenResolved(std::vector<std::string> resourceNames) {
    std::vector<Ref<Delivery>> missing;
    std::vector<std::exception_ptr> failures;
    for (auto& name : resourceNames)
        for (auto& delivery : provider->deliveries) {
            if (delivery->dependency.resourceName != name || delivery->isComplete) continue;
            missing.push_back(delivery);
            if (delivery->failure) failures.push_back(delivery->failure);
        }
    // Failures already on record are reported together. One that comes later rejects with just
    // itself.
    if (!failures.empty()) return Promise<>::Rejected(AggregateException(std::move(failures)));
    if (missing.empty()) return Promise<>::Resolved();

    Promise<> promise;
    // What has come once counts, also when it is brought again meanwhile.
    provider->resolved.AddListenerUntilTrue([promise, missing = std::move(missing)](auto&) mutable {
        // The listener keeps its own list and shortens it with each event, so a delivery that is
        // reset afterwards isn't waited for again.
        std::erase_if(missing, [](auto& delivery) { return delivery->isComplete; });
        if (missing.empty()) promise.Resolve();
        return !promise.IsPending();
    });
    // Whichever it was.
    provider->failed.AddListenerUntilTrue([promise](auto&, auto& failure) {
        promise.Reject(failure);
        return true;
    });
    return promise;
}

void ResourceProvider::ResetMoment(AccessMoment moment) {
    Console::Warning("ResourceProvider ~ Resetting AccessMoment:" + NameOf(moment));
    // Cuts off whatever is still under way. The deliveries keep their flags until `Begin` clears
    // them, and the routine begins the moment again as soon as its checker allows.
    Get(moment).round++;
    // Before the first fetch has ended there is nothing to ask again; the next `Begin` then goes
    // without the extra refresh.
    Get(moment).isRetried = VersionHandler::HasFetchedVersions();
    SetState(moment, AccessMomentState::Pending);
}

Promise<> ResourceProvider::BringNew() {
    if (!Settings::Get<DeveloperSettings>().bringNewContent || !ServiceMonitor::IsContentServiceAvailable())
        return Promise<>::Resolved();
    // An answer that comes too late leaves the edition as it was, and both steps then do nothing.
    // The documents from before login go first, and a failed delivery among them doesn't hold up
    // the second step.
    return Soon(VersionHandler::FetchServerVersions())
        .Then([] { return DeliverNew(AccessMoment::BeforeLogin); })
        .Then([] { return DeliverNew(AccessMoment::OnLoggedIn); });
}

bool ResourceProvider::IsOnDevice(AccessMoment moment) {
    // Each document needs one of three: to be optional, to have a file in the current language, or
    // to have a text in the package. A moment without documents gives true.
    return std::ranges::all_of(DeliveriesOf(moment), [](auto& delivery) {
        auto& document = delivery->dependency;
        return document.isOptional || VersionHandler::FindFile(document.resourceName, App::State::Language()) ||
               !VersionedText::Packaged(document.resourceName).empty();
    });
}

int ResourceProvider::CountDependencies(AccessMoment moment) {
    return CountDocuments(moment, [](auto&) { return true; });
}

int ResourceProvider::CountPendingDependencies(AccessMoment moment) {
    // With two readers of one document, it stays pending until both are done. Documents that
    // `DeliverNew` brings again aren't counted meanwhile, because their deliveries stay complete.
    return CountDocuments(moment, [](auto& delivery) { return !delivery->isComplete; });
}

IEngineEvent<ResourceDependency>& ResourceProvider::DependencyResolved() { return provider->resolved; }
IEngineEvent<ResourceDependency, std::exception_ptr>& ResourceProvider::DependencyFailed() { return provider->failed; }

}
