/*
 * Defines the car info view, whose Render leaves the view unchanged.
 */
#include "garage/screens/car_info_view.h"

namespace Tavren::Ui {

BEHAVIOUR(CarInfoView)

void CarInfoView::Render(Models::Shared<Models::Car>) {}

}
