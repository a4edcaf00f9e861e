#pragma once

#include "Game/Events/GameEvents.h"

#include <algorithm>
#include <deque>
#include <memory>

// The popups that wait for their turn: the lowest kind first, those of one kind as they came.
class CPopupQueue
{
public:
    template <class Request> void Push(const Request& request)
    {
        const auto behind =
            std::ranges::upper_bound(m_requests, request.kind, {}, [](auto& other) { return other->kind; });
        m_requests.insert(behind, std::make_unique<Request>(request));
    }

    bool IsEmpty() const { return m_requests.empty(); }
    bool IsNext(ePopupKind kind) const { return !IsEmpty() && m_requests.front()->kind == kind; }
    bool Holds(ePopupKind kind) const
    {
        return std::ranges::any_of(m_requests, [kind](const auto& request) { return request->kind == kind; });
    }

    std::unique_ptr<CPopupEvent> Pop()
    {
        std::unique_ptr<CPopupEvent> request = std::move(m_requests.front());
        m_requests.pop_front();
        return request;
    }

    void Drop(ePopupKind kind)
    {
        std::erase_if(m_requests, [kind](const auto& request) { return request->kind == kind; });
    }

private:
    std::deque<std::unique_ptr<CPopupEvent>> m_requests;
};
