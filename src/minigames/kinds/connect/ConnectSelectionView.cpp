/*
 * Strews the halves of the pairs over the view and lets the learner join them by dragging one onto
 * another or by two taps. Both ways end in Try, which hands over to Connect or Reject and calls
 * Close once the attempts are used up. Strew and Connect decide on a piece's startPosition, and
 * the move tweens lead back to it. A finished piece is out of play; finished pieces and mistakes
 * together give the attempts used. Spawns has to reset this state before a round, since Strew
 * keeps pieces with a partner together.
 */
#include "minigames/kinds/connect/ConnectSelectionView.h"

#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Touchable.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/Sequences.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/kinds/connect/ConnectPanel.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo {

// The pieces

void SelectableConnectMinigameAnswer::Describe(TypeBuilder<SelectableConnectMinigameAnswer>& type) {
    type.Refers(&SelectableConnectMinigameAnswer::partner)
        .Refers(&SelectableConnectMinigameAnswer::moveTween)
        .Refers(&SelectableConnectMinigameAnswer::rotateTween)
        .Method("IndicatorTween", &SelectableConnectMinigameAnswer::IndicatorTween);
}

Ref<Tween> SelectableConnectMinigameAnswer::RotateTween(float degrees, bool relative) {
    // Only one tween may write the angle, so the one before has to go first.
    if (rotateTween) rotateTween->Kill();
    auto* object = &Host(); // kept by the tween
    // Angles are brought into -180 to 180, and an absolute target is reached the shorter way. From
    // 170 to -170 the difference of -340 becomes 20, so the turn ends at 190. A relative turn is
    // taken as it is, which lets 360 be a whole turn.
    float now = std::remainder(object->LocalEulerAngles().z, 360.0f);
    float end = relative ? now + degrees : now + std::remainder(degrees - now, 360.0f);
    // By its angle: a full turn would be none for a rotation.
    auto turn = [object](float angle) { object->SetLocalEulerAngles({0, 0, angle}); };
    return rotateTween = Tweens::To<float>(Host(), [now] { return now; }, turn, end, 0.5f);
}

Ref<Tween> SelectableConnectMinigameAnswer::MoveTween(Vector2 position) {
    if (moveTween) moveTween->Kill();
    return moveTween = Tweens::To(Host(), &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, position, 0.5f);
}

// Only this piece notes its partner, not the other way round, so Strew meets a joined pair once.
void SelectableConnectMinigameAnswer::SnapTween(SelectableConnectMinigameAnswer& target) {
    target.RotateTween(0);
    RotateTween(0);
    partner = &target;
    const float side = isLeft ? -1 : 1;
    // Counts from where the target will rest, as it may still be moving. With a width of 200, a
    // left piece comes to lie 196 to the left of it, so the two overlap by 4.
    startPosition = target.startPosition + Vector2{side * 0.98f * Rect().Size().x, 0};
    MoveTween(startPosition);
}

void SelectableConnectMinigameAnswer::IndicatorTween() {
    // During a turn the angle read below would be one from midway, and the piece would come to
    // rest askew.
    if (rotateTween && rotateTween->IsActive()) return;
    float back = std::trunc(std::remainder(Host().LocalEulerAngles().z, 360.0f));
    RotateTween(45)->OnComplete(
        Bind(this, [this, back] { RotateTween(-45)->OnComplete(Bind(this, [this, back] { RotateTween(back); })); }));
}

// Without a colour, only the image called "Background" and the skipped ones stay visible. With
// one, the background vanishes and the images for this piece's own side appear.
void SelectableConnectMinigameAnswer::SetColour(std::optional<Color> colour) {
    auto& colors = Settings::Get<ScoreColors>();
    const bool isPlain = isLeft || Media().HasImage();
    const std::string_view otherSide = isLeft ? "Right" : "Left";
    const Color base = isPlain ? Color::White() : colors.primary;
    if (auto label = Host().FindBelow<RichTextUi>(Inactive::Include))
        label->SetColor(isPlain ? Color::Black() : colors.primaryContent);

    for (auto& image : Host().FindAllBelow<Image>(Inactive::Include)) {
        const std::string& name = image->Name();
        // These images keep the colours they have; the mask must not be tinted or cleared along
        // with the rest.
        if (image->GetComponent<Mask>() || IsAnyOf(name, "Image", "Shadow", "Focus", "Mark", "Icon")) continue;
        if (name == "Shine") {
            SetLeft(image->Rect(), !isLeft && colour ? -8.0f : 5.0f);
            SetRight(image->Rect(), isLeft && colour ? -8.0f : 18.0f);
            continue;
        }
        // The background is what is seen until there is a result.
        const bool isHidden = name.find(otherSide) != name.npos || (name == "Background") == colour.has_value();
        const bool isForeground = name.find("Foreground") != name.npos;
        image->SetColor(isHidden ? Color::Clear() : isForeground && colour ? colour->WithAlpha(0.5f) : base);
    }
}

