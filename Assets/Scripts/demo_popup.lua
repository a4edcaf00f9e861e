-- Shows what scripts can do: a panel with texts, an animated compound sprite and three buttons, one of which replaces
-- the panel by another.
local panel = require("ui.panel")
local popup = {}
local frame, logo, plimb, jump

local function make_button(place, label, on_press)
    return ui.make_button(label, {place * 140, 58}, "newshared", "newshared_button_wide", on_press,
                          ui.make_text({0, 0}, "oetztype_24_black_stroke", label))
end

local function show(headline, text, next_headline, next_text)
    logo = ui.make_compound({-80, -12}, "Assets/JSON/UILayout/", "splash_logo.json")
    ui.set_scale(logo, 0.6, 0.6)
    animation.play_once(logo)
    plimb = ui.make_sprite({20, -10}, "title", "plimb_red")
    local words = ui.make_text({92, -10}, "oetztype_24", text)
    ui.set_wrap(words, 110)
    frame = panel.make({0, 0}, headline, logo, plimb, words,
        make_button(-1, "Jump", function() transitions.reset(jump) end),
        make_button(0, "Next", function()
            ui.destroy(frame)
            show(next_headline, next_text, headline, text)
        end),
        make_button(1, "Close", screen.kill))
end

function popup.on_init()
    assets.use_texture("title")
    jump = transitions.create()
    transitions.add(jump, 0, 24, 0.2, 1)
    transitions.add(jump, 24, 0, 0.2, 2)
    show("First", "This panel was built by a script.", "Second", "And so was this one.")
end

function popup.on_update()
    ui.set_xy(plimb, 20, -10 - transitions.get_value(jump))
end

function popup.on_back_button()
    sfx.play("TAP")
    screen.kill()
end

function popup.on_cleanup()
    transitions.delete(jump)
end

return popup
