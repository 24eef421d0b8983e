#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Character;
class Text;

/// Fills the shop with life where nobody has signed in: asks the content server for what its people do and say.
class ShopPage final : public Component {
    TYPE(ShopPage, Component)
    static void Describe(TypeBuilder<ShopPage>& type);

public:
    struct Part {
        static void Describe(TypeBuilder<Part>& type);
        Ref<Character> who;
        std::string behaviour; ///< the resource id of a kernel
        std::string dialogue;  ///< what the character likes to talk about
    };

protected:
    void Started() override;

private:
    void Begin();
    // Who talks doesn't walk.
    void HandleStart();
    void HandleEnd();
    void HandleTalk(const DialogEvent::NpcBeganTalking& message);

    Ref<Text> speaker;
    std::vector<Part> parts;
};

}
