/*
 * Maps enumerators to the names that stand for them in text, and back. Each table lists its names
 * in the order of the enumerators, so that an enumerator's numeric value is the index of its name.
 * An overload of `VoNamesOf` picks the table by the type of its argument; `VoGetName` then turns
 * an index into a name, and `VoFindName` turns a name into an index. Alignments have a table too,
 * but it is used only by `VoParseAlignment`. The tables are constant, so the functions share no
 * changing state and can be called in any order.
 */
#include "data/values/enumerations.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

#include <algorithm>

namespace {

// The position is the meaning: `left` is 0, `add` is 4 and `phone` is 52. A name that is inserted
// in the middle moves the later ones, so the enumerators must change in the same way. Some names
// are also in other tables: `arrow` is 35 here and 0 among the cursors. An index is therefore of
// use only with the table that it came from.
constexpr const char* kStdIconNames[] = {
    "left",          "right",          "up",        "down",        "add",     "delete",
    "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
    "plus",          "minus",          "mul",       "div",         "close",   "maximize",
    "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
    "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
    "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
    "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
    "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
    "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};
// `yes` and `no` are 0 and 1 here, but 3 and 4 in `kModalValueNames`, so a bitmap's index can't
// serve as a modal value.
constexpr const char* kStdBitmapNames[] = {"yes", "no", "notice", "question", "exclamation"};
// Names must be unique only within a table, because `VoFindName` searches one table at a time:
// `eraser` is 7 here and 34 among the icons.
constexpr const char* kStdCursorNames[] = {"arrow", "wait",    "cross",   "ibeam",     "link",
                                           "no",    "pen",     "eraser",  "selection", "move",
                                           "size",  "arrowud", "arrowlr", "hollow"};
// The digit in a name isn't its index. Four other names come first, so `large1` is 4, `large2` is
// 5 and `large3` is 6.
constexpr const char* kStdFontNames[] = {"normal", "bold", "italic", "small", "large1", "large2", "large3"};
// There is no entry for a missing color. A zero value has the name `text`, and an index of 8 or
// more gives an empty string in `VoGetName`.
constexpr const char* kStdColorNames[] = {"text", "shape", "highlight", "light",
                                          "dark", "red",   "green",     "blue"};
// The order runs from one side to the other, so `Center` is 1. In `kAlignmentNames` the center
// comes first and counts as 0, so the indexes can't be exchanged.
constexpr const char* kHorizontalObjectLayoutNames[] = {"Left", "Center", "Right"};
// `Center` is 1 as in the horizontal table, but 0 and 2 mean `Top` and `Bottom` here.
constexpr const char* kVerticalObjectLayoutNames[] = {"Top", "Center", "Bottom"};
// `empty` is a name like the others, with index 0. It differs from the empty string that
// `VoGetName` returns for an index outside the table, such as 21.
constexpr const char* kControlTypeNames[] = {
    "empty",         "nobackground", "window",  "panel",       "control",    "static",     "button",
    "captionbutton", "checkbox",     "tracker", "rotator",     "hscrollbar", "vscrollbar", "edit",
    "switcher",      "progressbar",  "listbox", "treecontrol", "tabset",     "menu",       "menubar"};
// The sizes share names with the fonts, but not indexes: `small` is 1 here and 3 there, and
// `normal` is 2 here and 0 there.
constexpr const char* kCaptionTypeNames[] = {"none", "small", "normal", "large"};
// `none` comes first, so a modal value of zero reads as no choice, and not as `ok`, which is 1.
constexpr const char* kModalValueNames[] = {"none", "ok", "cancel", "yes", "no"};
// With this order, 0 and 1 agree with false and true, and the third state is 2.
constexpr const char* kCheckBoxStateNames[] = {"off", "on", "grayed"};
// Where a metric has a horizontal and a vertical form, the horizontal one comes first:
// `maxstdiconsizex` is 19 and `maxstdiconsizey` is 20, `hsplittersize` is 23 and `vsplittersize`
// is 24. A new pair should keep to this, and the enumerators must follow the same order.
constexpr const char* kStyleMetricNames[] = {"deflayoutspace",
                                             "scrollerlayoutspace",
                                             "xspaceinvocontent",
                                             "yspaceinvocontent",
                                             "xborderinvocontent",
                                             "yborderinvocontent",
                                             "defaultlistboxitemheight",
                                             "listboxitemcheckboxsize",
                                             "defaulttreeitemheight",
                                             "treeitemcheckboxsize",
                                             "alphaenabled",
                                             "alphadisabled",
                                             "tabsetleftsize",
                                             "tabsetrightsize",
                                             "tabsetoverlapsize",
                                             "menubarleftsize",
                                             "menubarrightsize",
                                             "menubaroverlapsize",
                                             "checkboxiconsize",
                                             "maxstdiconsizex",
                                             "maxstdiconsizey",
                                             "maxstdbitmapsizex",
                                             "maxstdbitmapsizey",
                                             "hsplittersize",
                                             "vsplittersize",
                                             "windowbordersizex",
                                             "windowbordersizey"};
// The number in a name counts within its group and isn't the index: `Mode 1` is 0, `Mode 3` is 2,
// `Free 1` is 3 and `Smooth 1` is 4.
constexpr const char* kEnvelopeTypeNames[] = {"Mode 1", "Mode 2", "Mode 3", "Free 1", "Smooth 1"};
// Both names are also in `kEnvelopeTypeNames`, at the same indexes 0 and 1, so using the wrong one
// of these two tables wouldn't show for them. It would show for 2, which is `Mode 3` there and
// outside this table.
constexpr const char* kEnvelopeSmoothingTypeNames[] = {"Mode 1", "Mode 2"};
// In the pairs, the low form precedes the high one: `LowShelf` is 1 and `HighShelf` is 2,
// `LowPass` is 3 and `HighPass` is 4.
constexpr const char* kFilterTypeNames[] = {"Peak",     "LowShelf", "HighShelf", "LowPass",
                                            "HighPass", "BandPass", "Notch"};
// `Lowest` and `Highest` aren't the ends of the table: `Idle` is 0, before `Lowest`, and
// `Critical` is 6, after `Highest`. `Normal` is in the middle, at 3.
constexpr const char* kPriorityNames[] = {"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"};
// The index is 4 * vertical + horizontal. Horizontally, center is 0, left is 1 and right is 2;
// vertically, center is 0, top is 1 and bottom is 2. So `right,top` is 4 * 1 + 2 = 6, and
// `left,bottom` is 4 * 2 + 1 = 9. There is no fourth horizontal value, so `yyy` and `xxx` fill the
// indexes 3 and 7. Without them, `center,top` would move from 4 to 3, and the later names would
// also get other values of `VoAlignment`.
constexpr const char* kAlignmentNames[] = {"center,center", "left,center", "right,center", "yyy",
                                           "center,top",    "left,top",    "right,top",    "xxx",
                                           "center,bottom", "left,bottom", "right,bottom"};
// `Default` is 0 and `C` is 1, before the real languages. The order can't be restored by sorting:
// `Nynorsk` is last, at 141, after `Zulu`. Names of several words are written without a space, as
// in `RhaetoRomance`.
constexpr const char* kLanguageNames[] = {
    "Default",     "C",          "Abkhazian",   "Afan",      "Afar",          "Afrikaans",
    "Albanian",    "Amharic",    "Arabic",      "Armenian",  "Assamese",      "Aymara",
    "Azerbaijani", "Bashkir",    "Basque",      "Bengali",   "Bhutani",       "Bihari",
    "Bislama",     "Breton",     "Bulgarian",   "Burmese",   "Byelorussian",  "Cambodian",
    "Catalan",     "Chinese",    "Corsican",    "Croatian",  "Czech",         "Danish",
    "Dutch",       "English",    "Esperanto",   "Estonian",  "Faroese",       "Fiji",
    "Finnish",     "French",     "Frisian",     "Gaelic",    "Galician",      "Georgian",
    "German",      "Greek",      "Greenlandic", "Guarani",   "Gujarati",      "Hausa",
    "Hebrew",      "Hindi",      "Hungarian",   "Icelandic", "Indonesian",    "Interlingua",
    "Interlingue", "Inuktitut",  "Inupiak",     "Irish",     "Italian",       "Japanese",
    "Javanese",    "Kannada",    "Kashmiri",    "Kazakh",    "Kinyarwanda",   "Kirghiz",
    "Korean",      "Kurdish",    "Kurundi",     "Laothian",  "Latin",         "Latvian",
    "Lingala",     "Lithuanian", "Macedonian",  "Malagasy",  "Malay",         "Malayalam",
    "Maltese",     "Maori",      "Marathi",     "Moldavian", "Mongolian",     "Nauru",
    "Nepali",      "Norwegian",  "Occitan",     "Oriya",     "Pashto",        "Persian",
    "Polish",      "Portuguese", "Punjabi",     "Quechua",   "RhaetoRomance", "Romanian",
    "Russian",     "Samoan",     "Sangho",      "Sanskrit",  "Serbian",       "SerboCroatian",
    "Sesotho",     "Setswana",   "Shona",       "Sindhi",    "Singhalese",    "Siswati",
    "Slovak",      "Slovenian",  "Somali",      "Spanish",   "Sundanese",     "Swahili",
    "Swedish",     "Tagalog",    "Tajik",       "Tamil",     "Tatar",         "Telugu",
    "Thai",        "Tibetan",    "Tigrinya",    "Tonga",     "Tsonga",        "Turkish",
    "Turkmen",     "Twi",        "Uigur",       "Ukrainian", "Urdu",          "Uzbek",
    "Vietnamese",  "Volapuk",    "Welsh",       "Wolof",     "Xhosa",         "Yiddish",
    "Yoruba",      "Zhuang",     "Zulu",        "Nynorsk"};
// The order is only roughly alphabetical, and sorting would change the indexes:
// `DemocraticRepublicOfCongo` is 49, after `Comoros`, and `IvoryCoast` is 53, between `CostaRica`
// and `Croatia`. Some names are also names of languages, so the caller must know which table to
// search: `Fiji` is 72 here and 35 among the languages.
constexpr const char* kCountryNames[] = {"Default",
                                         "Afghanistan",
                                         "Albania",
                                         "Algeria",
                                         "AmericanSamoa",
                                         "Andorra",
                                         "Angola",
                                         "Anguilla",
                                         "Antarctica",
                                         "AntiguaAndBarbuda",
                                         "Argentina",
                                         "Armenia",
                                         "Aruba",
                                         "Australia",
                                         "Austria",
                                         "Azerbaijan",
                                         "Bahamas",
                                         "Bahrain",
                                         "Bangladesh",
                                         "Barbados",
                                         "Belarus",
                                         "Belgium",
                                         "Belize",
                                         "Benin",
                                         "Bermuda",
                                         "Bhutan",
                                         "Bolivia",
                                         "BosniaAndHerzegowina",
                                         "Botswana",
                                         "BouvetIsland",
                                         "Brazil",
                                         "BritishIndianOceanTerritory",
                                         "BruneiDarussalam",
                                         "Bulgaria",
                                         "BurkinaFaso",
                                         "Burundi",
                                         "Cambodia",
                                         "Cameroon",
                                         "Canada",
                                         "CapeVerde",
                                         "CaymanIslands",
                                         "CentralAfricanRepublic",
                                         "Chad",
                                         "Chile",
                                         "China",
                                         "ChristmasIsland",
                                         "CocosIslands",
                                         "Colombia",
                                         "Comoros",
                                         "DemocraticRepublicOfCongo",
                                         "PeoplesRepublicOfCongo",
                                         "CookIslands",
                                         "CostaRica",
                                         "IvoryCoast",
                                         "Croatia",
                                         "Cuba",
                                         "Cyprus",
                                         "CzechRepublic",
                                         "Denmark",
                                         "Djibouti",
                                         "Dominica",
                                         "DominicanRepublic",
                                         "EastTimor",
                                         "Ecuador",
                                         "Egypt",
                                         "ElSalvador",
                                         "EquatorialGuinea",
                                         "Eritrea",
                                         "Estonia",
                                         "Ethiopia",
                                         "FalklandIslands",
                                         "FaroeIslands",
                                         "Fiji",
                                         "Finland",
                                         "France",
                                         "MetropolitanFrance",
                                         "FrenchGuiana",
                                         "FrenchPolynesia",
                                         "FrenchSouthernTerritories",
                                         "Gabon",
                                         "Gambia",
                                         "Georgia",
                                         "Germany",
                                         "Ghana",
                                         "Gibraltar",
                                         "Greece",
                                         "Greenland",
                                         "Grenada",
                                         "Guadeloupe",
                                         "Guam",
                                         "Guatemala",
                                         "Guinea",
                                         "GuineaBissau",
                                         "Guyana",
                                         "Haiti",
                                         "HeardAndMcDonaldIslands",
                                         "Honduras",
                                         "HongKong",
                                         "Hungary",
                                         "Iceland",
                                         "India",
                                         "Indonesia",
                                         "Iran",
                                         "Iraq",
                                         "Ireland",
                                         "Israel",
                                         "Italy",
                                         "Jamaica",
                                         "Japan",
                                         "Jordan",
                                         "Kazakhstan",
                                         "Kenya",
                                         "Kiribati",
                                         "DemocraticRepublicOfKorea",
                                         "RepublicOfKorea",
                                         "Kuwait",
                                         "Kyrgyzstan",
                                         "Lao",
                                         "Latvia",
                                         "Lebanon",
                                         "Lesotho",
                                         "Liberia",
                                         "LibyanArabJamahiriya",
                                         "Liechtenstein",
                                         "Lithuania",
                                         "Luxembourg",
                                         "Macau",
                                         "Macedonia",
                                         "Madagascar",
                                         "Malawi",
                                         "Malaysia",
                                         "Maldives",
                                         "Mali",
                                         "Malta",
                                         "MarshallIslands",
                                         "Martinique",
                                         "Mauritania",
                                         "Mauritius",
                                         "Mayotte",
                                         "Mexico",
                                         "Micronesia",
                                         "Moldova",
                                         "Monaco",
                                         "Mongolia",
                                         "Montserrat",
                                         "Morocco",
                                         "Mozambique",
                                         "Myanmar",
                                         "Namibia",
                                         "Nauru",
                                         "Nepal",
                                         "Netherlands",
                                         "NetherlandsAntilles",
                                         "NewCaledonia",
                                         "NewZealand",
                                         "Nicaragua",
                                         "Niger",
                                         "Nigeria",
                                         "Niue",
                                         "NorfolkIsland",
                                         "NorthernMarianaIslands",
                                         "Norway",
                                         "Oman",
                                         "Pakistan",
                                         "Palau",
                                         "PalestinianTerritory",
                                         "Panama",
                                         "PapuaNewGuinea",
                                         "Paraguay",
                                         "Peru",
                                         "Philippines",
                                         "Pitcairn",
                                         "Poland",
                                         "Portugal",
                                         "PuertoRico",
                                         "Qatar",
                                         "Reunion",
                                         "Romania",
                                         "RussianFederation",
                                         "Rwanda",
                                         "SaintKittsAndNevis",
                                         "StLucia",
                                         "StVincentAndTheGrenadines",
                                         "Samoa",
                                         "SanMarino",
                                         "SaoTomeAndPrincipe",
                                         "SaudiArabia",
                                         "Senegal",
                                         "Seychelles",
                                         "SierraLeone",
                                         "Singapore",
                                         "Slovakia",
                                         "Slovenia",
                                         "SolomonIslands",
                                         "Somalia",
                                         "SouthAfrica",
                                         "SouthGeorgiaAndTheSouthSandwichIslands",
                                         "Spain",
                                         "SriLanka",
                                         "StHelena",
                                         "StPierreAndMiquelon",
                                         "Sudan",
                                         "Suriname",
                                         "SvalbardAndJanMayenIslands",
                                         "Swaziland",
                                         "Sweden",
                                         "Switzerland",
                                         "SyrianArabRepublic",
                                         "Taiwan",
                                         "Tajikistan",
                                         "Tanzania",
                                         "Thailand",
                                         "Togo",
                                         "Tokelau",
                                         "Tonga",
                                         "TrinidadAndTobago",
                                         "Tunisia",
                                         "Turkey",
                                         "Turkmenistan",
                                         "TurksAndCaicosIslands",
                                         "Tuvalu",
                                         "Uganda",
                                         "Ukraine",
                                         "UnitedArabEmirates",
                                         "UnitedKingdom",
                                         "UnitedStates",
                                         "UnitedStatesMinorOutlyingIslands",
                                         "Uruguay",
                                         "Uzbekistan",
                                         "Vanuatu",
                                         "VaticanCityState",
                                         "Venezuela",
                                         "VietNam",
                                         "BritishVirginIslands",
                                         "USVirginIslands",
                                         "WallisAndFutunaIslands",
                                         "WesternSahara",
                                         "Yemen",
                                         "Yugoslavia",
                                         "Zambia",
                                         "Zimbabwe"};

/// Each enumerator must have its name.
template <auto last, std::size_t count>
constexpr VoNameTable Table(const char* const (&names)[count]) {
    // Only the number of names is checked, at compile time. For the cursors, `last` is 13, and 13
    // + 1 equals the 14 names. Two names in exchanged places still compile, so their order needs
    // care. When an enumerator is appended, the template argument in its `VoNamesOf` must change
    // too, or the check still compares with the old end.
    static_assert(count == static_cast<std::size_t>(last) + 1);
    // The parameter is a reference to an array, because a pointer would lose the size. The arrays
    // exist as long as the program, so the result may refer to them.
    return names;
}

} // namespace

// The parameter has no name because its value doesn't matter: its type selects the overload at
// compile time. A new enumeration needs a table and an overload of its own. Here the check
// requires that `kPhone` is 52, for 53 names.
VoNameTable VoNamesOf(VoStdIcon) {
    return Table<VoStdIcon::kPhone>(kStdIconNames);
}

// Five names require that `kExclamation` is 4.
VoNameTable VoNamesOf(VoStdBitmap) {
    return Table<VoStdBitmap::kExclamation>(kStdBitmapNames);
}

VoNameTable VoNamesOf(VoStdCursor) {
    return Table<VoStdCursor::kHollow>(kStdCursorNames);
}

// A further font would go after `large3`, and its enumerator would replace `kLarge3` here. The
// check would then require eight names.
VoNameTable VoNamesOf(VoStdFont) {
    return Table<VoStdFont::kLarge3>(kStdFontNames);
}

// `kBlue` has to be 7. If a name were removed from the table alone, the seven that remain wouldn't
// equal 7 + 1, and the code wouldn't compile.
VoNameTable VoNamesOf(VoStdColor) {
    return Table<VoStdColor::kBlue>(kStdColorNames);
}

// The two layouts are separate types, so `Left` and `Right` can be found only through this
// overload, and `Top` and `Bottom` only through the next one.
VoNameTable VoNamesOf(VoHorizontalObjectLayout) {
    return Table<VoHorizontalObjectLayout::kRight>(kHorizontalObjectLayoutNames);
}

VoNameTable VoNamesOf(VoVerticalObjectLayout) {
    return Table<VoVerticalObjectLayout::kBottom>(kVerticalObjectLayoutNames);
}

// The 21 names require that `kMenuBar` is 20. A control type that is added before it moves it to
// 21, so the name must be added at the same place.
VoNameTable VoNamesOf(VoControlType) {
    return Table<VoControlType::kMenuBar>(kControlTypeNames);
}

VoNameTable VoNamesOf(VoCaptionType) {
    return Table<VoCaptionType::kLarge>(kCaptionTypeNames);
}

// `kNo` is the enumerator with the greatest value, 4, and not a sign that there is no value; that
// is `none`, at 0.
VoNameTable VoNamesOf(VoModalValue) {
    return Table<VoModalValue::kNo>(kModalValueNames);
}

// With this table, `VoGetName` returns `grayed` for 2, and an empty string for 3 and for -1.
VoNameTable VoNamesOf(VoCheckBoxState) {
    return Table<VoCheckBoxState::kGrayed>(kCheckBoxStateNames);
}

// The 27 names require that `kWindowBorderSizeY` is 26.
VoNameTable VoNamesOf(VoStyleMetric) {
    return Table<VoStyleMetric::kWindowBorderSizeY>(kStyleMetricNames);
}

VoNameTable VoNamesOf(VoEnvelopeType) {
    return Table<VoEnvelopeType::kSmooth1>(kEnvelopeTypeNames);
}

// The check also catches a mix-up with the similar table of envelope types: its five names don't
// equal 1 + 1, so it wouldn't compile here.
VoNameTable VoNamesOf(VoEnvelopeSmoothingType) {
    return Table<VoEnvelopeSmoothingType::kMode2>(kEnvelopeSmoothingTypeNames);
}

// The fonts, the filters and the priorities have seven names each, so the check can't tell these
// three tables apart. Take care to pass the right one.
VoNameTable VoNamesOf(VoFilterType) {
    return Table<VoFilterType::kNotch>(kFilterTypeNames);
}

VoNameTable VoNamesOf(VoThread::Priority) {
    return Table<VoThread::Priority::kCritical>(kPriorityNames);
}

// This table is converted directly, without the check in `Table`. Whoever changes the languages
// must compare the number and the order of the names with the enumerators by hand.
VoNameTable VoNamesOf(VoLocale::Language) {
    return kLanguageNames;
}

// As for the languages, the names and the enumerators must be kept in step by hand.
VoNameTable VoNamesOf(VoLocale::Country) {
    return kCountryNames;
}

// An index outside the table isn't an error, but gives an empty string, so a caller that needs a
// name must test for that.
VoString VoGetName(VoNameTable names, int index) {
    // `std::ssize` is signed, so a negative index is compared as a negative number. The cast to an
    // unsigned type comes after the check, when it can't turn -1 into a huge index.
    return index >= 0 && index < std::ssize(names)
               ? VoString::FromLiteral(names[static_cast<std::size_t>(index)])
               : VoString();
}

// Compares the names from the start of the table, so the lowest index wins if more than one
// matches. The result is a plain number, which the caller must cast to the enumeration whose table
// it passed.
std::optional<int> VoFindName(VoNameTable names, const VoString& name) {
    const auto found = std::ranges::find_if(
        names, [&](const char* candidate) { return VoSameName(VoString::FromLiteral(candidate), name); });
    // The distance from the first name is the index. An empty result keeps a missing name apart
    // from index 0, which is a real entry: among the modal values, `none` gives 0.
    return found == names.end() ? std::nullopt : std::optional(static_cast<int>(found - names.begin()));
}

// Reports an unknown name with an exception that contains it, while `VoFindName` leaves that case
// to its caller. The horizontal part comes first, as in `left,top`, which gives 5; the table has
// no entry for the reverse order.
VoAlignment VoParseAlignment(const VoString& name) {
    // An empty name isn't in the table, so without this test it would throw instead of giving the
    // default.
    if (name.IsEmpty())
        return VoAlignment::kCenter;
    const std::optional<int> index = VoFindName(kAlignmentNames, name);
    if (!index)
        VoThrow(VoFormat(VoTranslate("Invalid VoAlignment identifier to parse ({0})."), name));
    // The index becomes the value without any conversion table, for example 10 for `right,bottom`.
    // This is why the entries in `kAlignmentNames` must keep their places.
    return static_cast<VoAlignment>(*index);
}
