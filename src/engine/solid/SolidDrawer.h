#pragma once

#include "engine/drawing/SceneDrawer.h"
#include "engine/solid/PixelDrawer.h"
#include "engine/solid/SoftEdges.h"
#include "engine/solid/SolidView.h"
#include "engine/solid/SurfacePictures.h"

namespace merivo {

/// Draws meshes, people and sprites with triangles whose colours are ready: those of what stands still are computed
/// once, those of people for each of their points. So it also runs well where there is no graphics card.
class SolidDrawer final : public SceneDrawer {
public:
    explicit SolidDrawer(const SolidStage* stage = nullptr) : stage(stage), world(stage) {}
    ~SolidDrawer() override;

    void Compile() override;
    bool HasChanged(const Camera& camera) override;
    bool IsEmpty() const override { return world.Solids().empty() && world.Sprites().empty(); }
    void Prepare(const Camera& camera, bool isComplete) override;
    bool PrepareSome() override;
    void Draw(const Camera& camera, bool needsDepths) override;
    std::optional<ScreenArea> DrawChanges(const Camera& camera, bool needsDepths, const ScreenArea& others,
                                          std::span<const IntRect> hidden) override;
    std::span<const Color32> Pixels(const Camera& camera) const override;

private:
    /// What must be the same for a picture of the room to be right again.
    struct RoomView {
        int camera = 0;
        unsigned stillVersion = 0;
        Matrix projection;
        Color background;
        int width = 0, height = 0;
        bool operator==(const RoomView&) const = default;
    };

    /// That of the camera's stage, unless it is this one.
    SolidDrawer* OtherFor(const Camera& camera) const;
    void SendRoom();
    void SendView();
    void DrawBatches(const std::vector<Batch>& batches, const Camera& camera);
    void DrawShadows(const Camera& camera);
    void DrawTouches(const Camera& camera);
    void KeepRoom(const Camera& camera);
    RoomView ViewOf(const Camera& camera) const;
    void DrawByProcessor(const Camera& camera, PixelDrawer::Room room, bool needsDepths);
    void SmoothEdges(int width, int height);
    void Send(std::span<const Color32> colors, std::span<const uint32_t> depths, std::span<const IntRect> parts);
    const std::vector<Color32>& LightMap();

    const SolidStage* stage;
    SolidWorld world;
    SolidView view;
    SurfacePictures pictures;
    std::map<int, unsigned> drawn; ///< the version of the world that each camera has drawn last, by its id
    unsigned sentRoom = 0;         ///< the version of the room that the graphics card has

    // While the camera rests, what stands still is one finished picture, on which only people are drawn.
    RoomView roomView;
    bool hasRoomPicture = false, isRoomInMemory = false;
    bool canProcessorDrawRoom = true;
    unsigned roomFrame = 0, roomBuffers[2] = {};

    PixelDrawer pixelDrawer;
    std::vector<Color32> lightMap;
    unsigned lightVersion = 0; ///< of the room that it belongs to
    SoftEdges softEdges;
    std::vector<Color32> pixels, smooth;
    unsigned smoothFrame = 0, smoothTexture = 0, depthTexture = 0;
    std::pair<int, int> smoothSize;
};

}
