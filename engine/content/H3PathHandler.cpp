#include "engine/content/H3PathHandler.h"

#include <atomic>

namespace Zel::H3M {

namespace {
std::unique_ptr<H3PathHandler> createDefault() {
    return std::make_unique<DefaultH3PathHandler>();
}

std::atomic<PathHandlerFactory> pathHandlerFactory = createDefault;
}  // namespace

std::unique_ptr<H3PathHandler> createH3PathHandler() {
    return pathHandlerFactory.load(std::memory_order_relaxed)();
}

void setPathHandlerFactory(PathHandlerFactory factory) {
    pathHandlerFactory.store(factory ? factory : createDefault, std::memory_order_relaxed);
}

}  // namespace Zel::H3M
