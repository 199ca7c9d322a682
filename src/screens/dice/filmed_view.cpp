/*
 * Makes a new render target whenever the view is enabled, lets the camera draw into it and the
 * picture show it, and detaches both on disable.
 */
#include "screens/dice/filmed_view.h"

#include "engine/draw/device.h"

namespace Tavren::Ui {

void FilmedView::OnEnable() {
    if (_place->Parent()) _place->SetParent(nullptr, false);
    const auto film = std::make_shared<Engine::RenderTarget>(
        Engine::RenderTargetSettings{.Width = _pictureSize, .Height = _pictureSize});
    _renderCamera->SetTarget(film);
    _diceImage->SetTexture(film->Color());
    _place->SetActive(true);
}

void FilmedView::OnDisable() {
    _place->SetActive(false);
    _renderCamera->SetTarget(nullptr);
    _diceImage->SetTexture(nullptr);
}

void FilmedView::OnDestroy() {
    // OnEnable has taken the place out of the view's hierarchy, so it has to be destroyed by hand.
    _place->Destroy();
}

}
