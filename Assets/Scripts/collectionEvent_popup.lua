-- The collectible event's own screen: how much the player has gathered, the prizes with what each asks for, and a button
-- that claims the next one. Claiming spends nothing: the levels count all that was gathered.
local popup = {}

local GOLD, GREEN, ORANGE, WHITE = {255, 234, 0, 255}, {94, 214, 0, 255}, {255, 180, 0, 255}, {255, 255, 255, 255}
local ROW_WIDTH, WIDEST_PRIZE = 330, 66
local FOOT = {0, 100}

local event, settings, levels, rewards
local content, countdown, shown_seconds

local function make_text(position, font, words, colour)
    local text = ui.make_text(position, font, words)
    ui.set_text_style(text, {colour = colour or WHITE})
    return text
end

local function make_scaled(position, sheet, cell, scale)
    local sprite = ui.make_sprite(position, sheet, cell)
    ui.set_scale(sprite, scale, scale)
    return sprite
end

-- Sheet, cell, scale, amount and its colour. Money is paid doubled, and times what special is running.
local function describe(reward)
    if reward.ZoderiVerur then
        local money = math.floor(reward.ZoderiVerur * 2 * profile.get_zoderiverur_multiplier())
        return "prize_sheet", "prize_money", 1.2, "$" .. money, GREEN
    elseif reward.Tokens then
        return "prize_sheet", "prize_token", 1.2, string.format("%d", reward.Tokens), ORANGE
    elseif reward.Agents and reward.Agents[1] then
        return "special_agent_hut_avatars_icons", ui.get_agent_avatar_icon(reward.Agents[1]), 1, "x" .. #reward.Agents
    elseif reward.Towers and reward.Towers[1] then
        return "basic_avatars", ui.get_tower_avatar_icon(reward.Towers[1]), 1, "x" .. #reward.Towers
    end
    return "shared_sheet", "monkey_reward_shared", 1, ""
end

local function make_prize(index, x, next_index)
    local sheet, cell, scale, amount, colour = describe(rewards[index])
    local prize = ui.make_empty({x, 4})
    if index == next_index then
        local flare = ui.make_compound({0, 0}, "Assets/JSON/UILayout/", "spinning_flare.json")
        animation.play_looping(flare)
        ui.add_child(prize, flare)
    end
    ui.add_child(prize, make_scaled({0, 0}, sheet, cell, scale))
    ui.add_child(prize, make_text({0, 24}, "oetztype_22_black_stroke", amount, colour))
    ui.add_child(prize, make_scaled({-11, 46}, settings.texture, settings.uiicon, 0.55))
    ui.add_child(prize, make_text({9, 46}, "oetztype_24_black_stroke", string.format("%d", levels[index])))
    if index < next_index then
        ui.add_child(prize, ui.make_sprite({14, -12}, "newshared", "prize_won_tick"))
    end
    return prize
end

local show

local function claim()
    local index = profile.get_collectible_reward_index()
    local running = special_events.find_active_event("pwar_collectible", time.server_now())
    if not running or running.id ~= event.id then
        return screen.kill()
    end
    special_events.give_collectible_reward(event.id, index)
    profile.set_collectible_reward_index(index + 1)
    profile.save()
    sfx.play("TAP")
    show()
end

local function make_foot(gathered, next_index)
    if next_index > math.min(#levels, #rewards) then
        return make_text(FOOT, "oetztype_24_black_stroke", loc.get_text("LOC_COLLECTION_DONE"), GOLD)
    elseif gathered < levels[next_index] then
        local missing = string.format(loc.get_text("LOC_COLLECTION_MISSING"), levels[next_index] - gathered)
        return make_text(FOOT, "oetztype_24_black_stroke", missing)
    end
    return ui.make_button("Claim", FOOT, "newshared", "newshared_button_wide", claim,
                          make_text({0, -1}, "oetztype_30_black_stroke", loc.get_text("LOC_COLLECTION_CLAIM")))
end

function show()
    ui.destroy_children(content)
    local gathered, next_index = profile.get_collectible_currency(), profile.get_collectible_reward_index()
    local display = settings.displayData or {}
    local noun = loc.get_text((gathered == 1 and display.valueDescIDSingle or display.valueDescIDMultiple) or "LOC_NULL")
    ui.add_child(content, ui.make_sprite({-70, -76}, settings.texture, settings.uiicon))
    ui.add_child(content, make_text({8, -76}, "oetztype_30_black_stroke", gathered .. " " .. noun, GOLD))

    local count = math.min(#levels, #rewards)
    local step = math.min(WIDEST_PRIZE, ROW_WIDTH / math.max(count, 1))
    for index = 1, count do
        ui.add_child(content, make_prize(index, (index - (count + 1) / 2) * step, next_index))
    end
    ui.add_child(content, make_foot(gathered, next_index))
end

function popup.on_init()
    event = special_events.find_active_event("pwar_collectible", time.server_now())
    settings = event and event.metadata.value
    if not (settings and settings.rewarddata and settings.texture and settings.uiicon) then
        return
    end
    levels, rewards = settings.rewarddata.reward_levels or {}, settings.rewarddata.rewards or {}
    for _, sheet in ipairs({settings.texture, "prize_sheet", "basic_avatars", "special_agent_hut_avatars_icons"}) do
        assets.use_texture(sheet)
    end

    ui.make_sprite({0, 0}, "newshared", "newshared_board_large")
    local title = loc.get_text((settings.displayData or {}).titleStringID or "LOC_NULL")
    ui.make_sprite({0, -134}, "newshared", "newshared_banner_green", make_text({0, -4}, "oetztype_30_black_stroke", title))
    ui.make_button("Close", {178, -126}, "newshared", "newshared_close", screen.kill)
    ui.make_button("Help", {-178, -126}, "newshared", "newshared_help", special_events.show_collectible_popup)
    countdown = make_text({0, -48}, "oetztype_22_black_stroke", "")
    content = ui.make_empty({0, 0})
    show()
end

function popup.on_update()
    local seconds = content and (event.end_time - time.server_now()) // 1000 or -1
    if seconds < 0 then
        screen.kill()
    elseif seconds ~= shown_seconds then
        shown_seconds = seconds
        ui.set_text(countdown, string.format(loc.get_text("LOC_COLLECTION_TIME"), loc.get_duration_display(seconds)))
    end
end

popup.on_back_button = screen.kill

return popup
