/*
 * Feeds small hand-written list files and launch arguments to their readers and checks what is
 * kept of them. The bitmap lists fill front.bitmaps, the cutscene lists replace what GetCutscenes
 * returns, and the arguments end up in launch_options, the settings and the pilot. Many cases are
 * faulty on purpose and fix which faults end a list, which spoil all of it and which are passed
 * over.
 */
#include "frontend/ui/list_files.h"

#include <gmock/gmock.h>

#include "base/bytes.h"
#include "front_test.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/named_bitmaps.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/built_data.h"

namespace {

class ListFiles : public FrontTest {
protected:
    void PutBitmap(const std::string& name)
    {
        Bitmap bar;
        bar.width = 40;
        bar.height = 4;
        // One byte for each of the 40 * 4 = 160 pixels.
        bar.pixels.assign(160, 3);
        const auto file = MakeBmpFile(bar);
        home_.Put("own/" + name, {reinterpret_cast<const char*>(file.data()), file.size()});
    }
    FreshHome home_;
};

TEST_F(ListFiles, NameBitmaps)
{
    PutBitmap("dot.bmp");
    // The first line is a heading and is skipped. Lines may end in \r\n and the last one in
    // nothing. A bitmap that does not exist is left out without making the list fail, and the
    // final number decides whether the bitmap is encoded.
    home_.Put("own/good.lst", "heading\r\ndot.bmp one 1\r\nmissing.bmp two 1\r\ndot.bmp three 0");
    // The second entry has no number, which ends the reading: "four" from before it stays, "six"
    // after it is not reached, and the load returns false.
    home_.Put("own/bad.lst", "heading\ndot.bmp four 1\ndot.bmp five\ndot.bmp six 1\n");
    EXPECT_TRUE(LoadBitmapList("good.lst"));
    EXPECT_FALSE(LoadBitmapList("bad.lst"));
    EXPECT_FALSE(LoadBitmapList("missing.lst"));
    std::vector<std::string> names;
    for (const auto& [name, bitmap] : front.bitmaps) names.push_back(name);
    EXPECT_THAT(names, testing::ElementsAre("four", "one", "three"));
    EXPECT_TRUE(FindNamedBitmap("one")->encoded);
    EXPECT_FALSE(FindNamedBitmap("three")->encoded);
    EXPECT_FALSE(LoadNamedBitmap("dot.bmp", "one")) << "the name is taken";
    EXPECT_EQ(GetNamedBitmapSize("one").width, 40);
    EXPECT_EQ(GetNamedBitmapSize("one").height, 4);

    // Unloading goes by the names in the list, so "one" and "three" go and "four" of the other
    // list stays.
    EXPECT_TRUE(UnloadBitmapList("good.lst"));
    EXPECT_EQ(front.bitmaps.size(), 1u);
}

TEST_F(ListFiles, NameCutscenes)
{
    // The number at the top limits the entries: a 1 before two good ones gives 1. Comment lines
    // are skipped. An entry that is too short empties the whole list, as in the second case, where
    // the first entry has two numbers instead of three and the good one after it is lost as well.
    // A missing or negative count gives nothing.
    const struct {
        std::string file;
        std::size_t entries;
    } cases[] = {
        {"3\nFirst\n1 0 11\npic\nA title\n// a comment\nSecond\n//\n2 1 22\npic\nTitle\n", 2},
        {"2\nFirst\n1 0\npic\nTitle\nSecond\n1 0 1\npic\nTitle\n", 0},
        {"1\nFirst\n1 0 11\npic\n", 0},
        {"1\nFirst\n1 0 11\npic\nTitle\nSecond\n1 0 1\npic\nTitle\n", 1},
        {"// no number\nFirst\n1 0 11\npic\nTitle\n", 0},
        {"-5\n", 0},
    };
    for (const auto& [file, entries] : cases) {
        home_.Put("own/films.lst", file);
        // The result is true even for files that yield no entry, so a caller must look at the list
        // itself.
        EXPECT_TRUE(LoadCutsceneList("films.lst"));
        EXPECT_EQ(GetCutscenes().size(), entries) << file;
    }
}

class LaunchParams : public FrontTest {
protected:
    static void Start(std::vector<std::string> arguments)
    {
        // Settings and pilot are emptied first, so that nothing of the previous start can pass for
        // an effect of these arguments. The options must be read before they are applied.
        settings = {};
        ClearPilot();
        launch_options = ReadLaunchOptions(arguments);
        ApplyLaunchParams();
    }
    BuiltDataHome home_;
};

TEST_F(LaunchParams, ChooseAPilotAndAnAddress)
{
    Start({"ishost", "a=10.0.0.7", "n=Far/too~long a name"});
    EXPECT_TRUE(launch_options.is_host);
    EXPECT_EQ(GetText(settings.ipaddress), "10.0.0.7");
    EXPECT_EQ(settings.networktype, 1);
    // The slash and the tilde are dropped, and the rest is cut to 12 characters.
    EXPECT_EQ(GetText(pilot.name), "Fartoolong a");

    // The quotation marks enclose the whole argument, name and value together.
    Start({"isclient", "\"n=joiner\""});
    EXPECT_FALSE(launch_options.is_client) << "there is no address to join";
    EXPECT_NE(GetText(pilot.name), "joiner");
    EXPECT_NE(GetText(pilot.name), "");

    // The x in front does not keep skipintro from being recognised.
    Start({"xskipintro", "nofullscreen"});
    EXPECT_TRUE(launch_options.skip_intro && launch_options.windowed);
    EXPECT_EQ(GetText(pilot.name), "");
}

}  // namespace
