#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The icons over a character: its children, by their names. They face the player, and on a map whoever looks at it.
class CharacterIcons final : public Component {
    TYPE(CharacterIcons, Component)
    static void Describe(TypeBuilder<CharacterIcons>& type);

public:
    static constexpr std::string_view WantInteraction = "want_interaction", DontTalk = "dont_talk", Talk = "talk",
                                      ThumbUp = "thumb_up", ThumbDown = "thumb_down";

    void ShowIcon(std::string iconName, bool show);

protected:
    void Created() override;
    void Update() override;

private:
    /// Large, and above what hangs over a counter.
    void ShowOnMap(const SceneObject& view);
    /// About as large from anywhere: over somebody close by it would lie above the picture.
    void FitInView(const Vector3& eye);
    bool leansBack = false; ///< what lies low is seen from above
    Vector3 place;
    float shownScale = -1; ///< on a map none
};

}
