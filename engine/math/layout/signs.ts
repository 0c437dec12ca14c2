// Signs that grow with what they belong to: roots, brackets, large operators, accents and frames.
import type {
  MathAccent,
  MathBordered,
  MathDelimiters,
  MathOperator,
  MathRadical,
} from '#math/model/math-node.ts';
import type { PathCommand } from '#types/scene.ts';
import { atLeast, compose, type MathBox, type MathBoxItem, type PlacedBox, stroke } from './math-box.ts';
import { inkOf } from './scripts.ts';
import { around } from './stacks.ts';
import { axis, type MathSetting, type MathStyle, rule, scriptStyle, sized } from './styles.ts';

/** What a root keeps free in front of itself, in ems. */
const rootBearing = 0.15;

/**
 * All heights come from the body, laid out in the same style. Here y grows downwards from the
 * baseline, so `top` is negative and `bottom` usually positive. With size 20 and a body of ascent
 * 15 and descent 5, the thickness is 1.1, `top` -17.55, `bottom` 5.8 and the sign about 10.9 wide.
 */
export function layRadical(node: MathRadical, style: MathStyle, { lay }: MathSetting): MathBox {
  const { size } = sized(node.font, style);
  const body = lay(node.body, style);
  const thickness = rule * size;
  // This is the middle of the bar's stroke, so half the thickness is added to keep a full 0.1 em
  // between the body and the bar's lower edge.
  const top = -(body.ascent + 0.1 * size + thickness / 2);
  const bottom = body.descent + 0.04 * size;
  const height = bottom - top;
  const width = 0.45 * size + 0.08 * height;
  // The hook stands at 0.45 of the height but never more than half an em above the foot, so it
  // stays small beside a tall body.
  const tick = bottom - Math.min(0.45 * height, 0.5 * size);
  // The degree takes the smallest style whatever the style of the root.
  const degree = node.degree && lay(node.degree, 'scriptScript');
  // The degree ends at 0.55 of the sign's width, so a wide one pushes the sign to the right until
  // it starts at 0. With a sign 10 wide and size 20, a degree of 6 leaves the bearing of 3, while
  // one of 12 gives 6.5.
  const shift = Math.max(rootBearing * size, (degree?.width ?? 0) - 0.55 * width);
  const end = shift + width + body.width + 0.1 * size;
  const sign = stroke(
    [
      [shift, tick + 0.04 * size],
      [shift + 0.22 * width, tick - 0.04 * size],
      [shift + 0.5 * width, bottom],
      [shift + width, top],
      [end, top],
    ],
    thickness,
  );
  const parts: PlacedBox[] = [{ box: body, x: shift + width + 0.05 * size, y: 0 }];
  if (degree) {
    const x = shift + 0.55 * width - degree.width;
    // The lowest point of the degree ends 0.1 em above the hook, however deep the degree reaches.
    parts.push({ box: degree, x, y: tick - 0.1 * size - degree.descent });
  }
  // A whole thickness above the middle of the bar covers its upper half and leaves as much again
  // free over it.
  return atLeast(compose(parts, [sign], node.font.color), {
    width: end + 0.05 * size,
    ascent: thickness - top,
    descent: bottom,
  });
}

/**
 * Every part is laid out before any bracket, because all brackets share one height that depends on
 * the tallest part. `put` then sets brackets and parts from left to right on one baseline.
 */
