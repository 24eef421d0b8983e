#pragma once

#include "engine/math/Curve.h"
#include "engine/solid/AnimationClip.h"

namespace merivo {

/// What an animator can do, and what makes it do so: a document that everybody of one kind shares. assets/README.md
/// tells how authors write one.
class AnimatorController final : public Object {
    TYPE(AnimatorController, Object)
    static void Describe(TypeBuilder<AnimatorController>& type);

public:
    /// Leads to another state while the parameter is above or below a limit.
    struct Exit {
        std::string to, parameter;
        float above = -INFINITY, below = INFINITY;
        float fade = 0.25f;
        static void Describe(TypeBuilder<Exit>& type);

        int state = -1;  ///< `to`
        int number = -1; ///< of the parameter
    };
    /// Calls a method of the animator's object. None is missed, however long a frame takes.
    struct Moment {
        float time = INFINITY; ///< in seconds of the clip; else at its end
        std::string method;
        static void Describe(TypeBuilder<Moment>& type);
    };
    /// Moves anything beside bones, such as the alpha of a picture.
    struct Change {
        std::string object, property; ///< the animator's own object unless it is named
        Curve curve;
        static void Describe(TypeBuilder<Change>& type);
    };
    struct State {
        std::string name;
        std::string clip; ///< by name, among those of the controller; none leaves the body to the layers below
        float speed = 1;
        std::string pace;          ///< a parameter that says how fast the body goes; the clip's steps follow it
        std::string trigger;       ///< leads here from every other state
        std::string next;          ///< where it goes at its end, in place of starting again
        std::optional<bool> loops; ///< else as the clip says
        float fade = 0.25f;        ///< how long it takes to come in by trigger or as the next one
        std::vector<Exit> exits;
        std::vector<Moment> events;
        std::vector<Change> changes;
        static void Describe(TypeBuilder<State>& type);

        /// In seconds at the speed 1; 0 for one that shows nothing.
        float length = 0;
        bool startsAgain = false;
        int clipNumber = -1; ///< among `PlayedClips`
        float clipPace = 0;  ///< how fast the clip itself walks
        int paceNumber = -1, triggerNumber = -1, nextState = -1;
    };
    /// Lies over the layers before it.
    struct Layer {
        std::string name;
        float weight = 1;
        std::string weightBy;           ///< a parameter that it is multiplied with
        std::vector<std::string> bones; ///< with all below them; else the whole body
        std::vector<State> states;      ///< begins with the first
        std::vector<Exit> exits;        ///< from every state
        static void Describe(TypeBuilder<Layer>& type);

        int weightNumber = -1;
        int Find(std::string_view state) const; ///< -1 for an unknown name
    };

    std::vector<Ref<ModelClips>> clips; ///< of these model files
    std::string root;                   ///< the bone whose way and turns are those of the whole body
    std::vector<Layer> layers;

    /// All that states name: triggers and numbers.
    const std::vector<std::string>& Parameters() const { return parameters; }
    int FindParameter(std::string_view name) const; ///< -1 for an unknown name
    /// Those that states name, each once.
    const std::vector<Ref<AnimationClip>>& PlayedClips() const { return playedClips; }
    /// After the members above were set by code; documents do it by themselves. What names nothing is left
    /// out, and then told by a FormatException.
    void Prepare();

private:
    int AddParameter(const std::string& name);
    void Prepare(Layer& layer);
    void Prepare(Layer& layer, State& state);
    void Prepare(Layer& layer, std::vector<Exit>& exits);
    int FindClip(const std::string& name);
    void Note(const std::string& problem);

    std::vector<std::string> parameters;
    std::vector<Ref<AnimationClip>> playedClips;
    std::string problems;
};

}
