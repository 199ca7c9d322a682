/*
 * Lets callers ask for products by tag values, while the store itself takes words: each tag's enum
 * text is put into lower case first.
 */
#include "services/store/store_extensions.h"

#include "engine/core/text.h"

namespace Tavren::Services {

Engine::Task<Models::List<Models::Product>> StoreExtensions::ListAsync(Lumo::IStoreService& store,
                                                                       std::vector<Models::TagType> tags) {
    std::vector<std::string> words;
    for (const Models::TagType tag : tags)
        words.push_back(Engine::ToLower(Engine::EnumText(tag)));
    return store.ListAsync(std::move(words));
}

}
