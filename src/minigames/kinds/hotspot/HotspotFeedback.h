#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Ease.h"

namespace merivo {

class Image;

namespace portrait {

/// Circles a place that was found: the mark is there at once, the ring is drawn around it.
class HotspotCorrectAnswerFeedback : public Component {
    TYPE(HotspotCorrectAnswerFeedback, Component)
    static void Describe(TypeBuilder<HotspotCorrectAnswerFeedback>& type);

public:
    void Show();

private:
    Ref<Image> maskImage;       ///< opens clockwise
    Ref<Image> backgroundImage; ///< comes when it is open
};

/// Shows a place that was missed. It falls on the picture.
class HotspotIncorrectAnswerFeedback : public Component {
    TYPE(HotspotIncorrectAnswerFeedback, Component)
    static void Describe(TypeBuilder<HotspotIncorrectAnswerFeedback>& type);

public:
    void Show();
    void Fall(float fromScale, float seconds, Ease ease);
};

/// The same for a step of several, so that its marks can look different.
class ProcessStepCorrectAnswerFeedback final : public HotspotCorrectAnswerFeedback {
    TYPE(ProcessStepCorrectAnswerFeedback, HotspotCorrectAnswerFeedback)
};

class ProcessStepIncorrectAnswerFeedback final : public HotspotIncorrectAnswerFeedback {
    TYPE(ProcessStepIncorrectAnswerFeedback, HotspotIncorrectAnswerFeedback)
};

}

}
