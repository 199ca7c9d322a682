#pragma once

#include "engine/core/subscription.h"
#include "platform/price_list.h"
#include "platform/purchases.h"

namespace Platform {

// A shop that asks before it sells, and takes no money. Like a real one it remembers what was paid, and delivers it
// again until the game has confirmed it.
class LocalPurchases final : public IPurchasePlatform {
public:
    explicit LocalPurchases(PriceList prices) : _prices(std::move(prices)) {}

    std::string StoreName() const override;
    void Initialize(IPurchaseListener& listener, std::vector<ProductDefinition> products) override;
    const std::vector<PlatformProduct>& Products() const override { return _products; }
    void Buy(const std::string& productId) override;
    void Confirm(const std::string& transactionId) override;

private:
    // Never inside the call that leads to it.
    void Later(std::function<void()> call);
    PlatformProduct* Find(const std::string& productId);
    void Fill(const std::vector<ProductDefinition>& products);
    void Ask(const std::string& productId);
    void Pay(const std::string& productId);
    void Deliver(const std::string& productId);
    void Fail(const std::string& productId, PurchaseFailure reason, const std::string& message);

    PriceList _prices;
    IPurchaseListener* _listener = nullptr;
    std::vector<PlatformProduct> _products;
    bool _isAsking = false;
    Engine::Lifetime _life;
};

}
