/*
 * Passes BlockingLoadingOverlay to BEHAVIOUR; its behaviour comes entirely from the base overlay.
 */
#include "common/widgets/blocking_loading_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(BlockingLoadingOverlay)

}
