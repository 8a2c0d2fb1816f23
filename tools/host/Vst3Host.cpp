#include "tools/host/Vst3Host.h"

#include <dlfcn.h>
#include <pluginterfaces/base/ibstream.h>
#include <pluginterfaces/gui/iplugview.h>
#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivstmessage.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <poll.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <utility>

// Last, because of its macros.
#include <X11/Xlib.h>

using namespace Steinberg;
using namespace Steinberg::Vst;

namespace {

// What the host gives to the plug-in lives as long as the host: nothing is counted.
template <class... Interfaces>
struct Given : Interfaces... {
    virtual ~Given() = default;
    uint32 PLUGIN_API addRef() override { return 1; }
    uint32 PLUGIN_API release() override { return 1; }
    tresult PLUGIN_API queryInterface(const TUID, void** object) override {
        *object = nullptr;
        return kNoInterface;
    }
};

template <class Interface>
struct Release {
    void operator()(Interface* object) const { object->release(); }
};
template <class Interface>
using Owned = std::unique_ptr<Interface, Release<Interface>>;

template <class Interface>
Owned<Interface> query(FUnknown& object, const TUID id) {
    void* found = nullptr;
    if (object.queryInterface(id, &found) != kResultOk) throw std::runtime_error("an interface is missing");
    return Owned<Interface>(static_cast<Interface*>(found));
}

std::string textOf(const String128& text) {
    std::string result;
    for (const TChar* character = text; *character; ++character) result += char(*character);
    return result;
}

struct Stream final : Given<IBStream> {
    explicit Stream(Vst3Host::Bytes bytes = {}) : bytes(std::move(bytes)) {}

    tresult PLUGIN_API read(void* data, int32 size, int32* done) override {
        const int32 count = std::min(size, int32(bytes.size() - place));
        std::memcpy(data, bytes.data() + place, size_t(count));
        place += size_t(count);
        if (done) *done = count;
        return kResultOk;
    }
    tresult PLUGIN_API write(void* data, int32 size, int32* done) override {
        const char* const start = static_cast<const char*>(data);
        bytes.insert(bytes.end(), start, start + size);
        if (done) *done = size;
        return kResultOk;
    }
    tresult PLUGIN_API seek(int64 offset, int32, int64*) override {
        place = size_t(offset);
        return kResultOk;
    }
    tresult PLUGIN_API tell(int64* offset) override {
        *offset = int64(place);
        return kResultOk;
    }

    Vst3Host::Bytes bytes;
    size_t place = 0;
};

struct Queue final : Given<IParamValueQueue> {
    ParamID PLUGIN_API getParameterId() override { return id; }
    int32 PLUGIN_API getPointCount() override { return 1; }
    tresult PLUGIN_API getPoint(int32, int32& offset, ParamValue& present) override {
        offset = 0;
        present = value;
        return kResultOk;
    }
    tresult PLUGIN_API addPoint(int32, ParamValue newValue, int32&) override {
        value = newValue;
        return kResultOk;
    }

    ParamID id = 0;
    ParamValue value = 0.0;
};

struct Changes final : Given<IParameterChanges> {
    int32 PLUGIN_API getParameterCount() override { return int32(queues.size()); }
    IParamValueQueue* PLUGIN_API getParameterData(int32 index) override { return &queues[size_t(index)]; }
    IParamValueQueue* PLUGIN_API addParameterData(const ParamID& id, int32& index) override {
        const auto place = std::find_if(queues.begin(), queues.end(), [&](Queue& it) { return it.id == id; });
        index = int32(place - queues.begin());
        if (place == queues.end()) queues.emplace_back().id = id;
        return &queues[size_t(index)];
    }
    void set(ParamID id, ParamValue value) {
        int32 index = 0;
        addParameterData(id, index)->addPoint(0, value, index);
    }

