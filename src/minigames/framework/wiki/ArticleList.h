#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/framework/wiki/Wiki.h"

namespace merivo {

/// Shows articles of the wiki below its object, a card for each.
class ArticleList final : public Component {
    TYPE(ArticleList, Component)
    static void Describe(TypeBuilder<ArticleList>& type);

public:
    void Show(const Wiki::Articles& articles);
    /// Those that a question leads to; all when there is none.
    void Find(std::string question);

private:
    void Add(const Article& article);

    Ref<SceneObject> article; ///< has a part for each kind of element
    Ref<SceneObject> nothing; ///< shows when there is none
};

}
