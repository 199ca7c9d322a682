/*
 * Picks, shuffles, replaces and numbers the elements of sequences. PickRandom and
 * RandomElementByWeight first copy the sequence, since an input range may allow only one walk.
 * Shuffle hands back a lazy Shuffled, whose begin copies the source and whose iterators then draw
 * one element at a time. Replace alone changes what it is given, and WithIndex walks its source
 * directly, without a copy.
 */
#pragma once

#include <concepts>
#include <cstdint>
#include <iterator>
#include <memory>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/core/error.h"
#include "engine/core/random.h"

namespace Tavren::Utils {

// A random order of a sequence, worked out while it is walked: taking the first k elements draws k numbers. Every walk
// takes the sequence as it is then and goes on with the same generator, so two walks differ.
template <std::ranges::view Source>
class Shuffled {
    using Element = std::ranges::range_value_t<Source>;

public:
    // A given generator isn't owned and must outlive every walk. One made here is shared with the
    // iterators and with copies of this object, so _seed stays valid in them, too.
    Shuffled(Source source, Engine::Random* seed) : _source(std::move(source)), _seed(seed) {
        if (!_seed) _seed = (_own = std::make_shared<Engine::Random>()).get();
    }

    // A single-pass iterator: copies share one Walk, so advancing one of them advances all.
    class Iterator {
    public:
        using iterator_concept = std::input_iterator_tag;
        using difference_type = std::ptrdiff_t;
        using value_type = Element;

        // Has no walk yet; assign a real iterator before reading, advancing or comparing it.
        Iterator() = default;
        Iterator(std::vector<Element> rest, std::shared_ptr<Engine::Random> own, Engine::Random* seed)
            : _walk(std::make_shared<Walk>(Walk{std::move(rest), std::move(own), seed})) {}

        const Element& operator*() const {
            Walk& walk = *_walk;
            // The draw is put off until the element is asked for and then remembered, so reading
            // twice gives the same element and costs one number.
            if (walk.Drawn < 0) walk.Drawn = walk.Seed->Between(walk.Next, int(walk.Rest.size()));
            return walk.Rest[std::size_t(walk.Drawn)];
        }
        // Reads first, so that an element that is skipped unread still uses up its draw and the
        // order stays the same for an equal seed.
        Iterator& operator++() {
            **this;
            Walk& walk = *_walk;
            // Moves the first element left into the gap, so that nothing comes twice. With A, B, C
            // and place 2 drawn, C is given out, A goes to place 2, and B, A remain from place 1
            // on.
            if (walk.Drawn != walk.Next) walk.Rest[std::size_t(walk.Drawn)] = walk.Rest[std::size_t(walk.Next)];
            walk.Drawn = -1;
            ++walk.Next;
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return std::size_t(_walk->Next) >= _walk->Rest.size(); }

    private:
        struct Walk {
            // Places from Next on are still to be given out; those before it are done with.
            std::vector<Element> Rest;
            std::shared_ptr<Engine::Random> Own;
            Engine::Random* Seed;
            int Next = 0;
            // The place drawn for the current element, or -1 while none is drawn.
            int Drawn = -1;
        };
        std::shared_ptr<Walk> _walk;
    };

    // Copies the whole source, even if only a few elements are taken; later changes to the source
    // don't reach this walk.
    Iterator begin() {
        std::vector<Element> rest;
        for (auto&& element : _source)
            rest.push_back(element);
        return Iterator(std::move(rest), _own, _seed);
    }
    std::default_sentinel_t end() const { return {}; }

