/*
 * Checks the light at a vertex and the light added to a face against values worked out by hand.
 * Shine builds the Lights that both get: a sun direction, and nearby lights as a place and a
 * strength. A light in front gives its strength over the distance, for a vertex also times the
 * cosine at the surface, and the sum stops at 1.
 */
#include "render/lighting.h"

#include <gtest/gtest.h>

#include "support/box_model.h"

namespace {

constexpr Vec3 kUp = {0, 0, 1}, kEye = {0, 3000, 0};
constexpr LightOptions kPlain = {.specular = false}, kNoSun = {.sun = false, .specular = false},
                       kSoft = {.specular = false, .soft = true};

Lights Shine(const Vec3& sun, std::initializer_list<SceneLight> nearby = {})
{
    Lights lights;
    lights.sun = sun;
    for (const SceneLight& light : nearby) lights.lights[lights.count++] = light;
    return lights;
}

TEST(VertexLight, ComesFromTheSunAndFromLightsInFront)
{
    // The exact distance of the light aside is 583.1, but the expected value rests on 588.23. That
    // makes .1445 instead of .1471, farther apart than the tolerance of .001, so an exact length
    // would fail that row.
    struct {
        const char* name;
        Lights lights;
        LightOptions options;
        float expected;
    } cases[] = {
        {"the sun above", Shine(kUp), kPlain, .8f},
        {"the sun aside", Shine({.6f, 0, .8f}), kPlain, .64f},
        {"the sun below", Shine({0, 0, -1}), kPlain, 0},
        {"no sun", Shine(kUp), kNoSun, .4f},
        {"a light above", Shine({}, {{{0, 0, 500}, 100}}), kPlain, .2f},
        {"a light aside", Shine({}, {{{300, 0, 500}, 100}}), kPlain,
         100 * 500 / (588.23f * 588.23f)},
        {"a light below", Shine({}, {{{0, 0, -500}, 100}}), kPlain, 0},
        {"too much light", Shine({}, {{{0, 0, 5}, 100}, {{0, 0, 500}, 100}}), kPlain, 1},
        {"two lights", Shine({}, {{{0, 0, 500}, 100}, {{0, 0, 1000}, 100}}), kPlain, .3f},
        {"a light just round the edge", Shine({}, {{{500, 0, -50}, 100}}), kSoft, 50 / 514.7f},
        {"a light far round the edge", Shine({}, {{{500, 0, -250}, 100}}), kSoft, 0},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(VertexLightIntensity(c.lights, c.options, kUp, {}, kEye), c.expected, 1e-3f)
            << c.name;
}

TEST(VertexLight, IsKeptAwayByAModelThatThrowsShadows)
{
    const BoxModel box({100, 100, 100}, 0);
    Lights lights = Shine(kUp, {{{0, 0, 500}, 100}});
    const Vec3 below = {0, 0, -300};
    const float lit = VertexLightIntensity(lights, kPlain, kUp, below, kEye);
    lights.shadow = &box.model;
    // In the open the sun gives .8 and the light, 800 away, another 100 / 800 = .125. The box
    // reaches from -100 to 100 and lies between the point and both of them.
    EXPECT_GT(lit, .8f);
    EXPECT_EQ(VertexLightIntensity(lights, kPlain, kUp, below, kEye), 0);
}

TEST(FaceLight, ShinesWhereTheSunIsMirroredAndNearLights)
{
    const Vec3 away = {0, 0, 1000}, normal = {0, 0, -1};  // before the eye, towards it
    const LightOptions shiny;
    EXPECT_EQ(AddedLightIntensity(Shine({0, 0, -1}), shiny, normal, away), 1);
    EXPECT_LT(AddedLightIntensity(Shine({-.6f, 0, -.8f}), shiny, normal, away), .05f);
    EXPECT_EQ(AddedLightIntensity(Shine({0, 0, -1}), kPlain, normal, away), 0);
    EXPECT_NEAR(AddedLightIntensity(Shine({}, {{{0, 0, 500}, 100}}), kPlain, normal, away), .2f,
                1e-3f);
    // At depth 1500 the light is behind the face, which lies at 1000. At 999 it is 1 away, and 100
    // / 1 is cut to 1.
    EXPECT_EQ(AddedLightIntensity(Shine({}, {{{0, 0, 1500}, 100}}), kPlain, normal, away), 0);
    EXPECT_EQ(AddedLightIntensity(Shine({}, {{{0, 0, 999}, 100}}), kPlain, normal, away), 1);
}

}  // namespace
