/*
 * Fills the list of articles only after the wiki document has been read; documents can start
 * further searches through the same Find.
 */
#include "app/gallery/WikiPage.h"

#include "app/gallery/Documents.h"

namespace merivo {

void WikiPage::Describe(TypeBuilder<WikiPage>& type) {
    type.Field("articles", &WikiPage::articles).Method("Find", &WikiPage::Find, {"question"});
}

void WikiPage::Started() {
    ReadDocuments({"Wiki"})
        .Then(this, [this] { Find(""); })
        .Catch<CancelledException>([] {}) // somebody has left the page
        .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); });
}

}
