#pragma once

#include <set>

#include "engine/core/Ref.h"

namespace merivo {

class CharacterRole;
class Dialog;
class MinigameContainer;
class Scenario;
template <class T>
class Promise;
namespace portrait {
class IndexedCharacter;
}

/// What a run can bring: the people, talks and quizzes that the flow of its scenario names, and what those name in
/// turn.
class RunContent {
public:
    explicit RunContent(const Scenario& scenario);
    ~RunContent();

    /// By the name or the id that the content gives it.
    bool Names(const std::string& name) const { return names.contains(name); }
    const std::set<std::string>& Names() const { return names; }
    /// Whether this role comes in: the flow names it, or lets people in who have a talk of some kind.
    bool Brings(const CharacterRole& role) const;
    const std::vector<Ref<MinigameContainer>>& Quizzes() const { return quizzes; }
    /// By any of its names: one that a run offers beside its own.
    void AddQuiz(const std::string& id);

    /// Brings the voices, the pictures and the speakers of quizzes that this device doesn't have yet, all at once.
    /// Resolved when they are there, and after some seconds at the latest: a run can begin without, and the rest comes
    /// while it goes on.
    Promise<void> Fetch() const;

private:
    void AddTalk(const Dialog& dialog);

    std::set<std::string> names, voices, visitors;
    std::set<std::string> guests; ///< who come into the scene for the talk of a quiz
    std::vector<Ref<MinigameContainer>> quizzes;
    std::vector<Ref<portrait::IndexedCharacter>> speakers;
};

}
