#include "Framework/Graphics/Widgets/ButtonDelegate.h"

#include "Framework/Graphics/Widgets/BaseButton.h"

#include <algorithm>
#include <utility>

namespace
{

using ButtonList = std::vector<CTrackedPointer<CBaseButton>>;

bool EraseButton(ButtonList& buttons, const CBaseButton* button)
{
    return std::erase_if(buttons, [=](const auto& entry) { return entry.Get() == button; }) > 0;
}

void AppendOnce(ButtonList& buttons, CBaseButton* button)
{
    if (std::none_of(buttons.begin(), buttons.end(), [=](const auto& entry) { return entry.Get() == button; }))
        buttons.emplace_back(button);
}

} // namespace

IButtonDelegate::~IButtonDelegate()
{
    for (IButtonDelegate** const reference : m_references)
        *reference = nullptr;
}

void IButtonDelegate::ProcessButtons(const SGameTime& time)
{
    const CTrackedPointer<IButtonDelegate> self(this);
    m_iterating = true;
    for (size_t index = m_buttons.size(); index-- > 0;)
    {
        if (CBaseButton* const button = m_buttons[index].Get())
            button->ProcessInput(time);
        if (!self)
            return;
    }
    m_iterating = false;
    EraseButton(m_buttons, nullptr); // those that died
    for (const auto& button : std::exchange(m_toAdd, {}))
        AddButton(button.Get());
    for (const auto& button : std::exchange(m_toRemove, {}))
        RemoveButton(button.Get());
}

void IButtonDelegate::AddButton(CBaseButton* button)
{
    if (!button)
        return;
    if (!m_iterating)
        AppendOnce(m_buttons, button);
    else if (!EraseButton(m_toRemove, button))
        AppendOnce(m_toAdd, button);
}

void IButtonDelegate::RemoveButton(CBaseButton* button)
{
    if (!button)
        return;
    if (!m_iterating)
        EraseButton(m_buttons, button);
    else if (!EraseButton(m_toAdd, button))
        AppendOnce(m_toRemove, button);
}

bool IButtonDelegate::HasButtonAt(const CVec2& screenPoint) const
{
    return std::ranges::any_of(m_buttons, [&](const auto& button) { return button && button->IsAt(screenPoint); });
}

void IButtonDelegate::AddReference(IButtonDelegate** reference)
{
    m_references.push_back(reference);
}

void IButtonDelegate::RemoveReference(IButtonDelegate** reference)
{
    std::erase(m_references, reference);
}
