// The pictures of the overall result, 64 pixels wide and high. In Base64 they have exactly 1088,
// 996 and 1504 characters.
#pragma once

// Three complete SVG documents as raw strings, so quotes and "#" stand in them unescaped and the
// last line break belongs to the text. Classes such as "rim" recur with other colours, so each
// picture has to stay a document of its own: set straight into one page, their style rules would
// mix. Base64 makes four characters of three bytes, so 1088 characters mean 814 to 816 bytes.
constexpr char ZOL_ICON_PASSED[] =
    R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">
  <title>Passed</title>
  <desc>A white check mark upon a green disc</desc>
  <style>
    .rim { fill: #cfe9d6 }
    .mark { fill: none; stroke: #fff; stroke-width: 6; stroke-linecap: round }
    @media (prefers-color-scheme: dark) { .rim { fill: #1d3b27 } }
  </style>
  <defs>
    <linearGradient id="disc" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#3da65b"/>
      <stop offset="1" stop-color="#1e7b3a"/>
    </linearGradient>
  </defs>
  <circle class="rim" cx="32" cy="32" r="32"/>
  <circle cx="32" cy="32" r="27" fill="url(#disc)"/>
  <circle cx="32" cy="32" r="27" fill="none" stroke="#17602d" stroke-width="1.5"/>
  <path class="mark" stroke-linejoin="round" d="M20 33 28.5 41.5 44.5 23.5"/>
</svg>
)svg";

// Half of a stroke lies outside its path: the rim's 12 add 6 on each side, so its base from 7 to
// 57 spans 1 to 63 and stays within the 64. The dark rule changes fill and stroke together, or a
// light border would remain.
constexpr char ZOL_ICON_WARNING[] =
    R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">
  <title>Warning</title>
  <desc>A dark exclamation mark on an amber triangle</desc>
  <style>
    .rim { fill: #fbe7bd; stroke: #fbe7bd; stroke-width: 12; stroke-linejoin: round }
    .sign { fill: #e8a317; stroke: #e8a317; stroke-width: 4; stroke-linejoin: round }
    @media (prefers-color-scheme: dark) { .rim { fill: #4a3710; stroke: #4a3710 } }
  </style>
  <path class="rim" d="M32 9 57 54H7Z"/>
  <path class="sign" d="M32 11 55 53H9Z"/>
  <path d="M32 12 54 52H10Z" fill="none" stroke="#f6c65b" stroke-width="1"/>
  <path d="M32 25V38" stroke="#2b1d00" stroke-width="5" stroke-linecap="round"/>
  <circle cx="32" cy="46.5" r="3" fill="#2b1d00"/>
</svg>
)svg";

// Cutting 0.293 of the width from each corner gives nearly equal sides: 18.7 of 64, and 15.8 of
// 54, from 5 to 20.8. The dark cross is drawn first, one unit lower, as a shadow. The second is
// white because the rule of "light" follows that of "mark".
constexpr char ZOL_ICON_FAILED[] =
    R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">
  <title>Failed</title>
  <desc>A white cross on a red octagon, in the shape of a stop sign</desc>
  <style>
    .rim { fill: #f6d0cd }
    .sign { fill: url(#face); stroke: #9c1c18; stroke-width: 1.5; stroke-linejoin: round }
    .mark { fill: none; stroke: #7d1411; stroke-width: 6; stroke-linecap: round }
    .light { stroke: #fff }
    @media (prefers-color-scheme: dark) {
      .rim { fill: #4b1c1a }
      .sign { stroke: #e0625a }
    }
  </style>
  <defs>
    <linearGradient id="face" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#d9453b"/>
      <stop offset="1" stop-color="#a81f1b"/>
    </linearGradient>
  </defs>
  <path class="rim" d="M18.7 0H45.3L64 18.7V45.3L45.3 64H18.7L0 45.3V18.7Z"/>
  <path class="sign" d="M20.8 5H43.2L59 20.8V43.2L43.2 59H20.8L5 43.2V20.8Z"/>
  <path d="M21.6 7H42.4L57 21.6V42.4L42.4 57H21.6L7 42.4V21.6Z" fill="none" stroke="#ee8a84"
        stroke-width="1"/>
  <path class="mark" d="M23 24 41 42M41 24 23 42"/>
  <path class="mark light" d="M23 23 41 41M41 23 23 41"/>
</svg>
)svg";
