/*
 * Checks over HTTP what a demo server delivers: product files and their manifest, survey pages,
 * failures on order and a log of requests. Each test gets its own server from the fixture, writes
 * files below content/ and asks for them below the product's address. The server holds the state
 * that the tests share with it, namely written files, ordered failures and logged requests, so the
 * order of calls matters. A status of 0 stands for a request that got no complete answer. The last
 * tests end, restart and double the server process.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "engine/drawing/Picture.h"
#include "support/DemoServer.h"

using namespace merivo;
using testing::HasSubstr;

// Ends in a slash so that names can be appended directly: what is written to content/Texts.xml is
// asked for at product + "Texts.xml".
static const std::string product = "/content/data-prod/Acme/Demo/";

class DeliveryTest : public testing::Test {
protected:
    DemoServer server;

    // Loads the manifest again at each call, so versions are current, but nodes from an earlier
    // call no longer hold. An absent attribute reads as "" in pugixml, which is why the default
    // language finds entries without one. Without a match the node is null and its attributes read
    // as "" or 0.
    pugi::xml_node Entry(const std::string& name, const std::string& language = "") {
        manifest.load_string(server.Send("GET", product + "Versions.xml").body.c_str());
        return manifest.child("Versions").find_child([&](pugi::xml_node entry) {
            return entry.attribute("name").value() == name && entry.attribute("language").value() == language;
        });
    }

private:
    // Owns the tree that the nodes returned by Entry point into, so it has to outlive the call.
    pugi::xml_document manifest;
};

TEST_F(DeliveryTest, TheHealthCheckAnswersExactlyWhatTheAppCompares) {
    EXPECT_EQ(server.Send("GET", "/api/v1/health?123").body, R"({"status":"ok"})");
}

TEST_F(DeliveryTest, ASavedFileIsListedUnderItsNameAndGetsANewVersion) {
    server.Write("content/Articles/Greeting & more.json", "old");
    pugi::xml_node entry = Entry("Greeting & more");
    // Copied as a number, because the next call of Entry replaces the document behind the node.
    int version = entry.attribute("versionnumber").as_int();
    EXPECT_EQ(entry.attribute("size").as_int(), 3);
    EXPECT_STREQ(entry.attribute("path").value(), "Articles/Greeting & more.json");
    EXPECT_EQ(server.Send("GET", product + "Articles/Greeting%20%26%20more.json?version=1").body, "old");

    server.Write("content/Articles/Greeting & more.json", "new");
    // Both texts are three bytes long, so a version made from the size would not change. The first
    // text brings the first version back, which rules out a counter or the time of writing.
    EXPECT_NE(Entry("Greeting & more").attribute("versionnumber").as_int(), version);
    server.Write("content/Articles/Greeting & more.json", "old");
    EXPECT_EQ(Entry("Greeting & more").attribute("versionnumber").as_int(), version);
}

TEST_F(DeliveryTest, TheSurveyOfTheMenuCanBeAnswered) {
    std::string surveys = server.Send("GET", product + "Surveys.xml").body;
    EXPECT_EQ(Entry("Surveys").attribute("size").as_uint(), surveys.size());
    size_t start = surveys.find(server.Address() + "/pages/");
    // Has to end the test here, as substr throws when it starts at npos.
    ASSERT_NE(start, surveys.npos);
    // Cuts from the address up to the next tag, then drops the server's own part, because Send
    // takes a path.
    std::string page = surveys.substr(start, surveys.find('<', start) - start).substr(server.Address().size());
    EXPECT_THAT(server.Send("GET", page).body, HasSubstr("<form method=\"post\">"));
    auto answer = server.Send("POST", page, "welcome=0&ask=1");
    // 303 makes a browser fetch the location with GET, so reloading the thanks does not send the
    // answers again.
    EXPECT_EQ(answer.status, 303);
    EXPECT_EQ(answer.headers["location"], page + "#thanks");
}

TEST_F(DeliveryTest, FoldersNamedLikeALanguageAndBundlesAreMarked) {
    // Two files share one name, so only the language, taken from the folder, tells their entries
    // apart.
    server.Write("content/Sounds/norwegian/D1F2.ogg", "hei");
    server.Write("content/Sounds/english/D1F2.ogg", "hello");
    server.Write("content/anna.bundle", "{}");
    EXPECT_STREQ(Entry("D1F2", "norwegian").attribute("path").value(), "Sounds/norwegian/D1F2.ogg");
    EXPECT_STREQ(Entry("D1F2", "english").attribute("path").value(), "Sounds/english/D1F2.ogg");
    EXPECT_STREQ(Entry("anna").attribute("buildTarget").value(), "Android");
}

TEST_F(DeliveryTest, AManifestWrittenByHandTakesTheGeneratedOnesPlace) {
    server.Write("content/Versions.xml", "<Versions/>");
    EXPECT_EQ(server.Send("GET", product + "Versions.xml").body, "<Versions/>");
}

TEST_F(DeliveryTest, AHeadRequestTellsTheSizeOnly) {
    auto answer = server.Send("HEAD", product + "Versions.xml?5");
    EXPECT_EQ(answer.status, 200);
    // The length is that of the body a GET would bring, though none is sent.
    EXPECT_GT(std::stoi(answer.headers["content-length"]), 100);
    EXPECT_EQ(answer.body, "");
}

TEST_F(DeliveryTest, NothingOutsideTheDeliveredFoldersCanBeRead) {
    // Covers plain and encoded ways out of the folder, absolute paths, folders and a missing file.
    // For example, Flows/..%2f..%2fbackend%2fcompany.json decodes to
    // Flows/../../backend/company.json, which is ../backend/company.json.
    for (std::string path :
         {"../backend/company.json", "%2e%2e/backend/company.json", "Flows/..%2f..%2fbackend%2fcompany.json",
          "/etc/passwd", "%2Fetc%2Fpasswd", "", "Flows", "Missing.xml"}) {
        EXPECT_EQ(server.Send("GET", product + path).status, 404) << path;
    }
    EXPECT_EQ(server.Send("GET", "/content/data-prod/Other/Demo/Texts.xml").status, 404);
    EXPECT_EQ(server.Send("GET", "/pages/../backend/company.json").status, 404);
}

TEST_F(DeliveryTest, OrderedFailuresHappenAsOftenAsOrdered) {
    const std::string texts = product + "Texts.xml";
    // Only requests that fit method and path use up the count: the HEAD passes, two GETs get 503
    // and the third is answered normally.
    server.Fail({.method = "GET", .path = "*/Texts.xml", .times = 2, .status = 503});
    EXPECT_EQ(server.Send("HEAD", texts).status, 200);
    EXPECT_EQ(server.Send("GET", texts).status, 503);
    EXPECT_EQ(server.Send("GET", texts).status, 503);
    EXPECT_EQ(server.Send("GET", texts).status, 200);

    server.Fail({.path = "*/Texts.xml", .body = "<Texts"});
    EXPECT_EQ(server.Send("GET", texts).body, "<Texts");
    // Lifts the order, so the closing tag of the real file is back.
    server.Heal();
    EXPECT_THAT(server.Send("GET", texts).body, HasSubstr("</Texts>"));
}

