#pragma once

#include "gui/panels/RectTransformData.h"

namespace merivo {

class Canvas;

/// Where an object is on screens of another shape: in another rectangle, or below another parent, which is there only
/// then; or what its layout takes of the room there. It follows the screen at any time, also while nobody sees it.
class OtherPlace final : public Component {
    TYPE(OtherPlace, Component)
    static void Describe(TypeBuilder<OtherPlace>& type);

public:
    enum class Shape {
        Wide,   ///< as those of tablets, and of phones that lie on their side
        Lying,  ///< those of them that are wider than high: there is room for two things side by side
        Low,    ///< those of phones that lie on their side
        Upright ///< higher than wide
    };

protected:
    void Created() override;

private:
    void Choose();
    bool IsMeant() const;

    Shape on = Shape::Wide;
    AuthoredRectData rect;
    Vector2 room; ///< for the layout beside it; then the one that it has on all other screens
    Ref<SceneObject> parent;

    Ref<Canvas> canvas;
    bool isThere = false;
    RectTransformData home;
    Ref<SceneObject> homeParent;
    int homeIndex = 0;
};

}
