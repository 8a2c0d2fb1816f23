#include "ui/touch/keyboards/TouchAlphaNumericKeyboard.h"

#include <algorithm>
#include <string_view>

namespace Zel {

namespace {

// What the keys type on each page, in the order of the layout. The letter pages don't have the last key.
constexpr std::u32string_view keycapTable[keycapPageCount] = {
    U"qwertyuiopasdfghjklzxcvbnm,.",
    U"QWERTYUIOPASDFGHJKLZXCVBNM,.",
    U"1234567890@#$_&-+()/*\"':;!?,.",
    U"~`|·√π÷×¶∆£€¥¢^°={}\\%©®™—[]<>",
};
constexpr size_t characterKeyCount = 29;

struct KeycapLabel {
    juce::String text;  // empty on a page without this key
    bool enabled = false;
};
using KeycapLabels = std::array<KeycapLabel, keycapPageCount>;

}  // namespace

// A key that shows only its background, as the space bar and backspace do.
class TouchAlphaNumericKeyboard::Keycap : public BasicButtonBase {
public:
    Keycap(const juce::String& name, KeycapKind kind, const KeycapPageState& state)
        : BasicButtonBase(name), kind(kind), state(state) {
        setMouseClickGrabsKeyboardFocus(false);
        getTouchTarget()->setMouseClickGrabsKeyboardFocus(false);
    }

    virtual void pageChanged() {
        setDown(false);
        repaint();
    }

protected:
    void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) final {
        look.drawKeycapBackground(area, g, isDown(), kind);
        paintLabel(g, look, area);
    }
    virtual void paintLabel(juce::Graphics&, TouchLookAndFeel&, juce::Rectangle<float>) {}

    const KeycapKind kind;
    const KeycapPageState& state;
};

class TouchAlphaNumericKeyboard::AlphaNumericKeycap final : public Keycap {
public:
    AlphaNumericKeycap(size_t position, const KeycapPageState& state)
        : Keycap({}, KeycapKind::Character, state) {
        for (size_t page = 0; page < keycapPageCount; ++page)
            if (position < keycapTable[page].size())
                labels[page] = {juce::String::charToString(juce::juce_wchar(keycapTable[page][position])),
                                true};
    }

    void allowOnly(const juce::String& allowed) {
        for (auto& [text, enabled] : labels)
            enabled = text.isNotEmpty() && (allowed.isEmpty() || allowed.contains(text));
    }
    // Every page has "," or ".", so they are no reason to show one.
    bool makesPageUseful(size_t page) const {
        return labels[page].enabled && !labels[page].text.containsAnyOf(",.");
    }

    void pageChanged() override {
        setName(labelForPage().text);
        setEnabled(labelForPage().enabled);
        setVisible(labelForPage().text.isNotEmpty());
        Keycap::pageChanged();
    }

private:
    const KeycapLabel& labelForPage() const { return labels[size_t(state.page.get())]; }

    void handleClick() override { clicked.emit(juce::String(labelForPage().text)); }
    void paintLabel(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawKeycapText(area, g, labelForPage().text, labelForPage().enabled, kind);
    }

    KeycapLabels labels;
};

class TouchAlphaNumericKeyboard::AltKeycap final : public Keycap {
public:
    explicit AltKeycap(const KeycapPageState& state) : Keycap("Alternate", KeycapKind::Alternate, state) {}

private:
    void paintLabel(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawKeycapText(area, g, state.isOnSymbolPage() ? "ABCD" : "#123", isEnabled(), kind);
    }
};

// An arrow on the letter pages, and a page counter on the symbol pages.
class TouchAlphaNumericKeyboard::ShiftKeycap final : public Keycap {
public:
    explicit ShiftKeycap(const KeycapPageState& state) : Keycap("Shift", KeycapKind::Shift, state) {}

private:
    void paintLabel(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        if (state.isOnSymbolPage()) return look.drawKeycapText(area, g, getPageCounter(), isEnabled(), kind);
        look.drawShiftSymbol(getLocalBounds(), g, isEnabled(), state.getShiftState() != ShiftState::Off,
                             state.getShiftState() == ShiftState::Locked);
    }

    juce::String getPageCounter() const {
        const int count =
            int(state.isAvailable(KeycapPages::Symbols)) + int(state.isAvailable(KeycapPages::MoreSymbols));
        const int number = count == 1 || state.page.get() == KeycapPages::Symbols ? 1 : 2;
        return juce::String(number) + "/" + juce::String(count);
    }
};

class TouchAlphaNumericKeyboard::DoItKeycap final : public Keycap {
public:
    explicit DoItKeycap(const KeycapPageState& state) : Keycap("DO IT", KeycapKind::DoIt, state) {}

private:
    void paintLabel(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawKeycapText(area, g, getName(), true, kind);
    }
};

