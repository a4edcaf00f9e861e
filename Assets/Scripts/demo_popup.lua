-- Shows what scripts can do: a panel with a sprite, a text and buttons, one of which replaces the panel.
local panel = require("ui.panel")
local popup = {}
local plimb, bounce

local function build(headline, label, on_press)
    local frame = panel.make({0, 0}, headline)
    plimb = ui.make_sprite({-70, 10}, "InGame", "plimb_red")
    local button = ui.make_button("next", {40, 40}, "newshared", "newshared_button_wide", on_press,
                                  ui.make_text({0, 0}, "oetztype_24", label))
    ui.add_child(frame, plimb)
    ui.add_child(frame, button)
    return frame
end

function popup.on_init()
    bounce = transitions.create()
    transitions.add(bounce, 0, 12, 0.6, 3)
    transitions.add(bounce, 12, 0, 0.6, 3)
    local first
    first = build("First", "Next", function()
        ui.destroy(first)
        build("Second", "Close", function() popup.on_back_button() end)
    end)
end

function popup.on_update(seconds)
    if transitions.is_ended(bounce) then transitions.reset(bounce) end
    ui.set_xy(plimb, -70, 10 - transitions.get_value(bounce))
end

function popup.on_back_button()
    sfx.play("TAP")
    screen.kill()
end

return popup
