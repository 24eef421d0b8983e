/*
 * Records that the JSON and XML targets fill from their input, write out and read again. Content
 * holds the fields, among them shapes, parts and further Content, so documents can nest. Shape is
 * abstract and Circle is its concrete class here, which both targets add to Types before they
 * read.
 */
#pragma once

#include "engine/records/Found.h"

namespace merivo {

enum class Mood { Calm = 0, Angry = 1, Leaving = -1 };

class Shape : public Shared {
    // The key "__type" tells which subclass of Shape a record stands for.
    TYPE(Shape, Shared)
    static void Describe(TypeBuilder<Shape>& type) { type.SubtypeKey("__type"); }

public:
    virtual double Area() const = 0;
};

class Circle : public Shape {
    TYPE(Circle, Shape)
    static void Describe(TypeBuilder<Circle>& type) { type.Field("Radius", &Circle::radius); }

public:
    double Area() const override { return radius * radius; }

private:
    double radius = 1;
};

struct Part {
    std::string language;
    std::optional<std::string> value;
    static void Describe(TypeBuilder<Part>& type) {
        // Attribute belongs to the field named just before it, Language.
        type.Field("Language", &Part::language).Attribute().Field("Value", &Part::value);
    }
};

/// A record with a member of every kind that documents fill.
class Content : public Shared {
    TYPE(Content, Shared)
    static void Describe(TypeBuilder<Content>& type) {
        // AsWord, NamedByClass and Unwrapped each qualify the field before them, so a new field
        // must not come between the two.
        type.Field("Id", &Content::id)
            .Field("Level", &Content::level)
            .Field("Size", &Content::size)
            .Field("Share", &Content::share)
            .Field("IsNew", &Content::isNew)
            .Field("Mood", &Content::mood)
            .AsWord()
            .Field("Color", &Content::color)
            .Field("Time", &Content::time)
            .Field("Parts", &Content::parts)
            .Field("Numbers", &Content::numbers)
            .Field("Shape", &Content::shape)
            .NamedByClass()
            .Field("Shapes", &Content::shapes)
            .Field("Inner", &Content::inner)
            .Unwrapped();
    }

public:
    int id = 0;
    uint8_t level = 0;
    int64_t size = 0;
    float share = 0;
    bool isNew = false;
    Mood mood = Mood::Calm;
    Color color;
    std::chrono::system_clock::time_point time;
    std::vector<Part> parts;
    // Optional, so that no list and an empty list stay two different things.
    std::optional<std::vector<int>> numbers;
    Ref<Shape> shape;
    std::vector<Ref<Shape>> shapes;
    std::vector<Ref<Content>> inner;
};

}