void SelectableConnectMinigameAnswer::SetIsLeft(bool value) {
    isLeft = value;
    auto mark = Host().Find("Mark");
    if (!mark) return;
    // The mark sits on the edge where the halves meet: the right edge of a left piece, the left
    // edge of a right one.
    const Vector2 joint{isLeft ? 1.0f : 0.0f, 0.5f};
    mark->Rect()->SetAnchorMin(joint);
    mark->Rect()->SetAnchorMax(joint);
}

void SelectableConnectMinigameAnswer::FitWords() {
    constexpr float smaller = 0.9f, least = 0.6f;
    auto label = Host().FindBelow<RichTextUi>(Inactive::Include);
    if (!label) return;
    // The first call remembers the authored size. Later ones start from it again, so the letters
    // don't shrink further with each new text.
    if (fontSize == 0) fontSize = label->FontSize();
    label->SetText(Media().text.Value());
    label->SetFontSize(fontSize);
    // The limit is tested before a step, so the last step may pass it slightly: 40 goes through
    // 36, 32.4, 29.2 and 26.2 to 23.6 at the smallest, although the limit is 24.
    while (label->PreferredSize(Axis::Vertical) > label->Rect().Size().y && label->FontSize() > fontSize * least)
        label->SetFontSize(label->FontSize() * smaller);
}

// The view

void ConnectMinigameSelectionView::Describe(TypeBuilder<ConnectMinigameSelectionView>& type) {
    type.Needs<UiRect>()
        .Field("numberOfAnswersText", &ConnectMinigameSelectionView::numberOfAnswersText)
        .Field("continueButton", &ConnectMinigameSelectionView::continueButton)
        .Refers(&ConnectMinigameSelectionView::connectMinigamePanel)
        .Refers(&ConnectMinigameSelectionView::nearby)
        .Refers(&ConnectMinigameSelectionView::picked);
}

void ConnectMinigameSelectionView::HideContinue() { continueButton->Host().Parent()->SetActive(false); }

void ConnectMinigameSelectionView::OnAfterPopulate() {
    HideContinue();
    for (auto& piece : Items()) {
        // Reads the media, so it has to come after the populate callback has set them.
        piece->FitWords();
        piece->DragStarted().Subscribe(Bind<&ConnectMinigameSelectionView::HandleDragStarted>(this));
        piece->Dragging().Subscribe(Bind<&ConnectMinigameSelectionView::HandleDragged>(this));
        piece->DragEnded().Subscribe(Bind<&ConnectMinigameSelectionView::HandleDropped>(this));
        piece->OnTapped().Subscribe(Bind<&ConnectMinigameSelectionView::HandleTapped>(this));
    }
}

