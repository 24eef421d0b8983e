#pragma once

#include "binding/Command.h"
#include "model/records/MediaElement.h"

namespace merivo {

/// What the gallery shows and changes: a learner with a name, settings and a score.
class GalleryModel : public ObservableComponent {
    TYPE(GalleryModel, ObservableComponent)
    static void Describe(TypeBuilder<GalleryModel>& type);

public:
    std::string Greeting() const;
    /// As content has it: with a picture, if there is one.
    MediaElement News() const;
    /// "70 %", or that it is off.
    std::string VolumeText() const;
    /// Of the score that fills the bar, from 0 to 1.
    float Progress() const { return static_cast<float>(score) / MaxScore; }
    const Ref<ButtonCommand>& PlayCommand();
    const Ref<ButtonCommand>& ResetCommand();

private:
    static constexpr int MaxScore = 1000, RoundScore = 125;
    void Play() { score.Set(this, score + RoundScore); }
    void Reset() { score.Set(this, 0); }

    StringObservable learnerName{"Kari", DependentProperties{"Greeting"}};
    BoolObservable isSoundOn{true, DependentProperties{"VolumeText"}};
    FloatObservable volume{0.7f, DependentProperties{"VolumeText"}};
    IntObservable score{375, DependentProperties{"Progress"}};
    Ref<ButtonCommand> play, reset;
};

}
