/*
 * Declares the sections that make up the shop's page and the tabs above them. Sections are used
 * through one interface: RenderAsync fills them, after which Empty tells whether there is anything
 * to show and the two streams report what happens inside. A shared base holds the type, the empty
 * flag and both subjects, so a concrete section only has to render and emit into them. Tabs stand
 * outside that interface and pair a type with a toggle.
 */
#pragma once

#include "engine/ui/control.h"
#include "screens/buying/shop_section_cell.h"
#include "services/store/offers_service.h"

namespace Tavren::Ui {

// A part of the shop's page. One that has nothing to show is left out.
struct IShopSectionView {
    using ProductPtr = Models::Shared<Models::Product>;

    virtual ~IShopSectionView() = default;
    virtual Engine::SceneObject& Object() const = 0;
    virtual Models::TagType Type() const = 0;
    // Worked out by RenderAsync, so ask after it has finished; true before the first render.
    virtual bool Empty() const = 0;
    virtual Engine::Stream<ProductPtr>& PurchaseListener() = 0;  // the player wants to buy it
    virtual Engine::Stream<ProductPtr>& ExpireListener() = 0;    // something here has run out
    // The products are only a proposal: a section that fetches its own content ignores them, and
    // may ignore the title too.
    virtual Engine::Task<> RenderAsync(Models::TagType type, Models::List<Models::Product> products,
                                       std::string title) = 0;
};

// State and streams common to the sections. The accessors are final, so a derived section changes
// their answers only through the protected fields, which its RenderAsync has to set.
class ShopSectionBase : public Lumo::InjectContextBehaviour, public IShopSectionView {
public:
    // The qualified call reaches the behaviour's own method; without it this one would call
    // itself.
    Engine::SceneObject& Object() const final { return Behaviour::Object(); }
    Models::TagType Type() const final { return _type; }
    bool Empty() const final { return _isEmpty; }
    Engine::Stream<ProductPtr>& PurchaseListener() final { return _onPurchaseSubject; }
    Engine::Stream<ProductPtr>& ExpireListener() final { return _onExpireSubject; }

protected:
    Models::TagType _type = Models::TagType::Shop;
    bool _isEmpty = true;
    Engine::Subject<ProductPtr> _onPurchaseSubject;
    Engine::Subject<ProductPtr> _onExpireSubject;
};

// Products of one kind.
class ShopSectionView final : public ShopSectionBase {
public:
    Engine::Task<> RenderAsync(Models::TagType type, Models::List<Models::Product> products,
                               std::string title) override;

private:
    FIELD(Engine::SceneObject, _cellsParent);
    FIELD(Engine::SceneObject, _separatorLayout);
    FIELD(Engine::Text, _titleText);
    TEMPLATE_FIELD(ShopSectionCell, _cellTemplate);
};

// No more advertisements: alone, or with coins.
class ShopAdsSectionView final : public ShopSectionBase {
public:
    Engine::Task<> RenderAsync(Models::TagType type, Models::List<Models::Product> products,
                               std::string title) override;

private:
    // There is one fixed place for each product, so the section fills itself for exactly this
    // many.
    static constexpr std::size_t NoAdsCount = 2;

    void OnInjectComplete() override;

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _firstPriceText);
    FIELD(ContextButtonBehaviour, _firstBuyButton);
    FIELD(Engine::Text, _secondSoftText);
    FIELD(Engine::Text, _secondPriceText);
    FIELD(Engine::Text, _secondProfitText);
    FIELD(ContextButtonBehaviour, _secondBuyButton);

    // What the buy buttons sell: index 0 belongs to the first, index 1 to the second.
    Models::List<Models::Product> _products;
};

// What is on offer for a short time.
class ShopOffersSectionView final : public ShopSectionBase {
public:
    Engine::Task<> RenderAsync(Models::TagType type, Models::List<Models::Product> products,
                               std::string title) override;

private:
    FIELD(Engine::SceneObject, _cellsParent);
    INJECT(Services::IOffersService, _offersService);
};

// The way to a section, above them all.
class ShopTabView final : public Engine::Behaviour {
public:
    Models::TagType Type() const { return _type; }
    // Read from the toggle each time, so there is no second copy of the state to keep in step.
    bool Selected() const { return _toggle->IsOn(); }
    // Silent until OnStart has connected the toggle to it.
    Engine::Stream<bool>& ActiveListener() { return _onActiveSubject; }
    void Render(Models::TagType type, const std::string& title);
    void Select(bool isSelected, bool notify) { _toggle->SetOn(isSelected, notify); }
    void SetToggleGroup(Engine::ToggleGroup& group) { _toggle->SetGroup(&group); }

private:
    void OnStart() override;

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Toggle, _toggle);

    Models::TagType _type = Models::TagType::Shop;
    Engine::Subject<bool> _onActiveSubject;
};

}