export function layDelimiters(node: MathDelimiters, style: MathStyle, setting: MathSetting): MathBox {
  const font = sized(node.font, style);
  const em = font.size;
  const bodies = node.parts.map(part => setting.lay(part, style));
  const middle = axis * em;
  // Reach is measured from the axis, not from the baseline. With em 20 the axis is 5.2 up, so a
  // part of ascent 25 and descent 15 reaches 19.8 above and 20.2 below it, and 20.2 counts. Half
  // an em is the least, also where there are no parts.
  const reach = Math.max(...bodies.map(box => Math.max(box.ascent - middle, box.descent + middle)), 0.5 * em);
  // Half an em is below `letterHeight`, so brackets that don't grow remain letters.
  const half = node.grows ? reach : 0.5 * em;
  const parts: PlacedBox[] = [];
  let x = 0;
  const put = (box: MathBox) => {
    parts.push({ box, x, y: 0 });
    x += box.width;
  };
  // An empty sign adds neither a box nor any width, which lets a side stay open.
  const bracket = (sign: string) => {
    if (sign !== '') put(laySign(sign, half, font, setting));
  };
  bracket(node.open);
  for (const [index, body] of bodies.entries()) {
    // The first part has no separator before it, so separators stand only between parts.
    if (index) bracket(node.separator);
    put(body);
  }
  bracket(node.close);
  return atLeast(compose(parts), { width: x });
}

/** Brackets up to this height, beside their usual one, are letters of the typeface. */
const letterHeight = 0.62;

/** A bracket that reaches equally far above and below the axis. */
function laySign(
  sign: string,
  half: number,
  font: { readonly size: number } & Parameters<MathSetting['measure']>[1],
  { measure }: MathSetting,
): MathBox {
  const em = font.size;
  // Both edges lie `half` away from the axis, which is itself above the baseline and therefore
  // negative.
  const [top, bottom] = [-axis * em - half, -axis * em + half];
  const room = { ascent: -top, descent: bottom, carets: [] };
  const draw = shapes[sign];
  // With em 20 the limit is 12.4: a `half` of 10 is set as text, one of 20.2 is drawn. A sign that
  // `shapes` doesn't hold stays a letter at any height.
  if (half <= letterHeight * em || !draw) {
    const width = measure(sign, font);
    const item = { kind: 'text', x: 0, y: 0, text: sign, font, width } as const;
    // The box of a letter also claims the full room around the axis, not the height of the letter
    // itself.
    return { ...room, width, items: [item] };
  }
  const width = (sign === '‖' ? 0.4 : /[|⌊⌋⌈⌉[\]]/.test(sign) ? 0.3 : 0.38) * em;
  // A fifth of the width stays free on either side. A round bracket at em 20 is 7.6 wide and drawn
  // from 1.52 to 6.08.
  const commands = draw(width * 0.2, width * 0.8, top, bottom);
  const { color } = font;
  return {
    ...room,
    width,
    items: [{ kind: 'path', x: 0, y: 0, commands, width: rule * em * 1.3, ...(color && { color }) }],
  };
}

/**
 * Implementations fill the given edges. Those made by `lines` also work with `left` and `right`
 * exchanged, which `turned` relies on.
 */
type Draw = (left: number, right: number, top: number, bottom: number) => readonly PathCommand[];

/**
 * Points are given as shares of the room, so one list serves every height. The first moves the pen
 * and the others draw lines to their places; a share of 0.5 across lies halfway between the edges.
 */
const lines =
  (...points: readonly (readonly [across: 0 | 0.5 | 1, down: 0 | 0.5 | 1])[]): Draw =>
  (left, right, top, bottom) =>
    points.map(([across, down], index) => [
      index ? 'L' : 'M',
      left + (right - left) * across,
      top + (bottom - top) * down,
    ]);

const round: Draw = (left, right, top, bottom) => {
  // The bend follows the height only up to three times the width, so a taller bracket gets
  // straighter in its middle. Height 40 and width 4.56 give 13.68, not 16.
  const bend = Math.min((bottom - top) / 2.5, (right - left) * 3);
  return [
    ['M', right, top],
    ['C', left, top + bend / 2, left, top + bend, left, (top + bottom) / 2],
    ['C', left, bottom - bend, left, bottom - bend / 2, right, bottom],
  ];
};

