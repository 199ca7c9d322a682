/*
 * Plays the game by chance, one tap after another, until the time is up or something is wrong.
 * Each Step lists what is open and what can be tapped, notes the numbers on the screen, picks a
 * choice by weight, taps it and lets the game run on in Wait. Wait turns logged errors, failed
 * test expectations and the faults of Belongings into a call of Fail, whose first message ends
 * Play. Visits and idle time belong to one run, while tap counts, history and the state kept by
 * Leave go on into the next.
 */
#include "taps/tap_player.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>

#include "common/tabs_service.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "engine/scene/access.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "engine/ui/ui_system.h"
#include "engine/ui/value_controls.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/race.h"
#include "platform/system_screen.h"
#include "screens/tutorial/tutorial_overlay.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

constexpr double LongestWait = 45.0;   // seconds in which nothing can be tapped
constexpr double LongestRace = 240.0;  // with its pauses
constexpr int PatientTaps = 40;        // in one screen, before it counts as one without a way out
constexpr int MostObjects = 3000;      // in the hub; usually some hundred
constexpr std::size_t KeptHistory = 25;

bool IsRacing() {
    return Scenes::Active() && Scenes::Active()->Name() == "Core";
}

// Three names that tell it from others, the same in every cell of a list and whenever a screen opens.
std::string NameOf(const SceneObject& object) {
    // A "_button" in "Cell.Instance.7" in "List" becomes "List/Cell/_button". Only the names above
    // are cut at ".Instance.", and one without it is taken whole.
    std::string name = object.Name();
    const SceneObject* above = object.Parent();
    for (int i = 0; i < 2 && above; ++i, above = above->Parent())
        name = above->Name().substr(0, above->Name().find(".Instance.")) + "/" + name;
    return name;
}

template <class T>
std::pair<std::string, const void*> PlaceOf(const T& screen) {
    // The address tells two open screens of the same type apart.
    return {ShortTypeName(typeid(screen)), &screen};
}

// Whoever doesn't pay after all is noted by the shop as an error.
bool IsChangeOfMind(const std::string& line) {
    return line.starts_with("[Store]: Purchase failed.") || line.starts_with("[PurchaseException]");
}

std::string WealthOf(const Properties& player) {
    std::string wealth = std::to_string(player.RaceIndex ? player.RaceIndex->Base : 0) + " races, " +
                         std::to_string(player.Cars.size()) + " cars, " + std::to_string(player.BoxSerialNumber) +
                         " boxes, step " + std::to_string(player.TutorialStep);
    for (const Collectable& one : player.Collectables)
        wealth += ", " + ToText(one);
    return wealth;
}

// "1 250" and "1,250" are one number, "12/40" is two.
void FindNumbers(const std::string& text, std::set<int>& numbers) {
    // -1 means that no number has begun, which keeps it apart from a 0 that was read.
    long long number = -1;
    // Goes one past the end, where the '\0' closes a number that the text ends with.
    for (std::size_t i = 0; i <= text.size(); ++i) {
        const char letter = i < text.size() ? text[i] : '\0';
        const bool isDigit = letter >= '0' && letter <= '9';
        if (isDigit) {
            // The cap keeps a long row of digits from overflowing: ten times the cap still fits.
            number = std::min((number < 0 ? 0 : number) * 10 + (letter - '0'), 10'000'000'000LL);
        } else if (number >= 0 && (letter == ' ' || letter == ',') && i + 1 < text.size() &&
                   std::isdigit(text[i + 1])) {
            // A space or comma is skipped only right before a digit. In "3, 40" the comma is
            // followed by a space, so 3 is closed and 40 is a number of its own.
            continue;
        } else if (number >= 0) {
            numbers.insert(SaturateToInt32(double(number)));
            number = -1;
        }
    }
}

}

void TapPlayer::Play(GameRun& game, double seconds) {
    _game = &game;
    // Visits are keyed by addresses, which mean nothing in another run. Leave must have been
    // called before this point, because it reads the _belongings that are replaced here.
    _visits.clear();
    _idleSeconds = 0.0;
    _belongings = {};
    _objectsInHub.clear();
    // Errors are only gathered here, and Wait reports them after the frames in which they came.
    const ScopeGuard silence(Log::Listen([this](const LogMessage& message) {
        if ((message.Type == LogType::Error || message.Type == LogType::Exception) && !IsChangeOfMind(message.Text))
            _errors.push_back(message.Text);
    }));
    const Subscription changes = game.Get<Lumo::IUserService>().UpdateListener().Subscribe(
        [this](const auto& user) { _belongings.Change(user->template Properties<Properties>()); });
    // Declared after the subscription, so it is disposed of however Play is left, also by an
    // exception.
    const ScopeGuard ended([&changes] { changes.Dispose(); });
    const double end = Time::Real() + seconds;
    while (Time::Real() < end && _fault.empty())
        Step();
    _wealth = WealthOf(*game.Me());
}