    std::vector<Queue> queues;
};

struct Events final : Given<IEventList> {
    int32 PLUGIN_API getEventCount() override { return int32(events.size()); }
    tresult PLUGIN_API getEvent(int32 index, Event& event) override {
        event = events[size_t(index)];
        return kResultOk;
    }
    tresult PLUGIN_API addEvent(Event& event) override {
        events.push_back(event);
        return kResultOk;
    }

    std::vector<Event> events;
};

// The main loop, which all plug-ins of a DAW share.
struct RunLoop final : Given<Linux::IRunLoop> {
    tresult PLUGIN_API registerEventHandler(Linux::IEventHandler* handler, int file) override {
        handlers.emplace_back(handler, file);
        return kResultOk;
    }
    tresult PLUGIN_API unregisterEventHandler(Linux::IEventHandler* handler) override {
        std::erase_if(handlers, [handler](const auto& it) { return it.first == handler; });
        return kResultOk;
    }
    tresult PLUGIN_API registerTimer(Linux::ITimerHandler*, uint64) override { return kNotImplemented; }
    tresult PLUGIN_API unregisterTimer(Linux::ITimerHandler*) override { return kNotImplemented; }

    std::vector<std::pair<Linux::IEventHandler*, int>> handlers;
} runLoop;

}  // namespace

// What the plug-in calls: from the host's main thread while its editor is open, from one of its own before.
struct Vst3Host::Callbacks final : Given<IComponentHandler, IPlugFrame> {
    tresult PLUGIN_API queryInterface(const TUID id, void** object) override {
        const bool isRunLoop = FUnknownPrivate::iidEqual(id, Linux::IRunLoop_iid);
        *object = isRunLoop ? &runLoop : nullptr;
        return isRunLoop ? kResultOk : kNoInterface;
    }

    tresult PLUGIN_API beginEdit(ParamID) override { return kResultOk; }
    tresult PLUGIN_API performEdit(ParamID id, ParamValue value) override {
        set(id, value);
        return kResultOk;
    }
    tresult PLUGIN_API endEdit(ParamID) override { return kResultOk; }
    tresult PLUGIN_API restartComponent(int32 flags) override {
        if (std::this_thread::get_id() == openingThread) wasCalledWhileOpening = true;
        if (flags & kParamValuesChanged) readValues();
        return kResultOk;
    }

    tresult PLUGIN_API resizeView(IPlugView* view, ViewRect* size) override { return view->onSize(size); }

    void readValues() {
        const std::lock_guard lock(mutex);
        for (auto& [id, value] : known) value = controller->getParamNormalized(id);
    }
    void set(ParamID id, ParamValue value) {
        const std::lock_guard lock(mutex);
        known[id] = value;
        toPlugin.set(id, value);
    }
    Changes takeChanges() {
        const std::lock_guard lock(mutex);
        return std::exchange(toPlugin, {});
    }

    std::mutex mutex;
    Changes toPlugin;                     // with the next block
    std::map<ParamID, ParamValue> known;  // what the host's controls show
    IEditController* controller = nullptr;
    std::atomic<std::thread::id> openingThread{};
    bool wasCalledWhileOpening = false;
};

struct Vst3Host::Plugin {
    Owned<IComponent> component;
    Owned<IAudioProcessor> processor;
    Owned<IEditController> controller;
    Owned<IConnectionPoint> connections[2];  // of both
    Owned<IPlugView> view;
    ParamID programParameter = kNoParamId;

    ProcessSetup setup{kRealtime, kSample32, 0, 48000.0};
    Events events;
    std::vector<float> sound[2];
    Display* display = nullptr;
    Window window = 0;
};

