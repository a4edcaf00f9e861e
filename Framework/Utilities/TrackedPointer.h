#pragma once

// Pointers that turn null when what they point to is destroyed. Callbacks may destroy anything, their sender included:
// whoever calls out and goes on afterwards asks one of these first.
//
//     CTrackedPointer<CBaseButton> self(this);
//     delegate->ButtonPressed(this, event);
//     if (!self)
//         return;
//
// Nothing is allocated: a pointer enters itself in a list that begins in the object.

class CTrackedPointerBase;

// The base of what can be tracked. Main thread only.
class CTracked
{
public:
    CTracked() = default;
    CTracked(const CTracked&) {}
    CTracked& operator=(const CTracked&) { return *this; }

protected:
    ~CTracked() { ForgetPointers(); }

    // For destructors that call out: from here on the object counts as gone.
    inline void ForgetPointers();

private:
    friend class CTrackedPointerBase;
    CTrackedPointerBase* m_firstPointer = nullptr;
};

class CTrackedPointerBase
{
protected:
    CTrackedPointerBase() = default;
    ~CTrackedPointerBase() { Unlink(); }

    void Link(CTracked* object)
    {
        Unlink();
        if (!object)
            return;
        m_object = object;
        m_next = object->m_firstPointer;
        if (m_next)
            m_next->m_previous = this;
        object->m_firstPointer = this;
    }

    void Unlink()
    {
        if (!m_object)
            return;
        (m_previous ? m_previous->m_next : m_object->m_firstPointer) = m_next;
        if (m_next)
            m_next->m_previous = m_previous;
        m_object = nullptr;
        m_previous = m_next = nullptr;
    }

    bool IsLinked() const { return m_object != nullptr; }

private:
    friend class CTracked;
    CTracked* m_object = nullptr;
    CTrackedPointerBase* m_previous = nullptr;
    CTrackedPointerBase* m_next = nullptr;
};

inline void CTracked::ForgetPointers()
{
    while (m_firstPointer)
        m_firstPointer->Unlink();
}

template <class T> class CTrackedPointer : private CTrackedPointerBase
{
public:
    CTrackedPointer() = default;
    explicit CTrackedPointer(T* object) { *this = object; }
    CTrackedPointer(const CTrackedPointer& other) : CTrackedPointer(other.Get()) {}
    CTrackedPointer& operator=(const CTrackedPointer& other) { return *this = other.Get(); }
    CTrackedPointer& operator=(T* object)
    {
        Link(object);
        m_pointer = object;
        return *this;
    }

    T* Get() const { return IsLinked() ? m_pointer : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return IsLinked(); }

private:
    T* m_pointer = nullptr;
};