void TapPlayer::Wait(double seconds) {
    const double end = Time::Real() + seconds;
    // At least one round of frames runs, even for zero seconds, so each tap has a chance to take
    // effect before the checks below.
    do {
        _game->World.Frames();
        Workers::Drain();
    } while (Time::Real() < end);
    if (!_errors.empty()) Fail("The log has an error: " + _errors.front());
    if (testing::Test::HasFailure()) Fail("A flow has failed");
    if (!_belongings.Faults.empty()) Fail("Lost: " + _belongings.Faults.front());
}

std::vector<TapPlayer::Place> TapPlayer::Places() {
    std::vector<Place> places;
    const std::string scene = Scenes::Active()->Name();
    // A tab has no address. Step therefore never forgets its visit within a run, and never asks
    // for a way out of it.
    if (scene == "Main")
        places.emplace_back(EnumText(_game->Get<Tavren::Services::ITabsService>().CurrentTab()) + " tab", nullptr);
    else
        places.emplace_back(scene, Scenes::Active());
    for (const auto& overlay : _game->Get<Lumo::IUiService>().Overlays())
        if (overlay) places.push_back(PlaceOf(*overlay));
    for (const auto* screen : FindEverywhere<Platform::SystemScreen>())
        places.push_back(PlaceOf(*screen));
    return places;
}

std::vector<TapPlayer::Choice> TapPlayer::Choices() {
    std::vector<Choice> choices;
    std::set<SceneObject*> known;
    World::Current().VisitAll(false, [&](Behaviour* behaviour) {
        if (!dynamic_cast<PointerReceiver*>(behaviour)) return;
        SceneObject& object = behaviour->Object();
        // An object can have several receivers but is one choice. An empty WhyNot means that the
        // finger can reach it.
        if (!known.insert(&object).second || !_game->Finger.WhyNot(object).empty()) return;
        choices.push_back({&object, NameOf(object)});
    });
    return choices;
}

// Must come before the tap: Belongings accepts a price only if it was on the screen by then.
void TapPlayer::Look() {
    std::set<int> numbers;
    for (const Engine::Text* text : FindEverywhere<Engine::Text>())
        FindNumbers(text->Content(), numbers);
    _belongings.Saw(std::move(numbers));
}

void TapPlayer::CompareWithBefore() {
    // Waits until the scene "Root" is left. The exchange below makes it one comparison for each
    // start.
    if (!_kept || Scenes::Active()->Name() == "Root") return;
    const Shared<Properties> before = std::exchange(_kept, nullptr);
    const std::string loss = Belongings::Lost(*before, *_game->Me());
    if (!loss.empty()) Fail("After the start " + loss);
}

void TapPlayer::Step() {
    CompareWithBefore();
    const std::vector<Place> places = Places();
    // Forgets the screens that have closed, so that one opened again begins with fresh counts and
    // is counted as opened once more.
    std::erase_if(_visits, [&](const auto& visit) {
        return visit.first.second && std::ranges::find(places, visit.first) == places.end();
    });
    for (const Place& one : places)
        if (_visits.try_emplace(one).second) ++_screens[one.first];
    const Place& place = places.back();
    Visit& visit = _visits[place];
    const double start = Time::Real();
    const std::vector<Choice> choices = Choices();
    if (choices.empty()) {
        Wait(0.25);
        // Adds up over steps in a row without a choice; a single choice sets it back to zero.
        _idleSeconds += Time::Real() - start;
        if (_idleSeconds > (IsRacing() ? LongestRace : LongestWait)) Fail("Nothing answers any more");
        return;
    }
    _idleSeconds = 0.0;

    Look();
    if (place.first == "Hub tab") _objectsInHub.push_back(MemoryAccess::Count());
    if (MemoryAccess::Count() > MostObjects) return Fail("What was closed stays in memory");
    std::vector<double> weights;
    double sum = 0.0;
    int leastTaps = PatientTaps;
    for (const Choice& choice : choices) {
        const int now = visit.Taps[choice.Name];
        leastTaps = std::min(leastTaps, now);
        // Prefers what is new, above all in this visit. Something never tapped weighs 1; tapped
        // once in this visit and three times in all, it weighs 1 / (2 * 2 * 2) = 0.125. Counts go
        // by name, so the cells of a list share theirs.
        double weight = 1.0 / ((1.0 + now) * (1.0 + now) * std::sqrt(1.0 + _taps[choice.Name]));
        // Favourites go by the object's own name, not by the longer one from NameOf.
        const auto favourite = Favourites.find(choice.Object->Name());
        if (favourite != Favourites.end()) weight *= favourite->second;
        weights.push_back(weight);
        sum += weight;
    }
    const bool mayStay = IsRacing() || place.second == nullptr;
    // Many steps alone are no proof: everything that can be tapped now must also have been tapped
    // twice in this visit.
    if (!mayStay && visit.Count > PatientTaps && leastTaps >= 2) return Fail("There is no way out of " + place.first);
    if (IsRacing() && visit.Seconds > LongestRace) return Fail("The race never ends");

    ++visit.Count;
    if (_random.Below(20) == 0) {
        TapAnywhere();
    } else {
        // With weights 1 and 0.125 and a draw of 0.9, pick starts at 1.0125; taking off 1 leaves
        // 0.0125, so the second is chosen. The bound in the loop keeps a rounding rest from
        // running past the last one.
        double pick = _random.Unit() * sum;
        std::size_t chosen = 0;
        while (chosen + 1 < choices.size() && (pick -= weights[chosen]) > 0.0)
            ++chosen;
        ++visit.Taps[choices[chosen].Name];
        ++_taps[choices[chosen].Name];
        // Noted before the tap, so that a fault it causes has it in its history.
        _history.push_back(place.first + ": " + choices[chosen].Name);
        Do(choices[chosen]);
    }
    // Now and then faster than anything can open.
    Wait(_random.Below(3) == 0 ? _random.Unit() * 0.2 : 0.3 + _random.Unit() * (IsRacing() ? 4.0 : 1.0));
    // The reference is still good: _visits is a map, and nothing is erased from it between the
    // start of one step and the next.
    visit.Seconds += Time::Real() - start;
}

