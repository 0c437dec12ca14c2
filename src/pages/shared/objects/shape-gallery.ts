// The shapes that a person can insert, each with a small picture of itself.
import type { LineEnd } from '#drawing/model/paint.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import type { PathCommand } from '#types/scene.ts';
import { tr } from '#types/tr.ts';

/**
 * `area` sets `ratio` and `line` leaves it out. `formChoices` tells lines from the rest by that
 * alone, so an entry for a line must not get one.
 */
export interface GalleryShape {
  readonly label: string;
  /**
   * What `outlineOf` draws, not the key in `offered`: `arrow` and `doubleArrow` share
   * `straightConnector1` and differ in `arrows`.
   */
  readonly preset: string;
  /** Width by height of the shape when it is only clicked; a line has none. */
  readonly ratio?: number;
  /** Of lines. */
  readonly arrows?: { readonly headEnd?: LineEnd; readonly tailEnd: LineEnd };
}

/**
 * The same object stands at every line end of the gallery, so a change to it would reach them all.
 */
const arrow: LineEnd = { type: 'triangle' };

/**
 * `one` sets just `tailEnd`, `both` also `headEnd`; without either, spreading `undefined` adds
 * nothing and the key `arrows` is missing.
 */
const line = (label: string, preset: string, arrows?: 'one' | 'both'): GalleryShape => ({
  label,
  preset,
  ...(arrows && { arrows: { tailEnd: arrow, ...(arrows === 'both' && { headEnd: arrow }) } }),
});

const area = (label: string, preset: string, ratio = 1): GalleryShape => ({ label, preset, ratio });

