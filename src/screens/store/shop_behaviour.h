/*
 * Declares the shop page: its entry type, the steps of rendering, scrolling and buying, and the
 * state they share. Rendering fills _tabs and _sections, which the scrolling methods then search
 * by tag. Many of the steps are coroutines, so _render, _scrolls and _busy hold what has to be
 * known across their waits.
 */
#pragma once

#include <optional>

#include "common/widgets/layout_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/scroll_view.h"
#include "screens/store/shop_daily_section_view.h"

namespace Tavren::Services {
// Only named here; the source file includes the full types, which is also why the constructor and
// destructor are defined there.
struct IEventsService;
struct IStoreApplyService;
struct ITabsService;
}

namespace Tavren::Ui {

// The shop: a section for each kind of product, and a tab for each section.
class ShopBehaviour final : public LayoutBehaviour {
public:
    ShopBehaviour();
    ~ShopBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Shop; }
    void SetActive(Models::TabOptions args) override;

private:
    using ProductPtr = Models::Shared<Models::Product>;
    // One section to be: the tag chooses its template, title and tab. The products may be empty,
    // as some sections find their content themselves.
    struct Entry {
        int Position = 0;
        Models::TagType Tag = Models::TagType::Shop;
        Models::List<Models::Product> Products;
    };
    static constexpr float ScrollOffset = -50.0f;  // the room above a section
    // Widens the activation zone by this much both above and below.
    static constexpr float ZoneMargin = 50.0f;
    static constexpr float ScrollDuration = 0.3f;  // seconds

    void OnInjectComplete() override;

    void Clear();
    // True goes to _scrollTarget, for opening the shop; false puts the player back where they
    // were, for a refresh.
    Engine::Task<> RenderImpl(bool resetScrollPosition);
    Engine::Task<std::vector<Entry>> FetchProductsAsync();
    Engine::Task<bool> IsHidden(Models::TagType tag);
    std::string FetchTagTitle(Models::TagType tag);
    Engine::Ref<IShopSectionView> InstantiateSection(Models::TagType tag);
    // Null when there was nothing to show.
    Engine::Task<Engine::Ref<IShopSectionView>> CreateSectionAsync(Entry entry, std::string title);

    // For calls from code: selects the tab and moves the page, while Focus leaves the selection
    // alone.
    void ScrollToSection(Models::TagType tag);
    void Focus(Models::TagType tag);
    Engine::Task<> ScrollTo(IShopSectionView& section);
    void ScrollTabsTo(const ShopTabView& tab);
    void OnScrollRectValueChanged();
    // Null when the tag has no tab, which callers also use to ask whether a section is on the
    // page.
    ShopTabView* FetchTab(Models::TagType tag) const;
    IShopSectionView* FetchSection(Models::TagType tag) const;  // or the first one

    Engine::Task<> PurchaseImpl(ProductPtr product);
    // Reached from PurchaseImpl or from an overlay's purchase listener.
    Engine::Task<> ApplyPurchase(ProductPtr product);
    template <class Overlay>
    void Listen(Engine::Ref<Overlay> overlay, Models::CollectableType type);
    Engine::Task<> OpenNotEnough(Models::Shared<Models::NotEnoughContext> context, Models::CollectableType type);

    FIELD(Engine::SceneObject, _notAvailableLayout);
    FIELD(Engine::SceneObject, _shopLayout);
    FIELD(Engine::ScrollView, _contentScroll);
    FIELD(Engine::ScrollView, _tabsScroll);
    FIELD(Engine::SceneObject, _tabActivationZone);  // where a section's top makes it the present one
    FIELD(Engine::SceneObject, _tabsParent);
    FIELD(Engine::SceneObject, _sectionsParent);
    FIELD(Engine::ToggleGroup, _tabsToggleGroup);
    // Copied once per section, while the section templates below are chosen by tag, with
    // _sectionTemplate for tags that have none of their own.
    TEMPLATE_FIELD(ShopTabView, _tabTemplate);
    TEMPLATE_FIELD(ShopSectionView, _sectionTemplate);
    TEMPLATE_FIELD(ShopOffersSectionView, _offersSectionTemplate);
    TEMPLATE_FIELD(ShopAdsSectionView, _adsSectionTemplate);
    TEMPLATE_FIELD(ShopDailySectionView, _dailySectionTemplate);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IStoreApplyService, _storeApplyService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IDailyUiService, _dailyUiService);

    // Filled side by side with _sections and cleared with it; their order is that of the page.
    std::vector<Engine::Ref<ShopTabView>> _tabs;
    std::vector<Engine::Ref<IShopSectionView>> _sections;
    // Set on each opening and kept afterwards; empty until the first one.
    std::optional<Models::TagType> _scrollTarget;
    int _render = 0;   // the latest one; those before give way
    int _scrolls = 0;  // that run by themselves
    // Held by PurchaseImpl, so that a second press during a purchase is dropped and not queued.
    Engine::Latch _busy;
};

}
