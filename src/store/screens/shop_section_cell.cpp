/*
 * Shows a product's id as the title and, when tapped, emits the product of the last RenderAsync.
 */
#include "store/screens/shop_section_cell.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopSectionCell)

void ShopSectionCell::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, [this] {
        // A tap before the first RenderAsync has no product to offer.
        if (_product) _onPurchaseSubject.Emit(_product);
    });
}

Engine::Task<> ShopSectionCell::RenderAsync(ProductPtr product, bool) {
    Inject(Lumo::InjectType::Context);
    Inject(Lumo::InjectType::Fields);
    _product = product;
    _titleText->SetText(product->ProductId);
    return {};
}

}
