/*
 * Offers a learner's name, sound settings and score to documents as bindable properties, together
 * with the texts and commands derived from them. A change of one of the observables also announces
 * the derived properties listed with it, so a new getter that reads an observable has to be listed
 * there as well.
 */
#include "app/gallery/GalleryModel.h"

namespace merivo {

void GalleryModel::Describe(TypeBuilder<GalleryModel>& type) {
    type.Property("LearnerName", &GalleryModel::learnerName)
        .Property("Greeting", &GalleryModel::Greeting)
        .Property("News", &GalleryModel::News)
        .Property("IsSoundOn", &GalleryModel::isSoundOn)
        .Property("Volume", &GalleryModel::volume)
        .Property("VolumeText", &GalleryModel::VolumeText)
        .Property("Score", &GalleryModel::score)
        .Property("Progress", &GalleryModel::Progress)
        .Property("PlayCommand", &GalleryModel::PlayCommand)
        .Property("ResetCommand", &GalleryModel::ResetCommand)
        .Refers(&GalleryModel::play)
        .Refers(&GalleryModel::reset);
}

std::string GalleryModel::Greeting() const {
    std::string name = learnerName;
    return name.empty() ? "Who is playing?" : "Good morning, " + name + "!";
}

MediaElement GalleryModel::News() const {
    MediaElement news;
    news.text.elements = {{"english",
                           "The shop opens in ten minutes. Two customers wait outside, and the fish counter "
                           "is still empty."}};
    return news;
}

// Rounds instead of truncating: 0.7f lies slightly below 0.7, and a product just under 70 still
// has to read "70 %".
std::string GalleryModel::VolumeText() const {
    return isSoundOn ? std::to_string(std::lround(volume * 100)) + " %" : "off";
}

// From the initial 375, five rounds of 125 reach exactly 1000, and then the condition turns the
// command off. Play itself has no upper bound.
const Ref<ButtonCommand>& GalleryModel::PlayCommand() {
    return ButtonCommand::Once(play, Bind<&GalleryModel::Play>(this), Bind(this, [this] { return score < MaxScore; }),
                               &score);
}

const Ref<ButtonCommand>& GalleryModel::ResetCommand() {
    return ButtonCommand::Once(reset, Bind<&GalleryModel::Reset>(this), Bind(this, [this] { return score > 0; }),
                               &score);
}

}
