#pragma once

namespace Zel {

// How the editor's looks draw a combo box. Page files name these too.
enum class ComboBoxStyle { standard, simple, outlined };

}  // namespace Zel
