// Bars and icons that conditional formats put into cells.
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { RuleIcon, RuleMarks } from '#xlsx/conditional/conditional-looks.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';

/** What an icon takes of its cell's width, in pixels at 100 %. */
export const iconRoom = 15;

/** In the cell's box; the icon stands at its left edge. */
export function markPrimitives(
  { hairline, scale }: GridLook,
  { bar, icon }: RuleMarks,
  { x, y, width, height }: Box,
): Primitive[] {
  // Later primitives lie over earlier ones: first the bar, then its axis, then the icon.
  const primitives: Primitive[] = [];
  const inset = hairline;
  // The ends of a bar are shares of this room. With a width of 103 and a hairline of 1 the room is
  // 100, so a bar from 0.25 to 0.75 starts 26 units into the cell and is 50 wide.
  const room = width - 3 * inset;
  // A bar without length is left out, but its axis and the icon are still drawn.
  if (bar && bar.to > bar.from) {
    const box = {
      x: x + inset + room * bar.from,
      y: y + inset,
      width: room * (bar.to - bar.from),
      height: height - 3 * inset,
    };
    // A leftward bar turns the gradient by 180 degrees, which swaps the strong and the pale end.
    primitives.push(
      bar.gradient
        ? {
            kind: 'path',
            ...box,
            commands: rectangle(box.width, box.height),
            gradient: {
              kind: 'linear',
              angle: bar.leftward ? 180 : 0,
              stops: [
                { position: 0, color: bar.color },
                { position: 1, color: towardsWhite(bar.color, 0.84) },
              ],
            },
          }
        : { kind: 'rect', ...box, fill: bar.color },
    );
  }
  // The axis uses the same room as the bar, so equal shares meet at the same place, but it runs
  // over the full height of the cell.
  if (bar?.axis) {
    const middle = x + inset + room * bar.axis.at;
    // Within this block the name hides the dash shape further down.
    const dash = [2 * scale, 2 * scale];
    primitives.push({
      kind: 'line',
      x1: middle,
      y1: y,
      x2: middle,
      y2: y + height,
      color: bar.axis.color,
      width: hairline,
      dash,
      snapToPixels: true,
    });
  }
  if (icon) {
    // In low rows the icon shrinks: a height of 12 with a hairline of 1 leaves 10. At full size,
    // the gap of 2 and the icon's 13 together make up iconRoom, so change them together.
    const size = Math.min(13 * scale, height - 2 * hairline);
    primitives.push(...iconPrimitives(icon, x + 2 * scale, y + height - size - 2 * hairline, size));
  }
  return primitives;
}

const rectangle = (width: number, height: number): PathCommand[] => [
  ['M', 0, 0],
  ['L', width, 0],
  ['L', width, height],
  ['L', 0, height],
  ['Z'],
];

/**
 * Expects a hash and six hex digits. A share of 0 keeps the colour and 1 gives white; at 0.5,
 * #3A3A3A becomes #9D9D9D, as 58 goes to 156.5 and is rounded to 157. Padding keeps channels below
 * 16 at two digits.
 */
