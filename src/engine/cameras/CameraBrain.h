#pragma once

#include "engine/cameras/VirtualCamera.h"
#include "engine/math/Quaternion.h"

namespace merivo {

class Camera;

/// Puts the camera of its object where the live virtual camera stands, and blends from one to the next; it cuts when
/// that would swing the view round or lead through walls and furniture. It decides after all other late updates, so
/// that the end of the same frame sees it.
class CameraBrain final : public Component {
    TYPE(CameraBrain, Component)
    static void Describe(TypeBuilder<CameraBrain>& type);

public:
    /// The enabled ones, in the order of their coming.
    static const std::vector<Ref<CameraBrain>>& Active();
    /// The one that would show this camera; none without any.
    static Ref<CameraBrain> For(const Ref<VirtualCamera>& camera);

    /// The one that is shown or blended to; none while all are switched off, and the view stays where it is.
    Ref<VirtualCamera> Live() const;
    bool IsLive(const Ref<VirtualCamera>& camera) const { return camera && Live() == camera; }
    bool IsBlending() const { return blended < 1; }
    /// Shows the live one now, without a blend.
    void Cut();

    void SetBlendTime(float seconds) { blendTime = seconds; }

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    struct View {
        Vector3 position;
        Quaternion rotation;
        float fieldOfView = 60;
    };
    void Switch(const Ref<VirtualCamera>& next, const View& now);
    /// Whether nobody gets dizzy on the way from the start of the blend to its end.
    bool IsWayCalm() const;

    float blendTime = 1;
    Ref<VirtualCamera> live, left;
    bool hasDecided = false;
    View start; ///< of the blend
    float blended = 1;
};

}