void TapPlayer::Do(const Choice& choice) {
    Player& finger = _game->Finger;
    SceneObject& object = *choice.Object;
    if (object.Get<ScrollView>()) {
        const Vector2 way{float(_random.Between(-900, 900)), float(_random.Between(-900, 900))};
        return finger.Swipe(object, way);
    }
    // Asked before the tap, which may close the screen that the object belongs to.
    const bool isField = object.Get<TextField>() != nullptr;
    const Vector2 point = Screen::PositionOf(object);  // at once: lists roll on
    switch (_random.Below(12)) {
        case 0:
            // Hold doesn't go through TapAt, so the agreement has to be noted here.
            Agree(point);
            finger.Hold(point, 0.7);
            break;
        case 1:  // twice, whatever lies there then
            TapAt(point);
            if (finger.WhyNot(point).empty()) TapAt(point);
            break;
        default:
            TapAt(point);
    }
    if (isField) Type();
}

void TapPlayer::TapAnywhere() {
    if (_random.Below(4) == 0) {
        _history.push_back("Escape");
        return _game->Finger.Press(Key::Escape);
    }
    const Vector2 point{float(_random.Below(1125)), float(_random.Below(2436))};
    // A point that can't be tapped is passed over and leaves no line in the history.
    if (!_game->Finger.WhyNot(point).empty()) return;
    _history.push_back("at " + std::to_string(int(point.X)) + ", " + std::to_string(int(point.Y)));
    TapAt(point);
}

void TapPlayer::TapAt(Vector2 point) {
    // Comes before the tap, since the tap may spend at once or take the button away.
    Agree(point);
    _game->Finger.Tap(point);
}

// The button there may spend something; a lesson taps the one in its hole.
void TapPlayer::Agree(Vector2 point) {
    const SceneObject* hit = World::Current().System<UiSystem>().Hit(point);
    const Control* control = hit ? hit->FindAbove<Control>() : nullptr;
    if ((control && control->Spends()) || (hit && hit->FindAbove<Tavren::Ui::TutorialOverlay>())) _belongings.Agreed();
}

void TapPlayer::Type() {
    // Letters beyond ASCII, an open tag, nothing but spaces, and more than a field may have room
    // for.
    constexpr const char* Names[] = {"Robin", "Жар-птица", "<b>x", "  ", "a very long name for a pilot"};
    _game->Finger.Type(Names[_random.Below(std::size(Names))]);
    if (_random.Below(2) == 0) _game->Finger.Press(Key::Enter);
}

void TapPlayer::Fail(const std::string& what) {
    // The first fault stays, as later ones may only follow from it.
    if (!_fault.empty()) return;
    _fault = what + ".\n";
    // With 40 entries the report starts at index 15 and shows the last 25.
    const std::size_t first = _history.size() > KeptHistory ? _history.size() - KeptHistory : 0;
    for (std::size_t i = first; i < _history.size(); ++i)
        _fault += "    " + _history[i] + "\n";
    // Places and choices are asked for anew, so the report shows what is open now, after the last
    // tap.
    _fault += "  then on " + Places().back().first + ":\n";
    for (const Choice& choice : Choices())
        _fault += "    " + choice.Name + "\n";
}