namespace {

struct Places {
    std::vector<Vector2> left, right;
    bool isNarrow = true; ///< too few for one piece each
};

/// Points in rows across an area, by turns for a left and a right piece, each a little off its place. Where that is too
/// few, one of each lies side by side.
Places FindPlaces(Vector2 area, Vector2 piece, size_t count) {
    Places places;
    // A cell is a piece with some air around it. A piece of 200 by 100 needs 220 by 130, so an
    // area of 1000 by 600 has 4 rows of 2 double cells, which makes 8 points.
    const Vector2 cell = piece * Vector2{1.1f, 1.3f};
    const float rows = std::floor(area.y / cell.y), columns = std::floor(area.x / (2 * cell.x));
    // Without room for a single double cell the lists stay empty, and isNarrow stays true.
    if (rows < 1 || columns < 1) return places;
    std::vector<Vector2> points;
    // The spare room is shared out among the rows and columns. A point shifts by no more than its
    // share, so neighbouring points still keep a whole cell apart.
    const float jitterY = (area.y - cell.y * rows) * 0.99f / rows;
    const float jitterX = (area.x - 2 * cell.x * columns) * 0.99f / columns;
    for (float y = -(area.y - cell.y) / 2; y < (area.y - cell.y) / 2; y += cell.y + jitterY)
        for (float x = cell.x - (area.x - cell.x) / 2; x < (area.x - cell.x) / 2; x += 2 * cell.x + jitterX)
            points.push_back({x + Random::Range(0.0f, jitterX), y + Random::Range(0.0f, jitterY)});
    // 8 points suffice for 8 pieces, 4 on either side. For 10 pieces, every point serves a left
    // and a right piece, which gives 8 places for each side.
    places.isNarrow = points.size() < count;
    for (Vector2 point : points) {
        const bool isRight = places.right.size() < places.left.size();
        if (isRight || places.isNarrow) places.right.push_back(point);
        // A point is the centre of the right half of a double cell, so the left half lies one cell
        // width before it.
        if (!isRight || places.isNarrow) places.left.push_back(point - Vector2{cell.x, 0});
    }
    return places;
}

Vector2 TakeAny(std::vector<Vector2>& places) {
    // Once the places have run out, pieces share the zero position.
    if (places.empty()) return {};
    auto taken = places.begin() + Random::Range(0, static_cast<int>(places.size()));
    Vector2 place = *taken;
    // A place that was given away must not be drawn again.
    places.erase(taken);
    return place;
}

}

void ConnectMinigameSelectionView::Spawns(const Ref<ConnectMinigamePanel>& panel) {
    connectMinigamePanel = panel;
    mistakes = 0;
    nearby = nullptr;
    Pick(nullptr);
    Touchable::SetAllEnabled(Host(), true);
    auto& pairs = panel->CurrentElement()->answers;
    for (auto& piece : Items()) {
        // The side has to be known before the rotation and the colour below, as both depend on it.
        piece->SetIsLeft(std::ranges::any_of(pairs, [&](auto& pair) { return pair->left == piece->Data(); }));
        if (auto look = piece->Look()) look->Reset();
        piece->Host().SetActive(true);
        piece->isFinished = false;
        piece->partner = nullptr;
        // The pieces start from one spot, and Strew then spreads them out.
        piece->Host().SetLocalPosition({});
        // Left pieces lean one way and right ones the other.
        piece->startRotation = Random::Range(10, 30) * (piece->isLeft ? 1 : -1);
        piece->RotateTween(static_cast<float>(piece->startRotation));
        piece->SetColour({});
    }
    if (!Strew()) Console::Error("Not enough screen space?", this);
    UpdateAttempts();
}

bool ConnectMinigameSelectionView::Strew() {
    auto pieces = Items();
    if (pieces.empty()) return true;
    // Remembered so that RectChanged strews again only when the size really differs.
    strewnOver = Host().Rect()->Size();
    auto places = FindPlaces(strewnOver, pieces.front()->Rect().Size(), pieces.size());
    auto place = [&](const Piece& piece) {
        piece->startPosition = TakeAny(piece->isLeft ? places.left : places.right);
        // A held piece stays under the finger, but its new place is noted, and it goes there if it
        // is dropped on nothing.
        if (piece->IsHeld()) piece->Host().SetPosition(piece->Finger());
        else piece->MoveTween(piece->startPosition);
    };
    // Those that were joined need the room on both sides.
    auto alone = pieces;
    for (auto& piece : pieces) {
        if (!piece->partner) continue;
        // The partner needs its place first, because SnapTween reckons from it.
        place(piece->partner);
        piece->SnapTween(*piece->partner);
        // Places that the joined piece now covers are struck from its side's list, here those less
        // than half a width away.
        std::erase_if(piece->isLeft ? places.left : places.right, [&](Vector2 other) {
            return (other - piece->startPosition).Length() < piece->Rect().Size().x / 2;
        });
        std::erase(alone, piece);
        std::erase(alone, piece->partner);
    }
    for (auto& piece : alone) place(piece);
    return !places.isNarrow;
}

void ConnectMinigameSelectionView::RectChanged() {
    if (connectMinigamePanel && !Items().empty() && Host().Rect()->Size() != strewnOver) Strew();
}

