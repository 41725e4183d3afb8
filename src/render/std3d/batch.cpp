// Batches of triangles, written as a buffer of instructions for the device.
#include <algorithm>
#include <cstring>

#include "render/std3d/std3d_state.h"

using platform::Instruction;
using platform::Opcode;
using platform::RenderState;
using platform::StateRecord;

namespace {

// A state follows some of the render flags. It is sent at the start, and again with its whole group
// when one of the group's flags changes.
struct StateRule {
    // std3D_SetRenderFlags finds a group as a run of neighbours, so the rules of one group have to
    // stand together in kStates.
    std::uint32_t group;  // flags; 0: it never changes
    RenderState state;
    std::uint32_t flags;
    std::uint32_t set, clear;  // the state's value with any of these flags, and without
};

using namespace render_flag;
constexpr std::uint32_t kBlends = kBlend | kBlendTexture, kDepth = kDepthTest | kDepthWrite,
                        kFilters = kFilterLarge | kFilterSmall;
// FollowRule replaces it with what std3d holds: the depth function for ZFunction, else the
// stippled alpha. A further state with this mark needs a case of its own there.
constexpr std::uint32_t kOwn = ~0u;  // the device's own value
// The device's codes for what its states are set to.
constexpr std::uint32_t kModulate = 2, kModulateAlpha = 4, kByOne = 2, kByZero = 1,
                        kBySourceAlpha = 5, kByOtherAlpha = 6, kGouraud = 2, kSolid = 3,
                        kNoCulling = 1;

constexpr StateRule kStates[] = {
    {0, RenderState::TexturePerspective, kPerspective, 1, 0},
    {0, RenderState::Subpixel, kSubpixel, 1, 0},
    {0, RenderState::SubpixelX, kSubpixelX, 1, 0},
    {0, RenderState::WrapU, 0, 0, 0},
    {0, RenderState::WrapV, 0, 0, 0},
    {0, RenderState::AlphaTestEnable, 0, 0, 1},
    {0, RenderState::AlphaFunction, 0, 0, platform::kNotEqual},
    {0, RenderState::StippledAlpha, 0, 0, kOwn},
    {0, RenderState::ShadeMode, 0, 0, kGouraud},
    {0, RenderState::SpecularEnable, kSpecular, 1, 0},
    {0, RenderState::FogEnable, kFog, 1, 0},
    {0, RenderState::FillMode, 0, 0, kSolid},
    {0, RenderState::DitherEnable, kDither, 1, 0},
    {0, RenderState::Antialias, kAntialias, 1, 0},
    {0, RenderState::ZEnable, 0, 0, 1},
    {0, RenderState::CullMode, 0, 0, kNoCulling},
    {kColored, RenderState::MonoEnable, kColored, 0, 1},
    {kBlends, RenderState::SourceBlend, kBlends, kBySourceAlpha, kByOne},
    {kBlends, RenderState::DestinationBlend, kBlends, kByOtherAlpha, kByZero},
    {kBlends, RenderState::TextureMapBlend, kBlendTexture, kModulateAlpha, kModulate},
    {kBlends, RenderState::AlphaBlendEnable, kBlends, 1, 0},
    {kDepth, RenderState::ZFunction, kDepthTest, kOwn, platform::kAlways},
    {kDepth, RenderState::ZWriteEnable, kDepthWrite, 1, 0},
    {kFilters, RenderState::TextureMag, kFilterLarge, platform::kLinear, platform::kNearest},
    {kFilters, RenderState::TextureMin, kFilterSmall, platform::kLinear, platform::kNearest},
};

// Fog is black, and begins and ends at 0. Switching it off sends only the first of these.
constexpr std::uint32_t kLinearFog = 3;
constexpr StateRule kFogStates[] = {
    {kFog, RenderState::FogEnable, kFog, 1, 0},
    {kFog, RenderState::FogColor, kFog, 0, 0},
    {kFog, RenderState::FogTableMode, kFog, kLinearFog, 0},
    {kFog, RenderState::FogTableStart, kFog, 0, 0},
    {kFog, RenderState::FogTableEnd, kFog, 0, 0},
};

StateRecord FollowRule(const StateRule& rule, std::uint32_t flags)
{
    // One of the rule's flags is enough. With kBlendTexture alone, all states of kBlends get their
    // set values; with kBlend alone they do too, except TextureMapBlend, which gets kModulate.
    const std::uint32_t value = flags & rule.flags ? rule.set : rule.clear;
    if (value != kOwn) return {rule.state, value};
    if (rule.state == RenderState::ZFunction) return {rule.state, std3d.depth_function};
    return {rule.state, std3d.caps.stippled_alpha};
}

// ---- Writing

template <class Record>
void Write(const Record& record)
{
    // Nothing here checks for room: the batch limits and the test in std3D_AddTriangles have to
    // see to it. Copying bytes also frees the position from any alignment.
    std::memcpy(std3d.buffer.data() + std3d.written, &record, sizeof record);
    std3d.written += sizeof record;
}

template <class Record>
Instruction MakeInstruction(Opcode code, std::size_t count)
{
    return {code, sizeof(Record), static_cast<std::uint16_t>(count)};
}

void WriteStates(std::span<const StateRule> rules, std::uint32_t flags)
{
    Write(MakeInstruction<StateRecord>(Opcode::States, rules.size()));
    for (const StateRule& rule : rules) Write(FollowRule(rule, flags));
}

// Sends only the groups that differ from the flags sent last, which carry over from one batch to
// the next. A change of kDepthWrite alone sends both states of kDepth in one instruction. Flags
// that are in no group, such as kDither, have no effect after the start.
void std3D_SetRenderFlags(std::uint32_t flags)
{
    const std::uint32_t changed = flags ^ std3d.render_flags;
    for (auto rule = std::begin(kStates); rule != std::end(kStates);) {
        const auto end = std::find_if(rule, std::end(kStates),
                                      [&](const StateRule& r) { return r.group != rule->group; });
        if (changed & rule->group) WriteStates({rule, end}, flags);
        rule = end;
    }
    if (changed & kFog)
        WriteStates(std::span(kFogStates).first(flags & kFog ? std::size(kFogStates) : 1), flags);
    std3d.render_flags = flags;
}

void SetTexture(const TextureCacheEntry* texture)
{
    const std::uint32_t handle = texture ? texture->handle : 0;
    // After std3D_StartBatch no handle is remembered, not even 0, so the first triangles of a
    // batch always name their texture.
    if (std3d.texture == handle) return;
    std3d.texture = handle;
    Write(MakeInstruction<StateRecord>(Opcode::States, 1));
    Write(StateRecord{RenderState::TextureHandle, handle});
}

// ---- Room

constexpr std::size_t kStateBytes = sizeof(Instruction) + sizeof(StateRecord);
// Nine rules belong to a group. With the 5 fog states and the texture, 15 states are counted, each
// with an instruction of its own, although a group shares one; the estimate thus errs on the large
// side.
constexpr auto kChangingStates = static_cast<std::size_t>(
    std::ranges::count_if(kStates, [](const StateRule& rule) { return rule.group != 0; }));
// What a triangle takes when all states and the texture change before it.
constexpr std::size_t kLargestTriangle =
    (kChangingStates + std::size(kFogStates) + 1) * kStateBytes + sizeof(Instruction) +
    sizeof(platform::TriangleRecord);
// What every batch has: the instruction for its vertices, and the exit.
constexpr std::size_t kAlwaysThere = 2 * sizeof(Instruction) + sizeof(platform::VerticesRecord);

std::size_t CountVertices()
{
    return std3d.first_instruction / sizeof(platform::Vertex3D);
}

}  // namespace

