/*
 * Collects a learner's department and position and saves them in the backend. HandleStep ends the
 * step at once when both are known; otherwise StartStep fetches the two lists, opens the panel and
 * clears the selection. The chosen indices point into the lists, and canConfirmSelection is worked
 * out from both together. ConfirmSelection sends the chosen texts, and the local profile changes
 * after the backend has accepted them. Failures that may pass lead to another try, while lists
 * that can't be had end the step without an answer.
 */
#include "startup/onboarding/OnboardingUserDepartmentAndPosition.h"

#include "foundation/networking/EngineWebException.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/Api.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/config/App.h"
#include "startup/onboarding/TryAgain.h"

namespace merivo {

// Carries both values in one PATCH, nested under user. The panel also reads them back from here
// once the request has succeeded.
class OnboardingUserDepartmentAndPosition::PatchUserPositionAndDepartmentRequest
    : public ApiRequest<ResponseHelper::Default> {
    TYPE(PatchUserPositionAndDepartmentRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<PatchUserPositionAndDepartmentRequest>& type) {
        type.Field("user", &PatchUserPositionAndDepartmentRequest::user);
    }

public:
    struct UserDepartmentPosition {
        static void Describe(TypeBuilder<UserDepartmentPosition>& type) {
            type.Field("department", &UserDepartmentPosition::department)
                .Field("position", &UserDepartmentPosition::position);
        }
        std::string department, position;
    };
    PatchUserPositionAndDepartmentRequest()
        : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}) {}
    const std::string& Department() const { return user.department; }
    void SetDepartment(std::string value) { user.department = std::move(value); }
    const std::string& Position() const { return user.position; }
    void SetPosition(std::string value) { user.position = std::move(value); }

private:
    UserDepartmentPosition user;
};

void OnboardingUserDepartmentAndPosition::Describe(TypeBuilder<OnboardingUserDepartmentAndPosition>& type) {
    using Self = OnboardingUserDepartmentAndPosition;
    type.Property("Title", &Self::title)
        .Property("Instructions", &Self::instructions)
        .Property("AvailableDepartments", &Self::AvailableDepartments, &Self::SetAvailableDepartments)
        .Property("AvailablePositions", &Self::AvailablePositions, &Self::SetAvailablePositions)
        .Property("SelectedDepartmentIndex", &Self::SelectedDepartmentIndex, &Self::SetSelectedDepartmentIndex)
        .Property("SelectedPositionIndex", &Self::SelectedPositionIndex, &Self::SetSelectedPositionIndex)
        .Property("CanConfirmSelection", &Self::canConfirmSelection)
        .Property("ConfirmSelectionCommand", &Self::ConfirmSelectionCommand)
        .Refers(&Self::confirmSelectionCommand);
}

const Ref<ButtonCommand>& OnboardingUserDepartmentAndPosition::ConfirmSelectionCommand() {
    // isSaving is needed besides canConfirmSelection: choosing another entry while a request is
    // under way can make canConfirmSelection true again, and a second request could start.
    return ButtonCommand::Once(confirmSelectionCommand,
                               Bind<&OnboardingUserDepartmentAndPosition::ConfirmSelection>(this),
                               Bind(this, [this] { return canConfirmSelection && !isSaving; }), this);
}

void OnboardingUserDepartmentAndPosition::HandleStep(const OnboardingStep& step) {
    // One known value isn't enough: a learner with a department but no position is asked for both.
    if (step.user.department.empty() || step.user.position.empty()) StartStep();
    else CompleteStep();
}

void OnboardingUserDepartmentAndPosition::StartStep() {
    auto company = App::Info::Company().value_or(backend::Company());
    // The results come in the order of the requests, so lists[0] holds the departments and
    // lists[1] the positions.
    Promises::All(std::vector{Fetch(company.onBoardingDepartmentUrl), Fetch(company.onBoardingPositionUrl)})
        .Then(this,
              [this](const std::vector<StringList>& lists) {
                  if (lists[0].empty() || lists[1].empty()) {
                      // Nobody could ever go on. The next sign-in asks again.
                      Console::Error("There are no departments or positions to choose from.", this);
                      return CompleteStep();
                  }
                  availableDepartments = lists[0];
                  availablePositions = lists[1];
                  Show(Transition::Instant());
                  // An index left from an earlier showing would point into the new lists. Both are
                  // cleared before the lists are announced, so a view that reads them on the
                  // notification finds -1, nothing chosen.
                  SetSelectedDepartmentIndex(-1);
                  SetSelectedPositionIndex(-1);
                  NotifyPropertyChanged("AvailableDepartments");
                  NotifyPropertyChanged("AvailablePositions");
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            Console::Exception(failure, this);
            // A retry runs StartStep from its beginning, so the company's addresses are read anew
            // and both lists are fetched, even if just one had failed.
            TryAgainAfterwards(failure, Bind<&OnboardingUserDepartmentAndPosition::StartStep>(this));
        });
}

