#include "startup/login/DemoLearners.h"

#include "engine/ui/Button.h"
#include "engine/ui/TextGraphic.h"
#include "startup/login/LoginFlowUserPassViewModel.h"

namespace merivo {

void DemoLearners::Describe(TypeBuilder<DemoLearners>& type) { type.Field("learners", &DemoLearners::learners); }

void DemoLearners::Learner::Describe(TypeBuilder<Learner>& type) {
    type.Field("username", &Learner::username).Field("password", &Learner::password);
}

void DemoLearnerRow::Describe(TypeBuilder<DemoLearnerRow>& type) { type.Field("item", &DemoLearnerRow::item); }

void DemoLearnerRow::Created() {
    auto known = Settings::TryGet<DemoLearners>();
    if (!known) return Host().SetActive(false);
    for (auto& learner : known->learners) {
        auto copy = Instantiate(item, &Host());
        copy->SetName(learner.username);
        copy->SetActive(true);
        if (auto label = copy->FindBelow<TextGraphic>()) label->SetText(learner.username);
        copy->GetComponent<Button>()->Clicked().AddListener(Bind(this, [this, learner] {
            auto form = Host().FindAbove<LoginFlowUserPassViewModel>();
            if (!form) return;
            form->SetUsername(learner.username);
            form->SetPassword(learner.password);
        }));
    }
    item->SetActive(false);
}

}