// Sends every state of kStates in a batch without vertices. It has to run before the first
// triangles: the rules without a group are sent nowhere else, and std3D_SetRenderFlags compares
// with the flags noted here.
void std3D_InitRenderState()
{
    constexpr std::uint32_t kUsual =
        kPerspective | kDither | kSubpixel | kSubpixelX | kFilters | kDepth;
    std3d.written = std3d.first_instruction = 0;
    WriteStates(kStates, kUsual);
    std3d.render_flags = kUsual;
    std3D_FlushBatch();
}

BatchLimits std3D_GetBatchLimits()
{
    constexpr std::size_t kMostVertices = 512;
    const std::size_t offered = std3d.caps.most_vertices ? std3d.caps.most_vertices : kMostVertices;
    const std::size_t size = std3d.buffer.size(), vertex = sizeof(platform::Vertex3D);
    const std::size_t half_full = size / 2 / vertex;  // leaves room for the triangles
    const std::size_t vertices = std::min({offered, kMostVertices, half_full});
    // What the vertices leave is shared out at the size of the largest triangle, so that many fit
    // whatever states they need.
    return {vertices, (size - vertices * vertex - kAlwaysThere) / kLargestTriangle};
}

// A batch is made in this order: std3D_StartBatch, std3D_AddVertices, std3D_StartTriangles,
// std3D_AddTriangles, std3D_FlushBatch. Vertices and triangles may each come in several calls, but
// all vertices have to be there before std3D_StartTriangles, which writes down their final count.
void std3D_StartBatch()
{
    ++std3d.batch_number;
    std3d.written = std3d.first_instruction = 0;
    std3d.texture.reset();
}

