#pragma once

#include <boost/random/mersenne_twister.hpp>

#include <cstdint>
#include <iterator>

// Random numbers that are the same for the same seed on every machine. Special events choose their tracks, teams and
// rewards with it, so that all players get the same.
class CRandomNumberGenerator
{
public:
    explicit CRandomNumberGenerator(uint32_t seed = boost::random::mt11213b::default_seed) : m_engine(seed) {}
    virtual ~CRandomNumberGenerator() = default;

    void Seed(uint32_t seed) { m_engine.seed(seed); }
    uint32_t Next() { return m_engine(); }
    bool RandomBool() { return Next() > 0x7FFFFFFFu; }

    // The end, without drawing a number, when there is nothing to choose from. The remainder favours the first elements
    // by a hair; players' machines already count on it.
    template <class Iterator> Iterator RandomElement(Iterator begin, Iterator end)
    {
        const auto count = static_cast<uint32_t>(std::distance(begin, end));
        return count == 0 ? end : std::next(begin, Next() % count);
    }
    template <class Container> auto RandomElement(Container& container)
    {
        return RandomElement(container.begin(), container.end());
    }

private:
    boost::random::mt11213b m_engine;
};
