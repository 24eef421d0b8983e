/*
 * Receives every request, sends it by its path to the backend, the accounts, the product's files
 * or a handler here, and returns the response. Answer is the outer layer: it finds out the
 * learner, turns exceptions into responses and logs, while CarryOut chooses the handler. With
 * control switched on, requests also pass through the control object, which has paths of its own.
 */
#include "Service.h"

#include <iostream>

#include "Secrets.h"

namespace demo {

// Members are built in the order of their declaration, and the accounts and the backend take
// references to those before them, so the order in the class must stay like this.
Service::Service(const Options& options, const std::string& address)
    : logs(options.logs),
      settings(options.state / "settings.json", address),
      product(options.content, address),
      database(options.state / "learners.sqlite"),
      accounts(database, product, settings, options.state / "messages.txt"),
      backend(database, product, accounts, settings) {
    // Stays empty otherwise; the other methods test it to know whether control and test paths
    // exist.
    if (options.isControlled) control.emplace();
    database.Run(R"(CREATE TABLE IF NOT EXISTS events (
        received TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ')),
        content TEXT NOT NULL) STRICT)");
    database.Run(R"(CREATE TABLE IF NOT EXISTS opinions (
        received TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ')),
        survey TEXT NOT NULL,
        answers TEXT NOT NULL) STRICT)");
}

Response Service::Answer(const Request& request) {
    std::string learner;
    Response response;
    try {
        // Returns at once, so requests to the control itself don't get into its log.
        if (control && request.path.starts_with("/control/")) return control->Answer(request);
        // Asked before the request is carried out, since signing out makes the token worthless.
        learner = accounts.UsernameOf(accounts.LearnerOf(request));
        // Disturb gets the work as a function, not as a finished response, so the request isn't
        // carried out before Disturb calls it.
        response = control ? control->Disturb(request, [&] { return CarryOut(request); }) : CarryOut(request);
    } catch (const std::exception& problem) {
        std::cerr << request.method << " " << request.path << ": " << problem.what() << std::endl;
        // Reached from a failed token lookup too; the name of the learner is still empty in the
        // log then.
        response = {.status = 500, .body = problem.what(), .type = "text/plain"};
    }
    if (control) control->Log(request, response, learner);
    if (logs) std::cerr << request.method << " " << request.path << " " << response.status << std::endl;
    return response;
}

// The first match wins, so the two exact paths must stand before "/api/". A GET for a survey page
// fails the test for POST and ends up at the product's files, and so does one for "/test/" without
// control.
Response Service::CarryOut(const Request& request) {
    // The app compares the whole body.
    if (request.path == "/api/v1/health") return {.body = R"({"status":"ok"})"};
    if (request.path == "/api/redirect") return {.type = "text/plain"}; // the app closes it
    if (request.path.starts_with("/api/")) return backend.Answer(request);
    if (request.path.starts_with("/directory/")) return accounts.DirectoryPage(request);
    if (request.path == "/login") return accounts.LoginServicePage(request);
    if (request.path == "/prod/scheduleevent" && request.method == "POST") return StoreEvent(request);
    if (request.path.starts_with("/pages/survey-") && request.method == "POST") return StoreOpinion(request);
    if (request.path.starts_with("/read/")) return TextPage(request);
    if (control && request.path.starts_with("/test/")) return AnswerTestPath(request);
    if (request.method == "GET" || request.method == "HEAD") return product.File(request.path);
    return {.status = 404};
}

Response Service::TextPage(const Request& request) {
    // Drops "/read/": "/read/terms" becomes "/pages/terms", tried as "terms-english.txt" or
    // "terms-norwegian.txt" and then as "terms.txt".
    const std::string name = "/pages/" + request.path.substr(6);
    const bool isNorwegian = request.Parameter("locale").starts_with("n");
    Response page = product.File(name + (isNorwegian ? "-norwegian.txt" : "-english.txt"));
    if (page.status != 200) page = product.File(name + ".txt"); // one for everybody
    if (page.status != 200) return page;
    // The file was delivered as text, but the body becomes a page here. The style `pre-line` keeps
    // the line breaks of the text.
    page.type = "text/html; charset=utf-8";
    page.body = R"(<!DOCTYPE html>
<meta charset="utf-8"><meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; padding: 24px 20px; color: #1d2b3e; font: 16px/1.4 sans-serif }
  main { max-width: 440px; margin: auto; white-space: pre-line }
</style>
<main>)" + page.body +
                "</main>\n";
    return page;
}

Response Service::StoreOpinion(const Request& request) {
    database.Run("INSERT INTO opinions (survey, answers) VALUES (?, ?)", request.path, request.body);
    // Status 303 makes the browser fetch the page with GET, so loading it again doesn't send the
    // answers twice.
    return {.status = 303, .headers = {{"Location", request.path + "#thanks"}}};
}

Response Service::StoreEvent(const Request& request) {
    if (!SameSecret(request.Header("x-api-key"), settings.EventKey())) return {.status = 401};
    // Only tests whether the body is JSON; what gets stored is the text as it came.
    if (!Json::accept(request.body)) return {.status = 422};
    database.Run("INSERT INTO events (content) VALUES (?)", request.body);
    return {};
}

}
