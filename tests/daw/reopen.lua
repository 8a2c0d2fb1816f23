-- Opens the song and saves it again.
AudioEngine:set_backend("None (Dummy)", "", "")
load_session(arg[1], "song")
sleep(0.6)
Session:save_state("", false, false, false)
collectgarbage()
close_session()
