#pragma once

#include "engine/stage/camera.h"
#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// A view with a small 3D place of its own, which a camera films into a picture on the screen. The place stands below
// the view in its template, and by itself in the world while the game runs: bodies need a world that stands still.
class FilmedView : public Lumo::InjectContextBehaviour {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    FIELD(Engine::RawImage, _diceImage);

private:
    FIELD(Engine::SceneObject, _place);
    FIELD(Engine::Camera, _renderCamera);
    VALUE(int, _pictureSize, 512);  // pixels
};

}
