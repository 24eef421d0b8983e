#include "minigames/framework/landscape/AnswerList.h"

#include "engine/ui/CanvasGroup.h"
#include "minigames/framework/MinigameSettings.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

bool KeepsItsOrder(const MinigameElementBase& element) {
    return element.IsMarked(Settings::Get<MinigameSettings>().GetNoneRandomizedName());
}

Ref<Tween> ShowCount(const Ref<RichTextUi>& label, const char* token, int count, int total, float seconds) {
    if (!label) return {};
    label->SetText(Texts::GetFilled(token, {std::to_string(count), std::to_string(total)}));
    Tweens::Kill(label->Host());
    label->Host().SetLocalScale({1, 1, 1});
    return PunchScale(&label->Host(), {1, 1, 1}, seconds, 0, 0.5f);
}

void PopIn::Add(SelectableListAlternativeBase& item) {
    item.SetIsInteractable(false);
    auto group = item.GetCanvasGroup();
    group->SetAlpha(0);
    TweenAlpha(group, 1, 0.15f)->SetDelay(delay);
    item.Host().SetLocalScale({1, 1, 1});
    if (punch == Punch::Scale) PunchScale(&item.Host(), {0.25f, 0.25f, 0.25f}, 0.15f, 0, 0.5f)->SetDelay(delay);
    delay += 0.05f;
}

Ref<IDeferredExecution> PopIn::Finish(Action<> setInteractable) const {
    return Execute::Delayed(delay + 0.15f, std::move(setInteractable));
}

void ShowPress(SelectableListAlternativeBase& item) {
    Tweens::Kill(item.Host());
    item.Host().SetLocalScale({0.95f, 0.95f, 0.95f});
    TweenScale(&item.Host(), 1, 0.15f);
}

}