/** In the order of the gallery; the first ones show in the ribbon. */
const offered: Readonly<Record<string, GalleryShape>> = {
  rect: area(tr('Rectangle'), 'rect', 1.5),
  roundRect: area(tr('Rounded Rectangle'), 'roundRect', 1.5),
  ellipse: area(tr('Oval'), 'ellipse'),
  line: line(tr('Line'), 'line'),
  arrow: line(tr('Arrow'), 'straightConnector1', 'one'),
  rightArrow: area(tr('Right Arrow'), 'rightArrow', 2),
  triangle: area(tr('Triangle'), 'triangle', 1.15),
  diamond: area(tr('Diamond'), 'diamond'),
  star5: area(tr('Star'), 'star5'),
  wedgeRoundRectCallout: area(tr('Speech Bubble'), 'wedgeRoundRectCallout', 1.5),
  doubleArrow: line(tr('Double Arrow'), 'straightConnector1', 'both'),
  elbow: line(tr('Elbow Connector'), 'bentConnector3'),
  elbowArrow: line(tr('Elbow Arrow'), 'bentConnector3', 'one'),
  curve: line(tr('Curved Connector'), 'curvedConnector3'),
  curveArrow: line(tr('Curved Arrow'), 'curvedConnector3', 'one'),
  snip1Rect: area(tr('Snipped Corner'), 'snip1Rect', 1.5),
  round2SameRect: area(tr('Round Top Corners'), 'round2SameRect', 1.5),
  rtTriangle: area(tr('Right Triangle'), 'rtTriangle'),
  parallelogram: area(tr('Parallelogram'), 'parallelogram', 1.5),
  trapezoid: area(tr('Trapezoid'), 'trapezoid', 1.4),
  pentagon: area(tr('Regular Pentagon'), 'pentagon'),
  hexagon: area(tr('Hexagon'), 'hexagon', 1.15),
  octagon: area(tr('Octagon'), 'octagon'),
  plus: area(tr('Cross'), 'plus'),
  can: area(tr('Cylinder'), 'can', 0.8),
  cube: area(tr('Cube'), 'cube'),
  donut: area(tr('Ring'), 'donut'),
  noSmoking: area(tr('“No” Symbol'), 'noSmoking'),
  blockArc: area(tr('Block Arc'), 'blockArc'),
  chord: area(tr('Chord'), 'chord'),
  pie: area(tr('Pie ¦shape'), 'pie'),
  teardrop: area(tr('Teardrop'), 'teardrop'),
  frame: area(tr('Frame'), 'frame'),
  foldedCorner: area(tr('Folded Corner'), 'foldedCorner'),
  smileyFace: area(tr('Smiley Face'), 'smileyFace'),
  heart: area(tr('Heart'), 'heart'),
  lightningBolt: area(tr('Lightning Bolt'), 'lightningBolt'),
  sun: area(tr('Sun'), 'sun'),
  moon: area(tr('Moon'), 'moon', 0.5),
  cloud: area(tr('Cloud'), 'cloud', 1.5),
  bracketPair: area(tr('Brackets'), 'bracketPair', 1.5),
  bracePair: area(tr('Braces'), 'bracePair', 1.5),
  leftArrow: area(tr('Left Arrow'), 'leftArrow', 2),
  upArrow: area(tr('Up Arrow'), 'upArrow', 0.5),
  downArrow: area(tr('Down Arrow'), 'downArrow', 0.5),
  leftRightArrow: area(tr('Left-Right Arrow'), 'leftRightArrow', 2.4),
  upDownArrow: area(tr('Up-Down Arrow'), 'upDownArrow', 0.42),
  quadArrow: area(tr('Four-Way Arrow'), 'quadArrow'),
  bentArrow: area(tr('Bent Arrow'), 'bentArrow'),
  uturnArrow: area(tr('U-Turn Arrow'), 'uturnArrow'),
  notchedRightArrow: area(tr('Notched Arrow'), 'notchedRightArrow', 2),
  homePlate: area(tr('Pentagon Arrow'), 'homePlate', 2),
  chevron: area(tr('Chevron'), 'chevron'),
  circularArrow: area(tr('Circular Arrow'), 'circularArrow'),
  mathPlus: area(tr('Plus Sign'), 'mathPlus'),
  mathMinus: area(tr('Minus Sign'), 'mathMinus'),
  mathMultiply: area(tr('Multiplication Sign'), 'mathMultiply'),
  mathDivide: area(tr('Division Sign'), 'mathDivide'),
  mathEqual: area(tr('Equals Sign'), 'mathEqual'),
  flowChartProcess: area(tr('Process'), 'flowChartProcess', 1.5),
  flowChartDecision: area(tr('Decision'), 'flowChartDecision', 1.5),
  flowChartInputOutput: area(tr('Data'), 'flowChartInputOutput', 1.5),
  flowChartDocument: area(tr('Document'), 'flowChartDocument', 1.5),
  flowChartTerminator: area(tr('Terminator'), 'flowChartTerminator', 3),
  flowChartPreparation: area(tr('Preparation'), 'flowChartPreparation', 1.25),
  flowChartManualInput: area(tr('Manual Input'), 'flowChartManualInput', 1.5),
  star4: area(tr('4-Point Star'), 'star4'),
  star6: area(tr('6-Point Star'), 'star6'),
  star8: area(tr('8-Point Star'), 'star8'),
  star12: area(tr('12-Point Star'), 'star12'),
  irregularSeal1: area(tr('Explosion'), 'irregularSeal1'),
  ribbon2: area(tr('Ribbon'), 'ribbon2', 3),
  wave: area(tr('Wave'), 'wave', 2),
  wedgeRectCallout: area(tr('Rectangular Speech Bubble'), 'wedgeRectCallout', 1.5),
  wedgeEllipseCallout: area(tr('Oval Speech Bubble'), 'wedgeEllipseCallout', 1.5),
  cloudCallout: area(tr('Thought Bubble'), 'cloudCallout', 1.5),
};

/**
 * Only own keys count: a plain lookup of `toString` would find what every object inherits instead
 * of answering undefined.
 */
export const galleryShape = (name: string): GalleryShape | undefined =>
  Object.hasOwn(offered, name) ? offered[name] : undefined;

