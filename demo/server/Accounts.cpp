/*
 * Keeps learners, sessions and codes in three tables and signs learners in against them. Password,
 * code, directory ticket and confirmed registration all end in OpenSession, whose token LearnerOf
 * later turns back into a learner's id; an id of 0 means nobody. Codes and tickets share one
 * table: StoreCode writes them, and UseCode checks, counts and deletes them. The tables hold only
 * digests of tokens, codes and tickets. Refusals leave as exceptions, and the counting in UseCode
 * relies on the caller committing its transaction even then.
 */
#include "Accounts.h"

#include <algorithm>
#include <iostream>

#include "Files.h"
#include "Secrets.h"

namespace demo {

Accounts::Accounts(Database& database, const Product& product, Settings& settings, std::filesystem::path messages)
    : database(database),
      product(product),
      redirectAddress(settings.RedirectAddress()),
      apiToken(settings.ApiToken()),
      messages(std::move(messages)) {
    // `profile` has what the app may show of the learner, under the names that the app knows.
    database.Run(R"(CREATE TABLE IF NOT EXISTS learners (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        username TEXT NOT NULL UNIQUE COLLATE NOCASE,
        email TEXT UNIQUE COLLATE NOCASE,
        phone TEXT UNIQUE,
        password TEXT,
        profile TEXT NOT NULL) STRICT)");
    // A learner may have several sessions, one for each token, and each lasts until SignOut
    // deletes it.
    database.Run(R"(CREATE TABLE IF NOT EXISTS sessions (
        token TEXT PRIMARY KEY,
        learner INTEGER NOT NULL REFERENCES learners) STRICT)");
    // The key allows one open code per purpose and receiver, so a newer one takes the place of the
    // older. The defaults give each new row five tries and 600 seconds, ten minutes.
    database.Run(R"(CREATE TABLE IF NOT EXISTS codes (
        purpose TEXT NOT NULL,
        receiver TEXT NOT NULL COLLATE NOCASE,
        code TEXT NOT NULL,
        details TEXT NOT NULL,
        triesLeft INTEGER NOT NULL DEFAULT 5,
        expires INTEGER NOT NULL DEFAULT (unixepoch() + 600),
        PRIMARY KEY (purpose, receiver)) STRICT)");
    // A failure here is only reported, so that the constructor still succeeds and learners from
    // earlier starts can go on.
    try {
        AddLearnersOfTheProduct(settings);
    } catch (const std::exception& problem) {
        std::cerr << "Learners can't be added. " << problem.what() << std::endl;
    }
    // Comes after the learners are added, since passwords made for them would otherwise be lost at
    // the next start.
    settings.Save();
}

/// Keyboards of phones write a blank behind what they complete.
static std::string Trimmed(const std::string& text) {
    // Text of nothing but blanks has no `begin` and gives an empty result. For " ola " begin is 1
    // and the last letter is at 3, so 3 + 1 - 1 = 3 characters are taken.
    const size_t begin = text.find_first_not_of(" \t\r\n");
    return begin == text.npos ? "" : text.substr(begin, text.find_last_not_of(" \t\r\n") + 1 - begin);
}

/// The zeros before it only say that a country or an area follows.
static std::string DigitsOf(const std::string& number) {
    std::string digits;
    // A zero is skipped only while no other digit has come: "0047" gives "47", but "+47 090" gives
    // "47090". The cast is there because `isdigit` is undefined for negative values.
    for (char character : number)
        if (isdigit(static_cast<unsigned char>(character)) && !(digits.empty() && character == '0'))
            digits += character;
    return digits;
}

// Joins country and number into the one form that the table stores: "0047" and "091 23" give
// "+479123". Without any digits the result is null, not empty, because a UNIQUE column takes an
// empty text only once.
static Json Phone(const Json& person) {
    const std::string digits = DigitsOf(Text(person, "country_code")) + DigitsOf(Text(person, "phone_number"));
    return digits.empty() ? Json() : Json("+" + digits);
}

static Json Email(const Json& person) {
    const std::string email = Trimmed(Text(person, "email"));
    return email.empty() ? Json() : Json(email);
}

