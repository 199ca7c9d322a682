/*
 * Opens addresses outside the game, through SDL or through a replacement opener. OpenUrl checks
 * the address before either of them sees it, and OpenSupportPage goes through OpenUrl too, so it
 * keeps the same rules.
 */
#include "platform/application.h"

#include <SDL.h>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "platform/build_settings.h"
#include "platform/system_dialog.h"

namespace Platform::Application {

namespace {

// Created at first use and empty until SetUrlOpener fills it; empty means that SDL does the work.
std::function<void(const std::string&)>& Opener() {
    static std::function<void(const std::string&)> opener;
    return opener;
}

bool IsOpenable(const std::string& url) {
    const std::string lower = Engine::ToLower(url);
    const bool isKnown = lower.starts_with("https://") || lower.starts_with("http://") || lower.starts_with("mailto:");
    // Spaces and control characters are refused. The letter must be unsigned: as a signed char,
    // byte 0xC3 would be -61 and count as a control character.
    return isKnown && std::ranges::none_of(url, [](unsigned char letter) { return letter <= ' ' || letter == 0x7f; });
}

}

bool OpenUrl(const std::string& url) {
    if (!IsOpenable(url)) {
        Engine::Log::Warning("[Application]: This is no address of a page: \"" + url + "\"");
        return false;
    }
    // A replacement counts as success whatever it does with the address.
    if (Opener()) {
        Opener()(url);
        return true;
    }
    if (SDL_OpenURL(url.c_str()) == 0) return true;
    Engine::Log::Warning("[Application]: Can't open " + url + ": " + SDL_GetError());
    return false;
}

void OpenSupportPage(const std::string& playerId) {
    const std::string& link = Settings().SupportLink;
    if (link.empty()) {
        SystemDialog::Open({.Title = "Support",
                            .Message = "This copy of the game has no support page." +
                                       (playerId.empty() ? "" : "\nYour player id: " + playerId)});
        return;
    }
    // Ids need no escaping; anything else stays at home.
    const bool isId =
        std::ranges::all_of(playerId, [](unsigned char letter) { return std::isalnum(letter) || letter == '-'; });
    // A link that already has a query goes on with "&player=42"; one without gets "?player=42".
    const char* joint = link.find('?') == std::string::npos ? "?" : "&";
    // The test for an empty id is needed, since all_of is true for an empty text and would add
    // "player=" with nothing after it.
    OpenUrl(playerId.empty() || !isId ? link : link + joint + "player=" + playerId);
}

void SetUrlOpener(std::function<void(const std::string&)> opener) {
    Opener() = std::move(opener);
}

}