bool std3D_AddVertices(std::span<const platform::Vertex3D> vertices)
{
    // When they don't fit, nothing is copied and the batch stays as it was.
    if (CountVertices() + vertices.size() > std3D_GetBatchLimits().vertices) return false;
    std::memcpy(std3d.buffer.data() + std3d.written, vertices.data(), vertices.size_bytes());
    std3d.written += vertices.size_bytes();
    std3d.first_instruction = std3d.written;
    return true;
}

void std3D_StartTriangles()
{
    Write(MakeInstruction<platform::VerticesRecord>(Opcode::Vertices, 1));
    Write(platform::VerticesRecord{.count = static_cast<std::uint32_t>(CountVertices())});
}

bool std3D_AddTriangles(std::span<const Std3DTriangle> triangles)
{
    // One instruction is kept free for the exit that std3D_FlushBatch writes.
    const std::size_t room = std3d.buffer.size() - std3d.written - sizeof(Instruction);
    // It takes all triangles or none. As each counts at its largest, a list may be refused that
    // would have fitted because its triangles share their states.
    if (triangles.size() > room / kLargestTriangle) return false;
    while (!triangles.empty()) {
        const Std3DTriangle& first = triangles.front();
        // Neighbours with the same texture and flags share one instruction: textures A, A, B, A
        // make three runs. The order stays as given, so a caller that puts like triangles together
        // gets a shorter batch.
        const auto end = std::ranges::find_if(triangles, [&](const Std3DTriangle& triangle) {
            return triangle.texture != first.texture || triangle.render_flags != first.render_flags;
        });
        const auto run = triangles.first(static_cast<std::size_t>(end - triangles.begin()));
        std3D_SetRenderFlags(first.render_flags);
        SetTexture(first.texture);
        Write(MakeInstruction<platform::TriangleRecord>(Opcode::Triangles, run.size()));
        for (const Std3DTriangle& triangle : run) {
            const auto [a, b, c] = triangle.corners;
            Write(platform::TriangleRecord{{a, b, c}});
        }
        triangles = triangles.subspan(run.size());
    }
    return true;
}

bool std3D_FlushBatch()
{
    Write(Instruction{Opcode::Exit});
    return Succeeds(std3d.device->Execute(std::span(std3d.buffer).first(std3d.written),
                                          std3d.first_instruction),
                    "a batch of triangles");
}

std::span<const std::byte> std3D_GetInstructions()
{
    // This is a view into the shared buffer, which the next batch overwrites. After
    // std3D_FlushBatch it ends with the exit.
    return std::span(std3d.buffer)
        .subspan(std3d.first_instruction, std3d.written - std3d.first_instruction);
}