/// Each gets a password at the first start. It stands in the settings, for whoever tries out the demo.
void Accounts::AddLearnersOfTheProduct(Settings& settings) {
    Transaction transaction(database);
    for (Json profile : product.Document("learners")) {
        std::string username = Text(profile, "username");
        int64_t learner = FindByLogin(username);
        if (!learner && (learner = FindByLogin(Text(profile, "email")))) // has another name by now
            database.Run("UPDATE learners SET username = ? WHERE id = ?", username, learner);
        // Learners whose password stands in the settings are left as they are, so a password they
        // have changed since isn't set back. The settings know it by username, so a learner
        // renamed above gets a new one unless the new name has one already.
        if (learner && !settings.Password(username).empty()) continue;
        if (!learner) {
            Json email = Email(profile), phone = Phone(profile);
            // Profile lays the stored members over the table's columns. A username or email left
            // in here would hide every later change of the column.
            for (const char* column : {"username", "email", "country_code", "phone_number"}) profile.erase(column);
            database.Run("INSERT INTO learners (username, email, phone, profile) VALUES (?, ?, ?, ?)", username, email,
                         phone, profile);
            learner = database.NewestId();
        }
        // A password that stands in the settings already is kept, also when the learner is new to
        // this database.
        if (settings.Password(username).empty()) settings.SetPassword(username, RandomText(12));
        SetPassword(learner, settings.Password(username));
    }
    transaction.Commit();
}

// Gives 0 when the header doesn't start with the scheme, and when no session has the token's
// digest.
int64_t Accounts::LearnerOf(const Request& request) {
    static const std::string scheme = "Bearer ";
    std::string header = request.Header("Authorization");
    if (!header.starts_with(scheme)) return 0;
    auto rows = database.Run("SELECT learner FROM sessions WHERE token = ?", Digest(header.substr(scheme.size())));
    return rows.empty() ? 0 : rows[0]["learner"].get<int64_t>();
}

std::string Accounts::UsernameOf(int64_t learner) {
    auto rows = database.Run("SELECT username FROM learners WHERE id = ?", learner);
    return rows.empty() ? "" : rows[0]["username"].get<std::string>();
}

/// Without a picture learners can still sign in.
Json Accounts::AddressOfAvatar(int id) const {
    try {
        for (const Json& set : product.Document("avatars"))
            for (const Json& avatar : set["avatars"])
                if (avatar["id"] == id) return avatar["url"];
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << std::endl;
    }
    return nullptr;
}

Json Accounts::Profile(int64_t learner) {
    // `at(0)` throws for an id without a row, so the learner has to exist.
    Json row = database.Run("SELECT id, username, email, profile FROM learners WHERE id = ?", learner).at(0);
    Json profile = Json::parse(row["profile"].get<std::string>());
    row.erase("profile");
    row.update(profile);
    row["image"] = AddressOfAvatar(profile.value("avatar_id", 0));
    return row;
}

Json Accounts::PublicProfile(int64_t learner) {
    Json profile = Profile(learner);
    if (profile.value("anonymous", false)) return {{"id", learner}, {"anonymous", true}};
    Json seen;
    // Names what others may see instead of what they may not, so that a new member of the profile
    // stays hidden until it is added here. The email address is left out.
    for (const char* name : {"id", "username", "first_name", "last_name", "department", "image"}) {
        if (profile.contains(name)) seen[name] = profile[name];
    }
    return seen;
}

int64_t Accounts::FindByLogin(const std::string& login) {
    // One value is compared with all three columns, without regard to the case of ASCII letters in
    // names and email addresses. Phones match here only in their stored form, such as "+479123";
    // other spellings go on to FindByNumber.
    auto rows = database.Run("SELECT id FROM learners WHERE username = ?1 OR email = ?1 OR phone = ?1", Trimmed(login));
    return rows.empty() ? FindByNumber(login) : rows[0]["id"].get<int64_t>();
}

