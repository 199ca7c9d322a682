#include "dice/screens/dice_game_button_view.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceGameButtonView)

void DiceGameButtonView::Render() {}

}
