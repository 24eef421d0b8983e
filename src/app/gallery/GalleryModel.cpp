#include "app/gallery/GalleryModel.h"

namespace merivo {

void GalleryModel::Describe(TypeBuilder<GalleryModel>& type) {
    type.Field("learnerName", &GalleryModel::learnerName)
        .Field("isSoundOn", &GalleryModel::isSoundOn)
        .Field("volume", &GalleryModel::volume)
        .Field("score", &GalleryModel::score)
        .Refers(&GalleryModel::play)
        .Refers(&GalleryModel::reset)
        .Property("LearnerName", &GalleryModel::LearnerName, &GalleryModel::SetLearnerName)
        .Property("Greeting", &GalleryModel::Greeting)
        .Property("IsSoundOn", &GalleryModel::IsSoundOn, &GalleryModel::SetIsSoundOn)
        .Property("Volume", &GalleryModel::Volume, &GalleryModel::SetVolume)
        .Property("VolumeText", &GalleryModel::VolumeText)
        .Property("Score", &GalleryModel::Score, &GalleryModel::SetScore)
        .Property("Progress", &GalleryModel::Progress)
        .Property("PlayCommand", &GalleryModel::PlayCommand)
        .Property("ResetCommand", &GalleryModel::ResetCommand);
}

std::string GalleryModel::Greeting() const {
    return LearnerName().empty() ? "Who is playing?" : "Good morning, " + LearnerName() + "!";
}

std::string GalleryModel::VolumeText() const {
    return IsSoundOn() ? std::to_string(std::lround(Volume() * 100)) + " %" : "off";
}

const Ref<ButtonCommand>& GalleryModel::PlayCommand() {
    if (!play)
        play = Command::RaiseOnChanged(
            New<ButtonCommand>(Bind<&GalleryModel::Play>(this), Bind(this, [this] { return Score() < MaxScore; })),
            &score);
    return play;
}

const Ref<ButtonCommand>& GalleryModel::ResetCommand() {
    if (!reset)
        reset = Command::RaiseOnChanged(
            New<ButtonCommand>(Bind<&GalleryModel::Reset>(this), Bind(this, [this] { return Score() > 0; })), &score);
    return reset;
}

}
