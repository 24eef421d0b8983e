#include "startup/login/LoginFlowTwoFactorViewModel.h"

#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/texts/Texts.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

/// Country codes come with and without their plus, and so do the sentences around them.
static std::string WithOnePlus(std::string text) {
    for (std::string_view twice : {"++", "+\u2068+"})
        for (size_t at; (at = text.find(twice)) != text.npos;) text.erase(at, 1);
    return text;
}

/// What the backend says when it takes no code.
struct Refusal {
    static void Describe(TypeBuilder<Refusal>& type) { type.Field("status", &Refusal::status); }
    std::string status;
};

static std::string Filled(const std::string& token, const std::string& contact) {
    return WithOnePlus(Texts::GetFilled(token, {contact}));
}

void LoginFlowTwoFactorViewModel::Describe(TypeBuilder<LoginFlowTwoFactorViewModel>& type) {
    using Self = LoginFlowTwoFactorViewModel;
    type.Property("TwoFactorType", &Self::twoFactorType)
        .Property("LoginFlowState", &Self::loginFlowState)
        .Property("Instructions", &Self::instructions)
        .Property("TwoFactorCode", &Self::twoFactorCode)
        .Property("IsResendCodeVisible", &Self::isResendCodeVisible)
        .Property("CountryCallingCode", &Self::countryCallingCode)
        .Property("NationalPhoneNumber", &Self::nationalPhoneNumber)
        .Property("EmailAddress", &Self::emailAddress)
        .Property("IsPhoneNumberInputVisible", &Self::IsPhoneNumberInputVisible)
        .Property("IsEmailInputVisible", &Self::IsEmailInputVisible)
        .Property("IsContactInfoInputVisible", &Self::IsContactInfoInputVisible)
        .Property("IsTwoFactorCodeInputVisible", &Self::IsTwoFactorCodeInputVisible)
        .Property("IsWaiting", &Self::IsWaiting)
        .Property("IsMobilePlatform", &Self::IsMobilePlatform)
        .Property("SubmitContactInfoCommand", &Self::SubmitContactInfoCommand)
        .Property("SubmitTwoFactorCodeCommand", &Self::SubmitTwoFactorCodeCommand)
        .Property("NavigateBackCommand", &Self::NavigateBackCommand)
        .Field("twoFactorCodeSubmitTimeOutSeconds", &Self::twoFactorCodeSubmitTimeOutSeconds)
        .Refers(&Self::codeTimeOut)
        .Refers(&Self::navigateBackCommand)
        .Refers(&Self::cmdSubmitContactInfo)
        .Refers(&Self::submitTwoFactorCodeCommand);
}

void LoginFlowTwoFactorViewModel::OnAwake() {
    SetState(State::SubmitContactInfo);
    loginFlowState.NotifyPropertyChanged();
    Localizer::Register(*this);
}

void LoginFlowTwoFactorViewModel::Localize() {
    if (words) instructions.Set(this, words());
}

void LoginFlowTwoFactorViewModel::Instruct(std::function<std::string()> newWords) {
    words = std::move(newWords);
    Localize();
}

void LoginFlowTwoFactorViewModel::HandleLoginScheme(LoginFlow::Type scheme) {
    if (!CanHandleScheme(scheme)) throw ArgumentOutOfRangeException("schemeSelection", "Unsupported enum value");
    twoFactorType.Set(this, scheme == LoginFlow::Type::TwoFactorSms ? TwoFactorType::SMS : TwoFactorType::Email);
    AskForContactInfo();
    isResendCodeVisible.Set(this, false);
    Show();
}

void LoginFlowTwoFactorViewModel::AskForContactInfo() {
    codeRequests++;
    SetState(State::SubmitContactInfo);
    Instruct([this] {
        return Texts::Get(twoFactorType == TwoFactorType::SMS ? "enter_phone_to_get_code" : "enter_email_to_get_code");
    });
}

bool LoginFlowTwoFactorViewModel::IsWaiting() const {
    return loginFlowState == State::WaitingForAuthorized || loginFlowState == State::WaitingForCodeSent;
}

