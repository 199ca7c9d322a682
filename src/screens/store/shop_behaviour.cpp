/*
 * Fills the shop page with sections and tabs, keeps the two in step while the player scrolls, and
 * leads purchases to the store. SetActive chooses the scroll target and starts RenderImpl, which
 * fetches the entries, clears the page and builds a section and a tab for each entry with
 * something to show. A tab moves the page through Focus and ScrollTo; scrolling by hand picks the
 * tab through OnScrollRectValueChanged, which _scrolls silences meanwhile. A purchase goes through
 * PurchaseImpl, directly or by way of an overlay, to ApplyPurchase, which renders again. A newer
 * render stops an older one through _render.
 */
#include "screens/store/shop_behaviour.h"

#include <algorithm>

#include "common/tabs_service.h"
#include "engine/core/text.h"
#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/store_service.h"
#include "framework/ui_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/compact_text.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "screens/store/shop_apply_overlays.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/store/filters.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopBehaviour)

using namespace Models;
using Engine::Task;

ShopBehaviour::ShopBehaviour() = default;
ShopBehaviour::~ShopBehaviour() = default;

void ShopBehaviour::OnInjectComplete() {
    // Stays hidden until SetActive has asked whether the store is available.
    _notAvailableLayout->SetActive(false);
    _contentScroll->ChangeListener().Subscribe(*this, &ShopBehaviour::OnScrollRectValueChanged);
    // Once, however often the shop is selected.
    _dailyUiService->NotEnoughListener().Subscribe(
        *this, [this](const auto& missing) { return OpenNotEnough(missing.first, missing.second); });
}

void ShopBehaviour::SetActive(TabOptions args) {
    if (TrySetActive(args)) Clear();  // what was there would wake, and offer its advertisements once more
    LayoutBehaviour::SetActive(args);
    if (!TrySetActive(args)) return;
    // RenderImpl reads the target at its end, so it has to be set before a render starts. The
    // request for boxes wins over a collectable; with neither, the page goes to the offers.
    _scrollTarget = args.FocusToShopBoxes ? TagType::Boxes
                    : args.CollectableType == CollectableType::None
                        ? TagType::Offer
                        : TagTypeExtensions::AsTagType(args.CollectableType);
    Engine::Start(_tabsService->ShowAsync());
    const bool isAvailable = Context().Store().Available();
    _shopLayout->SetActive(isAvailable);
    _notAvailableLayout->SetActive(!isAvailable);
    if (isAvailable)
        Engine::Start(RenderImpl(true));
    else
        Context()
            .Store()
            .AvailableListener()
            .Subscribe(*this, [this] { return RenderImpl(true); })
            .Until(EnabledLife());
}

// ---- What there is

