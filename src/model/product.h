#pragma once

#include "model/car.h"
#include "model/store.h"

namespace Lumo {
struct IUserService;
}

// What the game sells: its own reading of the store's products.
namespace Tavren::Models {

enum class SpecialType {
    NoAds,
    DynamicCar,  // cards of a car that is chosen when the offer appears
};
ENUM_NAMES(SpecialType, NoAds, DynamicCar)

// Everything that a product grants.
struct Satchel {
    CompositeCollectable Collectables;
    std::vector<std::string> Boxes;  // an id for each box
    std::vector<std::string> Cars;   // an id for each card
    std::vector<SpecialType> Specials;

    static void Describe(Engine::Description<Satchel>& type);
};

// What a product costs in the game's own currencies.
struct Subtract {
    CompositeCollectable Collectables;

    static void Describe(Engine::Description<Subtract>& type);
};

enum class PocketType { Collectable, Box, Car, Special };
ENUM_NAMES(PocketType, Collectable, Box, Car, Special)

// One item of a grant, as it is shown.
struct Pocket {
    PocketType Type = PocketType::Collectable;
    int Value = 0;  // boxes or cards
    std::optional<Models::Collectable> Collectable;
    std::optional<std::string> BoxId;
    std::optional<std::string> CarId;
    std::optional<Models::SpecialType> SpecialType;

    static void Describe(Engine::Description<Pocket>& type);
};

// Where a product belongs.
enum class TagType {
    Shop,
    Offer,
    Hard,
    Soft,
    Nitro,
    Tickets,
    Boxes,
    Dice,
    Keys,
    Ads,
    Extra,
    Triple,
    Left,
    Right,
    Entry,
    Hint,
    Loose,
    Daily,
    Dynamic
};
ENUM_NAMES(TagType, Shop, Offer, Hard, Soft, Nitro, Tickets, Boxes, Dice, Keys, Ads, Extra, Triple, Left, Right, Entry,
           Hint, Loose, Daily, Dynamic)

// Where offers are shown: buttons on the sides, cells elsewhere.
enum class DisplayType { Shop, Right, Left, Entry, Hints, Loose, Dynamic };
ENUM_NAMES(DisplayType, Shop, Right, Left, Entry, Hints, Loose, Dynamic)

// How an offer looks.
enum class OfferType { Unknown, NoAds1, NoAds2, Starter1, Power1, Power2, Epic1, Legendary1 };
ENUM_NAMES(OfferType, Unknown, NoAds1, NoAds2, Starter1, Power1, Power2, Epic1, Legendary1)

// An offer for one car.
struct DynamicCar {
    std::string Id;
    Engine::DateTime ExpiresAt;  // live while this is later than now

    static void Describe(Engine::Description<DynamicCar>& type);
};

struct StoreWrapper {
    List<Product> Products;

    static void Describe(Engine::Description<StoreWrapper>& type);
};

namespace ProductExtensions {
std::vector<TagType> AsTypedTags(const Product& product);  // unknown words are left out
bool Has(const Product& product, std::initializer_list<TagType> tags);
Models::OfferType OfferType(const Product& product);
int IconIndex(const Product& product);
// Both raise a format error for an amount that is no whole number.
Satchel AsSatchel(const Product& product);
Subtract AsSubtract(const Product& product);
// Boxes, cars, currencies, then the special items.
std::vector<Pocket> AsPockets(const Satchel& satchel);
GradeType AsGradeType(const Product& product);  // of the car that an offer is for
// A copy that offers this car in place of one yet to be chosen.
Shared<Product> ApplyDynamics(const Product& product, std::string_view carId);
// Until the present window of the product closes; negative between windows.
Engine::Duration TimeLeft(const Product& product, const Lumo::IUserService& userService);
// Until a bought product can be bought again.
Engine::Duration NextAvailableIn(const Product& product, const List<Purchase>& purchases);
}

namespace SubtractExtensions {
Collectable AsPrimary(const Subtract& subtract);  // none of nothing for an empty price
}

namespace TagTypeExtensions {
TagType AsTagType(CollectableType type);  // the shop's section
}

namespace DisplayTypeExtensions {
TagType AsTagType(DisplayType displayType);
}

}
