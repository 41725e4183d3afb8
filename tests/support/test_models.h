// Gives object types their models in tests that have no type tables to own them.
#pragma once

#include <string_view>
#include <vector>

#include "model/queries.h"

class TestModels {
public:
    TestModels() = default;
    ~TestModels() { Free(); }
    TestModels(const TestModels&) = delete;
    TestModels& operator=(const TestModels&) = delete;

    bool Load(int type, std::string_view file)  // false: there is no such model
    {
        const Handle model = LoadModelHandle(file);
        SetTypeModel(type, model);
        loaded_.push_back({type, model});
        return model != kNoHandle;
    }
    void Free()
    {
        for (const auto& [type, model] : loaded_) {
            SetTypeModel(type, kNoHandle);
            FreeHandle(model);
        }
        loaded_.clear();
    }

private:
    std::vector<std::pair<int, Handle>> loaded_;
};
