#pragma once

namespace Zel {

// Implemented by labels that edit a number, so that the editor's look can draw a box behind them.
class NumberBoxLabel {
public:
    virtual ~NumberBoxLabel() = default;
    virtual bool hasNumberBox() const = 0;
};

}  // namespace Zel
