/*
 * Picks display names for rivals, either from a fixed table or by putting a number after a common
 * prefix. Chance comes only from the random source handed in, so the same state of that source and
 * the same taken names give the same name. A call draws twice, first for the kind of name and then
 * for a starting position, and from there walks forward until a name is free. No state is kept
 * between calls: whoever names a line-up has to put each returned name into the taken list before
 * asking again, or names may repeat.
 */
#include "services/race/rivals_names.h"

#include <algorithm>

#include "engine/core/random.h"
#include "engine/core/text.h"

namespace Tavren::Services {

namespace {

// The position of an entry matters, since a draw is an index into this table. Inserting, removing
// or reordering entries changes which name a given draw leads to, and with it the names that a
// known seed produces. The entries are views of string literals, so the table owns no memory and
// needs no setup at run time. Spellings that differ by more than case count as different names:
// Sunny_Willow and Sunny Willow may both be in one race.
constexpr std::string_view Names[] = {
    "RustyMongoose85",   "alba_overtakes",     "Hana_Acorn34",       "MellowDuckling48",  "Tidy_Heron",
    "Turbo_Pixel",       "hasty_dolphin",      "electric_summit",    "noisy_parrot",      "otis_races",
    "RestlessCactus53",  "Stormy Puffin",      "Fearless Cobra",     "Gus the Gopher",    "Leila_Dragon21",
    "zer0_grip",         "wet_weather_wiz",    "sk1dmark_sue",       "No Brakes Needed",  "Fuel And Biscuits",
    "Eager Turnip",      "King Of Cones",      "Loud_Condor",        "pole_position_pam", "Nacho Problem",
    "Sneaky Zebra",      "Vera_Biscuit8",      "Polar Mongoose",     "dirt_dessert",      "Fenna_Meteor75",
    "Sly Meteor",        "SneakyDragon90",     "Silver Barrel",      "N1trous Nan",       "Eager Spoon",
    "SilverFjord79",     "Snowplough Sue",     "Jumpy Carrot",       "rear_view_only",    "Plucky Pony",
    "tarmac_tango",      "proud_penguin",      "Hairpin Harry",      "Aunt Turbo",        "leila_goes_wide",
    "Hana_Mongoose99",   "night_shift_nia",    "sudden_walnut",      "Muddy Boots",       "Eager_Turtle",
    "RapidCobra55",      "Rocket Librarian",   "Sleepy Pony",        "Little_Condor",     "mud+sun+speed",
    "win?maybe?",        "Little Gecko",       "Amber Raven",        "Rapid Dingo",       "patient_raven",
    "Silver Marmot",     "hidden_squirrel",    "yusuf_never_lifts",  "dizzy_badger",      "frosty_falcon",
    "Copper Raven",      "handbrake_hero",     "hot_hatchling",      "Lap Of Honor",      "Aunt Turbo",
    "FoggyCheddar50",    "electric_kettle",    "Silver_Gopher",      "Paperclip Pete",    "Polar Mongoose",
    "grid_goblin",       "Lap Of Honor",       "SaltyButton46",      "Miss Shift",        "Kerb Collector",
    "Dizzy_Bolt",        "Brave Panda",        "Sneaky Lemur",       "Alba the Bolt",     "Solar Button",
    "Wobbly Magpie",     "quick_lynx",         "dingo.tilda",        "Calm Quokka",       "Fluffy Bison",
    "Shiny Pixel",       "Tiny Falcon",        "sunny_thunder",      "Cleo_Cheddar54",    "Proud Button",
    "blue_flag_ben",     "Tyre Kicker",        "Grumpy Anchor",      "MintyLobster74",    "Sideways Again",
    "foggy_muffin",      "rafa_drives",        "tail_happy",         "Sly Acorn",         "rowdy_dolphin",
    "Brisk Mango",       "Mostly Upright Moe", "Dusty Yak",          "jana_drives",       "Lazy Quokka",
    "No Brakes Needed",  "Sunny_Willow",       "imre_sprints",       "kofi_drives",       "Professor Vroom",
    "Daring Anchor",     "rocket.vera",        "Gentle_Ocelot",      "Rapid Beaver",      "Brake Fade",
    "Tidy Wombat",       "Dizzy Cactus",       "Minty Mango",        "WanderingWalrus27", "gus_goes_wide",
    "Daring Lemur",      "50%_brakes",         "Doctor Detour",      "rosa_overtakes",    "fast&curious_joe",
    "JumpyPuffin71",     "Salty Orbit",        "mellow_badger",      "alba_never_lifts",  "gr4vel_gav",
    "lunar_panda",       "#1_at_losing",       "yara_races",         "Grandma Drifts",    "spin_to_win_",
    "Hidden Dragon",     "Edda the Walnut",    "Zesty Anchor",       "lina_drifts",       "Turbo Condor",
    "Dov-Toaster",       "Stormy Ocelot",      "Copper_Cedar",       "cold_tyres",        "Sunny Willow",
    "Velvet Moose",      "Rapid Puffin",       "gravel_trap",        "Turbo Hornet",      "rapid_otter",
    "Quick Moose",       "Cosmic Biscuit",     "IcyFalcon91",        "Happy Hornet",      "Fenna_Noodle51",
    "Puddle Pilot",      "Bumpy Cheddar",      "snowy_quokka",       "pony.hana",         "Silent Turtle",
    "Cosmic Comet",      "Loud Kettle",        "Lazy Gopher",        "xenia_races",       "Shady Octopus",
    "Shiny_Lemur",       "PluckyPixel81",      "scarlet_squirrel",   "Apex Enjoyer",      "fenna_shifts",
    "Misty Octopus",     "hana_brakes_late",   "Slippery Maybe",     "Ivo the Turtle",    "Cosmic_Heron",
    "Vera the Pebble",   "dov_sprints",        "*kerb*kisser*",      "Fluffy Donkey",     "Plucky Hammer",
    "turb0_toad",        "BraveFalcon53",      "Where Is Reverse",   "Zesty Rocket",      "Amber Jackdaw",
    "one_more_turn",     "Imre_Wombat12",      "pebble_in_shoe",     "imre_goes_wide",    "Fearless Hornet",
    "Quick_Acorn",       "otis_goes_wide",     "Plucky Zebra",       "Turbo Ocelot",      "bo_races",
    "Tyre Kicker",       "SneakySquirrel57",   "Proud Penguin",      "yara_overtakes",    "Alba-Ferret",
    "Polar_Cobra",       "two_wheels_up",      "Gravel Poet",        "Just One More Lap", "Mighty Condor",
    "dr1ft dreamer",     "Bumpy Cheddar",      "rowdy_quokka",       "Polite Overtaker",  "Second Gear Sam",
    "Jolly_Cricket",     "Turbo Hawk",         "Sunday Sprinter",    "pit_lane_pirate",   "maja_brakes_late",
    "kettle.juno",       "golden_barrel",      "ilse_drifts",        "copper_sparrow",    "Fearless Hornet",
    "Fuel And Biscuits", "Rafa_Kettle24",      "suki_drifts",        "Silent Salmon",     "late_apex",
    "Pancake Downforce", "Yusuf the Falcon",   "FoggyPuffin84",      "amber_bison",       "Eager_Beaver",
    "Major Traction",    "Restless Beaver",    "wim_goes_wide",      "Brave_Mango",       "lina_never_lifts",
    "moody_pebble",      "Wet Socks Club",     "Silent Canyon",      "Shiny_Lemur",       "maja_never_lifts",
    "OrangeComet22",     "Left Foot Larry",    "IcyVulture86",       "Patient Willow",    "ScarletDingo12",
    "King Of Cones",     "Shady_Glacier",      "Sneaky_Duckling",    "Swift Acorn",       "WanderingMeteor57",
    "Sunday Sprinter",   "Yusuf_Mango75",      "rubber_marbles",     "PluckyDonkey84",    "=flat=out=",
    "lazy_bison",        "ShadyCricket63",     "Madam Momentum",     "Selma the Magpie",  "Misty Penguin",
    "turnip.nils",       "mira_slides",        "Amber_Zebra",        "Fearless Meteor",   "Suki-Yak",
    "Gentle Otter",      "Silent Lantern",     "dov_drives",         "hasty_donkey",      "Selma the Magpie",
    "cobra.edda",        "Sly_Thistle",        "sami_never_lifts",   "Velvet Wrench",     "pia_shifts",
    "Wobbly Rabbit",     "suki_drifts",        "loose_lugnut",       "SolarThistle32",    "Quiet_Finch",
    "zesty_dingo",       "ElectricTurnip96",   "scarlet_beacon",     "Sly_Penguin",       "wet_weather_wiz",
    "Misty Vulture",     "Sorry Not Sorry",    "Quiet Pixel",        "m0tor_mouse",       "ElectricTurnip96",
    "Fuzzy Weasel",      "fog_lamp_fay",       "Duke Of Dust",       "Sudden_Lynx",       "Fenna_Possum31",
    "Mighty Glacier",    "SilentPickle21",     "Sudden Gopher",      "Dizzy Yak",         "fourth_is_fine",
    "Dusty Fjord",       "HungryTornado12",    "Daring Dolphin",     "sunday_driver_",    "Queen Of Gravel",
    "swift_magpie",      "rowdy_sparrow",      "Sami-Squirrel",      "Peppery_Cricket",   "(full_throttle)",
    "Frosty_Tornado",    "Lasse the Wombat",   "Spicy_Carrot",       "Little_Dolphin",    "cafe_racer_kim",
    "Brisk Badger",      "loud_pepper",        "Misty Finch",        "Quiet Vulture",     "Foggy Ferret",
    "flat_out_fred",     "Quiet Cobra",        "Malik_Cheddar41",    "Clutch Kicker",     "Nacho Problem",
    "Turbo Hawk",        "The Postman",        "banked_and_happy",   "Sly Magpie",        "Dusty Mirrors",
    "thistle.eino",      "happy_acorn",        "Shady_Sparrow",      "Gentle Finch",      "Sleepy Falcon",
    "Lina_Weasel22",     "lunar_gopher",       "snowy_finch",        "Lunar Raven",       "Faded Lemur",
    "clever_button",     "Tiny Cricket",       "Faded_Bison",        "no_grip_gang",      "Half Past Fast",
    "ada_drifts",        "Amber_Comet",        "Misty_Donkey",       "SaltyWeasel91",     "Fearless Beaver",
    "rubber_marbles",    "Rowdy Marmot",       "Mellow Pebble",      "Fearless Duckling", "Solar Glacier",
    "Mister Mudflap",    "downhill_dan",       "kerb_hopper",        "kaia_shifts",       "Golden_Cheddar",
    "red_line_rita",     "Cloud Nine Racing",  "Brisk Lobster",      "no_map_needed",     "Gentle Otter",
    "Shiny Cedar",       "SuddenHammer72",     "patient_raven",      "Wobbly_Glacier",    "Captain Chicane",
    "Quick Moose",       "SilverMoose32",      "ada_slides",         "Lina_Weasel22",     "Golden Hedgehog",
    "apex@dawn",         "Quiet Bolt",         "~slipstream~",       "Warm Up Lap",       "Captain Chicane",
    "sudden_walnut",     "turtle.ines",        "frosty_dragon",      "Mighty Ocelot",     "Lotte_Badger8",
    "box_box_box",       "Sir Skids A Lot",    "Daring Lantern",     "ElectricBadger50",  "Shiny Hornet",
    "Mighty Meteor",     "salty_comet",        "Restless_Yak",       "sami_sprints",      "v8_veggie",
    "Moody Lemur",       "Late Braker",        "Snowy Engine",       "Wrong Turn Wanda",  "GentleDingo43",
    "xenia_shifts",      "Granite Greta",      "Shady_Sparrow",      "Frosty Hornet",     "DizzyBiscuit36",
    "selma_goes_wide",   "slick_tyre_sid",     "Edda-Button",        "R4lly_Rose",        "Stormy Dolphin",
    "Honest Hubcap",     "the_real_hubcap",    "Sunny Turnip",       "Windy Octopus",     "Rocket Librarian",
    "Muddy Boots",       "cones_fear_me",      "Smoky Kettle",       "Electric_Noodle",   "Baron Von Bumper",
    "CheekyLobster97",   "tilda_brakes_late",  "Rowdy_Mango",        "Golden Cactus",     "Golden Cactus",
    "Lady Slipstream",   "Lady Slipstream",    "JumpyBeacon75",      "selma_goes_wide",   "Frosty Iguana",
    "handbrake_hero",    "Copper Orbit",       "Otis_Weasel32",      "Daring Lantern",    "rosa_races",
    "Eager_Pony",        "Eager Spoon",        "electric_summit",    "Quiet Thunder",     "grid_goblin",
    "Moody Sparrow",     "little_anchor",      "Lasse-Yak",          "HungryNoodle97",    "jolly_finch",
    "lunar_muffin",      "Brisk Pixel",        "Restless Pebble",    "sami_overtakes",    "Quick Toaster",
    "kofi_brakes_late",  "Sami the Pickle",    "Kerb Collector",     "Fearless Beaver",   "Sideways Again",
    "MintyMongoose20",   "Uncle Understeer",   "Mostly Upright Moe", "Professor Vroom",   "Restless_Yak",
    "tow_truck_tom",     "Wobbly Barrel",      "Happy Cactus",       "Zesty Vulture",     "Smoky Kettle",
    "hasty_turnip",      "Brake Fade",         "gravel_trap",        "Teapot Thunder",    "jolly_penguin",
    "Corner Office",     "Crooked Summit",     "Peppery Beaver",     "Wandering_Piston",  "Crooked Hammer",
    "b00st_baker",       "Wild Sparrow",       "b00st_baker",        "Grandma Drifts",    "Sami_Vulture84",
    "50%_brakes",        "Noisy_Toaster",      "Doctor Detour",      "Malik_Cedar21",     "#1_at_losing",
    "hawk.sol",          "edda_shifts",        "Kofi_Dragon90",      "chicane_chaser",    "loud_pepper",
    "lift_and_coast",    "Hasty_Squirrel",     "v8_veggie",          "Ilse_Cactus62",     "Fearless Duckling",
    "Hasty_Squirrel",    "oversteer_olga",     "Teapot Thunder",     "Imre_Rocket56",     "Restless Noodle",
    "bela_sprints",      "Wobbly Rabbit",      "olek_never_lifts",   "Sleepy Turtle",     "Old Man Diesel",
    "lasse_drives",      "Banana Slipstream",  "Corner Office",      "Banana Slipstream", "Old Man Diesel",
    "Minty Canyon",      "tidy_willow",        "Calm_Beacon",        "Fearless Cobra",
};

}

// Gives a view of the whole table without copying it. The entries are constants with static
// storage, so the span stays valid as long as the program runs. Repeated names are still in it, so
// its size is the number of entries and not of distinct names. The numbered player names are not
// part of it.
std::span<const std::string_view> RivalsNamesDatabase::All() {
    return Names;
}

// Both draws happen before taken is looked at, so a clash with another name doesn't shift what the
// caller draws next from the same source. Swapping the draws, or drawing again after a clash,
// would change later results for the same seed. At least one name of the chosen kind has to be
// free, since finding one is the only way out of the loop. The kind stays as it is after a clash:
// a number gives way to another number, a table name to another entry.
std::string RivalsNamesDatabase::PickRandom(Engine::Random& random, const std::vector<std::string>& taken) {
    // Below gives 0 to 99 here. The values 0 to 15 lead to a numbered name and 16 to 99 to the
    // table, so about 16 calls in 100 end with a number.
    const bool isNumbered = random.Below(100) < 16;
    // The same count bounds the draw and the wrap-around below, so both cover exactly the names of
    // the chosen kind. Numbers run from 0 to 99999. The size of the table is taken from the array
    // itself, so a new entry needs no change here.
    const int count = isNumbered ? 100000 : int(std::size(Names));
    // The drawn value is only where the search starts. The remainder wraps it round the end: after
    // 99999 comes 0, and after the last table entry, Fearless Cobra, comes the first,
    // RustyMongoose85. An entry that follows a taken one also gets the chances of that one: while
    // Golden Cactus, listed twice in a row, is taken, a draw of either entry ends at Lady
    // Slipstream if that is free.
    for (int i = random.Below(count);; i = (i + 1) % count) {
        // The number goes in without padding, so 42 gives player42 and 0 gives player0. A table
        // entry is copied into a string of its own, since the caller receives a string and not a
        // view.
        std::string name = isNumbered ? "player" + std::to_string(i) : std::string(Names[std::size_t(i)]);
        // Case is ignored, so Aunt Turbo is refused while aunt turbo is taken; the returned name
        // keeps the spelling of the table. With nothing taken yet the first candidate wins at
        // once. The whole list is checked for each candidate, so a second copy of a taken name
        // further on in the table is refused too.
        if (std::ranges::none_of(taken, [&](const auto& other) { return Engine::EqualsIgnoreCase(name, other); }))
            return name;
    }
}

}
