#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/shell/UiEvent.h"
#include "binding/Observable.h"
#include "services/backend/replies/UserInfo.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiStickyScroll.h"

namespace merivo {

struct LeaderboardConfig;
class LeaderboardViewManager;

/// One place in a ranking.
struct HighScoreData {
    backend::UserInfo userInfo;
    int rank = 0; ///< from 1; 0 when there is none
    int score = 0;
};

/// A row of a ranking, or the learner's own plate in the menu.
class LeaderboardEntry final : public ObservableComponent {
    TYPE(LeaderboardEntry, ObservableComponent)
    static void Describe(TypeBuilder<LeaderboardEntry>& type);

public:
    void SetData(const HighScoreData& data);
    static bool SupportsAvatars();
    Ref<Sprite> Avatar() const { return avatar; }
    int Rank() const { return rank; }
    int Score() const { return score; }
    std::string PlayerName() const { return playerName; }
    std::string Department() const { return department; }
    bool HasAvatar() const { return avatar.Value() != nullptr; }
    /// Those who stay anonymous have none.
    bool HasName() const;
    bool IsOwn() const { return isOwn; }

private:
    SpriteObservable avatar{{}, DependentProperties{"HasAvatar"}};
    IntObservable rank{1}, score{9999};
    StringObservable playerName{"playerName", DependentProperties{"HasName"}}, department{"department"};
    BoolObservable isOwn; ///< that of the learner who looks at it
};

/// The best of one scope, such as the company, and the learner among them.
class LeaderboardView final : public ObservableComponent, public ILocalizable {
    TYPE(LeaderboardView, ObservableComponent)
    static void Describe(TypeBuilder<LeaderboardView>& type);

public:
    void Initialize(backend::LeaderboardScope scope);
    void SpawnEntries(const Ref<LeaderboardEntry>& entryTemplate, const Ref<UiRect>& parent, int numEntries);
    void Localize() override;
    Promise<> GetHighScores();
    void HideEntries();
    /// The learner has another name or picture.
    void ShowOwnProfile();
    std::string Title() const { return title; }
    bool IsRequesting() const { return isRequesting; }
    static const merivo::LeaderboardConfig& LeaderboardConfig();

protected:
    void Created() override;

private:
    void AskAgainOnceOnline();
    void Show(const backend::Leaderboard& answer);

    Ref<UiRect> content;
    Ref<LeaderboardEntry> leaderboardEntryTemplate, localPlayerScore;
    BoolObservable isRequesting; ///< also after a request that failed, until one succeeds
    BoolObservable hasFailed;
    bool asksAgain = false;
    StringObservable title{"leaderboard"};
    std::vector<Ref<LeaderboardEntry>> entries;
    backend::LeaderboardScope leaderboardScope = backend::LeaderboardScope::Company;
};

/// The page of rankings: one list for each scope that the product wants.
class LeaderboardViewManager final : public Component {
    TYPE(LeaderboardViewManager, Component)
    static void Describe(TypeBuilder<LeaderboardViewManager>& type);

public:
    void CreateLeaderboards(const LeaderboardConfig& config);
    /// In any case of letters. What is no scope stands for the company.
    static backend::LeaderboardScope StringToScope(const std::string& scope);
    static void UpdateAllHighScoreLists();
    void OnModuleReset(const ModuleEvent::Reset&) { UpdateAllHighScoreLists(); }
    void OnUserInfoUpdated(const UiEvent::UserInfoUpdated&);

protected:
    void Created() override;
    void Started() override;

private:
    /// Only those that lead somewhere.
    void ShowArrows(int index);

    DebugLevel debugFilter = DebugLevel::Warning;
    Ref<LeaderboardView> leaderboardViewTemplate;
    Ref<UiRect> viewParent;
    Ref<XuiStickyScroll> xuiStickyScroll;
    Ref<SceneObject> previousArrow, nextArrow;
};

}
