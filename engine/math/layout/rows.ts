// Letters and structures side by side, spaced by what each of them is.
import type { MathNode, MathPlaceholder, MathRow, MathText } from '#math/model/math-node.ts';
import { type AtomClass, atomClass, shownLetter } from './characters.ts';
import {
  compose,
  emptyBox,
  type MathBox,
  type MathBreak,
  type MathCaret,
  type PlacedBox,
  stroke,
} from './math-box.ts';
import {
  isPrime,
  isScript,
  type MathSetting,
  type MathStyle,
  primeDrop,
  primeSize,
  sized,
  sizeIn,
  textAscent,
  textDescent,
} from './styles.ts';

/**
 * Sets the parts of a formula side by side on one baseline, with gaps that depend on the kinds of
 * neighbors. Each item of a row becomes one or more atoms, where plain formula text is split into
 * letters and signs and any other node is laid out through the setting. The atoms' classes are
 * then adjusted to their neighbors, and one pass from left to right adds the gaps, places the
 * boxes and collects the points where a line may end. Words and placeholders skip the atoms and
 * build their boxes directly.
 */
interface Atom {
  readonly type: AtomClass;
  /** What it is to the atom behind it, where that differs: a function ends with its argument. */
  readonly behind?: AtomClass;
  /**
   * Text size that scales the gap before this atom; with 0, as for a node without a font, there is
   * no gap and so no break there.
   */
  readonly size: number;
  readonly box: MathBox;
}

export function layRow(row: MathRow, style: MathStyle, setting: MathSetting): MathBox {
  const atoms = row.items.flatMap(item => atomsOf(item, style, setting));
  const placed = spaced(atoms, style);
  const { argument, font } = row;
  // A row that is an argument needs at least one caret, or nobody could type into it while it is
  // empty.
  if (argument === undefined || placed.carets.length > 0) return placed;
  return { ...placed, carets: [{ argument, index: 0, x: 0, y: 0, size: font ? sizeIn(font, style) : 0 }] };
}

function atomsOf(node: MathNode, style: MathStyle, setting: MathSetting): readonly Atom[] {
  // These letters join the row's own atoms, so that a sign at the edge of one text is spaced
  // against the neighboring item.
  if (node.kind === 'text' && !node.normal) return letterAtoms(node, style, setting);
  const size = 'font' in node && node.font ? sizeIn(node.font, style) : 0;
  const box = setting.lay(node, style);
  const isCall = node.kind === 'operator' || node.kind === 'function';
  // In `2 sin x y` the gap before the function is that of an operator, but y follows it like a
  // letter, without a gap.
  return [isCall ? { type: 'op', behind: 'ord', size, box } : { type: classOfNode(node), size, box }];
}

/** A letter with scripts is what the letter is. */
function classOfNode(node: MathNode): AtomClass {
  // An arrow with a limit over it is thus still spaced as a relation.
  if (node.kind === 'scripts' || node.kind === 'limit') return classOfNode(node.base);
  const isSign = node.kind === 'text' && Array.from(node.text).length === 1;
  return isSign ? atomClass(node.text) : 'ord';
}

/** Neighboring letters and digits are one atom; every sign stands by itself. */
function letterAtoms(node: MathText, style: MathStyle, { measure }: MathSetting): Atom[] {
  const font = sized(node.font, style);
  const atoms: Atom[] = [];
  let index = node.stop?.index ?? 0;
  // Empty text has no letters to carry a caret, so a box without size holds it.
  if (node.text === '' && node.stop) {
    const carets = [{ ...node.stop, x: 0, y: 0, size: font.size }];
    return [{ type: 'ord', size: font.size, box: { ...emptyBox, carets } }];
  }
  for (const character of node.text) {
    const shown = shownLetter(character, node.style);
    // A prime is measured and drawn at its own size and shifted by a share of it, but its box and
    // carets keep the size of the text.
    const stroke = isPrime.test(character) ? primeSize(node.font, style) : undefined;
    const size = stroke ?? font.size;
    const face = { ...font, size, italic: shown.italic, bold: font.bold || shown.bold };
    const type = atomClass(shown.text);
    const width = measure(shown.text, face);
    const caret = (x: number, at: number): MathCaret[] =>
      node.stop ? [{ argument: node.stop.argument, index: at, x, y: 0, size: font.size }] : [];
    const last = atoms.at(-1);
    const y = stroke ? stroke * primeDrop : 0;
    const item = { kind: 'text', x: 0, y, text: shown.text, font: face, width } as const;
    index++;
    // Only the caret behind the new letter is added, as the previous letter already left one
    // before it. With widths 5 and 6, the carets stand at 0, 5 and 11.
    if (last?.type === 'ord' && type === 'ord') {
      const { box } = last;
      const items = [...box.items, { ...item, x: box.width }];
      const carets = [...box.carets, ...caret(box.width + width, index)];
      atoms[atoms.length - 1] = { ...last, box: { ...box, width: box.width + width, items, carets } };
      continue;
    }
    // A new atom brings both of its carets. In `a+b`, index 1 therefore occurs twice, behind a and
    // before the sign, with the gap between them.
    const box = {
      width,
      ascent: textAscent * font.size,
      descent: textDescent * font.size,
      items: [item],
      carets: [...caret(0, index - 1), ...caret(width, index)],
    };
    atoms.push({ type, size: font.size, box });
  }
  return atoms;
}

