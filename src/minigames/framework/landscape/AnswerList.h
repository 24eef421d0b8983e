#pragma once

#include "engine/ui/RichTextUi.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Components.h"
#include "foundation/extensions/Sequences.h"
#include "gui/lists/SelectableItemsViewPanel.h"
#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"

namespace merivo {

/// The answers in the order in which they are shown: by chance, unless the element says otherwise.
bool KeepsItsOrder(const MinigameElementBase& element);
template <class T>
std::vector<T> InShownOrder(const MinigameElementBase& element, const std::vector<T>& answers) {
    return KeepsItsOrder(element) ? answers : Randomized(answers);
}

/// "2 of 3 selected": shows a text with two numbers, and swings it. Without a label it does nothing.
Ref<Tween> ShowCount(const Ref<RichTextUi>& label, const char* token, int count, int total, float seconds = 0.7f);

/// What all answers on the screen have: a text or a picture.
template <class TData>
class MediaAlternative : public SelectableListAlternative<TData> {
    using Base = SelectableListAlternative<TData>;
    TYPE(MediaAlternative, Base)
    static void Describe(TypeBuilder<MediaAlternative>& type) {
        type.Property("Media", &MediaAlternative::Media, &MediaAlternative::SetMedia);
    }

public:
    const MediaElement& Media() const { return media; }
    /// Announced also when it is the same: its text may be in another language by now.
    void SetMedia(MediaElement value) {
        media = std::move(value);
        this->NotifyPropertyChanged("Media", media);
    }

private:
    MediaElement media;
};

/// How answers appear one after the other. None can be picked until all are there.
class PopIn {
public:
    enum class Punch { None, Scale };
    explicit PopIn(Punch punch, float delay = 0) : punch(punch), delay(delay) {}
    void Add(SelectableListAlternativeBase& item);
    /// Cancelled with the object that owns the action.
    Ref<IDeferredExecution> Finish(Action<> setInteractable) const;

private:
    Punch punch;
    float delay;
};

/// Answers that come one after the other, and give way when they are pressed.
template <class TData, class TItem>
class AnswerList : public SelectableItemsViewPanel<TData, TItem> {
    using Base = SelectableItemsViewPanel<TData, TItem>;
    TYPE(AnswerList, Base)
public:
    /// Those in use.
    std::vector<Ref<TItem>> Items() { return this->ItemPool().ActiveInstances(); }
    int CountItems(const std::function<bool(TItem&)>& predicate) {
        int count = 0;
        this->ModifyItems([&](TItem& item) { count += predicate(item); });
        return count;
    }
    void SetResponsive(bool value) {
        this->ModifyItems([value](TItem& item) { item.SetIsResponsive(value); });
    }

protected:
    void LetPopIn(PopIn popIn) {
        if (appearing.Get()) appearing->Cancel();
        this->ModifyItems([&](TItem& item) { popIn.Add(item); });
        appearing =
            popIn.Finish(Bind(this, [this] { this->ModifyItems([](TItem& item) { item.SetIsInteractable(true); }); }));
    }

private:
    Ref<IDeferredExecution> appearing;
};

/// An answer that was pressed gives way for a moment.
void ShowPress(SelectableListAlternativeBase& item);

}
