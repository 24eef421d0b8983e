#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The solid part of an element, around the middle of its rectangle. Without a `Body2D` beside it, it is a wall.
class Shape2D : public Component {
    TYPE(Shape2D, Component)
    static void Describe(TypeBuilder<Shape2D>& type);

public:
    /// Half its extents.
    virtual Vector2 Reach() const = 0;
    virtual bool IsRound() const = 0;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend class World2D;
    float bounce = 1, friction = 0;
};

class CircleShape2D final : public Shape2D {
    TYPE(CircleShape2D, Shape2D)
    static void Describe(TypeBuilder<CircleShape2D>& type);

public:
    float Radius() const { return radius; }
    void SetRadius(float value) { radius = value; }
    Vector2 Reach() const override { return {radius, radius}; }
    bool IsRound() const override { return true; }

private:
    float radius = 50;
};

class BoxShape2D final : public Shape2D {
    TYPE(BoxShape2D, Shape2D)
    static void Describe(TypeBuilder<BoxShape2D>& type);

public:
    Vector2 Size() const { return size; }
    void SetSize(Vector2 value) { size = value; }
    Vector2 Reach() const override { return size / 2; }
    bool IsRound() const override { return false; }

private:
    Vector2 size{100, 100};
};

}
