#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class Article;

/// Shows the articles of the demo product: all of them, or those that a word of a question leads to.
class WikiPage final : public Component {
    TYPE(WikiPage, Component)
    static void Describe(TypeBuilder<WikiPage>& type);

public:
    void Find(std::string question);

protected:
    void Started() override;

private:
    void Add(const Article& article);

    Ref<SceneObject> list;
    Ref<SceneObject> article; ///< has a part for each kind of element
};

}
