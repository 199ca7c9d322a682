#pragma once

#include <string>
#include <vector>

#include "engine/scene/behaviour.h"

// The lines of the catalogue, assets/templates/boot/Assets.xml: each says how one value of the game looks, and its
// object is called like that value.
//
//   <GradeLook name="Epic" card="grades/card_epic" color="gradeEpic" …/>
namespace Tavren::Services {

struct SurfaceLook final : Engine::Behaviour {
    VALUE(std::string, icon);
    VALUE(Engine::Color, textColor);
    VALUE(std::string, skill);  // with the pilot's grade: "skills/icy" and "_epic" or "_locked"
};

struct GradeLook final : Engine::Behaviour {
    VALUE(std::string, card);
    VALUE(std::string, carCard);
    VALUE(std::string, gradient);
    VALUE(std::string, shine);
    VALUE(Engine::Color, color);
    VALUE(Engine::Color, textColor);
    VALUE(Engine::Color, lockedColor);
};

struct LeagueLook final : Engine::Behaviour {
    VALUE(std::vector<std::string>, badges);  // one, or one for each level from 0, the league as a whole
    VALUE(std::string, pattern);
    VALUE(std::string, gradient);
    VALUE(Engine::Color, shineColor);
    VALUE(Engine::Color, backgroundColor);
    VALUE(Engine::Color, lockColor);
};

struct BoxLook final : Engine::Behaviour {
    VALUE(std::string, icon);
};

struct CurrencyLook final : Engine::Behaviour {
    VALUE(std::string, icon);
    VALUE(std::string, reward);
    VALUE(std::string, big);
    VALUE(std::vector<std::string>, packs);  // as the shop sells them, from the smallest
};

// By a kind of event, by its reward, or by its grade.
struct EventLook final : Engine::Behaviour {
    VALUE(std::string, background);
    VALUE(std::string, roadBackground);
    VALUE(std::string, stars);
    VALUE(Engine::Color, shineColor);
    VALUE(Engine::Color, rewardTextColor);
    VALUE(Engine::Color, raceTextColor);
    VALUE(Engine::Color, timerColor);
};

struct OfferLook final : Engine::Behaviour {
    VALUE(Engine::Color, backgroundColor);
    VALUE(Engine::Color, stripesColor);
    VALUE(Engine::Color, timerColor);
    VALUE(std::string, glow);  // few have one
};

}
