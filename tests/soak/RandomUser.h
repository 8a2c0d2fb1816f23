#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <memory>
#include <random>

// Opens a plug-in's editor in a window and works it at random: clicks, drags, types numbers and chooses from
// lists. It leaves the toolbar's menu alone, which opens file choosers. Message thread.
class RandomUser {
public:
    RandomUser(juce::AudioProcessor& plugin, uint32_t seed) : plugin(plugin), random(seed) {}
    ~RandomUser() { closeEditor(); }

    void act() {
        if (!editor) return openEditor();
        if (below(400) == 0) return closeEditor();  // also in the middle of a drag, or with a list open
        if (juce::Component* list = juce::Component::getCurrentlyModalComponent()) return type(*list);
        if (isPressed) {
            isPressed = below(4) > 0;
            return moveTo(pointer.translated(float(below(81) - 40), float(below(81) - 40)));
        }
        moveTo({float(50 + below(editor->getWidth() - 50)), float(below(editor->getHeight()))});
        for (int clicks = below(3); clicks > 0; --clicks) click();
        isPressed = !juce::Component::getCurrentlyModalComponent();
        moveTo(pointer);
    }

    void closeEditor() {
        juce::PopupMenu::dismissAllActiveMenus();
        editor.reset();
        isPressed = false;
    }

private:
    int below(int count) { return int(random() % uint32_t(count)); }

    void openEditor() {
        editor.reset(plugin.createEditorIfNeeded());
        editor->addToDesktop(0);
        editor->setVisible(true);
    }

    void moveTo(juce::Point<float> point) {
        pointer = point;
        const juce::ModifierKeys buttons(isPressed ? juce::ModifierKeys::leftButtonModifier : 0);
        editor->getPeer()->handleMouseEvent(juce::MouseInputSource::InputSourceType::mouse, pointer, buttons,
                                            0.0f, 0.0f, juce::Time::currentTimeMillis());
    }

    void click() {
        for (const bool isDown : {true, false}) {
            isPressed = isDown;
            moveTo(pointer);
        }
    }

    // Into a list, or into a number that is being edited.
    void type(juce::Component& modal) {
        const int keys[] = {juce::KeyPress::downKey, juce::KeyPress::upKey, juce::KeyPress::returnKey,
                            '1' + below(9)};
        const int key = keys[below(4)];
        modal.getPeer()->handleKeyPress(
            juce::KeyPress(key, {}, key >= '1' && key <= '9' ? juce::juce_wchar(key) : 0));
        if (below(20) == 0 && juce::Component::getCurrentlyModalComponent() == &modal)
            modal.exitModalState(0);
    }

    juce::AudioProcessor& plugin;
    std::mt19937 random;
    std::unique_ptr<juce::AudioProcessorEditor> editor;
    juce::Point<float> pointer;
    bool isPressed = false;
};