const curly: Draw = (left, right, top, bottom) => {
  const [center, middle] = [(left + right) / 2, (top + bottom) / 2];
  // A quarter of the height at most lets four bends fit, so the straight stretches between them
  // never run backwards.
  const bend = Math.min((bottom - top) / 4, right - left);
  return [
    ['M', right, top],
    ['Q', center, top, center, top + bend],
    ['L', center, middle - bend],
    ['Q', center, middle, left, middle],
    ['Q', center, middle, center, middle + bend],
    ['L', center, bottom - bend],
    ['Q', center, bottom, right, bottom],
  ];
};

/**
 * Exchanging the edges suits only drawings without a bend. `round` and `curly` take `right - left`
 * as a length, which would turn negative here, so their other sides come from `mirrored`.
 */
const turned =
  (draw: Draw): Draw =>
  (left, right, top, bottom) =>
    draw(right, left, top, bottom);

const bar = lines([0.5, 0], [0.5, 1]);

/**
 * The double bar consists of two drawings in one path; the second begins with its own move, so no
 * line joins them.
 */
const shapes: Readonly<Record<string, Draw>> = {
  '(': round,
  ')': (left, right, top, bottom) => mirrored(round, left, right, top, bottom),
  '{': curly,
  '}': (left, right, top, bottom) => mirrored(curly, left, right, top, bottom),
  '[': lines([1, 0], [0, 0], [0, 1], [1, 1]),
  ']': turned(lines([1, 0], [0, 0], [0, 1], [1, 1])),
  '⌊': lines([0, 0], [0, 1], [1, 1]),
  '⌋': turned(lines([0, 0], [0, 1], [1, 1])),
  '⌈': lines([1, 0], [0, 0], [0, 1]),
  '⌉': turned(lines([1, 0], [0, 0], [0, 1])),
  '⟨': lines([1, 0], [0, 0.5], [1, 1]),
  '⟩': turned(lines([1, 0], [0, 0.5], [1, 1])),
  '|': bar,
  '‖': (left, right, top, bottom) => [
    ...lines([0, 0], [0, 1])(left, right, top, bottom),
    ...lines([1, 0], [1, 1])(left, right, top, bottom),
  ],
};

/** The drawing seen from its other side. */
function mirrored(draw: Draw, left: number, right: number, top: number, bottom: number): PathCommand[] {
  return draw(left, right, top, bottom).map(([name, ...numbers]) => {
    // After the name, numbers are x and y in turn, so those at even places are reflected: between
    // 2 and 8, an x of 3 becomes 7. A command with numbers in another order couldn't pass through
    // here.
    const turnedNumbers = numbers.map((value, index) => (index % 2 ? value : left + right - value));
    return [name, ...turnedNumbers] as unknown as PathCommand;
  });
}

export function layOperator(node: MathOperator, style: MathStyle, setting: MathSetting): MathBox {
  const font = sized(node.font, style);
  const em = font.size;
  const isIntegral = /[∫-∳]/.test(node.sign);
  // With em 20, an integral on a line of its own has size 38 and another sign 30. In every other
  // style, fractions included, both have 24.
  const large = { ...font, size: em * (style === 'display' ? (isIntegral ? 1.9 : 1.5) : 1.2) };
  const width = setting.measure(node.sign, large);
  // The middle of the sign lies on the axis.
  const y = 0.3 * large.size - axis * em;
  // The box is 1.1 times the sign's size high, with its middle on the axis. A sum of size 30 at em
  // 20 gets ascent 21.7 and descent 11.3, whatever its glyph measures.
  const half = 0.55 * large.size;
  const sign: MathBox = {
    width,
    ascent: axis * em + half,
    descent: half - axis * em,
    items: [{ kind: 'text', x: 0, y, text: node.sign, font: large, width }],
    carets: [],
  };
  const body = setting.lay(node.body, style);
  const limits = limitsOf(node, style, setting);
  const withLimits = node.limitsAround ? around(sign, limits, em) : besideSign(sign, limits);
  // The body starts a sixth of an em behind the sign and its limits together, so wide limits push
  // it away too.
  return compose([
    { box: withLimits, x: 0, y: 0 },
    { box: body, x: withLimits.width + em / 6, y: 0 },
  ]);
}

