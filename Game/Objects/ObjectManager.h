#pragma once

#include <algorithm>
#include <type_traits>
#include <utility>
#include <vector>

struct CGameSystemPointers;
struct SGameTime;

// The live objects of one kind in a running game: Plimbs, towers or weapon tasks. It owns them and keeps the order in
// which they came, on which the outcome of a game depends. Pointer is "CPlimb*" and the like; the class behind it has
// Process(const SGameTime&) and a Draw() without arguments.
//
// Update and Draw defer nothing: a manager whose objects come or go during a pass brings its own.
template <class Pointer> class ObjectManager
{
    static_assert(std::is_pointer_v<Pointer>);

public:
    ObjectManager() = default;
    ObjectManager(const ObjectManager&) = delete;
    ObjectManager& operator=(const ObjectManager&) = delete;
    virtual ~ObjectManager() { ObjectManager::DeleteAll(); }

    // Takes the object over.
    virtual void Add(Pointer object) { m_objects.push_back(object); }

    // Hands the object back to the caller.
    virtual void Remove(Pointer object)
    {
        const auto found = std::find(m_objects.begin(), m_objects.end(), object);
        if (found != m_objects.end())
            m_objects.erase(found);
    }

    // A destructor that looks at the list meanwhile finds null in the place of what is gone.
    virtual void DeleteAll()
    {
        for (size_t i = 0; i < m_objects.size(); ++i)
            delete std::exchange(m_objects[i], nullptr);
        m_objects.clear();
    }

    virtual void Update(const SGameTime& time)
    {
        for (size_t i = 0; i < m_objects.size(); ++i)
            m_objects[i]->Process(time);
    }

    virtual void Draw()
    {
        for (size_t i = 0; i < m_objects.size(); ++i)
            m_objects[i]->Draw();
    }

    void SetGameSystemPointers(CGameSystemPointers* systems) { m_systems = systems; }

    const std::vector<Pointer>& GetObjects() const { return m_objects; }

protected:
    std::vector<Pointer> m_objects;
    CGameSystemPointers* m_systems = nullptr;
};