export function towardsWhite(color: string, share: number): string {
  const value = Number.parseInt(color.slice(1), 16);
  const channels = [16, 8, 0].map(shift => {
    const channel = (value >> shift) & 255;
    return Math.round(channel + (255 - channel) * share)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${channels.join('').toUpperCase()}`;
}

const [red, yellow, green, black, gray, pink] = [
  '#D0402C',
  '#EFB62F',
  '#4B9A48',
  '#3A3A3A',
  '#7A7A7A',
  '#E9A79E',
];
/**
 * Keyed by the number of icons in a set, from the lowest place to the highest.
 */
const levels: Readonly<Record<number, readonly string[]>> = {
  3: [red, yellow, green],
  4: [red, '#E88A2E', yellow, green],
  5: [red, '#E88A2E', yellow, '#9CBF4B', green],
};

/** Points in a square of 1 by 1. */
type Shape = readonly (readonly [number, number])[];

/**
 * With y growing downwards this points up. Its tip is level with the middle, so it can be turned
 * about the centre and stay inside the square.
 */
const arrowUp: Shape = [
  [0.5, 0.05],
  [0.95, 0.5],
  [0.68, 0.5],
  [0.68, 0.95],
  [0.32, 0.95],
  [0.32, 0.5],
  [0.05, 0.5],
];
const triangleUp: Shape = [
  [0.5, 0.25],
  [0.95, 0.75],
  [0.05, 0.75],
];
const dash: Shape = [
  [0.08, 0.38],
  [0.92, 0.38],
  [0.92, 0.62],
  [0.08, 0.62],
];
const flag: Shape = [
  [0.2, 0.05],
  [0.9, 0.3],
  [0.3, 0.55],
  [0.3, 0.95],
  [0.2, 0.95],
];
/**
 * Ten points, 36 degrees apart, go clockwise from the top and alternate between tips and notches.
 * The centre lies at 0.53, below the middle, because the lower tips reach less far from it than
 * the top one.
 */
const star: Shape = Array.from({ length: 10 }, (_, index) => {
  const angle = (index * Math.PI) / 5;
  const radius = index % 2 === 0 ? 0.48 : 0.2;
  return [0.5 + radius * Math.sin(angle), 0.53 - radius * Math.cos(angle)] as const;
});
const diamond: Shape = [
  [0.5, 0.05],
  [0.95, 0.5],
  [0.5, 0.95],
  [0.05, 0.5],
];

/**
 * Turns clockwise about the middle of the square, as y grows downwards: at 90 degrees the arrow's
 * tip moves from 0.5, 0.05 to 0.95, 0.5 and points right.
 */
const turned = (shape: Shape, degrees: number): Shape => {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return shape.map(([x, y]) => [
    0.5 + (x - 0.5) * cos - (y - 0.5) * sin,
    0.5 + (x - 0.5) * sin + (y - 0.5) * cos,
  ]);
};

/** The icon in a square of that size. */
export function iconPrimitives({ set, place }: RuleIcon, x: number, y: number, size: number): Primitive[] {
  // The set's name starts with its number of icons; without a leading digit, or with 0, it counts
  // as three.
  const count = Number(set[0]) || 3;
  // A place or count that the levels don't have gives gray.
  const color = levels[count]?.[place] ?? gray;
  const polygon = (shape: Shape, fill: string): Primitive => ({
    kind: 'path',
    x,
    y,
    width: size,
    height: size,
    commands: [
      ...shape.map(([px, py], at): PathCommand => [at === 0 ? 'M' : 'L', px * size, py * size]),
      ['Z'],
    ],
    fill,
  });
  const circle = (fill: string): Primitive => ({
    kind: 'path',
    x,
    y,
    width: size,
    height: size,
    commands: circleCommands(size / 2, size / 2, size * 0.46),
    fill,
  });
  // The name is searched for parts and the first match wins, so the order of these tests matters
  // for a name that fits several.
  if (/Arrows/.test(set)) {
    // From pointing down over the slopes to pointing up.
    const turn = 180 - (180 * place) / (count - 1);
    // Five arrows turn by 180, 135, 90, 45 and 0 degrees, three by 180, 90 and 0.
    return [polygon(turned(arrowUp, turn), /Gray/.test(set) ? gray : color)];
  }
  if (/Triangles/.test(set)) {
    return [polygon([turned(triangleUp, 180), dash, triangleUp][place] ?? dash, color)];
  }
  if (/Flags/.test(set)) return [polygon(flag, color)];
  if (/Stars/.test(set)) {
    return [polygon(star, ['#E4E4E4', '#F6DE9B', yellow][place] ?? yellow)];
  }
  // The shape changes along with the colour; places from 2 upwards get the circle.
  if (/Signs/.test(set))
    return [place === 0 ? polygon(diamond, red) : place === 1 ? polygon(triangleUp, yellow) : circle(green)];
  if (/RedToBlack/.test(set)) return [circle([black, gray, pink, red][place] ?? red)];
  // The pale disc is always there, so place 0 shows an empty circle.
  if (/Quarters/.test(set)) return [circle('#D9D9D9'), ...quarter(place, x, y, size)];
  if (/Rating|Boxes/.test(set)) return bars(place, count, x, y, size);
  return [circle(color)];
}

function circleCommands(cx: number, cy: number, radius: number): PathCommand[] {
  // Each quarter of the circle is one cubic curve, whose control points lie this far from its ends
  // along the tangents.
  const control = radius * 0.5523;
  return [
    ['M', cx + radius, cy],
    ['C', cx + radius, cy + control, cx + control, cy + radius, cx, cy + radius],
    ['C', cx - control, cy + radius, cx - radius, cy + control, cx - radius, cy],
    ['C', cx - radius, cy - control, cx - control, cy - radius, cx, cy - radius],
    ['C', cx + control, cy - radius, cx + radius, cy - control, cx + radius, cy],
    ['Z'],
  ];
}

/** The filled share of a circle, clockwise from its top. */
function quarter(place: number, x: number, y: number, size: number): Primitive[] {
  // Place 1 gives a quarter and place 4 the whole disc; at 0 there is no area to fill.
  const share = place / 4;
  if (share === 0) return [];
  const [middle, radius] = [size / 2, size * 0.46];
  // The arc is made of straight steps of 15 degrees, six for each quarter. Both ends are needed,
  // hence one point more than steps.
  const steps = Math.round(share * 24);
  const edge = Array.from({ length: steps + 1 }, (_, index): PathCommand => {
    const angle = (index / 24) * 2 * Math.PI;
    return ['L', middle + radius * Math.sin(angle), middle - radius * Math.cos(angle)];
  });
  return [
    {
      kind: 'path',
      x,
      y,
      width: size,
      height: size,
      commands: [['M', middle, middle], ...edge, ['Z']],
      fill: black,
    },
  ];
}

function bars(place: number, count: number, x: number, y: number, size: number): Primitive[] {
  // One place means that no bar is filled, so five places need four bars: place 0 leaves all of
  // them pale and place 4 fills them all.
  const columns = count - 1;
  const width = size / columns;
  return Array.from({ length: columns }, (_, index) => {
    // Heights rise evenly to the full size: 3, 6, 9 and 12 for four bars in a size of 12. Taking
    // the height from the bottom edge puts them on one base line, and a quarter of each column
    // stays free as a gap.
    const height = (size * (index + 1)) / columns;
    return {
      kind: 'rect',
      x: x + index * width,
      y: y + size - height,
      width: width * 0.75,
      height,
      fill: index < place ? '#3F6FB5' : '#CFCFCF',
    };
  });
}
