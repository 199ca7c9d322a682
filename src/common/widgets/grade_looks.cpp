#include "common/widgets/grade_looks.h"

#include "model/car.h"

namespace Tavren::Ui {

BEHAVIOUR(GradeLooks)

void GradeLooks::Show(Models::GradeType grade) {
    const Engine::ListField<Engine::SceneObject>* looks[] = {&_common, &_rare, &_epic, &_legendary};
    for (const auto* look : looks)
        for (Engine::SceneObject* part : *look)
            part->SetActive(false);
    // One object may belong to several grades.
    for (Engine::SceneObject* part : *looks[int(grade)])
        part->SetActive(true);
}

}
