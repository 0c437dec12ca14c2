// Boxes below one another: fractions, limits, matrices and arrays of equations.
import type {
  MathArray,
  MathFraction,
  MathLimit,
  MathMatrix,
  MathNode,
  MathText,
} from '#math/model/math-node.ts';
import { atLeast, compose, emptyBox, type MathBox, stroke } from './math-box.ts';
import {
  axis,
  fractionStyle,
  type MathSetting,
  type MathStyle,
  rule,
  scriptStyle,
  sizeIn,
  textAscent,
  textDescent,
} from './styles.ts';

/**
 * In ems, between the descent of one row and the ascent of the next.
 */
const rowGap = 0.2;
const numberGap = 2;

/** Rows with their middle on the axis; each is centered unless `left` aligns them. */
function stack(rows: readonly MathBox[], em: number, left = false): MathBox {
  // Without rows there would be no greatest width and no last row to measure.
  if (rows.length === 0) return emptyBox;
  const width = Math.max(...rows.map(row => row.width));
  let y = 0;
  const placed = rows.map((box, index) => {
    // `y` runs from baseline to baseline. At em 20, a descent of 5 and an ascent of 15 put the
    // next row 24 lower.
    if (index) y += rows[index - 1]!.descent + rowGap * em + box.ascent;
    return { box, x: left ? 0 : (width - box.width) / 2, y };
  });
  // By now `y` is the baseline of the last row. Two rows of ascent 15 and descent 5 at em 20 give
  // 7, so with the axis they move up by 12.2 to -12.2 and 11.8.
  const middle = (y + rows.at(-1)!.descent - rows[0]!.ascent) / 2;
  return compose(placed.map(part => ({ ...part, y: part.y - middle - axis * em })));
}

export function layFraction(node: MathFraction, style: MathStyle, setting: MathSetting): MathBox {
  const em = sizeIn(node.font, style);
  const { shape } = node;
  if (shape === 'linear' || shape === 'skewed') return laySlanted(node, style, em, setting);
  // A fraction marked this way and already within another takes its parts from the `text` entry,
  // so they shrink to script size instead of keeping theirs.
  const inner = fractionStyle[node.isSmallWithin && style === 'fraction' ? 'text' : style];
  const above = setting.lay(node.numerator, inner);
  const below = setting.lay(node.denominator, inner);
  const width = Math.max(above.width, below.width) + 0.2 * em;
  const thickness = shape === 'bar' ? rule * em : 0;
  // Half the thickness is added because `line` is the middle of the bar. On a line of its own at
  // em 20, the parts keep 3.35 from it; without a bar they keep 2.8.
  const gap = (style === 'display' ? 0.14 : 0.08) * em + thickness / 2;
  const line = -axis * em;
  const bar = stroke(
    [
      [0.04 * em, line],
      [width - 0.04 * em, line],
    ],
    thickness,
  );
  const whole = compose(
    [
      { box: above, x: (width - above.width) / 2, y: line - gap - above.descent },
      { box: below, x: (width - below.width) / 2, y: line + gap + below.ascent },
    ],
    thickness ? [bar] : [],
    node.font.color,
  );
  // The bar and parts are narrower than `width`, which keeps 0.1 em free on each side of the wider
  // part.
  return atLeast(whole, { width });
}

function laySlanted(node: MathFraction, style: MathStyle, em: number, { lay }: MathSetting): MathBox {
  const isSkewed = node.shape === 'skewed';
  // A skewed fraction has smaller parts, one raised and one lowered; a linear one keeps style and
  // baseline for both.
  const inner = isSkewed ? scriptStyle[style] : style;
  const [above, below] = [lay(node.numerator, inner), lay(node.denominator, inner)];
  const [up, down] = isSkewed ? [-0.35 * em, 0.2 * em] : [0, 0];
  const slash = 0.35 * em;
  // The slash is as high as a line of text, one em, however tall the parts are.
  const line = stroke(
    [
      [above.width, textDescent * em],
      [above.width + slash, -textAscent * em],
    ],
    rule * em,
  );
  return compose(
    [
      { box: above, x: 0, y: up },
      { box: below, x: above.width + slash, y: down },
    ],
    [line],
    node.font.color,
  );
}

export function layLimit(
  { base, limit, side, font }: MathLimit,
  style: MathStyle,
  setting: MathSetting,
): MathBox {
  // The base keeps the style of the whole, and only the limit goes one step smaller.
  const box = setting.lay(base, style);
  const script = setting.lay(limit, scriptStyle[style]);
  return around(box, side === 'above' ? { above: script } : { below: script }, sizeIn(font, style));
}

/** Limits centered over and under a sign. */
export function around(
  box: MathBox,
  { above, below }: { readonly above?: MathBox; readonly below?: MathBox },
  em: number,
): MathBox {
  const width = Math.max(box.width, above?.width ?? 0, below?.width ?? 0);
  const centered = (part: MathBox, y: number) => ({ box: part, x: (width - part.width) / 2, y });
  // A limit without any height gets no gap, so an empty one doesn't make the sign taller.
  const gapTo = ({ ascent, descent }: MathBox) => (ascent + descent > 0 ? 0.12 * em : 0);
  // The sign stays on its own baseline, and limits only add room over and under it.
  return compose([
    centered(box, 0),
    ...(above ? [centered(above, -box.ascent - gapTo(above) - above.descent)] : []),
    ...(below ? [centered(below, box.descent + gapTo(below) + below.ascent)] : []),
  ]);
}

