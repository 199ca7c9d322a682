#pragma once

#include "base/overlay.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// "Please wait" over everything, until whoever opened it closes it: also when what it waits for fails.
class BlockingLoadingOverlay final : public Services::BaseOverlay<Models::UnitRef> {};

}