TouchAlphaNumericKeyboard::TouchAlphaNumericKeyboard()
    : altKey(std::make_unique<AltKeycap>(state)),
      shiftKey(std::make_unique<ShiftKeycap>(state)),
      spaceKey(std::make_unique<Keycap>("Space", KeycapKind::Space, state)),
      backspaceKey(std::make_unique<Keycap>("Backspace", KeycapKind::Backspace, state)),
      doItKey(std::make_unique<DoItKeycap>(state)) {
    setMouseClickGrabsKeyboardFocus(false);
    for (auto* key : {&altKey, &shiftKey, &spaceKey, &backspaceKey, &doItKey}) (*key)->addTo(*this);
    altKey->clicked.connect(this, [this] { state.tapAlternate(); });
    shiftKey->clicked.connect(this, &TouchAlphaNumericKeyboard::shiftClicked);
    spaceKey->clicked.connect(this, [this] { characterClicked(" "); });
    backspaceKey->clicked.connect(this, &TouchKeyboard::pressBackspace);
    doItKey->clicked.connect(this, &TouchKeyboard::pressDoIt);
    createKeycaps();
    state.page.connectAndCall(this, &TouchAlphaNumericKeyboard::pageChanged);
}

TouchAlphaNumericKeyboard::~TouchAlphaNumericKeyboard() = default;

void TouchAlphaNumericKeyboard::createKeycaps() {
    for (size_t position = 0; position < characterKeyCount; ++position) {
        auto& key = characterKeys.emplace_back(std::make_unique<AlphaNumericKeycap>(position, state));
        key->addTo(*this);
        key->clicked.connect(this, &TouchAlphaNumericKeyboard::characterClicked);
    }
}

void TouchAlphaNumericKeyboard::characterClicked(const juce::String& text) {
    if (state.getShiftState() == ShiftState::Once) state.setShift(ShiftState::Off);
    typeCharacter(text[0]);
}

void TouchAlphaNumericKeyboard::shiftClicked() {
    state.tapShift(KeycapPageState::Clock::now());
    shiftKey->repaint();  // caps lock comes without a change of page
}

void TouchAlphaNumericKeyboard::setAllowedCharacters(const juce::String& allowed) {
    for (auto& key : characterKeys) key->allowOnly(allowed);
    for (size_t page = 0; page < keycapPageCount; ++page) {
        const auto isUseful = [page](const auto& key) { return key->makesPageUseful(page); };
        state.setAvailable(KeycapPages(page), std::ranges::any_of(characterKeys, isUseful));
    }
    pageChanged();
}

void TouchAlphaNumericKeyboard::pageChanged() {
    for (auto& key : characterKeys) key->pageChanged();
    for (auto* key : {&altKey, &shiftKey, &spaceKey, &backspaceKey, &doItKey}) (*key)->pageChanged();
    altKey->setEnabled(state.getAlternatePage().has_value());
    shiftKey->setEnabled(state.canShift());
    resized();
}

void TouchAlphaNumericKeyboard::paint(juce::Graphics& g) {
    if (auto* look = findTouchLook(*this))
        look->drawAlphaNumericKeyboardBackground(getLocalBounds().toFloat(), g);
}

void TouchAlphaNumericKeyboard::resized() {
    const int keyWidth = (getWidth() - 40) / 10, wideWidth = keyWidth * 3 / 2,
              rowHeight = (getHeight() - 20) / 4;
    const bool showsAllKeys = keycapTable[size_t(state.page.get())].size() == characterKeyCount;

    juce::Point<int> next;
    auto nextCharacterKey = characterKeys.begin();
    const auto startRow = [&](int row, int indent = 0) { next = {20 + indent, 10 + row * rowHeight}; };
    const auto place = [&](Keycap& key, int width) {
        const juce::Rectangle<int> cell(next.x, next.y, width, rowHeight);
        key.setCell(cell);
        key.setBounds(cell.reduced(6));
        next.x += width;
    };
    const auto placeCharacters = [&](int count) {
        for (int i = 0; i < count; ++i) place(**nextCharacterKey++, keyWidth);
    };

    startRow(0);
    placeCharacters(10);
    startRow(1, showsAllKeys ? 0 : keyWidth / 2);
    placeCharacters(showsAllKeys ? 10 : 9);
    startRow(2);
    place(*shiftKey, wideWidth);
    placeCharacters(7);
    place(*backspaceKey, wideWidth);
    startRow(3);
    place(*altKey, wideWidth);
    placeCharacters(1);
    place(*spaceKey, 5 * keyWidth);
    placeCharacters(1);
    place(*doItKey, wideWidth);
}

}  // namespace Zel
