/*
 * Flattens the object trees of the active root canvases into one list of graphics from back to
 * front, and answers from it which graphics lie under a point. The list is made lazily: Touch()
 * only marks it stale, and the next call of Items() walks the hierarchy anew. One state per run
 * holds the canvases, the list and the queue of graphics that wait for a new mesh. BuildMeshes()
 * first lets the listed graphics follow the palette and the scale, which may queue some of them,
 * and then works through that queue.
 */
#include "engine/ui/DisplayList.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

// Items name their masks by index into `masks`, and `boxes` runs parallel to `items`. The three
// are valid only together, so List() empties them all.
struct DisplayList::State {
    std::vector<Ref<Canvas>> canvases;
    std::vector<Ref<Graphic>> dirty, building;
    std::vector<DisplayItem> items, sorted;
    std::vector<DisplayMask> masks;
    std::vector<Rect> boxes; ///< around the items, made for the first search
    unsigned version = 1, listVersion = 0, checkedVersion = 0;
    unsigned paletteVersion = 0;
    bool isListed = false;

    /// What one canvas shows, apart from the canvases below it that have an order of their own.
    struct Layer {
        Canvas* canvas;
        const Canvas* root;
        float alpha;
        Vector2 shift;
        size_t first = 0, count = 0;

        /// Overlays lie over all that cameras see.
        auto Order() const { return std::pair(root->Mode() == CanvasMode::Overlay, canvas->SortingOrder()); }
    };
    std::vector<Layer> layers;

    void List() {
        isListed = true;
        listVersion++;
        items.clear();
        masks.clear();
        boxes.clear();
        layers.clear();
        for (auto& canvas : canvases)
            if (canvas->IsActiveAndEnabled() && canvas->IsRoot()) layers.push_back({canvas.Get(), canvas.Get(), 1, {}});
        // Roots with equal orders are drawn as they stand in the hierarchy: the sort by Order()
        // below is stable and keeps what this one has set up. Nested canvases are appended later
        // and so come after the roots among equals.
        if (layers.size() > 1)
            std::ranges::stable_sort(layers, {}, [](auto& layer) { return PlaceOf(layer.canvas->Host()); });
        for (size_t i = 0; i < layers.size(); i++) { // grows meanwhile
            // A copy, because Collect() may append to `layers` and move its elements; a reference
            // would dangle. The result is written back by index.
            Layer layer = layers[i];
            layer.first = items.size();
            Collect(layer.canvas->Host(), layer, layer.alpha, -1, layer.shift);
            layer.count = items.size() - layer.first;
            layers[i] = layer;
        }
        if (layers.size() < 2) return;
        // The pair compares the mode first: an overlay with order -1 still comes after a camera's
        // canvas with order 5. Only the items are moved afterwards. The masks stay where they are,
        // so the indices in the items remain right.
        std::ranges::stable_sort(layers, {}, &Layer::Order);
        sorted.clear();
        for (auto& layer : layers)
            std::move(items.begin() + layer.first, items.begin() + layer.first + layer.count,
                      std::back_inserter(sorted));
        std::swap(items, sorted);
        sorted.clear();
    }

    /// Objects that come later in the hierarchy are greater.
    static std::vector<int> PlaceOf(const SceneObject& object) {
        // The scene's index and then the sibling indices from the top down, compared from the
        // front. {0, 2} is less than {0, 2, 1}, so a parent comes before its children.
        std::vector<int> place;
        for (auto* above = &object; above; above = above->Parent()) place.push_back(above->SiblingIndex());
        auto& scenes = Scenes::Loaded();
        place.push_back(static_cast<int>(std::ranges::find(scenes, object.GetScene()) - scenes.begin()));
        std::ranges::reverse(place);
        return place;
    }

    // Alpha, mask and shift are passed by value: what an object changes holds for its own subtree
    // and not for its siblings.
    void Collect(const SceneObject& object, const Layer& layer, float alpha, int mask, Vector2 shift) {
        if (!object.IsActiveInHierarchy()) return;
        if (UiRect* rect = object.Rect()) {
            auto& parts = rect->parts;
            // The layer's own canvas must not match here, or it would be appended without end. A
            // disabled nested canvas hides its subtree, one with order 0 is drawn in place, and
            // one with another order becomes a layer that takes alpha and shift along but starts
            // without a mask.
            if (parts.canvas && parts.canvas != layer.canvas) {
                if (!parts.canvas->IsEnabled()) return;
                if (parts.canvas->SortingOrder() != 0) {
                    layers.push_back({parts.canvas, layer.root, alpha, shift});
                    return;
                }
            }
            if (parts.group)
                alpha = parts.group->IgnoresParents() ? parts.group->Alpha() : alpha * parts.group->Alpha();
            // Rounds the place as already shifted from above, then measures the shift from the
            // unshifted place. At x = 10.4 the shift becomes -0.4; something below it at 12.7 that
            // also moves as one is shown at 12.3, goes to 12 and gets -0.7.
            if (rect->MovesAsOne() && layer.root->Mode() == CanvasMode::Overlay) {
                Vector2 place = object.Position().Flat(), shown = place + shift;
                shift = Vector2{std::round(shown.x), std::round(shown.y)} - place;
            }
            // Listed before its own mask is added, so the shape of a mask is cut only by the masks
            // above it.
            if (parts.graphic) items.push_back({parts.graphic, const_cast<Canvas*>(layer.root), alpha, mask, shift});
            if (parts.mask && parts.graphic) {
                masks.push_back({parts.graphic, shift, mask});
                mask = static_cast<int>(masks.size()) - 1;
            }
        }
        for (auto& child : object.Children()) Collect(*child, layer, alpha, mask, shift);
    }
};