/// As people write their own, with blanks, and with or without its country. The company's counts first.
int64_t Accounts::FindByNumber(const std::string& number) {
    if (number.find_first_not_of("+0123456789 ()-") != number.npos) return 0;
    const std::string digits = DigitsOf(number);
    if (digits.empty()) return 0;
    // The empty entry tries the number as one that has its country already. With a default of
    // "+47", "091 23" is looked up as "+9123", then as "+479123", then with the codes of the list,
    // and the first hit wins.
    std::vector<std::string> countries = {"", Text(product.Document("company"), "default_country_code")};
    for (const Json& country : product.Document("country_codes")) countries.push_back(Text(country, "dial_code"));
    for (const std::string& country : countries) {
        auto rows = database.Run("SELECT id FROM learners WHERE phone = ?", "+" + DigitsOf(country) + digits);
        if (!rows.empty()) return rows[0]["id"];
    }
    return 0;
}

int64_t Accounts::FindByPassword(const std::string& login, const std::string& password) {
    int64_t learner = FindByLogin(login);
    if (!learner) return 0;
    // Learners who registered themselves have no password until they set one. The column is null
    // then, and no password fits.
    Json hash = database.Run("SELECT password FROM learners WHERE id = ?", learner)[0]["password"];
    return hash.is_string() && IsPassword(password, hash) ? learner : 0;
}

void Accounts::SendCode(const std::string& purpose, const std::string& receiver, const Json& details) {
    std::string code = RandomDigits(6);
    StoreCode(purpose, receiver, code, details);
    Send(receiver, code);
}

// The ticket's digest takes the receiver's place, so UseTicket finds the row with nothing but the
// ticket.
std::string Accounts::MakeTicket(const std::string& purpose, const Json& details) {
    std::string ticket = RandomText(40);
    StoreCode(purpose, Digest(ticket), ticket, details);
    return ticket;
}

void Accounts::StoreCode(const std::string& purpose, const std::string& receiver, const std::string& code,
                         const Json& details) {
    // REPLACE removes an older row with the same key, and the new one starts again with the
    // default tries and time.
    database.Run("REPLACE INTO codes (purpose, receiver, code, details) VALUES (?, ?, ?, ?)", purpose, receiver,
                 Digest(code), details);
}

Json Accounts::UseCode(const std::string& purpose, const std::string& receiver, const std::string& code) {
    // Counts the try before the code is compared, so a wrong one costs a try as well. After five
    // the row no longer matches, and even the right code is refused. No row can also mean that the
    // code has expired or was never sent; the answer is the same for all of these.
    auto rows = database.Run(R"(UPDATE codes SET triesLeft = triesLeft - 1
        WHERE purpose = ? AND receiver = ? AND triesLeft > 0 AND expires > unixepoch()
        RETURNING code, details)",
                             purpose, receiver);
    if (rows.empty() || !SameSecret(rows[0]["code"], Digest(Trimmed(code)))) {
        throw Refusal(422, {{"success", false}, {"status", "code_not_valid"}, {"message", "Wrong or old code"}});
    }
    // Deleted once it has fitted, so that a code can't be used again.
    database.Run("DELETE FROM codes WHERE purpose = ? AND receiver = ?", purpose, receiver);
    return Json::parse(rows[0]["details"].get<std::string>());
}

Json Accounts::UseTicket(const std::string& purpose, const std::string& ticket) {
    // Trimmed before the digest is made, as a blank copied along would give another digest and
    // find no row.
    return UseCode(purpose, Digest(Trimmed(ticket)), ticket);
}

void Accounts::Send(const std::string& receiver, const std::string& code) {
    std::string earlier = std::filesystem::exists(messages) ? ReadFile(messages) : "";
    WritePrivateFile(messages, earlier + receiver + " " + code + "\n");
}

Json Accounts::OpenSession(int64_t learner) {
    std::string token = RandomText(64);
    database.Run("INSERT INTO sessions (token, learner) VALUES (?, ?)", Digest(token), learner);
    return {{"access_token", token}, {"token_type", "Bearer"}};
}

/// Whoever a code is sent to.
static std::string Receiver(const Json& body) {
    // The email address wins when both are given. Phone numbers come out in one form, so the code
    // is found again under the same receiver even if the number is written with other blanks the
    // second time.
    Json receiver = Email(body).is_null() ? Phone(body) : Email(body);
    if (receiver.is_null()) throw Refusal(422, "An email address or a phone number is needed");
    return receiver;
}