/** What each atom is to the one before and to the one behind it. */
interface Sides {
  readonly type: AtomClass;
  readonly behind: AtomClass;
}

/** A sign between two things is spaced on both sides, one before a thing belongs to it. */
function adjusted(atoms: readonly Atom[]): readonly Sides[] {
  const sides: Sides[] = [];
  for (const [index, { type, behind = type }] of atoms.entries()) {
    // This reads the adjusted side of the previous atom but the raw type of the next. In `a+−b`
    // the plus stays binary, and the minus behind it becomes ordinary, so it stands close to b.
    const before = sides[index - 1]?.behind;
    const after = atoms[index + 1]?.type;
    const isAlone =
      before === undefined ||
      ['bin', 'rel', 'open', 'punct', 'op'].includes(before) ||
      after === undefined ||
      ['rel', 'close', 'punct'].includes(after);
    sides.push(type === 'bin' && isAlone ? { type: 'ord', behind: 'ord' } : { type, behind });
  }
  return sides;
}

/** Eighteenths of an em. */
function spaceBetween(before: AtomClass, type: AtomClass): number {
  // The first match wins: a relation behind a comma gets 5, not 3.
  if (type === 'rel' || before === 'rel') return 5;
  if (type === 'bin' || before === 'bin') return 4;
  if (before === 'punct' || (before === 'op' && type !== 'open')) return 3;
  return type === 'op' && (before === 'ord' || before === 'close') ? 3 : 0;
}

function spaced(atoms: readonly Atom[], style: MathStyle): MathBox {
  const sides = adjusted(atoms);
  const parts: PlacedBox[] = [];
  const breaks: MathBreak[] = [];
  let x = 0;
  for (const [index, { size, box }] of atoms.entries()) {
    const before = sides[index - 1]?.behind;
    const isSpaced = before !== undefined && !isScript(style);
    // Scripts are set without gaps, which also leaves them without breaks of their own. At size
    // 12, a relation gets 5 / 18 × 12, about 3.3 points.
    const space = isSpaced ? (spaceBetween(before, sides[index]!.type) / 18) * size : 0;
    // The line ends before the gap and the next starts behind it, so the gap belongs to neither.
    if (space > 0 && before && ['bin', 'rel', 'punct'].includes(before)) {
      breaks.push({ end: x, start: x + space });
    }
    x += space;
    parts.push({ box, x, y: 0 });
    // Breaks inside a box count from its left end, so they are shifted after the gap is added and
    // before the width is. They are gathered here because compose doesn't pass them on.
    for (const { end, start } of box.breaks ?? []) breaks.push({ end: end + x, start: start + x });
    x += box.width;
  }
  const row = compose(parts);
  return { ...row, width: Math.max(row.width, x), ...(breaks.length && { breaks }) };
}

/** Words within a formula, set like any text. */
export function layWords(
  { text, font, stop }: MathText,
  style: MathStyle,
  { measure }: MathSetting,
): MathBox {
  const face = sized(font, style);
  const width = measure(text, face);
  const carets: MathCaret[] = [];
  let shown = '';
  // The empty first entry puts a caret before the words: `ab` measures nothing, `a` and `ab`, for
  // three carets.
  for (const [index, character] of ['', ...text].entries()) {
    shown += character;
    if (!stop) continue;
    const x = measure(shown, face);
    carets.push({ argument: stop.argument, index: stop.index + index, x, y: 0, size: face.size });
  }
  return {
    width,
    ascent: textAscent * face.size,
    descent: textDescent * face.size,
    items: [{ kind: 'text', x: 0, y: 0, text, font: face, width }],
    carets,
  };
}

/** A dashed square that waits to be filled. */
export function layPlaceholder({ font, stop, isQuiet }: MathPlaceholder, style: MathStyle): MathBox {
  const size = sizeIn(font, style);
  // A quiet placeholder draws nothing and takes no room; its caret carries the flag that tells it
  // apart.
  if (isQuiet) return { ...emptyBox, carets: stop ? [{ ...stop, x: 0, y: 0, size, isQuiet }] : [] };
  // At size 10 the frame runs from 0.8 to 5.8 in a width of 6.6, leaving 0.8 free on either side.
  const [left, right, top] = [0.08 * size, 0.58 * size, -0.6 * size];
  const frame = stroke(
    [
      [left, 0],
      [left, top],
      [right, top],
      [right, 0],
      [left, 0],
    ],
    0.03 * size,
    '#8c8c8c',
  );
  return {
    width: 0.66 * size,
    ascent: textAscent * size,
    descent: textDescent * size,
    items: [frame],
    carets: stop ? [{ ...stop, x: left, y: 0, size }] : [],
  };
}