Task<std::vector<ShopBehaviour::Entry>> ShopBehaviour::FetchProductsAsync() {
    // What was bought a short while ago stays, locked.
    const Lumo::FilterPtr allowed = co_await Context().Store().DefaultFilterAsync();
    // The rest of the default chain goes on applying to this list; only the rollback rule is taken
    // out and the "shop" tag asked for.
    Lumo::CompositeFilter::Builder filter;
    if (const auto* chain = dynamic_cast<const Lumo::CompositeFilter*>(allowed.get()))
        filter = Lumo::CompositeFilter::Builder(*chain);
    filter.Disable<Lumo::RollbackFilter>().Enable(Lumo::TagsFilter({"shop"}));
    const List<Product> products = co_await Context().Store().ListAsync(Lumo::FilterPtr(filter.Build()));

    List<Product> sorted;
    std::ranges::copy_if(products, std::back_inserter(sorted),
                         [](const ProductPtr& one) { return ProductExtensions::Has(*one, {TagType::Ads}); });
    std::ranges::copy_if(products, std::back_inserter(sorted),
                         [](const ProductPtr& one) { return !ProductExtensions::Has(*one, {TagType::Offer}); });

    constexpr int Fixed = 3;
    // These three are tried on each render, whatever the store lists. Position matters only as 0,
    // which marks the tab to select when none was selected before.
    std::vector<Entry> entries{{0, TagType::Offer, {}}, {1, TagType::Ads, {}}, {2, TagType::Daily, {}}};
    for (const ProductPtr& product : sorted) {
        // The second tag names the section. A product without one is dropped silently, one whose
        // tag is unknown with a warning, and the others still show.
        if (product->Tags.size() < 2 || product->Tags[1].empty()) continue;
        const std::optional<TagType> tag = CompactText::FindEnum<TagType>(product->Tags[1]);
        if (!tag) {
            Context().Logger().Warning("[Store]: " + product->ProductId + " is of no section: " + product->Tags[1]);
            continue;
        }
        // The search starts past the fixed entries, so their Products stay empty. The other
        // sections come in the order in which their first product turns up in sorted.
        auto group =
            std::find_if(entries.begin() + Fixed, entries.end(), [&](const Entry& entry) { return entry.Tag == *tag; });
        if (group == entries.end()) group = entries.insert(entries.end(), {int(entries.size()) - Fixed + 2, *tag, {}});
        group->Products.push_back(product);
    }
    co_return entries;
}

// Asked before a section is made, so a hidden one costs no copy and no rendering, and gets no tab
// either.
Task<bool> ShopBehaviour::IsHidden(TagType tag) {
    const Shared<Properties> player = PlayerOf(Context().User());
    if (tag == TagType::Dice) co_return !co_await _eventsService->HasDiceEventActive();
    if (tag == TagType::Tickets) co_return !player->EventsUnlocked;
    // Reaching the threshold is enough: were it 500, a player whose MaxCups is 499 would not see
    // the keys and one with 500 would.
    if (tag == TagType::Keys)
        co_return player->MaxCups < ParamsOf(Context().Params())->Values->Default->PilotTraining2StartFrom;
    co_return false;
}

// The key is built from the tag's lowered name, so the daily section asks for "shop_daily_title".
// A new tag needs a text under such a key.
std::string ShopBehaviour::FetchTagTitle(TagType tag) {
    const std::string name = Engine::ToLower(Engine::EnumText(tag));
    const std::string key = "shop_" + name + "_title";
    return Context().Localization().GetString(key, name);
}

// ---- Showing it

Engine::Ref<IShopSectionView> ShopBehaviour::InstantiateSection(TagType tag) {
    Engine::SceneObject* parent = _sectionsParent.Get();
    // The templates differ in type, so the lambda is generic and hands each copy back as the
    // common interface.
    const auto make = [&](const auto& source) { return Engine::Ref<IShopSectionView>(source.Copy(parent).Pointer()); };
    switch (tag) {
        case TagType::Offer:
            return make(_offersSectionTemplate);
        case TagType::Ads:
            return make(_adsSectionTemplate);
        case TagType::Daily:
            return make(_dailySectionTemplate);
        default:
            return make(_sectionTemplate);
    }
}

// Makes the view, lets it render, and keeps it only if it then has something to show. One that is
// empty or has thrown is destroyed here and comes back as null, which RenderImpl skips.
Task<Engine::Ref<IShopSectionView>> ShopBehaviour::CreateSectionAsync(Entry entry, std::string title) {
    const Engine::Ref<IShopSectionView> section = InstantiateSection(entry.Tag);
    bool isShown = false;
    try {
        co_await section->RenderAsync(entry.Tag, entry.Products, title);
        // A newer render may have cleared the page during the wait, so the reference is tested
        // again before use.
        isShown = section && !section->Empty();
    } catch (...) {
        Context().Logger().Error(std::current_exception());  // the rest of the shop opens
    }
    if (isShown) co_return section;
    if (section) section->Object().Destroy();
    co_return Engine::Ref<IShopSectionView>();
}