/// The company itself, or one of its regions, which are companies of their own with the same learners.
bool Accounts::IsOurs(const std::string& companyKey) const {
    Json company = product.Document("company");
    Json keys = company.value("regions", Json::array());
    keys.push_back(company["name_key"]);
    return std::find(keys.begin(), keys.end(), companyKey) != keys.end();
}

Json Accounts::SignIn(const Call& call) {
    std::string kind = Text(call.body, "grant_type");
    if (kind == "password") {
        bool isOurs = IsOurs(Text(call.body, "company_name_key"));
        int64_t learner = isOurs ? FindByPassword(Text(call.body, "username"), Text(call.body, "password")) : 0;
        // The app takes 404 for a wrong name or password, and 401 for an API token that is out of date.
        if (!learner) throw Refusal(404, "Unknown company or user name, or wrong password");
        return OpenSession(learner);
    }
    if (kind == "verification") {
        // Requests with an `email` member carry the code as `token`, others as `code`.
        std::string code = Text(call.body, call.body.contains("email") ? "token" : "code");
        return OpenSession(UseCode("sign-in", Receiver(call.body), code)["learner"]);
    }
    throw Refusal(422, "Unknown grant type: " + kind);
}

Json Accounts::SendSignInCode(const Call& call) {
    std::string receiver = Receiver(call.body);
    int64_t learner = FindByLogin(receiver);
    if (!learner) throw Refusal(404, Json{{"success", false}, {"state", "user_not_found"}});
    SendCode("sign-in", receiver, {{"learner", learner}});
    return {{"success", true}, {"state", "sent"}};
}

Json Accounts::SignInThroughDirectory(const Call& call) {
    Json details = UseTicket("directory", Text(call.body, "authorization_code"));
    // The address has to be the one that DirectoryPage stored with the ticket. The ticket is used
    // up by now, so after a refusal the learner has to sign in anew.
    if (details["redirect_uri"] != Text(call.body, "redirect_uri")) throw Refusal(422, "The address has changed");
    return OpenSession(details["learner"]);
}

/// In the language that the learner's browser asks for.
static std::string In(const Request& request, std::string english, std::string norwegian) {
    // Only the start of the header counts: "nb-NO,en" gives Norwegian, "en,nb" English.
    auto language = request.headers.find("Accept-Language");
    return language != request.headers.end() && language->second.starts_with("nb") ? norwegian : english;
}

/// What companies and the login service show in the app's web view.
static Response SignInPage(const Request& request, const std::string& title, const std::string& more = "") {
    std::string problem;
    // After a POST the page is shown only when the sign-in has failed. The form has no address of
    // its own, so the browser posts it to the same one, with the query that holds the redirect.
    if (request.method == "POST")
        problem = "<p role=alert>" +
                  In(request, "We don’t know this name and password.", "Navn og passord hører ikke sammen.") + "</p>";
    // `title` and `more` go into the page unchanged, so they have to be HTML already. The callers
    // pass fixed texts.
    return {.body = R"(<!DOCTYPE html>
<html lang=")" + In(request, "en", "nb") +
                    R"("><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>)" + title + R"(</title>
<style>
  body { margin: 0; padding: 24px 20px; background: #f7f3eb; color: #1d2b3e; font: 16px/1.4 sans-serif }
  form { max-width: 400px; margin: auto }
  h1 { font-size: 24px; margin: 0 0 20px }
  label { display: block; font-weight: bold; font-size: 13px; margin-bottom: 16px }
  input:not([type=checkbox]) { display: block; box-sizing: border-box; width: 100%; height: 52px; margin-top: 6px;
    padding: 0 14px; border: 1.5px solid #808a97; border-radius: 14px; background: white; font: 16px sans-serif }
  button { width: 100%; height: 52px; border: 0; border-radius: 26px; background: #2456b8; color: white;
    font: bold 16px sans-serif }
  p { color: #b3261e }
</style>
<form method="post">
  <h1>)" + title + R"(</h1>
  )" + problem + R"(
  <label>)" + In(request, "User name", "Brukernavn") +
                    R"( <input name="username" autofocus autocomplete="username"></label>
  <label>)" + In(request, "Password", "Passord") +
                    R"( <input name="password" type="password" autocomplete="current-password"></label>
  )" + more + R"(
  <button>)" + In(request, "Sign in", "Logg inn") +
                    R"(</button>
</form>
)",
            .type = "text/html; charset=utf-8"};
}