Vst3Host::Vst3Host(int blockSize)
    : blockSize(blockSize), callbacks(std::make_unique<Callbacks>()), plugin(std::make_unique<Plugin>()) {
    void* const code = ::dlopen(KYT9_VST3, RTLD_NOW | RTLD_LOCAL);
    if (!code) throw std::runtime_error(::dlerror());
    const auto enter = reinterpret_cast<bool (*)(void*)>(::dlsym(code, "ModuleEntry"));
    const auto getFactory = reinterpret_cast<IPluginFactory* (*)()>(::dlsym(code, "GetPluginFactory"));
    if (!enter || !getFactory || !enter(code)) throw std::runtime_error("no VST3 plug-in");
    const Owned<IPluginFactory> factory(getFactory());

    const auto make = [&]<class Interface>(Owned<Interface>& made, const char* classId, const TUID id) {
        void* object = nullptr;
        if (factory->createInstance(classId, id, &object) != kResultOk)
            throw std::runtime_error("no instance");
        made.reset(static_cast<Interface*>(object));
        made->initialize(nullptr);
    };
    PClassInfo info{};
    for (int32 i = 0; i < factory->countClasses(); ++i)
        if (factory->getClassInfo(i, &info) == kResultOk && !std::strcmp(info.category, kVstAudioEffectClass))
            break;
    make(plugin->component, info.cid, IComponent_iid);
    TUID controllerClass;
    plugin->component->getControllerClassId(controllerClass);
    make(plugin->controller, controllerClass, IEditController_iid);
    callbacks->controller = plugin->controller.get();
    plugin->controller->setComponentHandler(callbacks.get());
    auto& [one, other] = plugin->connections;
    one = query<IConnectionPoint>(*plugin->component, IConnectionPoint_iid);
    other = query<IConnectionPoint>(*plugin->controller, IConnectionPoint_iid);
    one->connect(other.get());
    other->connect(one.get());
    plugin->processor = query<IAudioProcessor>(*plugin->component, IAudioProcessor_iid);

    for (int32 i = 0; i < plugin->controller->getParameterCount(); ++i) {
        ParameterInfo parameter{};
        plugin->controller->getParameterInfo(i, parameter);
        if (parameter.flags & ParameterInfo::kIsProgramChange) plugin->programParameter = parameter.id;
        callbacks->known[parameter.id] = plugin->controller->getParamNormalized(parameter.id);
    }

    plugin->component->activateBus(kAudio, kOutput, 0, true);
    plugin->component->activateBus(kEvent, kInput, 0, true);
    plugin->setup.maxSamplesPerBlock = blockSize;
    setOffline(false);
}

Vst3Host::~Vst3Host() {
    closeEditor();
    plugin->processor->setProcessing(false);
    plugin->component->setActive(false);
    auto& [one, other] = plugin->connections;
    one->disconnect(other.get());
    other->disconnect(one.get());
    one.reset();
    other.reset();
    plugin->controller->terminate();
    plugin->component->terminate();
}

void Vst3Host::chooseProgram(int index) {
    set(plugin->programParameter,
        plugin->controller->plainParamToNormalized(plugin->programParameter, index));
}

uint32_t Vst3Host::find(const std::string& name) const {
    for (int32 i = 0; i < plugin->controller->getParameterCount(); ++i) {
        ParameterInfo parameter{};
        plugin->controller->getParameterInfo(i, parameter);
        if (textOf(parameter.title) == name) return parameter.id;
    }
    throw std::runtime_error("no parameter " + name);
}

double Vst3Host::get(uint32_t parameter) const {
    const std::lock_guard lock(callbacks->mutex);
    return callbacks->known[parameter];
}

void Vst3Host::set(uint32_t parameter, double value) {
    plugin->controller->setParamNormalized(parameter, value);
    automate(parameter, value);
}

void Vst3Host::automate(uint32_t parameter, double value) {
    callbacks->set(parameter, value);
}

void Vst3Host::note(int key, float velocity, int offset) {
    Event event{};
    event.sampleOffset = offset;
    event.type = velocity > 0.0f ? Event::kNoteOnEvent : Event::kNoteOffEvent;
    if (velocity > 0.0f)
        event.noteOn = {0, int16(key), 0.0f, velocity, 0, -1};
    else
        event.noteOff = {0, int16(key), 0.0f, -1, 0.0f};
    plugin->events.addEvent(event);
}

