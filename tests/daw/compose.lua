-- Saves a song of 20 tracks. Track n plays program n, with its first macro at n / 21 and one slot value at 0.4.
local trackCount = 20
local macro1, master1Value5 = 0, 198

AudioEngine:set_backend("None (Dummy)", "", "")
create_session(arg[1], "song", 48000)

local synth = ARDOUR.LuaAPI.new_plugin_info("Kyt-9", ARDOUR.PluginType.VST3)
local midi, stereo = ARDOUR.ChanCount(ARDOUR.DataType("midi"), 1), ARDOUR.ChanCount(ARDOUR.DataType("audio"), 2)
local inserts = {}
for n = 1, trackCount do
    local tracks = Session:new_midi_track(midi, stereo, true, synth, nil, nil, 1, "Track " .. n .. ".",
                                          ARDOUR.PresentationInfo.max_order, ARDOUR.TrackMode.Normal, true)
    inserts[n] = tracks:front():nth_plugin(0):to_insert()
end
sleep(1)

for n, insert in ipairs(inserts) do
    local plugin = insert:plugin(0)
    plugin:load_preset(plugin:preset_by_uri(string.format("VST3-P:%s:%04d", plugin:unique_id(), n)))
end
sleep(2)

local function set(insert, index, value)
    local parameter = Evoral.Parameter(ARDOUR.AutomationType.PluginAutomation, 0, index)
    insert:to_automatable():automation_control(parameter, false):set_value(value, PBD.GroupControlDisposition.NoGroup)
end
for n, insert in ipairs(inserts) do
    set(insert, macro1, n / (trackCount + 1))
    set(insert, master1Value5, 0.4)
end
sleep(1)

Session:save_state("", false, false, false)
inserts = nil
collectgarbage()
close_session()
