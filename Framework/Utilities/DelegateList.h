#pragma once

#include <algorithm>
#include <vector>

// Receivers that come and go, not owned and listed once each. Main thread only.
template <class T> class CDelegateList
{
public:
    void Add(T* delegate)
    {
        if (!Contains(delegate))
            m_delegates.push_back(delegate);
    }
    void Remove(T* delegate) { std::erase(m_delegates, delegate); }

    // Calls each one that is still listed when its turn comes: a delegate may open and close screens, which add and
    // remove others.
    template <class Call> void Notify(Call call) const
    {
        const std::vector<T*> delegates = m_delegates;
        for (T* const delegate : delegates)
            if (Contains(delegate))
                call(*delegate);
    }

private:
    bool Contains(T* delegate) const { return std::ranges::find(m_delegates, delegate) != m_delegates.end(); }

    std::vector<T*> m_delegates;
};
