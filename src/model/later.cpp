// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "model/model.h"

[[gnu::weak]] std::unique_ptr<Model> LoadModel(std::string_view)
{
    return {};
}
