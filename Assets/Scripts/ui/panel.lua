-- A wooden board with a headline, for popups.
local panel = {}

function panel.make(position, headline)
    local title = ui.make_text({0, -78}, "oetztype_30", headline)
    ui.set_text_style(title, {colour = {255, 230, 150, 255}})
    return ui.make_sprite(position, "newshared", "newshared_board", title)
end

return panel