    std::vector<Element> Take(std::size_t count) {
        std::vector<Element> taken;
        // The count is tested before an element is read, so no number is drawn beyond the last one
        // taken.
        for (auto element = begin(); taken.size() < count && element != end(); ++element)
            taken.push_back(*element);
        return taken;
    }
    // The largest size there is serves as no limit; the walk ends with the source.
    std::vector<Element> ToList() { return Take(std::size_t(-1)); }

private:
    Source _source;
    std::shared_ptr<Engine::Random> _own;
    Engine::Random* _seed;
};

// Operations on sequences. Those that take a seed repeat themselves with an equal one; without it they are unseeded.
namespace EnumerableExtensions {

// The default value of an empty sequence. A single element is taken without a draw.
template <std::ranges::input_range Sequence>
auto PickRandom(Sequence&& sequence, Engine::Random* seed = nullptr) {
    using Element = std::ranges::range_value_t<Sequence>;
    std::vector<Element> elements;
    for (auto&& element : sequence)
        elements.push_back(element);
    if (elements.empty()) return Element();
    if (elements.size() == 1) return elements.front();
    const int count = int(elements.size());
    // Without a seed a generator is made for this one draw; a given one moves on, so the next pick
    // with it goes further along its series.
    return elements[std::size_t(seed ? seed->Below(count) : Engine::Random().Below(count))];
}

// Each weight is a stretch of the numbers from 0 to the total, and the element whose stretch holds
// the drawn number wins. The weight function is asked twice for an element and must answer the
// same both times.
template <std::ranges::input_range Sequence, std::invocable<const std::ranges::range_value_t<Sequence>&> Weight>
auto RandomElementByWeight(Sequence&& sequence, Weight weightKey) {
    std::vector<std::ranges::range_value_t<Sequence>> elements;
    std::int64_t total = 0;
    for (auto&& element : sequence) {
        elements.push_back(element);
        total += weightKey(elements.back());
    }
    const std::int64_t drawn = Engine::Random().Below(Engine::SaturateToInt32(double(total)));
    std::int64_t sum = 0;
    for (auto& element : elements) {
        sum += weightKey(element);
        // With weights 2, 0 and 3 the sums are 2, 2 and 5: a draw of 1 gives the first, a draw of
        // 2 the third. A weight of 0 adds no stretch and can't win.
        if (drawn < sum) return std::move(element);
    }
    throw Engine::ArgumentException("Collection count and weights must be greater than 0");
}

// A container passed by name is only referred to and must still live when a walk begins; a
// temporary one is moved into the result.
template <std::ranges::viewable_range Sequence>
auto Shuffle(Sequence&& sequence, Engine::Random* seed = nullptr) {
    return Shuffled<std::views::all_t<Sequence>>(std::views::all(std::forward<Sequence>(sequence)), seed);
}

// In place; there must be exactly one that is equal to the old one.
template <class T>
void Replace(std::vector<T>& list, const std::type_identity_t<T>& oldItem, std::type_identity_t<T> newItem) {
    const auto found = std::ranges::find(list, oldItem);
    if (found == list.end()) throw Engine::ArgumentOutOfRangeException("index");
    // Tested before anything is written, so a failed call leaves the list as it was.
    if (std::find(found + 1, list.end(), oldItem) != list.end())
        throw Engine::InvalidOperationException("more than one items to replace in  list");
    *found = std::move(newItem);
}

// Pairs of an element and its place, from 0 on:  for (const auto& [car, index] : WithIndex(cars))
template <std::ranges::viewable_range Sequence>
auto WithIndex(Sequence&& sequence) {
    // Keeps the view of the source itself, so a temporary container lives as long as the loop over
    // it.
    struct View {
        std::views::all_t<Sequence> Source;

        struct Iterator {
            std::ranges::iterator_t<std::views::all_t<Sequence>> Position;
            int Index = 0;
            // Holds the source's own reference type, so with a vector a change to the element
            // reaches the vector.
            std::pair<std::ranges::range_reference_t<Sequence>, int> operator*() const { return {*Position, Index}; }
            Iterator& operator++() {
                ++Position;
                ++Index;
                return *this;
            }
            bool operator==(const std::ranges::sentinel_t<std::views::all_t<Sequence>>& end) const {
                return Position == end;
            }
        };
        Iterator begin() { return {std::ranges::begin(Source)}; }
        auto end() { return std::ranges::end(Source); }
    };
    return View{std::views::all(std::forward<Sequence>(sequence))};
}

}

}
