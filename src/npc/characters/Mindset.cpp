/*
 * Keeps a character's attitudes as numbers read in three degrees, and shows one of them over the
 * character. Mindsets makes them from the configured names when it starts and hands them to a
 * MindsetView below it. Dialogue tags then move a value into the next degree, and the view reads
 * that degree anew each frame to switch its two markers.
 */
#include "npc/characters/Mindset.h"

#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "foundation/extensions/Strings.h"
#include "world/player/Player.h"

namespace merivo {

Mindset::Degree Mindset::ToDegree(float value) {
    return value >= 66.66f ? Degree::Positive : value >= 33.33f ? Degree::Neutral : Degree::Negative;
}

void Mindset::IncrementDegree() {
    // The loop below could not end at the top degree, where no higher value changes the answer.
    // The constructor counts from 0 to 34, so a new mindset is neutral; the next call ends at 67.
    if (GetDegree() == Degree::Positive) return;
    for (Degree before = GetDegree(); GetDegree() == before;) value++;
}

void Mindset::DecrementDegree() {
    // Down from 67 a call stops at 66, the next one at 33.
    if (GetDegree() == Degree::Negative) return;
    for (Degree before = GetDegree(); GetDegree() == before;) value--;
}

void Mindsets::Describe(TypeBuilder<Mindsets>& type) {
    type.Field("mindsets", &Mindsets::mindsets)
        .Refers(&Mindsets::mindsetList)
        .Method("ProcessDialogTag", &Mindsets::ProcessDialogTag, {"tag"});
}

void Mindsets::ProcessDialogTag(std::string_view tag) {
    for (auto& mindset : mindsetList) {
        // Here the case of the name counts, unlike in GetMindset.
        if (tag == mindset->Name() + "_up") mindset->IncrementDegree();
        else if (tag == mindset->Name() + "_down") mindset->DecrementDegree();
    }
}

Ref<Mindset> Mindsets::GetMindset(std::string_view name) const {
    for (auto& mindset : mindsetList)
        if (EqualsIgnoringCase(mindset->Name(), name)) return mindset;
    return {};
}

bool Mindsets::HasMindsetWithDegree(std::string_view name, Mindset::Degree degree) const {
    auto mindset = GetMindset(name);
    return mindset && mindset->GetDegree() == degree;
}

void Mindsets::Started() {
    auto view = Host().FindBelow<MindsetView>();
    for (auto& name : mindsets) {
        AddMindset(New<Mindset>(name));
        // Each one replaces the one before, so the view keeps that of the last name.
        if (view) view->SetMindset(mindsetList.back());
    }
}

void Mindsets::Update() {
    if (!Player::Exists()) return;
    if (auto head = Player::Instance()->Head())
        Host().SetRotation(Quaternion::Looking(head->Position() - Host().Position()));
}

void MindsetView::Describe(TypeBuilder<MindsetView>& type) {
    type.Field("disableMidsetIcons", &MindsetView::disableMidsetIcons)
        .Field("up", &MindsetView::up)
        .Field("down", &MindsetView::down)
        .Refers(&MindsetView::mindset);
}

void MindsetView::Started() {
    for (auto& marker : {up, down}) {
        if (!marker) continue;
        marker->SetActive(false);
        marker->SetLocalScale({0.1f, 0.01f, 0.1f});
    }
}

void MindsetView::Update() {
    if (disableMidsetIcons) return;
    if (!mindset) return Console::Log("MindsetView must have mindset assigned", this);
    if (up) up->SetActive(mindset->GetDegree() == Mindset::Degree::Positive);
    if (down) down->SetActive(mindset->GetDegree() == Mindset::Degree::Negative);
}

}