int64_t Accounts::FindByForm(const Request& request) {
    return FindByPassword(FormValue(request.body, "username"), FormValue(request.body, "password"));
}

Response Accounts::DirectoryPage(const Request& request) {
    // Anywhere else the code would be given away.
    std::string redirect = request.Parameter("redirect_uri");
    if (redirect != redirectAddress) return {.status = 400, .body = "Unknown redirect_uri", .type = "text/plain"};

    int64_t learner = FindByForm(request);
    if (!learner) return SignInPage(request, In(request, "Sign in with your company", "Logg inn hos firmaet ditt"));
    // The redirect goes along with the ticket because SignInThroughDirectory compares it again.
    std::string ticket = MakeTicket("directory", {{"learner", learner}, {"redirect_uri", redirect}});
    std::string address = redirect + "?code=" + ticket;
    // The app gets back its own `state`, by which it can tell that the answer belongs to its
    // request.
    if (std::string state = request.Parameter("state"); !state.empty()) address += "&state=" + Encode(state);
    return {.status = 302, .headers = {{"Location", address}}};
}

Response Accounts::LoginServicePage(const Request& request) {
    std::string redirect = request.Parameter("redirect");
    if (redirect != redirectAddress) return {.status = 400, .body = "Unknown redirect", .type = "text/plain"};

    int64_t learner = FindByForm(request);
    if (!learner)
        return SignInPage(request, In(request, "Sign in", "Logg inn"),
                          R"(<label><input name="remember_me" type="checkbox" value="true"> )" +
                              In(request, "Keep me signed in", "Hold meg innlogget") + "</label>");
    // The request chooses the name of the parameter for the token. Browsers leave out a box that
    // isn't ticked, so anything but "true" becomes "false".
    std::string address = redirect + "?" + request.Parameter("access_token_name") + "=" +
                          Encode(OpenSession(learner)["access_token"].get<std::string>()) +
                          "&remember_me=" + (FormValue(request.body, "remember_me") == "true" ? "true" : "false");
    // This service has one company and one product to pick.
    if (request.Parameter("pick_company") == "true")
        address += "&company_name_key=" + Encode(product.Document("company")["name_key"].get<std::string>()) +
                   "&picked_product=demo&api_token=" + apiToken;
    return {.status = 302, .headers = {{"Location", address}}};
}

Json Accounts::SignOut(const Call& call) {
    // The token comes in the body here, not in the header. One without a session deletes nothing
    // and gets the same answer.
    database.Run("DELETE FROM sessions WHERE token = ?", Digest(Text(call.body, "token")));
    return {{"success", true}, {"status", "ok"}, {"message", ""}};
}

Json Accounts::Register(const Call& call) {
    std::string receiver = Receiver(call.body);
    if (FindByLogin(receiver)) throw Refusal(422, "There is an account already");
    // The whole request waits with the code as its details. No learner is added before
    // ConfirmRegistration.
    SendCode("registration", receiver, call.body);
    return nullptr;
}

Json Accounts::ConfirmRegistration(const Call& call) {
    std::string receiver = Receiver(call.body);
    std::string code = Text(call.body, call.body.contains("email") ? "token" : "code");
    Json person = UseCode("registration", receiver, code);
    // Asked again, since somebody may have registered with the same address or number while the
    // code was on its way.
    if (FindByLogin(receiver)) throw Refusal(422, "There is an account already");

    Json profile = {{"first_name", Text(person, "first_name")},
                    {"last_name", Text(person, "last_name")},
                    {"required_onboarding_steps", product.Document("company")["onboarding_steps"]},
                    {"roles", Json::array()}};
    // The random username fills the required column until the learner chooses one in
    // ChangeProfile. The password stays null.
    database.Run("INSERT INTO learners (username, email, phone, profile) VALUES (?, ?, ?, ?)", RandomText(10),
                 Email(person), Phone(person), profile);
    return OpenSession(database.NewestId());
}