// Objects and lists go together, or FetchTab and FetchSection would search among views that are
// gone. Emptying the whole parent also takes a section that an outdated render made but never put
// in the list.
void ShopBehaviour::Clear() {
    Utils::TransformExtensions::Clear(_tabsParent.Get(), true);
    Utils::TransformExtensions::Clear(_sectionsParent.Get(), true);
    _tabs.clear();
    _sections.clear();
}

Task<> ShopBehaviour::RenderImpl(bool resetScrollPosition) {
    // Nothing wakes in a page that sleeps; it is filled when the player comes back.
    const int render = ++_render;
    // Has to be asked after each co_await below, since the page may be destroyed, put to sleep or
    // rendered anew during the wait. IsAlive comes first because the object may be asked for only
    // while there is one.
    const auto isOutdated = [this, render] { return !IsAlive() || !Object().IsActive() || render != _render; };
    if (isOutdated()) co_return;
    Context().Logger().Info(std::string("[Store]: Render store. ResetScroll:") +
                            (resetScrollPosition ? "True" : "False") + "...");
    const std::vector<Entry> entries = co_await FetchProductsAsync();
    if (isOutdated()) co_return;
    // The offset and the selected tab are read after the fetch, so they hold what the player did
    // during it, and before Clear, which removes them.
    const Engine::Vector2 offset = _contentScroll->Offset();
    const auto selected = std::ranges::find_if(_tabs, [](const auto& tab) { return tab && tab->Selected(); });
    const std::optional<TagType> present = selected == _tabs.end() ? std::nullopt : std::optional((*selected)->Type());
    // When the store became available only after SetActive, the other layout is still showing;
    // this swaps them.
    _shopLayout->SetActive(true);
    _notAvailableLayout->SetActive(false);
    Clear();

    for (const Entry& entry : entries) {
        const bool isHidden = co_await IsHidden(entry.Tag);
        if (isOutdated()) co_return;
        if (isHidden) continue;
        const std::string title = FetchTagTitle(entry.Tag);
        const Engine::Ref<IShopSectionView> section = co_await CreateSectionAsync(entry, title);
        if (isOutdated()) co_return;
        if (!section) continue;
        section->PurchaseListener().Subscribe(*this, &ShopBehaviour::PurchaseImpl);
        section->ExpireListener().Subscribe(*this, [this] { return RenderImpl(false); });
        _sections.push_back(section);

        const Engine::Ref<ShopTabView> tab = _tabTemplate.Copy(_tabsParent.Get());
        tab->SetToggleGroup(*_tabsToggleGroup);
        tab->Render(entry.Tag, title);
        // After a purchase or an expiry the player's tab is selected again; on a page without a
        // selection it is the entry at position 0.
        tab->Select(present ? entry.Tag == *present : entry.Position == 0, false);
        // The tag is captured by value, because entry belongs to this coroutine and is gone when
        // the tab is pressed later.
        tab->ActiveListener().Subscribe(*this, [this, tag = entry.Tag](bool isOn) {
            if (isOn) Focus(tag);
        });
        _tabs.push_back(tab);
    }
    if (!resetScrollPosition) _contentScroll->SetOffset(offset);
    // Both branches below measure world rects, so the new sections get a frame to be laid out
    // first.
    co_await Engine::WaitFrame();
    if (isOutdated()) co_return;
    // A target without a tab gives way to the first tab: asked for boxes when none are sold, the
    // shop opens at its top section.
    if (resetScrollPosition && _scrollTarget && !_tabs.empty())
        ScrollToSection(FetchTab(*_scrollTarget) ? *_scrollTarget : _tabs.front()->Type());
    else
        OnScrollRectValueChanged();  // the new tabs don't know yet where the player is
}

// ---- Moving to a section

