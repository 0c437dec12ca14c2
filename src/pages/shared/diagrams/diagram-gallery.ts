// The layouts, styles and colors of diagrams, each with a small picture of itself.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { diagramCategories, diagramLayouts } from '#smartart/gallery/layouts.ts';
import { diagramColors, diagramStyles } from '#smartart/gallery/looks.ts';

const [one, pale, gray] = ['#4472C4', '#A9BFE3', '#8a92a0'];

/**
 * The content has to be encoded: a bare "#", as in every color here, would end the data of the
 * address and begin a fragment. All coordinates below are in this field of 36 by 24.
 */
const svg = (content: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 36 24" width="36" height="24">${content}</svg>`)}`;

type Place = readonly [x: number, y: number, width: number, height: number];

/**
 * Joined pictures are painted in the order of their strings, so boxes that belong on top must come
 * last. `round` is the radius of the corners.
 */
const boxes = (places: readonly Place[], color = one, round = 0.8) =>
  places
    .map(
      ([x, y, width, height]) =>
        `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${color}"/>`,
    )
    .join('');
/**
 * `look` is put into the tag as it stands and replaces the usual fill entirely, so whoever passes
 * one must name the fill again.
 */
const circles = (places: readonly (readonly [x: number, y: number, r: number])[], look = `fill="${one}"`) =>
  places.map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" ${look}/>`).join('');
/**
 * Without `fill="none"` SVG would fill the open paths with black.
 */
const lines = (path: string) => `<path d="${path}" fill="none" stroke="${gray}" stroke-width="0.9"/>`;
const filled = (path: string, color = pale) => `<path d="${path}" fill="${color}"/>`;
/**
 * Drawn around the origin, pointing right. SVG applies the transforms from the last to the first,
 * so the arrow is turned in place and then moved; the other way round, the turn would carry it
 * away from its spot. Degrees go clockwise: `arrow(31, 12.5, 90)` points down and reaches from
 * 10.7 to 14.5, between a box that ends at 10 and one that begins at 15.
 */
const arrow = (x: number, y: number, turn = 0) =>
  `<path d="M-1.8 -0.7H0.2V-1.8L2 0L0.2 1.8V0.7H-1.8Z" fill="${pale}" transform="translate(${x} ${y}) rotate(${turn})"/>`;

/** By the last word of a layout's id. */
const pictures: Readonly<Record<string, string>> = {
  blocks: boxes([
    [2, 4, 10, 7],
    [13, 4, 10, 7],
    [24, 4, 10, 7],
    [7.5, 13, 10, 7],
    [18.5, 13, 10, 7],
  ]),
  list: boxes([
    [4, 2, 28, 6],
    [4, 9, 28, 6],
    [4, 16, 28, 6],
  ]),
  columns:
    boxes(
      [2, 13, 24].map(x => [x, 8, 10, 13] as const),
      pale,
    ) + boxes([2, 13, 24].map(x => [x, 3, 10, 5] as const)),
  rows:
    boxes(
      [3, 10, 17].map(y => [11, y, 23, 4] as const),
      pale,
    ) + boxes([2, 9, 16].map(y => [2, y, 11, 6] as const)),
  process:
    boxes([
      [1, 8, 8, 8],
      [14, 8, 8, 8],
      [27, 8, 8, 8],
    ]) +
    arrow(11.5, 12) +
    arrow(24.5, 12),
  steps: [1, 12, 23]
    .map(x => filled(`M${x} 8H${x + 8}L${x + 12} 12L${x + 8} 16H${x}L${x + 4} 12Z`, one))
    .join(''),
  pointers:
    boxes(
      [3, 10, 17].map(y => [14, y, 20, 4] as const),
      pale,
    ) + [2, 9, 16].map(y => filled(`M2 ${y}H10L13 ${y + 3}L10 ${y + 6}H2Z`, one)).join(''),
  route:
    boxes([
      [1, 3, 8, 7],
      [14, 3, 8, 7],
      [27, 3, 8, 7],
      [27, 15, 8, 7],
      [14, 15, 8, 7],
    ]) +
    arrow(11.5, 6.5) +
    arrow(24.5, 6.5) +
    arrow(31, 12.5, 90) +
    arrow(24.5, 18.5, 180),
  track:
    filled('M1 6H27V2L35 12L27 22V18H1Z') +
    boxes([
      [3, 8.5, 7, 7],
      [12, 8.5, 7, 7],
      [21, 8.5, 7, 7],
    ]),
  timeline:
    filled('M1 10H30V8L35 12L30 16V14H1Z') +
    circles([
      [6, 12, 1.6],
      [15, 12, 1.6],
      [24, 12, 1.6],
    ]) +
    lines('M2.5 4H9.5M2.5 6H9.5M11.5 18H18.5M11.5 20H18.5M20.5 4H27.5M20.5 6H27.5'),
  sum:
    circles([
      [5, 12, 4],
      [18, 12, 4],
      [31, 12, 4],
    ]) + lines('M9.9 12H13.1M11.5 10.4V13.6M22.9 11.2H26.1M22.9 12.9H26.1'),
  falling:
    boxes([
      [6, 1, 24, 5],
      [6, 9.5, 24, 5],
      [6, 18, 24, 5],
    ]) +
    arrow(18, 7.8, 90) +
    arrow(18, 16.3, 90),
  cycle:
    boxes([
      [14, 1, 8, 5],
      [25, 9.5, 8, 5],
      [14, 18, 8, 5],
      [3, 9.5, 8, 5],
    ]) +
    arrow(25.5, 6.5, 45) +
    arrow(25.5, 17.5, 135) +
    arrow(10.5, 17.5, 225) +
    arrow(10.5, 6.5, 315),
  rounds:
    circles([
      [18, 4, 3.4],
      [27.5, 12, 3.4],
      [18, 20, 3.4],
      [8.5, 12, 3.4],
    ]) +
    arrow(23, 7.8, 45) +
    arrow(23, 16.2, 135) +
    arrow(13, 16.2, 225) +
    arrow(13, 7.8, 315),
  chart:
    lines('M18 5V16M7 18V15H29V18') +
    boxes([
      [13, 1, 10, 5],
      [5, 8.5, 10, 4],
      [2, 17, 10, 5],
      [13, 17, 10, 5],
      [24, 17, 10, 5],
    ]),
  tree:
    lines('M10 12H13V6H25M13 12V18H25M23 3V9') +
    boxes([
      [1, 9.5, 9, 5],
      [14, 3.5, 9, 5],
      [14, 15.5, 9, 5],
      [26, 0.8, 9, 4.5],
      [26, 6.8, 9, 4.5],
      [26, 15.8, 9, 4.5],
    ]),
  overlap: circles(
    [
      [18, 8, 6.5],
      [13.5, 15.5, 6.5],
      [22.5, 15.5, 6.5],
    ],
    `fill="${one}" fill-opacity="0.55"`,
  ),
  chain: circles(
    [
      [8, 12, 6.5],
      [18, 12, 6.5],
      [28, 12, 6.5],
    ],
    `fill="${one}" fill-opacity="0.55"`,
  ),
  rings: circles(
    [
      [18, 12, 11],
      [18, 15, 8],
      [18, 18, 5],
    ],
    `fill="${one}" stroke="#fff" stroke-width="0.8"`,
  ),
  hub:
    lines('M18 3V21M8 12H28') +
    circles([
      [18, 12, 3.6],
      [18, 3.4, 2.8],
      [18, 20.6, 2.8],
      [8, 12, 2.8],
      [28, 12, 2.8],
    ]),
  matrix: boxes([
    [6, 2, 11.5, 9.5],
    [18.5, 2, 11.5, 9.5],
    [6, 12.5, 11.5, 9.5],
    [18.5, 12.5, 11.5, 9.5],
  ]),
  title:
    boxes([
      [6, 1, 11.5, 8.5],
      [18.5, 1, 11.5, 8.5],
      [6, 14.5, 11.5, 8.5],
      [18.5, 14.5, 11.5, 8.5],
    ]) + boxes([[6, 10.5, 24, 3]], pale),
  pyramid:
    filled('M18 2L21.6 8H14.4Z', one) +
    filled('M14 8.8H22L25.6 14.8H10.4Z', one) +
    filled('M10 15.6H26L29.8 22H6.2Z', one),
  pictures:
    boxes(
      [2, 13.5, 25].map(x => [x, 4, 9, 10] as const),
      pale,
    ) + lines('M3 17.5H10M14.5 17.5H21.5M26 17.5H33'),
  portraits:
    boxes(
      [2, 9, 16].map(y => [3, y, 7, 6] as const),
      pale,
    ) + lines('M13 4H32M13 6H26M13 11H32M13 13H26M13 18H32M13 20H26'),
};

/**
 * Filled at the first request and kept, as these pictures depend on nothing that changes.
 */
let layouts: readonly Choice[] | undefined;

export function layoutChoices(): readonly Choice[] {
  // The key is what follows the last colon: an id ending in ":list" gets the picture `list`.
  // Without a colon `lastIndexOf` gives -1, and the slice from 0 takes the whole id. A layout
  // whose word has no picture still gets its choice, with an empty drawing, so a new layout needs
  // an entry above to be seen.
  layouts ??= diagramLayouts.map(({ id, label, category }) => ({
    value: id,
    label,
    group: diagramCategories[category],
    picture: svg(pictures[id.slice(id.lastIndexOf(':') + 1)] ?? ''),
  }));
  // Every caller gets the same array.
  return layouts;
}

/**
 * Three boxes of width 9 with gaps of 2.5 between them: 2 to 11, 13.5 to 22.5 and 25 to 34. The
 * pictures of styles and of colors both start from these.
 */
const three: readonly Place[] = [
  [2, 7, 9, 10],
  [13.5, 7, 9, 10],
  [25, 7, 9, 10],
];

/** In the order of the styles. */
const styleLooks = [
  boxes(three) +
    three
      .map(
        ([x, y, w, h]) => `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="none" stroke="#dbe4f4"/>`,
      )
      .join(''),
  boxes(three),
  boxes(three, '#6f93d2') + boxes(three.map(([x, , w]) => [x, 12, w, 5] as const)),
  boxes(
    three.map(([x, y, w, h]) => [x + 0.6, y + 1, w, h] as const),
    '#b9c0cc',
  ) + boxes(three),
  boxes(
    three.map(([x, y, w, h]) => [x + 0.9, y + 1.5, w, h] as const),
    '#9aa3b2',
  ) + boxes(three, '#2f5597'),
];

/**
 * Style and picture are matched by position alone. A style put in the middle of `diagramStyles`
 * needs its look at the same place in `styleLooks`, or all that follow show the wrong one; a style
 * past the end gets an empty drawing.
 */
export const styleChoices = (): readonly Choice[] =>
  diagramStyles.map(({ id, label }, at) => ({ value: id, label, picture: svg(styleLooks[at] ?? '') }));

/**
 * Made anew at each call and not kept like the layouts, because the same accents look different
 * with other `colors`.
 */
export function colorChoices(colors: ColorsBySlot): readonly Choice[] {
  return diagramColors.map(({ id, label, accents }) => {
    // One color for each of the three boxes. A choice with fewer accents starts over: with two,
    // the boxes take the first, the second and the first again. An accent that can't be resolved
    // falls back to the usual blue.
    const shown = three.map(
      (_, at) => resolveColorText(`theme:${accents[at % accents.length]}`, colors) ?? one,
    );
    // `boxes` paints all its places in one color, so it is called once for each box here.
    return {
      value: id,
      label,
      picture: svg(three.map((place, at) => boxes([place], String(shown[at]))).join('')),
    };
  });
}
