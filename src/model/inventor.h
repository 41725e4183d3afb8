// Reads models as people write them: Open Inventor scenes in text form (".iv"). What comes out is
// the scene as it was written, with the standard values of all fields that it does not mention.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "model/model.h"

struct InventorValue {
    bool given = false;  // False means that the field has its standard value.
    std::string text;
    std::vector<std::int32_t> integers;  // A chosen word is kept as its position in the list.
    std::vector<float> reals;            // vectors and colours one after the other
};

struct InventorNode {
    NodeKind kind = NodeKind::Separator;
    std::string name;
    std::vector<InventorValue> values;  // one for each field of the kind, in the table's order
    std::vector<InventorNode> children;

    const InventorValue& Get(std::string_view field) const;
};

// Throws ModelError when the text is no such scene or breaks off.
std::vector<InventorNode> ParseInventorFile(std::string_view text);