interface Limits {
  readonly above?: MathBox;
  readonly below?: MathBox;
}

function limitsOf({ sub, sup }: MathOperator, style: MathStyle, { lay }: MathSetting): Limits {
  const inner = scriptStyle[style];
  // A missing limit leaves its key out, and both ways of placing limits then skip it.
  return { ...(sup && { above: lay(sup, inner) }), ...(sub && { below: lay(sub, inner) }) };
}

/** A slanted sign has its lower limit nearer than its upper one. */
const besideSign = (sign: MathBox, { above, below }: Limits): MathBox =>
  compose([
    { box: sign, x: 0, y: 0 },
    ...(above ? [{ box: above, x: sign.width, y: -sign.ascent + above.ascent * 0.8 }] : []),
    ...(below ? [{ box: below, x: sign.width * 0.8, y: sign.descent }] : []),
  ]);

export function layAccent(node: MathAccent, style: MathStyle, setting: MathSetting): MathBox {
  const { size: em } = sized(node.font, style);
  const body = setting.lay(node.body, style);
  const height = 0.16 * em;
  const gap = 0.06 * em;
  const isAbove = node.side === 'above';
  // A mark that doesn't stretch takes 0.7 of the body, at least 0.45 em, yet never more than the
  // body. At em 20, bodies of 4, 10 and 30 give marks of 4, 9 and 21.
  const width = node.stretches ? body.width : Math.min(body.width, Math.max(0.45 * em, body.width * 0.7));
  const left = (body.width - width) / 2;
  // Low letters leave room at the top of their line, in which their accents stand.
  const reach = node.stretches
    ? body.ascent
    : Math.max(body.ascent - 0.04 * em, inkOf(body).ascent + 0.1 * em);
  // `top` is the upper edge of the mark on either side. Above, its lower edge lies exactly at
  // `reach`; below, `gap` parts it from the body.
  const top = isAbove ? -reach - height : body.descent + gap;
  const drawn = markLines(node.mark, { left, right: left + width, top, height, isAbove }, em);
  // Only the side with the mark asks for more room, with `gap` left free beyond the mark.
  return atLeast(compose([{ box: body, x: 0, y: 0 }], drawn, node.font.color), {
    ascent: isAbove ? gap - top : 0,
    descent: isAbove ? 0 : top + height + gap,
  });
}

/**
 * The room shares the body's coordinates, with `top` as the smaller y. `isAbove` matters only to
 * marks drawn as a plain line.
 */
interface MarkRoom {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly height: number;
  readonly isAbove: boolean;
}

/**
 * Anything the switch doesn't know becomes a straight line, so an unknown mark still shows.
 */