// Sends a ticket rather than six digits, because SetPasswordWithCode gets nothing else that says
// whose password it is.
Json Accounts::SendPasswordCode(const Call& call) {
    std::string login = Text(call.body, "login");
    // The same answer for unknown names: nobody is to find out who has an account.
    if (int64_t learner = FindByLogin(login)) Send(UsernameOf(learner), MakeTicket("password", {{"learner", learner}}));
    return nullptr;
}

// Passwords from the settings, from a changed profile and with a ticket all pass through here, so
// length and hashing are the same for each.
void Accounts::SetPassword(int64_t learner, const std::string& password) {
    if (password.size() < 8) throw Refusal(422, "A password has at least 8 characters");
    database.Run("UPDATE learners SET password = ? WHERE id = ?", HashPassword(password), learner);
}

Json Accounts::SetPasswordWithCode(const Call& call) {
    SetPassword(UseTicket("password", Text(call.body, "reset_password_token"))["learner"], Text(call.body, "password"));
    return nullptr;
}

std::string Accounts::ProblemWithUsername(const std::string& username, int64_t learner) {
    if (username.find_first_of("./") != std::string::npos) return "illegal_characters";
    // In UTF-8 every byte of a letter after its first has the form 10xxxxxx. "Åse1" has 5 bytes
    // but counts as 4 letters, which is enough.
    auto beginsLetter = [](char byte) { return (byte & 0xC0) != 0x80; };
    // With fewer letters the app asks for no new password.
    if (std::count_if(username.begin(), username.end(), beginsLetter) < 4) return "too_short";
    // FindByLogin also searches email addresses and phone numbers, so nobody can take a name that
    // signs in somebody else. The learner's own name doesn't count as taken.
    int64_t owner = FindByLogin(username);
    return owner && owner != learner ? "taken" : "";
}

Json Accounts::CheckUsername(const Call& call) {
    std::string problem = ProblemWithUsername(Trimmed(call.names[0]), call.learner);
    return {{"available", problem.empty()}, {"message", problem}, {"current_username", UsernameOf(call.learner)}};
}

Json Accounts::ChangeProfile(const Call& call) {
    if (call.names[0] != "me" && call.names[0] != std::to_string(call.learner)) {
        throw Refusal(403, "This is somebody else's account");
    }
    const Json& changes = call.body.contains("user") ? call.body["user"] : call.body;

    const std::string username = Trimmed(Text(changes, "username"));
    if (!username.empty()) {
        std::string problem = ProblemWithUsername(username, call.learner);
        if (!problem.empty()) throw Refusal(422, problem);
        database.Run("UPDATE learners SET username = ? WHERE id = ?", username, call.learner);
    }
    if (!Text(changes, "password").empty()) {
        if (Text(changes, "password") != Text(changes, "password_confirmation")) {
            throw Refusal(422, "The passwords differ");
        }
        SetPassword(call.learner, Text(changes, "password"));
    }

    std::string stored = database.Run("SELECT profile FROM learners WHERE id = ?", call.learner)[0]["profile"];
    Json profile = Json::parse(stored);
    // Of the stored profile, a request can set only these. Others such as `roles`, which
    // Backend::AccessList goes by, are ignored, and null leaves the stored value.
    for (const char* name : {"anonymous", "department", "position", "avatar_id", "onboarded_privacy"}) {
        if (changes.contains(name) && !changes[name].is_null()) profile[name] = changes[name];
    }
    // The username counts only in the request that brings it. Position and department count as
    // they stand after this change, so those two can come in separate requests.
    const std::map<std::string, bool> finishedSteps = {
        {"username", !username.empty()},
        {"position_and_department", !Text(profile, "position").empty() && !Text(profile, "department").empty()},
        {"privacy", profile.value("onboarded_privacy", false)}};
    Json steps = Json::array();
    // Steps finished now are dropped from the stored list, and steps without a rule above stay. Of
    // `username` and `privacy`, a request with just a username leaves `privacy`.
    for (const Json& step : profile["required_onboarding_steps"]) {
        auto finished = finishedSteps.find(step);
        if (finished == finishedSteps.end() || !finished->second) steps.push_back(step);
    }
    profile["required_onboarding_steps"] = steps;
    database.Run("UPDATE learners SET profile = ? WHERE id = ?", profile, call.learner);
    return nullptr;
}

}
