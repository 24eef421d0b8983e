#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The icons over a character: its children, by their names. They face the player.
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
};

}