/// Empty when the company has none that can be read, however often it is asked for.
Promise<OnboardingUserDepartmentAndPosition::StringList> OnboardingUserDepartmentAndPosition::Fetch(
    const std::string& url) {
    // No address means no request: the empty list makes StartStep end the step.
    if (url.empty()) return Promise<StringList>::Resolved(StringList());
    return WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get(url))
        .Then([url](const Ref<HttpRequest>& request) {
            // A web page can arrive with a successful status, from a network's sign-in page for
            // instance. It is thrown instead of read as an empty list, which would end the step
            // unasked.
            if (HttpRequestHelper::IsWebPage(request->Body()))
                throw FormatException("A web page came in the place of " + url);
            try {
                return JsonConverter::Deserialize<StringList>(request->Body()).value_or(StringList());
            } catch (const JsonException& fault) {
                Console::Error(url + " can't be read: " + fault.Message());
                return StringList();
            }
        })
        .Catch<EngineWebException>([](const EngineWebException& failure) {
            // Rethrown, a passing failure reaches the Catch in StartStep and leads to a retry. The
            // others become an empty list, which ends the step.
            if (IsPassing(failure.StatusCode())) throw failure;
            Console::Error(failure.Message());
            return StringList();
        });
}

void OnboardingUserDepartmentAndPosition::SetAvailableDepartments(StringList value) {
    // exchange stores a copy and returns the old list, so old is compared with new. The selection
    // isn't checked again here; ConfirmSelection does that.
    if (std::exchange(availableDepartments, value) != value) NotifyPropertyChanged("AvailableDepartments");
}

void OnboardingUserDepartmentAndPosition::SetAvailablePositions(StringList value) {
    if (std::exchange(availablePositions, value) != value) NotifyPropertyChanged("AvailablePositions");
}

void OnboardingUserDepartmentAndPosition::SetSelectedDepartmentIndex(int value) {
    if (selectedDepartmentIndex.Set(this, value, "SelectedDepartmentIndex")) ShowWhetherItCanBeConfirmed();
}

void OnboardingUserDepartmentAndPosition::SetSelectedPositionIndex(int value) {
    if (selectedPositionIndex.Set(this, value, "SelectedPositionIndex")) ShowWhetherItCanBeConfirmed();
}

void OnboardingUserDepartmentAndPosition::ShowWhetherItCanBeConfirmed() {
    // ssize is signed, so -1 compares as expected. With three entries, 0 to 2 are in the list, -1
    // and 3 aren't.
    auto isIn = [](int index, const StringList& list) { return index >= 0 && index < std::ssize(list); };
    canConfirmSelection.Set(
        this, isIn(selectedPositionIndex, availablePositions) && isIn(selectedDepartmentIndex, availableDepartments));
}

void OnboardingUserDepartmentAndPosition::ConfirmSelection() {
    ShowWhetherItCanBeConfirmed(); // the lists may have changed since
    if (!canConfirmSelection) return;
    canConfirmSelection.Set(this, false);
    isSaving.Set(this, true);
    auto patch = New<PatchUserPositionAndDepartmentRequest>();
    // The check above keeps both indices inside their lists; without it, these lookups could run
    // out of bounds.
    patch->SetPosition(availablePositions[selectedPositionIndex]);
    patch->SetDepartment(availableDepartments[selectedDepartmentIndex]);
    API::Request(patch).Then(
        this,
        [this, patch](const auto&) {
            if (auto* profile = User::Info()) {
                // Taken from the request, not the selection, which may have changed since it was
                // sent.
                profile->department = patch->Department();
                profile->position = patch->Position();
            }
            HideAndCompleteStep();
        },
        [this, patch](const std::exception_ptr& failure) {
            if (HandleAs<ApiRequestException>(failure, [](auto&) {})) {
                Console::Exception(failure, this);
                Console::Warning("Request Body:\n" + patch->GetRequestBody(), this);
            }
            Console::Exception(failure, this);
            TryAgainAfterwards(failure);
            // The panel stays open with its selection, and the button is freed for another
            // attempt.
            isSaving.Set(this, false);
            canConfirmSelection.Set(this, true);
        });
}

}
