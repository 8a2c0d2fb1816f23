#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Loads the built VST3 bundle through the standard's own interfaces, with nothing between it and the plug-in,
// and does what DAWs do: it keeps the values that the plug-in reports, sends them back with the next block,
// and lists the programs once. One thread at a time; what is sent reaches the plug-in with the next block.
class Vst3Host {
public:
    using Bytes = std::vector<char>;

    explicit Vst3Host(int blockSize = 256);
    ~Vst3Host();

    void chooseProgram(int index);

    uint32_t find(const std::string& parameter) const;  // by its name; throws when there is none
    double get(uint32_t parameter) const;               // what the host's control shows
    void set(uint32_t parameter, double value);
    void automate(uint32_t parameter, double value);  // only the next block brings it

    void note(int key, float velocity, int offset = 0);  // 0 ends it
    void setOffline(bool isOffline);
    const std::vector<float>& play();  // a block; returns its left channel

    Bytes save() const;
    // Throws if the plug-in calls back meanwhile: some DAWs hold a lock then, and would hang.
    void open(const Bytes& song);

    void openEditor();                           // in a window of the host
    std::pair<int, int> getEditorPlace() const;  // of its upper left corner on the screen
    void closeEditor();
    // Serves the plug-in's events and timers while its editor is open, as the main loop of a DAW does.
    // Otherwise the plug-in has a thread of its own for them, and this only waits.
    void run(int milliseconds);

private:
    struct Callbacks;
    struct Plugin;

    const int blockSize;
    const std::unique_ptr<Callbacks> callbacks;
    const std::unique_ptr<Plugin> plugin;
};
