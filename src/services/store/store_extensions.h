#pragma once

#include "engine/core/task.h"
#include "framework/store_service.h"
#include "model/forward.h"
#include "model/product.h"

namespace Tavren::Services::StoreExtensions {

// What the store shows under all of these tags.
Engine::Task<Models::List<Models::Product>> ListAsync(Lumo::IStoreService& store, std::vector<Models::TagType> tags);

}