function markLines(mark: string, { left, right, top, height, isAbove }: MarkRoom, em: number): MathBoxItem[] {
  const [middle, bottom] = [(left + right) / 2, top + height];
  const thin = rule * em;
  const line = (points: readonly (readonly [number, number])[]) => stroke(points, thin);
  const path = (commands: readonly PathCommand[]): MathBoxItem => ({
    kind: 'path',
    x: 0,
    y: 0,
    commands,
    width: thin,
  });
  const dots = (count: number) =>
    Array.from({ length: count }, (_, index) => {
      // Dots spread evenly around the middle: three at em 20 stand at -4, 0 and 4 from it, and a
      // single one right on it.
      const x = middle + (index - (count - 1) / 2) * 0.2 * em;
      return stroke(
        [
          [x, bottom - thin],
          [x, bottom - thin + 0.001 * em],
        ],
        0.1 * em,
      );
    });
  const arrow = (from: number, to: number) => {
    // The sign of the direction puts the head's ends behind the tip for arrows either way. With
    // height 3.2, a tip at 10 coming from 0 has them at 7.76.
    const back = to - Math.sign(to - from) * height * 0.7;
    const y = top + height / 2;
    return [
      line([
        [from, y],
        [to, y],
      ]),
      line([
        [back, top],
        [to, y],
        [back, bottom],
      ]),
    ];
  };
  switch (mark) {
    case '\u0302':
    case '^':
      return [
        line([
          [left, bottom],
          [middle, top],
          [right, bottom],
        ]),
      ];
    case '\u030c':
      return [
        line([
          [left, top],
          [middle, bottom],
          [right, top],
        ]),
      ];
    case '\u0301':
      return [
        line([
          [middle - height / 2, bottom],
          [middle + height / 2, top],
        ]),
      ];
    case '\u0300':
      return [
        line([
          [middle + height / 2, bottom],
          [middle - height / 2, top],
        ]),
      ];
    case '\u0303':
      return [
        path([
          ['M', left, bottom],
          [
            'C',
            left + (middle - left) / 2,
            top - height / 2,
            middle + (right - middle) / 2,
            bottom + height / 2,
            right,
            top,
          ],
        ]),
      ];
    case '\u0307':
      return dots(1);
    case '\u0308':
      return dots(2);
    case '\u20db':
      return dots(3);
    case '\u20d7':
    case '→':
      return arrow(left, right);
    case '\u20d6':
    case '←':
      return arrow(right, left);
    case '⏞':
    case '⏟': {
      // `foot` is the edge towards the body and `peak` the one away from it. The mark itself
      // decides this, not the side it stands on.
      const [foot, peak] = mark === '⏞' ? [bottom, top] : [top, bottom];
      // A quarter of the width at most keeps the four curves from overlapping on a narrow body.
      const bend = Math.min(height, (right - left) / 4);
      const y = (foot + peak) / 2;
      return [
        path([
          ['M', left, foot],
          ['Q', left, y, left + bend, y],
          ['L', middle - bend, y],
          ['Q', middle, y, middle, peak],
          ['Q', middle, y, middle + bend, y],
          ['L', right - bend, y],
          ['Q', right, y, right, foot],
        ]),
      ];
    }
    default: {
      // The line keeps one thickness away from the edge that faces the body.
      const y = isAbove ? bottom - thin : top + thin;
      return [
        line([
          [left, y],
          [right, y],
        ]),
      ];
    }
  }
}

export function layBordered(
  { body, lines, font }: MathBordered,
  style: MathStyle,
  { lay }: MathSetting,
): MathBox {
  const { size: em } = sized(font, style);
  const inner = lay(body, style);
  const gap = 0.12 * em;
  // The frame begins at x 0 and the body moves right by `gap`, while its baseline stays. An inner
  // width of 10 at em 20 gives a frame 14.8 wide.
  const [right, top, bottom] = [inner.width + 2 * gap, -inner.ascent - gap, inner.descent + gap];
  // The keys are the names that `lines` may hold. Since y grows downwards, `rising` runs from the
  // lower left corner to the upper right one.
  const edges = {
    top: [
      [0, top],
      [right, top],
    ],
    bottom: [
      [0, bottom],
      [right, bottom],
    ],
    left: [
      [0, top],
      [0, bottom],
    ],
    right: [
      [right, top],
      [right, bottom],
    ],
    level: [
      [0, (top + bottom) / 2],
      [right, (top + bottom) / 2],
    ],
    upright: [
      [right / 2, top],
      [right / 2, bottom],
    ],
    rising: [
      [0, bottom],
      [right, top],
    ],
    falling: [
      [0, top],
      [right, bottom],
    ],
  } as const;
  const drawn = lines.map(side => stroke(edges[side], rule * em));
  // The padding counts on all four sides, even on those where no line is drawn.
  return atLeast(compose([{ box: inner, x: gap, y: 0 }], drawn, font.color), {
    width: right,
    ascent: -top,
    descent: bottom,
  });
}
