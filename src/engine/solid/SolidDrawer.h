#pragma once

#include <memory>

#include "engine/drawing/SceneDrawer.h"

namespace merivo {

/// Draws meshes, people and sprites with triangles whose colours are ready: those of what stands still are computed
/// once, those of people for each of their points. So it also runs well where there is no graphics card.
class SolidDrawer final : public SceneDrawer {
public:
    SolidDrawer();
    ~SolidDrawer() override;

    bool HasChanged(const Camera& camera) override;
    void Prepare(const Camera& camera) override;
    void Draw(const Camera& camera) override;

private:
    struct State;
    std::unique_ptr<State> state;
};

}
