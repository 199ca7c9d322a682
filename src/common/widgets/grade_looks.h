#pragma once

#include "engine/scene/object.h"
#include "model/forward.h"

namespace Tavren::Ui {

// Shows what belongs to one grade and hides what belongs to the others:
//   <GradeLooks _common="#gray" _rare="#blue #rays" _epic="#purple #rays" _legendary="#gold #rays #stars"/>
class GradeLooks final : public Engine::Behaviour {
public:
    void Show(Models::GradeType grade);

private:
    LIST_FIELD(Engine::SceneObject, _common);
    LIST_FIELD(Engine::SceneObject, _rare);
    LIST_FIELD(Engine::SceneObject, _epic);
    LIST_FIELD(Engine::SceneObject, _legendary);
};

}