/** The names under which shapes stand in the open gallery, by their keys there; the first that fits counts. */
const families: readonly (readonly [key: RegExp, name: string])[] = [
  [/^(?:line|arrow|doubleArrow|elbow|curve)/, tr('Lines')],
  [/rect$/i, tr('Rectangles')],
  [/Callout$/, tr('Callouts')],
  [/Arrow$|^(?:homePlate|chevron)$/, tr('Block Arrows')],
  [/^math/, tr('Equation Shapes')],
  [/^flowChart/, tr('Flowchart')],
  [/^(?:star|irregularSeal|ribbon|wave)/, tr('Stars and Banners')],
  [/./, tr('Basic Shapes')],
];

/**
 * The order of `families` decides: `elbowArrow` also fits the pattern of the block arrows, but
 * lands among the lines because theirs is tried first. The last pattern fits any key that isn't
 * empty, so `find` has an answer for each key of `offered`.
 */
const familyOf = (key: string) => families.find(([keys]) => keys.test(key))![1];

const usualSize = 96;

/** How large a shape is that nobody drew with the pointer, in points. */
export function usualSizeOf({ ratio = 1 }: GalleryShape): {
  readonly width: number;
  readonly height: number;
} {
  // The shorter side stays at 96 and the longer one grows: a ratio of 1.5 gives 144 by 96, and 0.5
  // gives 96 by 192. A line counts as 1 and gets 96 by 96.
  return { width: usualSize * Math.max(1, ratio), height: usualSize / Math.min(1, ratio) };
}

/**
 * Undefined until `shapeChoices` fills it; later calls share that one array.
 */
let choices: readonly Choice[] | undefined;

/** All shapes for a gallery; their pictures are drawn when it is first asked for. */
export function shapeChoices(): readonly Choice[] {
  // The entries keep the order of `offered` because none of its keys is a whole number; such keys
  // would come first.
  choices ??= Object.entries(offered).map(([value, shape]) => ({
    value,
    label: shape.label,
    picture: pictureOf(shape),
    group: familyOf(value),
  }));
  return choices;
}

/** The forms that an object can change to: all but lines. */
export const formChoices = (): readonly Choice[] =>
  shapeChoices().filter(({ value }) => offered[value]!.ratio !== undefined);

function pictureOf({ preset, arrows, ratio = 1 }: GalleryShape): string {
  const room = 20;
  // The longer side fills the room: a ratio of 1.5 gives 20 by 13.33, and 0.5 gives 10 by 20.
  // Lines run across a square.
  const [width, height] = ratio >= 1 ? [room, room / ratio] : [room * ratio, room];
  const { paths } = outlineOf({ kind: 'preset', preset }, width, height);
  const drawn = paths.map(({ commands }) => `<path d="${commands.map(textOf).join('')}"/>`).join('');
  // An open corner that points to the upper left: 5, 5 and 1 draw from 0 5 up to 0 0 and on to 5
  // 0.
  const tip = (x: number, y: number, by: number) => `<path d="M${x - 5 * by} ${y - 5 * by}m0 5v-5h5" />`;
  // `outlineOf` is given only the preset, so the arrowheads are added here. The tail's lies at the
  // lower right, in a square from 20 14 over 20 20 to 14 20.
  const ends = arrows
    ? `<path d="M${width} ${height - 6}V${height}H${width - 6}"/>${arrows.headEnd ? tip(5, 5, 1) : ''}`
    : '';
  // Centers the outline in the 24 units of the picture. At least 2 remain on each side, as half of
  // the stroke's width lies outside the path.
  const [x, y] = [(24 - width) / 2, (24 - height) / 2];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="24" height="24"><g transform="translate(${x} ${y})" fill="none" stroke="#5a6270" stroke-width="1.2" stroke-linejoin="round">${drawn}${ends}</g></svg>`;
  // Unescaped, the `#` of the stroke color would start a fragment and cut the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/**
 * `Number` drops the zeros that `toFixed` leaves: 13.3333 becomes 13.33, and 20 stays 20. Commands
 * need no gap between them, since each starts with its letter.
 */
const textOf = ([letter, ...values]: PathCommand): string =>
  letter + values.map(value => Number(value.toFixed(2))).join(' ');
