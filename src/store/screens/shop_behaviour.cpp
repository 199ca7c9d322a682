/*
 * Registers ShopBehaviour with the engine and passes activation on to LayoutBehaviour unchanged.
 */
#include "store/screens/shop_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopBehaviour)

void ShopBehaviour::SetActive(Models::TabOptions args) {
    LayoutBehaviour::SetActive(args);
}

}
