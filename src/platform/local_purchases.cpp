/*
 * Runs a purchase from the question to the confirmation, with the account in the device
 * preferences as its only lasting memory. Buy leads to Ask, which opens a dialog; Pay writes a
 * transaction to the account, Deliver hands it to the listener, and Confirm strikes it out.
 * Because the payment is saved before the delivery, one that was interrupted is delivered at the
 * next Initialize. Initialize has to come first, as it sets the listener and the products that the
 * other steps use.
 */
#include "platform/local_purchases.h"

#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "platform/build_settings.h"
#include "platform/device_preferences.h"
#include "platform/system_dialog.h"

using namespace Engine;

namespace Platform {

namespace {

// What the shop knows about its customer.
struct Account {
    std::map<std::string, std::string> Paid;  // product and transaction, not confirmed yet
    std::vector<std::string> Owned;           // bought once and for all

    static void Describe(Description<Account>& type);
};

RECORD(Account, "Platform.Account, Platform") {
    type.Field("paid", &Account::Paid).Field("owned", &Account::Owned);
}

const std::string accountKey = "platform.purchases";

std::optional<Account> Parse(const std::string& text) {
    try {
        // Empty text is a customer who has bought nothing yet, which differs from the nullopt of
        // an unreadable account: only the latter sends ReadAccount to the last good file.
        return text.empty() ? Account{} : FromJson<Account>(text);
    } catch (const Error& error) {
        Log::Error("[Purchases]: The account can't be read. " + error.Message());
        return std::nullopt;
    }
}

// One that can't be read comes back as it was at an earlier start, or begins anew.
Account ReadAccount() {
    if (const auto account = Parse(DevicePreferences().GetText(accountKey))) return *account;
    return Parse(DevicePreferences().LastGood().Text(accountKey)).value_or(Account{});
}

void WriteAccount(const Account& account) {
    // The entry changes in memory even if Save then raises an error, which is why Pay puts the old
    // one back.
    DevicePreferences().SetText(accountKey, ToJson(account));
    DevicePreferences().Save();
}

}

std::string LocalPurchases::StoreName() const {
    return EnumText(Settings().Device);
}

void LocalPurchases::Later(std::function<void()> call) {
    // Bound to _life, since the calls passed in hold this.
    After(0.0, std::move(call), TimerClock::Unscaled).Until(_life);
}

PlatformProduct* LocalPurchases::Find(const std::string& productId) {
    // The pointer leads into _products and is void once Fill has built the list again.
    const auto found = std::ranges::find(_products, productId, &PlatformProduct::Id);
    return found != _products.end() ? &*found : nullptr;
}

void LocalPurchases::Initialize(IPurchaseListener& listener, std::vector<ProductDefinition> products) {
    _listener = &listener;
    Later([this, products = std::move(products)] {
        if (products.empty()) return _listener->OnPurchasesFailed(ShopFailure::NoProducts, "The game sells nothing.");
        Fill(products);
        _listener->OnPurchasesReady();
        // Read after the listener was told that the shop is ready. The loop goes over this copy,
        // so a Confirm from within a delivery can change the stored account without disturbing it.
        const Account account = ReadAccount();
        for (const auto& [productId, transaction] : account.Paid)
            Deliver(productId);
    });
}

void LocalPurchases::Fill(const std::vector<ProductDefinition>& products) {
    _products.clear();
    for (const ProductDefinition& product : products) {
        // A product without a price stays in the list, but Ask refuses to sell it.
        PlatformProduct sold{
            .Id = product.Id, .IsConsumable = product.IsConsumable, .IsAvailable = _prices.Has(product.Id)};
        if (sold.IsAvailable) {
            const ProductPrice price = _prices.Find(product.Id, Settings().Region);
            sold.PriceText = price.Text;
            sold.Price = price.Amount;
            sold.Currency = price.Currency;
        }
        _products.push_back(std::move(sold));
    }
}

void LocalPurchases::Buy(const std::string& productId) {
    Later([this, productId] {
        try {
            Ask(productId);
        } catch (const std::exception&) {
            // The dialog may have failed to open after Ask had set this; left on, it would have
            // every later purchase refused as already running.
            _isAsking = false;
            Fail(productId, PurchaseFailure::Other, Describe(std::current_exception()).Message);
        }
    });
}

void LocalPurchases::Ask(const std::string& productId) {
    const PlatformProduct* product = Find(productId);
    if (!product || !product->IsAvailable)
        return Fail(productId, PurchaseFailure::UnknownProduct, "This isn't sold here.");
    if (_isAsking) return Fail(productId, PurchaseFailure::AlreadyRunning, "Another purchase is being made.");
    const Account account = ReadAccount();
    // Paid but not confirmed: the same transaction is delivered again, with no question and no
    // second payment. This also keeps Pay from overwriting an open transaction, as there is room
    // for one per product.
    if (account.Paid.contains(productId)) return Deliver(productId);
    if (std::ranges::find(account.Owned, productId) != account.Owned.end())
        return Fail(productId, PurchaseFailure::AlreadyOwned, "This can be bought only once.");

    _isAsking = true;
    SystemDialog::Open({.Title = _prices.NameOf(productId),
                        .Message = "This shop only plays shop: nothing is charged.",
                        .Detail = product->PriceText,
                        .Accept = "Buy",
                        .Cancel = "Cancel"},
                       [this, productId](bool isAccepted) {
                           // Cleared before the outcome is reported, so the listener can start the
                           // next purchase from there.
                           _isAsking = false;
                           if (isAccepted)
                               Pay(productId);
                           else
                               Later([this, productId] {
                                   Fail(productId, PurchaseFailure::Canceled, "The player has changed their mind.");
                               });
                       });
}

void LocalPurchases::Pay(const std::string& productId) {
    // The state to return to if the payment can't be saved.
    const Account before = ReadAccount();
    try {
        Account account = before;
        account.Paid[productId] = NewGuid();
        WriteAccount(account);
        Later([this, productId] { Deliver(productId); });
    } catch (const std::exception&) {
        // What isn't on the disk isn't paid, and mustn't get there with the next change.
        DevicePreferences().SetText(accountKey, ToJson(before));
        // The message is taken now, because current_exception is empty once this handler has been
        // left.
        Later([this, productId, message = Describe(std::current_exception()).Message] {
            Fail(productId, PurchaseFailure::Other, message);
        });
    }
}

void LocalPurchases::Deliver(const std::string& productId) {
    PlatformProduct* product = Find(productId);
    // Read anew, since a Confirm may have come between the scheduling and this call.
    const Account account = ReadAccount();
    const auto paid = account.Paid.find(productId);
    if (!product || paid == account.Paid.end()) return;  // not sold any more, or confirmed meanwhile
    product->TransactionId = paid->second;
    product->Receipt = ToJson(Any(AnyMap{{"store", StoreName()},
                                         {"productId", productId},
                                         {"transactionId", product->TransactionId},
                                         {"price", product->PriceText}}));
    _listener->OnPurchaseDelivered(*product);
}

void LocalPurchases::Fail(const std::string& productId, PurchaseFailure reason, const std::string& message) {
    const PlatformProduct* product = Find(productId);
    // For an unknown product the listener gets one with nothing but the id, so it still learns
    // which purchase failed.
    _listener->OnPurchaseFailed(product ? *product : PlatformProduct{.Id = productId}, reason, message);
}

void LocalPurchases::Confirm(const std::string& transactionId) {
    Account account = ReadAccount();
    // The account is sorted by product, so the transaction is searched among the values. One that
    // is unknown or already confirmed changes nothing.
    const auto paid = std::ranges::find(account.Paid, transactionId, [](const auto& one) { return one.second; });
    if (paid == account.Paid.end()) return;
    const PlatformProduct* product = Find(paid->first);
    // With "T1" paid for a product, Confirm("T1") removes the payment. A consumable can then be
    // bought again, while another product moves to Owned and is refused from then on. This must
    // come before the erase, which ends the iterator the id is read from.
    if (product && !product->IsConsumable) account.Owned.push_back(paid->first);
    account.Paid.erase(paid);
    WriteAccount(account);
}

}