void Vst3Host::setOffline(bool isOffline) {
    plugin->processor->setProcessing(false);
    plugin->component->setActive(false);
    plugin->setup.processMode = isOffline ? kOffline : kRealtime;
    plugin->processor->setupProcessing(plugin->setup);
    plugin->component->setActive(true);
    plugin->processor->setProcessing(true);
}

const std::vector<float>& Vst3Host::play() {
    Changes changes = callbacks->takeChanges();
    float* channels[2];
    for (int channel = 0; channel < 2; ++channel) {
        plugin->sound[channel].assign(size_t(blockSize), 0.0f);
        channels[channel] = plugin->sound[channel].data();
    }
    AudioBusBuffers output;
    output.numChannels = 2;
    output.channelBuffers32 = channels;
    ProcessData data;
    data.processMode = plugin->setup.processMode;
    data.symbolicSampleSize = kSample32;
    data.numSamples = blockSize;
    data.numOutputs = 1;
    data.outputs = &output;
    data.inputParameterChanges = &changes;
    data.inputEvents = &plugin->events;
    plugin->processor->process(data);
    plugin->events.events.clear();
    return plugin->sound[0];
}

Vst3Host::Bytes Vst3Host::save() const {
    Stream stream;
    plugin->component->getState(&stream);
    return stream.bytes;
}

void Vst3Host::open(const Bytes& song) {
    Stream forComponent(song), forController(song);
    callbacks->openingThread = std::this_thread::get_id();
    plugin->component->setState(&forComponent);
    plugin->controller->setComponentState(&forController);
    callbacks->openingThread = std::thread::id();
    if (callbacks->wasCalledWhileOpening) throw std::runtime_error("a DAW would hang");
}

void Vst3Host::openEditor() {
    plugin->display = XOpenDisplay(nullptr);
    if (!plugin->display) throw std::runtime_error("no display");
    plugin->view.reset(plugin->controller->createView(ViewType::kEditor));
    ViewRect size;
    if (!plugin->view || plugin->view->getSize(&size) != kResultOk) throw std::runtime_error("no editor");
    const Window root = DefaultRootWindow(plugin->display);
    plugin->window = XCreateSimpleWindow(plugin->display, root, 0, 0, unsigned(size.getWidth()),
                                         unsigned(size.getHeight()), 0, 0, 0);
    XStoreName(plugin->display, plugin->window, "Host");
    XMapRaised(plugin->display, plugin->window);
    XSync(plugin->display, False);
    plugin->view->setFrame(callbacks.get());
    // NOLINTNEXTLINE(performance-no-int-to-ptr): the standard hands over the window's number like this.
    plugin->view->attached(reinterpret_cast<void*>(plugin->window), kPlatformTypeX11EmbedWindowID);
}

std::pair<int, int> Vst3Host::getEditorPlace() const {
    int x = 0, y = 0;
    Window child = 0;
    XTranslateCoordinates(plugin->display, plugin->window, DefaultRootWindow(plugin->display), 0, 0, &x, &y,
                          &child);
    return {x, y};
}

void Vst3Host::closeEditor() {
    if (!plugin->view) return;
    plugin->view->removed();
    plugin->view->setFrame(nullptr);
    plugin->view.reset();
    XDestroyWindow(plugin->display, plugin->window);
    XCloseDisplay(plugin->display);
}

void Vst3Host::run(int milliseconds) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
    for (; Clock::now() < end; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        const auto handlers = runLoop.handlers;  // they may change meanwhile
        for (const auto& [handler, file] : handlers) {
            pollfd state{file, POLLIN, 0};
            if (::poll(&state, 1, 0) > 0) handler->onFDIsSet(file);
        }
    }
}
