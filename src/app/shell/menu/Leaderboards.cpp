/*
 * Builds the menu's ranking lists and fills them with the best scores from the backend. The
 * manager creates one view for each configured scope and puts it in a list that its static and
 * instance methods share. A view spawns a fixed number of hidden rows, asks for its scores and
 * fills the rows by score. The learner's own score comes from the local scenario data and is
 * sorted in among the others, so the order can differ from the backend's. A view must be
 * initialized before it asks, since its rows limit what it can show.
 */
#include "app/shell/menu/Leaderboards.h"

#include <span>
#include "app/AppUtils.h"

#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/boot/MerivoData.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Strings.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/Api.h"
#include "services/backend/Avatars.h"
#include "services/backend/User.h"
#include "services/backend/requests/ProductRequests.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"

namespace merivo {

using backend::LeaderboardScope;

// Views that are gone stay in here until UpdateAllHighScoreLists drops them, so whoever walks the
// list before that has to check each one.
static PerRun<std::vector<Ref<LeaderboardView>>> leaderboardViews;

// Falls back to a default-constructed configuration while none is loaded, so callers can use the
// reference without a check.
const LeaderboardConfig& LeaderboardView::LeaderboardConfig() {
    static const merivo::LeaderboardConfig usual;
    auto& config = MerivoConfig::Config();
    return config ? config->leaderboardConfig : usual;
}

void LeaderboardEntry::Describe(TypeBuilder<LeaderboardEntry>& type) {
    type.Property("Avatar", &LeaderboardEntry::avatar)
        .Property("HasAvatar", &LeaderboardEntry::HasAvatar)
        .Property("Rank", &LeaderboardEntry::rank)
        .Property("Score", &LeaderboardEntry::score)
        .Property("PlayerName", &LeaderboardEntry::playerName)
        .Property("HasName", &LeaderboardEntry::HasName)
        .Property("IsOwn", &LeaderboardEntry::isOwn)
        .Property("Department", &LeaderboardEntry::department);
}

bool LeaderboardEntry::SupportsAvatars() { return !AvatarUtils::AvatarSets().empty(); }
// A name of blanks counts as none: FirstLast with two empty parts gives " ", which leaves the row
// without a name.
bool LeaderboardEntry::HasName() const { return !IsNullOrWhiteSpace(playerName.Value()); }

static std::string ShownName(const backend::UserInfo& user) {
    using enum LeaderboardConfig::DisplayFormats;
    switch (LeaderboardView::LeaderboardConfig().nameDisplayFormat) {
        case FirstLast:
            return user.firstName + " " + user.lastName;
        case LastFirst:
            return user.lastName + " " + user.firstName;
        case FirstOnly:
            return user.firstName;
        case LastOnly:
            return user.lastName;
        case Username:
            return user.username;
    }
    ThrowUnknown("nameDisplayFormat", LeaderboardView::LeaderboardConfig().nameDisplayFormat);
}

// Without avatar sets there is no picture at all. With them, an avatar that is unknown or has no
// sprite gives way to the default one, or to null while there are no settings.
static Ref<Sprite> FindAvatar(const std::string& url) {
    if (!LeaderboardEntry::SupportsAvatars()) return {};
    auto avatar = AvatarUtils::TryGetAvatar(url);
    if (avatar && avatar->GetSprite()) return avatar->GetSprite();
    return MerivoData::Settings() ? MerivoData::Settings()->DefaultAvatar() : nullptr;
}

void LeaderboardEntry::SetData(const HighScoreData& data) {
    playerName.Set(this, ShownName(data.userInfo));
    department.Set(this, LeaderboardView::LeaderboardConfig().showDepartment ? data.userInfo.department : "");
    isOwn.Set(this, data.userInfo.id == User::Id());
    rank.Set(this, data.rank);
    score.Set(this, data.score);
    avatar.Set(this, FindAvatar(data.userInfo.avatarImageUrl));
}

void LeaderboardView::Describe(TypeBuilder<LeaderboardView>& type) {
    type.Field("content", &LeaderboardView::content)
        .Field("leaderboardEntryTemplate", &LeaderboardView::leaderboardEntryTemplate)
        .Field("localPlayerScore", &LeaderboardView::localPlayerScore)
        .Property("IsRequesting", &LeaderboardView::isRequesting)
        .Property("HasFailed", &LeaderboardView::hasFailed)
        .Property("Title", &LeaderboardView::title)
        .Refers(&LeaderboardView::entries);
}

void LeaderboardView::Created() { Localizer::Register(*this); }

static int OwnScore() { return ScenarioData::Data() ? ScenarioData::Data()->GetTotalHighscore() : 0; }

// The scope comes first because Localize derives the title from it. The number of rows spawned
// here is the upper limit for each later Show.
void LeaderboardView::Initialize(LeaderboardScope scope) {
    leaderboardScope = scope;
    SpawnEntries(leaderboardEntryTemplate, content, LeaderboardConfig().numEntries);
    Localize();
    // Without a network it stays at that.
    if (localPlayerScore && User::Info()) localPlayerScore->SetData(HighScoreData{*User::Info(), 0, OwnScore()});
}

// Replaces everything below the parent, so a second call doesn't double the rows. New rows stay
// inactive until Show has data for them.
void LeaderboardView::SpawnEntries(const Ref<LeaderboardEntry>& entryTemplate, const Ref<UiRect>& parent,
                                   int numEntries) {
    Utils::DestroyChildren(parent->Host());
    entries.clear();
    for (int i = 0; i < numEntries; i++) {
        entries.push_back(Instantiate(entryTemplate, &parent->Host()));
        entries.back()->Host().SetActive(false);
    }
}

void LeaderboardView::Localize() { title.Set(this, Texts::Get("lbl_" + ToLower(Value(leaderboardScope).ToText()))); }

void LeaderboardView::HideEntries() {
    for (auto& entry : entries) entry->Host().SetActive(false);
}

void LeaderboardView::ShowOwnProfile() {
    // A copy, so that the plate joins the loop without becoming one of the rows that Show fills.
    // Rank and score are handed back unchanged, so no request is needed.
    auto rows = entries;
    if (localPlayerScore) rows.push_back(localPlayerScore);
    for (auto& row : rows)
        if (row->IsOwn() && User::Info()) row->SetData({*User::Info(), row->Rank(), row->Score()});
}

Promise<> LeaderboardView::GetHighScores() {
    if (LeaderboardConfig().numEntries <= 0)
        return Promise<>::Rejected(InvalidOperationException(
            "Tried to update leaderboard but config was set to 0 entries! Check Wrenfold settings."));
    isRequesting.Set(this, true);
    auto request = New<RequestLeaderboardsHighscore>();
    request->limit = LeaderboardConfig().numEntries;
    request->scope = leaderboardScope;
    return API::Request(request).Then(
        this,
        [this](const auto& answer) {
            if (answer.response) Show(*answer.response);
            isRequesting.Set(this, false);
            hasFailed.Set(this, false);
        },
        [this](const std::exception_ptr& failure) {
            Console::Error("Failed leaderboard request!", this);
            Console::Exception(failure, this);
            hasFailed.Set(this, true);
            // The exchange is reached only for network failures and lets one retry wait at a time:
            // a further failure finds asksAgain already true and schedules nothing.
            if (IsNetworkFailure(failure) && !std::exchange(asksAgain, true))
                Execute::Delayed(10, Bind<&LeaderboardView::AskAgainOnceOnline>(this));
        });
}

void LeaderboardView::AskAgainOnceOnline() {
    Execute::OnCondition([] { return !App::State::IsOffline(); }, Bind(this, [this] {
                             // Cleared before asking, or a new network failure would schedule no
                             // further retry. If another request has succeeded meanwhile,
                             // hasFailed is false and nothing is asked.
                             asksAgain = false;
                             if (hasFailed) GetHighScores();
                         }));
}

// Merges the answer with the learner's local total. Take 3 rows, an answer of A 50, the learner 30
// and B 20, and a local total of 60: the learner's entry is skipped and the total appended,
// sorting gives the learner 60, A 50, B 20 with ranks 1 to 3, and the plate gets rank 1.
void LeaderboardView::Show(const backend::Leaderboard& answer) {
    if (!User::Info()) return; // signed out meanwhile
    HideEntries();
    const int self = User::Id();
    std::vector<HighScoreData> records;
    // Reads at most as many entries as there are rows and leaves out scores of 0 or less. The
    // learner's total is added below even when it is 0.
    for (auto& entry : std::span(answer.entries).first(std::min(answer.entries.size(), entries.size())))
        if (entry.user.id != self && entry.value > 0) records.push_back({entry.user, 0, entry.value});
    HighScoreData own{*User::Info(), 0, OwnScore()};
    records.push_back(own);
    // Stable, and the learner was appended last, so on equal scores the others stay ahead.
    std::ranges::stable_sort(records, std::greater(), &HighScoreData::score);

    // Holds only if the learner falls outside the visible rows, such as fourth place with 3 rows;
    // otherwise the loop overwrites it. 999 is used when the answer has no entry for the learner.
    own.rank = answer.myEntry ? answer.myEntry->rank : 999;
    for (size_t i = 0; i < std::min(records.size(), entries.size()); i++) {
        records[i].rank = static_cast<int>(i) + 1;
        if (records[i].userInfo.id == self) own.rank = records[i].rank;
        entries[i]->Host().SetActive(true);
        entries[i]->SetData(records[i]);
    }
    if (localPlayerScore) localPlayerScore->SetData(own);
}

void LeaderboardViewManager::Describe(TypeBuilder<LeaderboardViewManager>& type) {
    type.Field("debugFilter", &LeaderboardViewManager::debugFilter)
        .Field("leaderboardViewTemplate", &LeaderboardViewManager::leaderboardViewTemplate)
        .Field("viewParent", &LeaderboardViewManager::viewParent)
        .Field("xuiStickyScroll", &LeaderboardViewManager::xuiStickyScroll)
        .Field("previousArrow", &LeaderboardViewManager::previousArrow)
        .Field("nextArrow", &LeaderboardViewManager::nextArrow);
}

// A module reset asks the backend for all lists again, while new user info only redraws the
// learner's rows.
void LeaderboardViewManager::Created() {
    EventBus::Subscribe(Bind<&LeaderboardViewManager::OnModuleReset>(this));
    EventBus::Subscribe(Bind<&LeaderboardViewManager::OnUserInfoUpdated>(this));
}

void LeaderboardViewManager::OnUserInfoUpdated(const UiEvent::UserInfoUpdated&) {
    for (auto& view : *leaderboardViews)
        if (view) view->ShowOwnProfile();
}

void LeaderboardViewManager::Started() {
    if (xuiStickyScroll)
        xuiStickyScroll->OnCurrentIndexChange().AddListener(Bind<&LeaderboardViewManager::ShowArrows>(this));
    CreateLeaderboards(LeaderboardView::LeaderboardConfig());
    UpdateAllHighScoreLists();
}

void LeaderboardViewManager::CreateLeaderboards(const LeaderboardConfig& config) {
    Utils::DestroyChildren(viewParent->Host());
    for (auto& scope : config.leaderboards) {
        auto view = Instantiate(leaderboardViewTemplate, &viewParent->Host());
        view->Host().SetActive(true);
        view->Initialize(StringToScope(scope));
        leaderboardViews->push_back(view);
        if (Allow(debugFilter, DebugLevel::Verbose)) Console::Log("Created leaderboard view: " + scope, this);
    }
    if (xuiStickyScroll) Execute::OnEndOfFrame(Bind<&XuiStickyScroll::LoadItems>(xuiStickyScroll));
}

// With 3 views, index 0 hides the previous arrow and index 2 the next one, as 2 + 1 is not less
// than 3.
void LeaderboardViewManager::ShowArrows(int index) {
    if (previousArrow) previousArrow->SetActive(index > 0);
    if (nextArrow) nextArrow->SetActive(index + 1 < static_cast<int>(leaderboardViews->size()));
}

// "COMPANY" becomes "company" and then "Company" before the lookup, which is how the case of the
// letters stops mattering.
LeaderboardScope LeaderboardViewManager::StringToScope(const std::string& scope) {
    auto* member = scope.empty() ? nullptr : TypeOf<LeaderboardScope>().FindMember(FirstCharToUpper(ToLower(scope)));
    return member ? static_cast<LeaderboardScope>(member->value) : LeaderboardScope::Company;
}

void LeaderboardViewManager::UpdateAllHighScoreLists() {
    // Must come first: the loop below calls each view without a check.
    std::erase_if(*leaderboardViews, [](auto& view) { return !view; });
    for (auto& view : *leaderboardViews) view->GetHighScores();
}

}
