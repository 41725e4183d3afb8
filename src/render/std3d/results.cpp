// The results of calls to the device: their names, and how a failure is reported.
#include <algorithm>
#include <iostream>

#include "render/std3d/std3d_state.h"

namespace {

// A row of the table that D3DResultName searches from its start. The rows may stand in any order,
// but a code that appeared twice would always give the name of its first row.
struct ResultName {
    // The whole 32-bit result, not just the number in its low half, because the search compares it
    // with the whole result of the device.
    std::uint32_t code;
    // It views a string literal, which lasts as long as the program, so a row owns nothing and the
    // table can be constexpr.
    std::string_view name;
};

// Builds the whole code from the decimal number by which DirectDraw and Direct3D define their
// errors. Codes that belong to other groups, such as 0x80004005, stand in the table in full and
// must not pass through here.
constexpr std::uint32_t Number(std::uint32_t number)
{
    // The upper half holds the failure bit and the group these errors share. The number must fit
    // into the lower 16 bits, or it would disturb that half. 450 is 0x1c2, so the lost surface
    // becomes 0x887601c2.
    return 0x88760000 | number;
}

// clang-format off
constexpr ResultName kResultNames[] = {
    {0, "D3D_OK"},
    {Number(700), "D3DERR_BADMAJORVERSION"}, {Number(701), "D3DERR_BADMINORVERSION"},
    {Number(711), "D3DERR_EXECUTE_DESTROY_FAILED"}, {Number(712), "D3DERR_EXECUTE_LOCK_FAILED"},
    {Number(713), "D3DERR_EXECUTE_UNLOCK_FAILED"}, {Number(714), "D3DERR_EXECUTE_LOCKED"},
    {Number(715), "D3DERR_EXECUTE_NOT_LOCKED"}, {Number(717), "D3DERR_EXECUTE_CLIPPED_FAILED"},
    {Number(721), "D3DERR_TEXTURE_CREATE_FAILED"}, {Number(722), "D3DERR_TEXTURE_DESTROY_FAILED"},
    {Number(723), "D3DERR_TEXTURE_LOCK_FAILED"}, {Number(724), "D3DERR_TEXTURE_UNLOCK_FAILED"},
    {Number(725), "D3DERR_TEXTURE_LOAD_FAILED"}, {Number(726), "D3DERR_TEXTURE_SWAP_FAILED"},
    {Number(727), "D3DERR_TEXTURE_LOCKED"}, {Number(728), "D3DERR_TEXTURE_NOT_LOCKED"},
    {Number(729), "D3DERR_TEXTURE_GETSURF_FAILED"}, {Number(731), "D3DERR_MATRIX_DESTROY_FAILED"},
    {Number(732), "D3DERR_MATRIX_SETDATA_FAILED"}, {Number(733), "D3DERR_MATRIX_GETDATA_FAILED"},
    {Number(734), "D3DERR_SETVIEWPORTDATA_FAILED"}, {Number(741), "D3DERR_MATERIAL_DESTROY_FAILED"},
    {Number(742), "D3DERR_MATERIAL_SETDATA_FAILED"},
    {Number(743), "D3DERR_MATERIAL_GETDATA_FAILED"}, {Number(761), "D3DERR_SCENE_NOT_IN_SCENE"},
    {Number(762), "D3DERR_SCENE_BEGIN_FAILED"}, {Number(763), "D3DERR_SCENE_END_FAILED"},
    {Number(5), "DDERR_ALREADYINITIALIZED"}, {Number(10), "DDERR_CANNOTATTACHSURFACE"},
    {Number(20), "DDERR_CANNOTDETACHSURFACE"}, {Number(40), "DDERR_CURRENTLYNOTAVAIL"},
    {Number(55), "DDERR_EXCEPTION"}, {Number(90), "DDERR_HEIGHTALIGN"},
    {Number(95), "DDERR_INCOMPATIBLEPRIMARY"}, {Number(100), "DDERR_INVALIDCAPS"},
    {Number(110), "DDERR_INVALIDCLIPLIST"}, {Number(120), "DDERR_INVALIDMODE"},
    {Number(130), "DDERR_INVALIDOBJECT"}, {Number(145), "DDERR_INVALIDPIXELFORMAT"},
    {Number(150), "DDERR_INVALIDRECT"}, {Number(160), "DDERR_LOCKEDSURFACES"},
    {Number(170), "DDERR_NO3D"}, {Number(180), "DDERR_NOALPHAHW"},
    {Number(205), "DDERR_NOCLIPLIST"}, {Number(210), "DDERR_NOCOLORCONVHW"},
    {Number(212), "DDERR_NOCOOPERATIVELEVELSET"}, {Number(215), "DDERR_NOCOLORKEY"},
    {Number(220), "DDERR_NOCOLORKEYHW"}, {Number(222), "DDERR_NODIRECTDRAWSUPPORT"},
    {Number(225), "DDERR_NOEXCLUSIVEMODE"}, {Number(230), "DDERR_NOFLIPHW"},
    {Number(240), "DDERR_NOGDI"}, {Number(250), "DDERR_NOMIRRORHW"},
    {Number(255), "DDERR_NOTFOUND"}, {Number(260), "DDERR_NOOVERLAYHW"},
    {Number(280), "DDERR_NORASTEROPHW"}, {Number(290), "DDERR_NOROTATIONHW"},
    {Number(310), "DDERR_NOSTRETCHHW"}, {Number(316), "DDERR_NOT4BITCOLOR"},
    {Number(317), "DDERR_NOT4BITCOLORINDEX"}, {Number(320), "DDERR_NOT8BITCOLOR"},
    {Number(330), "DDERR_NOTEXTUREHW"}, {Number(335), "DDERR_NOVSYNCHW"},
    {Number(340), "DDERR_NOZBUFFERHW"}, {Number(350), "DDERR_NOZOVERLAYHW"},
    {Number(360), "DDERR_OUTOFCAPS"}, {Number(380), "DDERR_OUTOFVIDEOMEMORY"},
    {Number(382), "DDERR_OVERLAYCANTCLIP"}, {Number(384), "DDERR_OVERLAYCOLORKEYONLYONEACTIVE"},
    {Number(387), "DDERR_PALETTEBUSY"}, {Number(400), "DDERR_COLORKEYNOTSET"},
    {Number(410), "DDERR_SURFACEALREADYATTACHED"}, {Number(420), "DDERR_SURFACEALREADYDEPENDENT"},
    {Number(430), "DDERR_SURFACEBUSY"}, {Number(440), "DDERR_SURFACEISOBSCURED"},
    {Number(450), "DDERR_SURFACELOST"}, {Number(460), "DDERR_SURFACENOTATTACHED"},
    {Number(470), "DDERR_TOOBIGHEIGHT"}, {Number(480), "DDERR_TOOBIGSIZE"},
    {Number(490), "DDERR_TOOBIGWIDTH"}, {Number(510), "DDERR_UNSUPPORTEDFORMAT"},
    {Number(520), "DDERR_UNSUPPORTEDMASK"}, {Number(537), "DDERR_VERTICALBLANKINPROGRESS"},
    {Number(540), "DDERR_WASSTILLDRAWING"}, {Number(560), "DDERR_XALIGN"},
    {Number(561), "DDERR_INVALIDDIRECTDRAWGUID"}, {Number(562), "DDERR_DIRECTDRAWALREADYCREATED"},
    {Number(563), "DDERR_NODIRECTDRAWHW"}, {Number(564), "DDERR_PRIMARYSURFACEALREADYEXISTS"},
    {Number(565), "DDERR_NOEMULATION"}, {Number(566), "DDERR_REGIONTOOSMALL"},
    {Number(567), "DDERR_CLIPPERISUSINGHWND"}, {Number(568), "DDERR_NOCLIPPERATTACHED"},
    {Number(569), "DDERR_NOHWND"}, {Number(570), "DDERR_HWNDSUBCLASSED"},
    {Number(571), "DDERR_HWNDALREADYSET"}, {Number(572), "DDERR_NOPALETTEATTACHED"},
    {Number(573), "DDERR_NOPALETTEHW"}, {Number(574), "DDERR_BLTFASTCANTCLIP"},
    {Number(575), "DDERR_NOBLTHW"}, {Number(576), "DDERR_NODDROPSHW"},
    {Number(577), "DDERR_OVERLAYNOTVISIBLE"}, {Number(578), "DDERR_NOOVERLAYDEST"},
    {Number(579), "DDERR_INVALIDPOSITION"}, {Number(580), "DDERR_NOTAOVERLAYSURFACE"},
    {Number(581), "DDERR_EXCLUSIVEMODEALREADYSET"}, {Number(582), "DDERR_NOTFLIPPABLE"},
    {Number(583), "DDERR_CANTDUPLICATE"}, {Number(584), "DDERR_NOTLOCKED"},
    {Number(585), "DDERR_CANTCREATEDC"}, {Number(586), "DDERR_NODC"},
    {Number(587), "DDERR_WRONGMODE"}, {Number(588), "DDERR_IMPLICITLYCREATED"},
    {Number(589), "DDERR_NOTPALETTIZED"}, {Number(590), "DDERR_UNSUPPORTEDMODE"},
    {0x80004005, "DDERR_GENERIC"}, {0x80070057, "DDERR_INVALIDPARAMS"},
    {0x8007000e, "DDERR_OUTOFMEMORY"}, {0x80004001, "DDERR_UNSUPPORTED"},
};
// clang-format on

}  // namespace