void ConnectMinigameSelectionView::UpdateAttempts() {
    int finished = CountItems([](auto& piece) { return piece.isFinished; });
    // With 8 pieces, 4 of them finished, and one mistake, 1 + 2 of 4 attempts are used.
    int used = mistakes + finished / 2, total = static_cast<int>(Items().size()) / 2;
    if (numberOfAnswersText) numberOfAnswersText->Host().SetActive(used < total);
    ShowCount(numberOfAnswersText, "a_out_of_b_attempts", used, total);
}

ConnectMinigameSelectionView::Piece ConnectMinigameSelectionView::Nearby(const Piece& piece) {
    for (auto& other : Items()) {
        Vector3 distance = other->Host().LocalPosition() - piece->Host().LocalPosition();
        // Two pieces count as touching when their unrotated boxes overlap. The first such item
        // wins, not the nearest, and finished ones are passed over.
        if (other != piece && !other->isFinished && std::abs(distance.x) < piece->Rect().Size().x &&
            std::abs(distance.y) < piece->Rect().Size().y)
            return other;
    }
    return {};
}

void ConnectMinigameSelectionView::Pick(const Piece& piece) {
    // Passing null just puts down the piece that was picked before.
    if (auto before = std::exchange(picked, piece)) TweenScale(&before->Host(), 1, 0.15f);
    if (!piece) return;
    DrawLast(piece->Host());
    TweenScale(&piece->Host(), 1.12f, 0.15f);
}

void ConnectMinigameSelectionView::HandleTapped(const Piece& piece) {
    const Piece first = picked;
    // A tap on another piece of the same side moves the choice there, and a second tap on the same
    // piece drops it. Neither costs an attempt.
    if (!first || (first != piece && first->isLeft == piece->isLeft)) return Pick(piece);
    Pick(nullptr);
    if (first != piece) Try(first, piece);
}

void ConnectMinigameSelectionView::HandleDragStarted(const Piece& dragged) {
    Pick(nullptr);
    DrawLast(dragged->Host());
    // Starting a tween stops the one that was running, and the new one is killed at once, so
    // nothing pulls the piece away from the finger.
    dragged->MoveTween(dragged->Host().LocalPosition().Flat())->Kill();
}

void ConnectMinigameSelectionView::HandleDragged(const Piece& dragged) {
    auto near = Nearby(dragged);
    // Goes on only when the neighbour changes, so the sound and the turn don't start anew with
    // every movement.
    if (near == nearby) return;
    nearby = near;
    if (near) AudioManager::Instance()->PlayClipByName("connect pieces");
    // Over a neighbour the piece takes on its tilt, so that the two lie parallel; away from it, it
    // returns to its own.
    dragged->RotateTween(static_cast<float>((near ? near : dragged)->startRotation));
}

void ConnectMinigameSelectionView::HandleDropped(const Piece& dragged) { Try(dragged, Nearby(dragged)); }

void ConnectMinigameSelectionView::Try(const Piece& dragged, const Piece& candidate) {
    if (!connectMinigamePanel || !connectMinigamePanel->CurrentElement()) return;
    if (candidate && BelongTogether(dragged, candidate)) Connect(dragged, candidate);
    else Reject(dragged, candidate);
    // A drop on nothing is no attempt. The count is brought up to date before Close, which marks
    // the remaining pieces as finished and would make them look found.
    if (candidate) UpdateAttempts();
    // Counted in pieces, a mistake weighs as much as a pair: with 8 pieces, 4 finished and 2
    // mistakes end the round.
    if (CountItems([](auto& piece) { return piece.isFinished; }) + 2 * mistakes >= static_cast<int>(Items().size()))
        Close();
    for (auto& piece : Items())
        if (piece->isFinished) Touchable::SetAllEnabled(piece->Host(), false);
}

