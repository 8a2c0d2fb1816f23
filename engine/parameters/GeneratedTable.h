#pragma once

#include <string>
#include <vector>

#include "engine/parameters/ParameterNamePool.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// A parameter table that is built row by row when the library is loaded, and is constant from then on. A
// parameter whose type changes at run time has a further row for each of its other types.
class GeneratedTable {
public:
    template <class Build>
    explicit GeneratedTable(Build build) {
        build(*this);
    }

    // Without a name, the key is shown.
    void add(const std::string& key, const std::string& name, const kxParameterType& type, float defaultValue,
             const char* description = nullptr) {
        const char* const storedKey = texts.intern(key);
        append({0, storedKey, 0, defaultValue, name.empty() ? storedKey : texts.intern(name), &type,
                description});
    }
    void addData(const char* key, uint32_t group) { append({0, key, group}); }
    // Another type for the row that was added last.
    void addVariant(const kxParameterType* type) {
        if (find(size() - 1, type)->type != type) variants.back().push_back(variant(rows.back(), type));
    }

    int32_t size() const { return int32_t(rows.size()); }
    const kxParameterInfo* data() const { return rows.data(); }
    bool hasVariants(int32_t index) const {
        return index >= 0 && index < size() && !variants[size_t(index)].empty();
    }
    // The parameter's row of this type, or else its first row.
    const kxParameterInfo* find(int32_t index, const kxParameterType* type) const {
        for (const kxParameterInfo& row : variants[size_t(index)])
            if (row.type == type) return &row;
        return &rows[size_t(index)];
    }

private:
    void append(kxParameterInfo row) {
        row.index = size();
        rows.push_back(row);
        variants.emplace_back();
    }

    ParameterNamePool texts;
    std::vector<kxParameterInfo> rows;
    std::vector<std::vector<kxParameterInfo>> variants;
};

}  // namespace Zel::H3M
