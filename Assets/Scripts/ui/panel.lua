-- A wooden board with a headline, for popups. What follows the headline hangs on the board.
local panel = {}

function panel.make(position, headline, ...)
    local title = ui.make_text({0, -72}, "oetztype_30_black_stroke", headline)
    ui.set_text_style(title, {colour = {255, 220, 120, 255}})
    return ui.make_sprite(position, "newshared", "newshared_board", title, ...)
end

return panel
