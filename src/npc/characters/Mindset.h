#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// An attitude of a character, such as its mood: a number that is read in three degrees.
class Mindset final : public Shared {
    TYPE(Mindset, Shared)
public:
    enum class Degree { Negative = -1, Neutral = 0, Positive = 1 };

    explicit Mindset(std::string name) : name(std::move(name)) { IncrementDegree(); }

    const std::string& Name() const { return name; }
    float Value() const { return value; }
    Degree GetDegree() const { return ToDegree(value); }
    static Degree ToDegree(float value);

    // To the nearest whole number of the next degree, if there is one.
    void IncrementDegree();
    void DecrementDegree();

private:
    std::string name;
    float value = 0;
};

/// The attitudes of a character.
class Mindsets final : public Component {
    TYPE(Mindsets, Component)
    static void Describe(TypeBuilder<Mindsets>& type);

public:
    /// "mood_up" and "mood_down" move the mindset "mood"; other tags do nothing.
    void ProcessDialogTag(std::string_view tag);
    void AddMindset(Ref<Mindset> mindset) { mindsetList.push_back(std::move(mindset)); }
    /// Whatever the case of the name; none when there is no such.
    Ref<Mindset> GetMindset(std::string_view name) const;
    bool HasMindsetWithDegree(std::string_view name, Mindset::Degree degree) const;

protected:
    void Started() override;
    void Update() override;

private:
    std::vector<std::string> mindsets;
    std::vector<Ref<Mindset>> mindsetList;
};

/// Shows over a character whether it is in a good or a bad mood.
class MindsetView final : public Component {
    TYPE(MindsetView, Component)
    static void Describe(TypeBuilder<MindsetView>& type);

public:
    const Ref<Mindset>& GetMindset() const { return mindset; }
    void SetMindset(Ref<Mindset> value) { mindset = std::move(value); }

    bool disableMidsetIcons = false;

protected:
    void Started() override;
    void Update() override;

private:
    Ref<SceneObject> up, down;
    Ref<Mindset> mindset;
};

}