// The returned view points to a literal in both cases, so callers may keep it without a copy. The
// search is linear, which matters little because Succeeds asks for a name only after a failure.
std::string_view D3DResultName(platform::DeviceResult result)
{
    // The table holds plain numbers, so the enumeration is cast before the projection on the code
    // compares them. The cast also keeps values that the enumeration does not name.
    const auto row =
        std::ranges::find(kResultNames, static_cast<std::uint32_t>(result), &ResultName::code);
    // Without a match the search stops at the end of the table, which must not be read. Hence the
    // test comes before the name is taken.
    return row == std::end(kResultNames) ? "Unknown Error" : row->name;
}

// Wraps a call to the device so that its result can be used as a condition. A failure that the
// caller means to handle should be sorted out first, as std3D_AddToTextureCache does with full
// video memory; otherwise each attempt would leave a message.
bool Succeeds(platform::DeviceResult result, std::string_view what)
{
    // Only Ok counts as success. Any other code, even one that the table does not know, is
    // reported and returned as a failure.
    if (result == platform::DeviceResult::Ok) return true;
    // The text passed in completes the sentence, so it should be a noun phrase: "a texture" gives
    // "refuses a texture: " and then the result's name.
    std::cerr << "Dravolis: the 3-D device refuses " << what << ": " << D3DResultName(result)
              << '\n';
    // Nothing is thrown and nothing undone here; the caller must stop or recover by itself.
    return false;
}