export function layMatrix({ rows, font }: MathMatrix, style: MathStyle, { lay }: MathSetting): MathBox {
  const em = sizeIn(font, style);
  const cells = rows.map(row => row.map(cell => lay(cell, style)));
  const count = Math.max(0, ...cells.map(row => row.length));
  // Rows may differ in length; a cell that a row lacks counts as 0 wide.
  const widths = Array.from({ length: count }, (_, column) =>
    Math.max(0, ...cells.map(row => row[column]?.width ?? 0)),
  );
  const laid = cells.map(row => {
    let x = 0;
    const parts = row.map((box, column) => {
      const part = { box, x: x + (widths[column]! - box.width) / 2, y: 0 };
      x += widths[column]! + em;
      return part;
    });
    // Starting at minus one em cancels the gap behind the last column: columns of 10 and 20 at em
    // 20 give 50.
    const width = widths.reduce((sum, each) => sum + each + em, -em);
    // Every row asks for the full width, so that `stack`, which centers rows, doesn't shift a
    // short one out of its columns. Low rows still get the height of a line of text.
    return atLeast(compose(parts), { width, ascent: textAscent * em, descent: textDescent * em });
  });
  return stack(laid, em);
}

/** Rows stand so that their first `&` lie below one another; without any they are centered. */
export function layArray({ rows, font }: MathArray, style: MathStyle, { lay }: MathSetting): MathBox {
  const em = sizeIn(font, style);
  // Numbers are cut off first, so an `&` behind the `#` can't align the equation.
  const numbered = rows.map(row => splitAt(row, '#'));
  /** An equation's number stands behind it, with room between them. */
  const withNumbers = (boxes: readonly MathBox[]) =>
    boxes.map((box, index) => {
      const number = numbered[index]![1];
      return number
        ? compose([
            { box, x: 0, y: 0 },
            { box: lay(number, style), x: box.width + numberGap * em, y: 0 },
          ])
        : box;
    });
  const halves = numbered.map(([row]) => splitAt(row!, '&').map(half => lay(half, style)));
  // One row with an `&` is enough to align them all; a row without one then ends where the others
  // align.
  if (halves.every(row => row.length === 1)) return stack(withNumbers(halves.map(([row]) => row!)), em);
  // Left halves end at this x and right ones start there. With left halves of 10 and 30, the first
  // row begins at 20 and the second at 0.
  const before = Math.max(...halves.map(([left]) => left!.width));
  const laid = halves.map(([left, right]) =>
    compose([
      { box: left!, x: before - left!.width, y: 0 },
      ...(right ? [{ box: right, x: before, y: 0 }] : []),
    ]),
  );
  // Centering would undo the alignment, as the rows differ in width.
  return stack(withNumbers(laid), em, true);
}

/** An equation whose number stands apart from it, at the end of its line; nothing where it has none. */
export function numberedEquation(
  zone: MathNode,
): { readonly equation: MathNode; readonly number: MathNode } | undefined {
  // A row that holds nothing but the array is looked through.
  const only = zone.kind === 'row' && zone.items.length === 1 ? zone.items[0]! : zone;
  if (only.kind !== 'array' || only.rows.length !== 1) return undefined;
  const [row, number] = splitAt(only.rows[0]!, '#');
  if (!number) return undefined;
  const isAligned = splitAt(row!, '&').length > 1;
  // An aligned equation remains an array, so that `layArray` still handles its `&`; any other is
  // returned as the bare row.
  return { equation: isAligned ? { ...only, rows: [row!] } : row!, number };
}

/** What stands before the first such sign, and what behind it. Signs mark places and don't show. */
function splitAt(node: MathNode, sign: '&' | '#'): readonly MathNode[] {
  const items = node.kind === 'row' ? node.items : [node];
  // Only texts directly in the row are searched, not those inside structures.
  const at = items.findIndex(item => item.kind === 'text' && item.text.includes(sign));
  const mark = items[at];
  // Without a sign the node comes back alone, and callers tell this by the missing second part.
  if (mark?.kind !== 'text') return [node];
  // Later signs in the same text vanish as well, while what stood between them moves behind the
  // first.
  const [before, ...behind] = partsOf(mark, sign);
  const others = items
    .slice(at + 1)
    .flatMap((item): readonly MathNode[] => (item.kind === 'text' ? partsOf(item, sign) : [item]));
  // An empty text before the sign is dropped only if something else stands there; otherwise it
  // stays, so that the left side keeps a place.
  const left = [...items.slice(0, at), ...(before!.text === '' && at > 0 ? [] : [before!])];
  // A sign at which rows are aligned is spaced as between two things.
  const space: readonly MathNode[] = sign === '&' && (at > 0 || before!.text !== '') ? [nothing] : [];
  return [
    { kind: 'row', items: left },
    { kind: 'row', items: [...space, ...behind, ...others] },
  ];
}

const nothing: MathNode = { kind: 'row', items: [] };

/** A text without the signs in it; each part keeps its places. */
function partsOf(text: MathText, sign: string): readonly MathText[] {
  let index = text.stop?.index ?? 0;
  return text.text.split(sign).map(part => {
    const stop = text.stop && { ...text.stop, index };
    // Places count whole characters, not UTF-16 units, plus one for the sign cut out. `a&=b&c`
    // from 0 gives parts at 0, 2 and 5.
    index += Array.from(part).length + 1;
    return { ...text, text: part, ...(stop && { stop }) };
  });
}
