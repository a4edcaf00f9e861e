#pragma once

#include "Framework/Utilities/Logger.h"

#include <string>
#include <vector>

// Collects what is logged while it lives.
class CLogCapture : public ILoggingComponent
{
public:
    CLogCapture() { CLogger::GetInstance().AddComponent(this); }
    ~CLogCapture() override { CLogger::GetInstance().RemoveComponent(this); }
    void Write(const char* line) override { m_lines.push_back(line); }

    bool Has(const std::string& text) const
    {
        for (const std::string& line : m_lines)
            if (line.find(text) != std::string::npos)
                return true;
        return false;
    }

    std::vector<std::string> m_lines;
};
