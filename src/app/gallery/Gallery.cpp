/*
 * Registers the gallery's components with the type registry in a single call, so that documents
 * can name them in their markup.
 */
#include "app/gallery/Gallery.h"

#include "app/gallery/ComponentsPage.h"
#include "app/gallery/GalleryModel.h"
#include "app/gallery/PanelsModel.h"
#include "app/gallery/QuizPage.h"
#include "app/gallery/ShopPage.h"
#include "app/gallery/WikiPage.h"

namespace merivo {

void AddGallery() {
    Types::Add<ComponentsPage, CountryItem, CountryList, GalleryModel, PageOpener, PanelsModel, QuizPage, ShopPage,
               WikiPage>();
}

}
