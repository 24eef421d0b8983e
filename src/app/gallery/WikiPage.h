#pragma once

#include "minigames/framework/wiki/ArticleList.h"

namespace merivo {

/// Shows the articles of the demo product: all of them, or those that a question leads to.
class WikiPage final : public Component {
    TYPE(WikiPage, Component)
    static void Describe(TypeBuilder<WikiPage>& type);

public:
    void Find(std::string question) { articles->Find(std::move(question)); }

protected:
    void Started() override;

private:
    Ref<ArticleList> articles;
};

}