DisplayList::State& DisplayList::Get() {
    static PerRun<State> state;
    return *state;
}

std::vector<Ref<Canvas>>& DisplayList::Canvases() { return Get().canvases; }

void DisplayList::Touch() {
    Get().version++;
    Get().isListed = false;
}

void DisplayList::TouchLooks() { Get().version++; }

unsigned DisplayList::Version() { return Get().version; }

const std::vector<DisplayItem>& DisplayList::Items() {
    State& state = Get();
    if (!state.isListed) state.List();
    return state.items;
}

unsigned DisplayList::ListVersion() {
    // Lists first if need be, so that a change still pending is counted.
    Items();
    return Get().listVersion;
}

const std::vector<DisplayMask>& DisplayList::Masks() {
    Items();
    return Get().masks;
}

/// Calls `found` with one after the other, until it has enough.
template <class Found>
void DisplayList::Search(Vector2 point, Found found) {
    auto& items = Items();
    auto& boxes = Get().boxes;
    // List() empties the boxes, so a different size means that the items were listed anew since
    // the last search.
    if (boxes.size() != items.size()) {
        boxes.clear();
        for (auto& item : items) boxes.push_back(BoxOf(item));
    }
    auto covers = [&](const Graphic& graphic, const Camera* camera) {
        auto local = graphic.Rect().ScreenToLocal(point, camera);
        return local && graphic.Rect().Rect().Contains(*local);
    };
    // Backwards, since what is drawn last lies on top. The coarse box comes first and spares most
    // items the exact tests.
    for (size_t i = items.size(); i-- > 0;) {
        if (!boxes[i].Contains(point)) continue;
        auto& item = items[i];
        if (!item.graphic->CatchesRays()) continue;
        auto camera = item.canvas->ViewCamera();
        if (camera && camera->Target()) continue;
        if (!covers(*item.graphic, camera.Get()) || !item.graphic->HitTest(point, camera.Get())) continue;
        bool isMasked = false;
        // Goes from the innermost mask outwards and stops at the first that doesn't cover the
        // point. The rectangle of the mask decides here, not its outline.
        for (int mask = item.mask; mask >= 0 && !isMasked; mask = Masks()[mask].outer)
            isMasked = !covers(*Masks()[mask].shape, camera.Get());
        if (!isMasked && CanvasGroup::At(item.graphic->Host()).blocksRays && found(item.graphic)) return;
    }
}

Rect DisplayList::BoxOf(const DisplayItem& item) {
    constexpr float far = 1e6f;
    // Where such a canvas appears depends on its camera, so its box takes in the whole screen and
    // leaves the decision to the exact test.
    if (item.canvas->Mode() != CanvasMode::Overlay) return {-far, -far, 2 * far, 2 * far};
    auto corners = item.graphic->Rect().WorldCorners();
    Vector2 min = corners[0].Flat(), max = min;
    for (Vector3 corner : corners) {
        min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
        max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
    }
    return Rect::Between(min - Vector2{1, 1}, max + Vector2{1, 1});
}

// Appends to `hits` without emptying it; returning false keeps the search going.
void DisplayList::FindAt(Vector2 point, std::vector<Ref<Graphic>>& hits) {
    Search(point, [&](auto& graphic) {
        hits.push_back(graphic);
        return false;
    });
}

Ref<Graphic> DisplayList::FindTopmost(Vector2 point) {
    Ref<Graphic> topmost;
    Search(point, [&](auto& graphic) {
        topmost = graphic;
        return true;
    });
    return topmost;
}

// Doesn't look for duplicates: Graphic::SetDirty() calls it only while the graphic isn't queued
// yet.
void DisplayList::Queue(Graphic& graphic) { Get().dirty.push_back(&graphic); }

void DisplayList::BuildMeshes() {
    State& state = Get();
    if (std::exchange(state.paletteVersion, Palette::Version()) != Palette::Version())
        for (auto& item : Items()) item.graphic->SetDirty(Dirty::Vertices);
    // A graphic whose scale is still moving answers false. The version then stays unchecked and
    // the next call asks again, even if nothing else has changed.
    if (state.checkedVersion != state.version) {
        bool isSettled = true;
        const Canvas* canvas = nullptr;
        float scale = 1;
        for (auto& item : Items()) {
            if (std::exchange(canvas, item.canvas.Get()) != item.canvas.Get()) scale = canvas->PixelsPerWorldUnit();
            // `&=` has no short circuit, so the graphics after an unsettled one are asked too.
            isSettled &= item.graphic->FollowScale(scale);
        }
        if (isSettled) state.checkedVersion = state.version;
    }
    // Who hears that a mesh was built may change another one.
    for (int round = 0; round < 10 && !state.dirty.empty(); round++) {
        // Swapped, so that graphics queued during the building go into the other vector and not
        // into the one being walked. After ten rounds the rest waits for the next call, so two
        // graphics that keep changing each other can't hang it.
        std::swap(state.dirty, state.building);
        for (auto& graphic : state.building) {
            graphic->isQueued = false;
            if (graphic && graphic->IsActiveAndEnabled()) graphic->RebuildNow();
        }
        state.building.clear();
    }
}

}
