/*
 * Fills the shop's sections and the tabs that lead to them. The sections differ in where their
 * content comes from: the plain one takes the list it is given, while the other two ignore it and
 * ask the store or the offers service themselves. Rendering also decides whether a section counts
 * as empty. Purchases and expiries reported from inside are passed on through the section's own
 * subjects, so a listener need not know the cells.
 */
#include "screens/store/shop_section_view.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "framework/ads_service.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/find_by.h"
#include "services/store/store_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopSectionView)
BEHAVIOUR(ShopAdsSectionView)
BEHAVIOUR(ShopOffersSectionView)
BEHAVIOUR(ShopTabView)

using namespace Models;
using Utils::TransformExtensions::Clear;

// ---- Products

Engine::Task<> ShopSectionView::RenderAsync(TagType type, List<Product> products, std::string title) {
    _type = type;
    // Stays true until a cell has rendered, so a list whose cells all fail counts as empty, just
    // like a list without products.
    _isEmpty = true;
    _separatorLayout->SetActive(!title.empty());
    _titleText->SetText(title);
    Clear(_cellsParent.Get());
    for (const ProductPtr& product : products) {
        const Engine::Ref<ShopSectionCell> cell = _cellTemplate.Copy(_cellsParent.Get());
        try {
            co_await cell->RenderAsync(product, true);
        } catch (...) {
            // The others are shown all the same.
            Context().Logger().Error(std::current_exception());
            // The copy already hangs in the parent and would stay there half filled.
            cell->Object().Destroy();
            continue;
        }
        _isEmpty = false;
        cell->PurchaseListener().Subscribe(*this, [this](const ProductPtr& one) { _onPurchaseSubject.Emit(one); });
        cell->ExpireListener().Subscribe(*this, [this](const ProductPtr& one) { _onExpireSubject.Emit(one); });
    }
}

// ---- No advertisements

void ShopAdsSectionView::OnInjectComplete() {
    // The product is looked up at the time of the click. Before a render has stored any, the list
    // is empty and the size check turns the click into nothing.
    const auto sell = [this](std::size_t index) {
        if (index < _products.size()) _onPurchaseSubject.Emit(_products[index]);
    };
    _firstBuyButton->ClickListener().Subscribe(*this, [sell] { sell(0); });
    _secondBuyButton->ClickListener().Subscribe(*this, [sell] { sell(1); });
}

Engine::Task<> ShopAdsSectionView::RenderAsync(TagType type, List<Product>, std::string title) {
    _type = type;
    _isEmpty = false;
    _titleText->SetText(title);
    List<Product> products = co_await Services::StoreExtensions::ListAsync(Context().Store(), {TagType::Ads});
    // The code below reads indexes 0 and 1 unchecked, so exactly two products are required. The
    // ads service is asked only once the count fits.
    if (products.size() != NoAdsCount || !co_await Context().Ads().ImplicitEnabledAsync()) {
        _isEmpty = true;
        co_return;
    }
    _products = std::move(products);
    const Lumo::ILocalizationService& texts = Context().Localization();
    const Product& first = *_products[0];
    _firstPriceText->SetText(Lumo::ProductExtensions::NativePriceText(first));

    const Product& second = *_products[1];
    const auto profit = FindBy(second.Features, &Feature::Type, FeatureType::ProfitRate);
    const float rate = profit ? Lumo::ValuesExtensions::As<float>(*profit) : 0.0f;
    _secondSoftText->SetText(
        std::to_string(ProductExtensions::AsSatchel(second).Collectables.Safe(CollectableType::Soft)));
    _secondPriceText->SetText(Lumo::ProductExtensions::NativePriceText(second));
    // The rate is a fraction: 0.25 becomes 25 percent. A product without the feature shows 0.
    _secondProfitText->SetText(Engine::Format("+{0}% {1}", rate * 100.0f, texts.GetString("shop_noAds.profitSuffix")));
}

// ---- Offers

Engine::Task<> ShopOffersSectionView::RenderAsync(TagType type, List<Product>, std::string) {
    Clear(_cellsParent.Get());
    const std::vector<Engine::Ref<Services::IOffersView>> views =
        co_await _offersService->RenderAsync(Engine::Ref<Engine::SceneObject>(_cellsParent.Get()), DisplayType::Shop);
    // Set only after the views have arrived; until then the section answers with its previous type
    // and emptiness.
    _type = type;
    _isEmpty = views.empty();
    for (const Engine::Ref<Services::IOffersView>& view : views) {
        view->PurchaseListener().Subscribe(*this, [this](const ProductPtr& one) { _onPurchaseSubject.Emit(one); });
        view->ExpireListener().Subscribe(*this, [this](const ProductPtr& one) { _onExpireSubject.Emit(one); });
    }
}

// ---- Tabs

void ShopTabView::Render(TagType type, const std::string& title) {
    _type = type;
    _titleText->SetText(title);
}

void ShopTabView::OnStart() {
    // Switching off is emitted as well as switching on, so a listener has to look at the value.
    _toggle->ChangeListener().Subscribe(*this, [this](bool isOn) { _onActiveSubject.Emit(isOn); });
}

}
