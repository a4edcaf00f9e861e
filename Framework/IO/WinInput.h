#pragma once

#include "Framework/IO/Input.h"

// The desktop's input: adds a cursor that the game draws itself.
class WinInput : public CInput
{
public:
    void SetSoftwareCursor(bool software) override { m_softwareCursor = software; }
    bool IsSoftwareCursor() const { return m_softwareCursor; }

private:
    bool m_softwareCursor = false;
};