std::string LoginFlowTwoFactorViewModel::CurrentContactInfo() const {
    if (twoFactorType == TwoFactorType::Email) return emailAddress;
    return "+" + countryCallingCode.Value() + " " + nationalPhoneNumber.Value();
}

const Ref<ButtonCommand>& LoginFlowTwoFactorViewModel::SubmitContactInfoCommand() {
    return ButtonCommand::Once(cmdSubmitContactInfo, Bind<&LoginFlowTwoFactorViewModel::SubmitContactInfo>(this),
                               Bind<&LoginFlowTwoFactorViewModel::CanSubmitContactInfo>(this), this);
}

const Ref<ButtonCommand>& LoginFlowTwoFactorViewModel::SubmitTwoFactorCodeCommand() {
    return ButtonCommand::Once(submitTwoFactorCodeCommand,
                               Bind<&LoginFlowTwoFactorViewModel::SubmitTwoFactorCode>(this),
                               Bind<&LoginFlowTwoFactorViewModel::CanSubmitTwoFactorCode>(this), &twoFactorCode);
}

const Ref<ButtonCommand>& LoginFlowTwoFactorViewModel::NavigateBackCommand() {
    return ButtonCommand::Once(navigateBackCommand, Bind<&LoginFlowTwoFactorViewModel::NavigateBack>(this),
                               Bind<&LoginFlowTwoFactorViewModel::CanNavigateBack>(this), this);
}

// Where the code goes

bool LoginFlowTwoFactorViewModel::CanSubmitContactInfo() const {
    if (twoFactorType == TwoFactorType::Email) return EmailValidation::IsValid(RemoveWhiteSpace(emailAddress.Value()));
    return !countryCallingCode.Value().empty() && IsNationalNumber(RemoveWhiteSpace(nationalPhoneNumber.Value()));
}

void LoginFlowTwoFactorViewModel::SubmitContactInfo() {
    bool isResend = isResendCodeVisible;
    isResendCodeVisible.Set(this, false);
    SetState(State::SubmitTwoFactorCode);
    if (twoFactorType == TwoFactorType::SMS) {
        auto request = New<LoginFlowSmsRequestCode>();
        request->countryCode = submittedCountryCode = countryCallingCode;
        request->phoneNumber = submittedNationalNumber = nationalPhoneNumber;
        request->resend = isResend;
        RequestCode(request, request->GetContactInfo());
    } else {
        auto request = New<LoginFlowEmailRequestCode>();
        request->email = submittedEmailAddress = RemoveWhiteSpace(emailAddress.Value());
        request->resend = isResend;
        RequestCode(request, request->GetContactInfo());
    }
}

template <class Request>
void LoginFlowTwoFactorViewModel::RequestCode(const Ref<Request>& request, const std::string& contact) {
    auto answer = API::Request(request);
    Instruct([contact] { return Filled("login_code_sending", contact); });
    int number = ++codeRequests;
    DuringAttempt(answer).Then(
        this,
        [this, contact, number](const auto& reply) {
            if (number == codeRequests) OnRequestCodeSuccess(contact, reply.response && reply.response->success);
        },
        [this, contact, number](const std::exception_ptr& failure) {
            if (number == codeRequests) OnFailedRequestCode(contact, failure);
        });
}

void LoginFlowTwoFactorViewModel::OnRequestCodeSuccess(const std::string& contact, bool isSent) {
    Instruct([contact, isSent] { return isSent ? Filled("login_code_sent", contact) : Texts::Get("login_error"); });
    codeTimeOut =
        Execute::Delayed(twoFactorCodeSubmitTimeOutSeconds, Bind<&LoginFlowTwoFactorViewModel::OnCodeTimeOut>(this));
}

void LoginFlowTwoFactorViewModel::OnCodeTimeOut() {
    if (loginFlowState != State::SubmitTwoFactorCode) return;
    Instruct([] { return Texts::Get("login_code_sent_user_timeout"); });
    isResendCodeVisible.Set(this, true);
}