bool ConnectMinigameSelectionView::BelongTogether(const Piece& piece, const Piece& other) const {
    auto& pairs = connectMinigamePanel->CurrentElement()->answers;
    auto pair = std::ranges::find_if(
        pairs, [&](auto& each) { return each->left == piece->Data() || each->right == piece->Data(); });
    auto isOther = [&](const Ref<CompetenceAnswer>& answer) {
        // Another answer with the same resource is as good as the partner itself. Answers without
        // a resource are compared by identity alone, or they would match one another.
        return other->Data() == answer ||
               (!answer->resourceId.empty() && other->Data()->resourceId == answer->resourceId);
    };
    // Either half of the pair will do, so a piece also belongs to itself. ShowNumbers relies on
    // that to number the left half too.
    return pair != pairs.end() && (isOther((*pair)->left) || isOther((*pair)->right));
}

void ConnectMinigameSelectionView::Connect(const Piece& dragged, const Piece& candidate) {
    MinigameScorer::ScoreAndTrackAnswer(true, connectMinigamePanel->CurrentElement(), dragged->Data(),
                                        EventLocation::Screen(dragged->Host().Position().Flat()));
    candidate->MoveTween(candidate->startPosition); // another finger may hold it
    // Has to be read before SnapTween overwrites it.
    const Vector2 freed = dragged->startPosition;
    dragged->SnapTween(*candidate);
    for (auto& piece : {dragged, candidate}) {
        // Set before the loop below, which would otherwise send the joined pieces away as well.
        piece->isFinished = true;
        piece->SetColour(Settings::Get<ScoreColors>().positive);
        if (auto look = piece->Look()) look->Mark(true);
    }
    // Whoever lay there on a narrow screen takes the other place; those under a finger go there later.
    for (auto& other : Items()) {
        const Vector2 distance = other->startPosition - dragged->startPosition;
        if (other->isFinished || std::abs(distance.x) >= other->Rect().Size().x ||
            std::abs(distance.y) >= other->Rect().Size().y)
            continue;
        other->startPosition = freed;
        if (!other->IsHeld()) other->MoveTween(freed);
    }
}

void ConnectMinigameSelectionView::Reject(const Piece& dragged, const Piece& candidate) {
    // Without a candidate the piece merely goes home: no score, no mistake, no turn.
    if (candidate) {
        dragged->RotateTween(360, true)->OnComplete(Bind(
            dragged.Get(), [piece = dragged.Get()] { piece->RotateTween(static_cast<float>(piece->startRotation)); }));
        MinigameScorer::ScoreAndTrackAnswer(false, connectMinigamePanel->CurrentElement(), dragged->Data(),
                                            EventLocation::Screen(dragged->Host().Position().Flat()));
        mistakes++;
        for (auto& piece : {dragged, candidate}) piece->SetColour(Settings::Get<ScoreColors>().negative);
    }
    dragged->MoveTween(dragged->startPosition)->OnComplete(Bind(dragged.Get(), [piece = dragged.Get(), candidate] {
        // The result colour goes once the piece is home, unless it was finished meanwhile. After
        // the last mistake Close does so at once, and the colour remains.
        if (piece->isFinished) return;
        piece->SetColour({});
        if (candidate && !candidate->isFinished) candidate->SetColour({});
    }));
}

void ConnectMinigameSelectionView::ShowNumbers() {
    auto open = Items();
    std::erase_if(open, [](auto& piece) { return piece->isFinished; });
    // One counts from the top.
    std::ranges::sort(open, std::greater(), [](auto& piece) { return piece->startPosition.y; });
    int number = 0;
    for (auto& left : open) {
        if (!left->isLeft) continue;
        number++;
        // The left piece and its partner get the same number. With open left pieces at heights
        // 200, 0 and -150, the pairs become 1, 2 and 3.
        for (auto& piece : open)
            if (auto look = piece->Look(); look && BelongTogether(left, piece)) look->Number(number);
    }
}

void ConnectMinigameSelectionView::Close() {
    const float count = static_cast<float>(Items().size());
    // One mistake among 8 pieces leaves (8 - 2) * 100 / 8 = 75 percent.
    connectMinigamePanel->FinishWhenContinued(continueButton,
                                              (count - 2.0f * static_cast<float>(mistakes)) * 100 / count);
    // Must come before the loop, since it leaves out finished pieces and would find none to number
    // afterwards.
    ShowNumbers();
    for (auto& piece : Items()) {
        if (piece->isFinished) continue;
        piece->isFinished = true;
        piece->SetColour(Settings::Get<ScoreColors>().negative);
        piece->MoveTween(piece->startPosition); // a finger may hold it over the button
    }
}

}