ShopTabView* ShopBehaviour::FetchTab(TagType tag) const {
    const auto tab = std::ranges::find_if(_tabs, [tag](const auto& one) { return one && one->Type() == tag; });
    return tab == _tabs.end() ? nullptr : tab->Pointer();
}

// Tabs and sections are added in pairs, so the fallback to the first section matters only for a
// tag that has no live section of its own.
IShopSectionView* ShopBehaviour::FetchSection(TagType tag) const {
    const auto section = std::ranges::find_if(_sections, [tag](const auto& one) { return one && one->Type() == tag; });
    if (section != _sections.end()) return section->Pointer();
    return _sections.empty() ? nullptr : _sections.front().Pointer();
}

// Focus is called here as well, so the page moves whether or not selecting the tab reaches its
// listener.
void ShopBehaviour::ScrollToSection(TagType tag) {
    if (ShopTabView* tab = FetchTab(tag)) tab->Select(true, true);
    Focus(tag);
}

void ShopBehaviour::Focus(TagType tag) {
    ShopTabView* tab = FetchTab(tag);
    IShopSectionView* section = FetchSection(tag);
    if (!tab || !section) return;
    Engine::Start(ScrollTo(*section));
    ScrollTabsTo(*tab);
}

Task<> ShopBehaviour::ScrollTo(IShopSectionView& section) {
    // A count and not a flag, since a second scroll may start before the first has ended. The
    // guard lowers it however the coroutine ends; a count left above zero would stop the tabs from
    // following the player.
    ++_scrolls;
    const Engine::ScopeGuard done([this] { --_scrolls; });
    Engine::SceneObject& content = _contentScroll->Content();
    // With the content's top at 1000 and the section's at 400, way is 600 and the goal 550.
    // Content 2000 high in a viewport of 800 leaves a room of 1200, so a goal of 1450 stops at
    // 1200, and the first section's -50 at 0.
    const float way = content.WorldRect().Max().Y - section.Object().WorldRect().Max().Y;
    const float room = std::max(0.0f, content.Size().Y - _contentScroll->Viewport().Size().Y);
    _contentScroll->StopMoving();
    co_await Engine::Tween::MoveAnchored(content, Engine::Axis::Y, std::clamp(way + ScrollOffset, 0.0f, room),
                                         ScrollDuration)
        .Ease(Engine::Ease::OutSine)
        .Finished();
    co_await Engine::WaitFrame();  // the view tells of its last step, and the last section may not reach the zone
}

// Both callers pass a tab out of _tabs, so count is at least one and the division holds.
void ShopBehaviour::ScrollTabsTo(const ShopTabView& tab) {
    const float count = float(_tabs.size());
    const auto found = std::ranges::find_if(_tabs, [&](const auto& one) { return one && one->Type() == tab.Type(); });
    const float index = found == _tabs.end() ? 0.0f : float(found - _tabs.begin());
    // Tabs in the second half aim one further, so that the last reaches the very end. Of five
    // tabs, index 1 goes to 0.2, index 2 to 0.4, index 3 to 0.8 and index 4 to 1.
    const float goal = (index >= count / 2.0f ? index + 1.0f : index) / count;
    Engine::Tween::To(
        *_tabsScroll, [this] { return _tabsScroll->NormalizedPosition().X; },
        [this](float position) { _tabsScroll->SetNormalizedPosition({position, 0.0f}); }, goal, ScrollDuration);
}

void ShopBehaviour::OnScrollRectValueChanged() {
    // During a scroll of our own, the sections passing the zone would otherwise take the selection
    // from the tab that was asked for.
    if (_scrolls > 0) return;
    const Engine::Rect zone = _tabActivationZone->WorldRect();
    for (const Engine::Ref<ShopTabView>& tab : _tabs) {
        if (!tab) continue;
        const auto section =
            std::ranges::find_if(_sections, [&](const auto& one) { return one && one->Type() == tab->Type(); });
        if (section == _sections.end() || !(*section)->Object().IsActive()) continue;
        const float top = (*section)->Object().WorldRect().Max().Y;
        // With a zone from 600 to 640, a top from 550 to 690 counts. The first match in tab order
        // wins, and when no section matches the selection stays as it was.
        if (top < zone.Min().Y - ZoneMargin || top > zone.Max().Y + ZoneMargin) continue;
        // A short section leaves room for the next one below it.
        if (!tab->Selected()) ScrollTabsTo(*tab);
        return tab->Select(true, false);
    }
}