void LoginFlowTwoFactorViewModel::CancelCodeTimeOut() {
    if (auto waiting = std::exchange(codeTimeOut, nullptr); waiting.Get()) waiting->Cancel();
}

void LoginFlowTwoFactorViewModel::OnFailedRequestCode(const std::string& contact, const std::exception_ptr& failure) {
    Found<backend::LoginFlowRequestResponse> refusal;
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& exception) {
        Console::Warning("Failed with: " + contact, this);
        if (exception.StatusCode() > 0) refusal = exception.TryGetResponse<backend::LoginFlowRequestResponse>();
    });
    std::string text = Texts::Get("login_error");
    if (refusal) {
        Console::Log(refusal->ToText(), this);
        text = Texts::Get("login_error.two_factor_auth.user_not_found");
        const std::string place = "{submitted_contact_info}", shown = Isolated(contact, text);
        for (size_t at = 0; (at = text.find(place, at)) != text.npos; at += shown.size())
            text.replace(at, place.size(), shown);
        text = WithOnePlus(text);
    }
    Instruct([text] { return text; });
    SetState(State::SubmitContactInfo);
}

// The code itself

bool LoginFlowTwoFactorViewModel::CanSubmitTwoFactorCode() const { return LengthInUtf16(twoFactorCode.Value()) >= 4; }

void LoginFlowTwoFactorViewModel::SubmitTwoFactorCode() {
    if (loginFlowState != State::SubmitTwoFactorCode) return;
    Instruct([] { return Texts::Get("login_code_submitting"); });
    std::string code = twoFactorCode;
    twoFactorCode.Set(this, "");
    SetState(State::WaitingForAuthorized);
    CancelCodeTimeOut();

    auto answer = [&] {
        if (twoFactorType == TwoFactorType::SMS) {
            auto login = New<LoginBySmsCode>();
            login->code = code;
            login->countryCode = submittedCountryCode;
            login->phoneNumber = submittedNationalNumber;
            return API::Request(login);
        }
        auto login = New<LoginByEmailCode>();
        login->token = code;
        login->email = submittedEmailAddress;
        return API::Request(login);
    }();
    DuringAttempt(answer)
        .Then(this,
              [this](const auto& reply) {
                  if (!reply.response) throw FormatException("The backend sent no access token.");
                  OnTwoFactorLoginSuccess(reply.response->accessToken);
              })
        .Catch(this, [this, code](const std::exception_ptr& failure) {
            OnCodeLoginError(failure);
            SetState(State::SubmitTwoFactorCode);
            twoFactorCode.Set(this, code);
        });
}

void LoginFlowTwoFactorViewModel::OnTwoFactorLoginSuccess(const std::string& accessToken) {
    SetState(State::Complete);
    Hide(Transition::Instant());
    CompleteScheme({accessToken}); // last: when the token is no good, this asks anew
}

void LoginFlowTwoFactorViewModel::OnCodeLoginError(const std::exception_ptr& failure) {
    std::string text = Texts::Get("login_error");
    std::optional<Refusal> refusal;
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& exception) {
        if (exception.StatusCode() > 0) refusal = exception.TryGetResponse<Refusal>();
    });
    if (!refusal) Console::Exception(failure, this);
    else if (Contains(refusal->status, "code_not_valid", StringComparison::Ordinal))
        text = Texts::Get("login_code_invalid");
    else if (!refusal->status.empty()) text = refusal->status;
    Instruct([text] { return text; });
}

// Back

bool LoginFlowTwoFactorViewModel::CanNavigateBack() const {
    return loginFlowState != State::WaitingForAuthorized && loginFlowState != State::Complete;
}

void LoginFlowTwoFactorViewModel::NavigateBack() {
    switch (LoginFlowState()) {
        case State::SubmitContactInfo:
            return AbortLoginFlow();
        case State::WaitingForAuthorized:
            return SetState(State::SubmitTwoFactorCode);
        case State::Complete:
            return;
        default:
            AskForContactInfo();
    }
}

}