TEST_F(DeliveryTest, ANetworkCanBeSlowBreakOffOrSwallowEverything) {
    // The answer comes after 0.3 seconds, but the client gives up after 0.1.
    server.Fail({.times = 1, .delay = 0.3});
    EXPECT_EQ(server.Send("GET", "/test/text", "", {}, 0.1).status, 0);

    // The headers promise the five bytes of "hello" and the connection ends after two, so body and
    // length are there although the request counts as failed.
    server.Fail({.times = 1, .cutAfter = 2});
    auto cut = server.Send("GET", "/test/text");
    EXPECT_EQ(cut.status, 0);
    EXPECT_EQ(cut.body, "he");
    EXPECT_EQ(cut.headers["content-length"], "5");

    // With 0 bytes not even the headers arrive.
    server.Fail({.times = 1, .cutAfter = 0});
    EXPECT_TRUE(server.Send("GET", "/test/text").headers.empty());

    server.Fail({.times = 1, .silent = true});
    EXPECT_EQ(server.Send("GET", "/test/text", "", {}, 0.2).status, 0);
    // The silent order was for one request, so this one gets its answer.
    EXPECT_EQ(server.Send("GET", "/test/text").body, "hello");
}

TEST_F(DeliveryTest, TheTestPictureIsARedAndABluePixel) {
    Bitmap picture = DecodePicture(server.Send("GET", "/test/pixel.png").body);
    EXPECT_EQ(picture.height, 1);
    EXPECT_THAT(picture.colors, testing::ElementsAre(Color32{255, 0, 0, 255}, Color32{0, 0, 255, 255}));
}

TEST_F(DeliveryTest, TheLogOfRequestsKeepsSecretsToItself) {
    server.Send("POST", "/api/v1/oauth/token?a=b", R"({"username":"kari","password":"hidden"})",
                {"API-Token: hidden", "Content-Type: application/json"});
    auto requests = server.Requests();
    // Stops before requests[0] could reach into an empty list.
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0]["method"], "POST");
    EXPECT_EQ(requests[0]["path"], "/api/v1/oauth/token");
    EXPECT_EQ(requests[0]["query"], "a=b");
    EXPECT_EQ(requests[0]["headers"]["Content-Type"], "application/json");
    EXPECT_EQ(requests[0]["headers"]["API-Token"], "***");
    EXPECT_EQ(requests[0]["body"], R"({"username":"kari","password":"***"})");
    server.ForgetRequests();
    EXPECT_TRUE(server.Requests().empty());
}

TEST_F(DeliveryTest, KeysAndPortSurviveARestart) {
    std::string address = server.Address(), token = server.ApiToken();
    EXPECT_EQ(token.size(), 64u);
    EXPECT_EQ(server.EventKey().size(), 40u);
    server.Kill();
    // Proves that the process is gone, so the values compared below come from a new start.
    EXPECT_EQ(server.Send("GET", "/test/text").status, 0);
    server.Start();
    EXPECT_EQ(server.Address(), address);
    EXPECT_EQ(server.ApiToken(), token);
    EXPECT_EQ(server.Send("GET", "/test/text").body, "hello");
}

TEST_F(DeliveryTest, ASecondServerInAFolderLeavesItToTheFirst) {
    const std::string state = server.ConfigFolder(), address = server.Address();
    // The macros have to be string literals, since they are joined with their neighbours before
    // compiling. The redirection brings error output into the same pipe.
    const std::string command = MERIVO_SERVER " --content " MERIVO_DEMO_PRODUCT " --state " + state + " 2>&1";
    std::string said;
    FILE* second = popen(command.c_str(), "r");
    // The character is kept as an int so that EOF differs from all bytes. Reading to the end comes
    // before pclose, which waits for the process.
    for (int character; (character = fgetc(second)) != EOF;) said += static_cast<char>(character);
    EXPECT_NE(pclose(second), 0);
    const std::string port = address.substr(address.rfind(':') + 1);
    // The refusal still names the port on a line of its own, as the second line of output.
    EXPECT_EQ(said, state + " is served already, at port " + port + ".\n" + port + "\n");
    // The first server can still stop and take up its folder and port again, so the refused one
    // changed neither.
    server.Stop();
    server.Start();
    EXPECT_EQ(server.Address(), address);
}
