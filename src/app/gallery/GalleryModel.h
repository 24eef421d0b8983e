#pragma once

#include "binding/Command.h"

namespace merivo {

/// What the gallery shows and changes: a learner with a name, settings and a score.
class GalleryModel : public ObservableComponent {
    TYPE(GalleryModel, ObservableComponent)
    static void Describe(TypeBuilder<GalleryModel>& type);

public:
    std::string LearnerName() const { return learnerName; }
    void SetLearnerName(std::string value) { learnerName.Set(this, std::move(value), "LearnerName"); }
    std::string Greeting() const;

    bool IsSoundOn() const { return isSoundOn; }
    void SetIsSoundOn(bool value) { isSoundOn.Set(this, value, "IsSoundOn"); }
    float Volume() const { return volume; }
    void SetVolume(float value) { volume.Set(this, value, "Volume"); }
    /// "70 %", or that it is off.
    std::string VolumeText() const;

    int Score() const { return score; }
    void SetScore(int value) { score.Set(this, value, "Score"); }
    /// Of the score that fills the bar, from 0 to 1.
    float Progress() const { return static_cast<float>(Score()) / MaxScore; }
    const Ref<ButtonCommand>& PlayCommand();
    const Ref<ButtonCommand>& ResetCommand();

private:
    static constexpr int MaxScore = 1000, RoundScore = 125;
    void Play() { SetScore(Score() + RoundScore); }
    void Reset() { SetScore(0); }

    StringObservable learnerName{"Kari", DependentProperties{"Greeting"}};
    BoolObservable isSoundOn{true, DependentProperties{"VolumeText"}};
    FloatObservable volume{0.7f, DependentProperties{"VolumeText"}};
    IntObservable score{375, DependentProperties{"Progress"}};
    Ref<ButtonCommand> play, reset;
};

}
