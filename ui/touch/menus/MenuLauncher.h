#pragma once

#include <memory>

#include "ui/values/Menu.h"

namespace Zel {

// How a combo box asks its owner to show its menu. The owner reports the outcome through Menu::callback.
class MenuLauncher {
public:
    virtual ~MenuLauncher() = default;

    virtual void openMenu(std::shared_ptr<Menu> menu) = 0;
    virtual void closeMenu() = 0;
};

// For owners whose menus are opened in another way.
class NullMenuLauncher : public MenuLauncher {
public:
    void openMenu(std::shared_ptr<Menu>) override {}
    void closeMenu() override {}
};

}  // namespace Zel