// ---- Buying

Task<> ShopBehaviour::PurchaseImpl(ProductPtr product) {
    // The turn lasts as long as this coroutine: through the whole purchase when it is applied
    // directly, but only until the overlay is open otherwise.
    const auto turn = _busy.Take();
    if (!turn) co_return;  // one thing at a time
    const auto needs = [&](RequirementType type) { return Lumo::ProductExtensions::FindRequirement(*product, type); };
    // These kinds are applied without an overlay; a product with none of them gets one first, in
    // which the player confirms.
    if (needs(RequirementType::Consumable) || needs(RequirementType::NonConsumable) || needs(RequirementType::Ads) ||
        needs(RequirementType::Free))
        co_return co_await ApplyPurchase(product);

    // Lives until the coroutine returns, so it covers the search for the box and the opening of
    // the overlay.
    const Engine::InputGuard guard;
    const Collectable price = SubtractExtensions::AsPrimary(ProductExtensions::AsSubtract(*product));
    if (!ProductExtensions::Has(*product, {TagType::Boxes})) {
        Listen(co_await Context().Ui().OpenOverlayAsync<ShopApplyPurchaseOverlay>(
                   Share(ShopApplyPurchaseContext{product, nullptr})),
               price.Type);
        co_return;
    }
    // Only the first box is looked up. Without a box, or with one that the service doesn't find,
    // no overlay opens and nothing is bought.
    const std::vector<std::string> boxes = ProductExtensions::AsSatchel(*product).Boxes;
    const Shared<Box> box = boxes.empty() ? nullptr : co_await _boxesService->FindAsync(boxes.front());
    if (box)
        Listen(co_await Context().Ui().OpenOverlayAsync<ShopApplyBoxOverlay>(
                   Share(ShopApplyBoxContext{price, box, product})),
               price.Type);
}

// A template, since the two overlays share listeners of the same names but no type used here. It
// is defined in this source file, so it can be called only from here.
template <class Overlay>
void ShopBehaviour::Listen(Engine::Ref<Overlay> overlay, CollectableType type) {
    overlay->PurchaseListener().Subscribe(*this, &ShopBehaviour::ApplyPurchase);
    overlay->NotEnoughListener().Subscribe(*this, [this, type, &dialog = *overlay](const auto& missing) -> Task<> {
        if (type == CollectableType::Soft) co_await dialog.CloseAsync();  // the coins lie below it
        co_await OpenNotEnough(missing, type);
    });
}

Task<> ShopBehaviour::ApplyPurchase(ProductPtr product) {
    // The page may have gone to sleep during the purchase; then SetActive renders it on the way
    // back. The render keeps the scroll position, so the player stays by what was bought.
    if (co_await BuyAsync(Context(), *_storeApplyService, product) && Object().IsActive()) co_await RenderImpl(false);
}

// Missing hard currency opens an offer, missing soft currency leads to its section. Any other
// type, or a shop without a soft tab, ends here without effect.
Task<> ShopBehaviour::OpenNotEnough(Shared<NotEnoughContext> context, CollectableType type) {
    if (type == CollectableType::Hard)
        co_await Context().Ui().OpenOverlayAsync<ShopTripleOfferOverlay>(context, Lumo::OpenType::Single);
    else if (type == CollectableType::Soft && FetchTab(TagType::Soft))
        ScrollToSection(TagType::Soft);
}

}
