// How the text of selected objects looks, as far as all of it is alike.
import { attr, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import type { CharacterLook, SlideTextLine, SlideTextRun, TextAlign } from '#drawing/model/text.ts';
import { drawingTheme } from '#objects/placed/drawing-theme.ts';
import { anchorContents, objectIdentity, textOfShape } from '#objects/placed/placed-drawing.ts';
import { readFormat } from '#shapes/format/read-format.ts';
import { equationMark, firstSize, linesTouched, type TextStretch } from '#shapes/text/type-text.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Letters of one look. */
export interface LetterRun {
  readonly text: string;
  readonly look: CharacterLook;
}

/**
 * `runs` and `firstAlign` come together or not at all, and need both a stretch and a single shape.
 */
export interface ObjectLetters {
  /** A value is missing where letters differ in it. */
  readonly look: CharacterLook;
  readonly align?: TextAlign;
  /** The color behind the letters of a single shape that is filled with one. */
  readonly ground?: ColorText;
  /** Of a single shape in which somebody writes: all of its text, with a line break between paragraphs. */
  readonly runs?: readonly LetterRun[];
  /** The alignment of its first line. */
  readonly firstAlign?: TextAlign;
}

/** Nothing where none of the objects can hold text; groups count with all that lies in them, and what does by itself. */
export function objectLetters(
  { package: source, part: bookPart }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  ids: ReadonlySet<string>,
  within?: TextStretch,
): ObjectLetters | undefined {
  const drawing = source.has(part) ? source.related(part, 'drawing') : undefined;
  if (!drawing || !source.has(drawing)) return undefined;
  const themePart = source.related(bookPart, 'theme');
  const theme = themePart && source.has(themePart) ? source.xml(themePart) : undefined;
  const shapes = childElements(source.xml(drawing)).flatMap(anchor => {
    const [content] = anchorContents(anchor);
    if (!content) return [];
    const isMeant = (object: XmlNode) => ids.has(attr(objectIdentity(object), 'id'));
    // A chosen group brings all shapes inside it; otherwise only the chosen ones among its members
    // count. Results follow the order of the drawing, not of `ids`.
    return isMeant(content) ? shapesIn(content) : shapesIn(content).filter(isMeant);
  });
  if (shapes.length === 0) return undefined;
  const texts = shapes.map(shape => textOfShape(shape, theme));
  // A stretch is measured in the text of one shape, so with several shapes it is ignored and all
  // their text counts.
  const runs = within && texts.length === 1 ? runsOf(texts[0]!) : undefined;
  const meant = runs && within ? runsWithin(runs, within) : [];
  // A stretch that meets no letters, such as a caret at the end of a run or in an empty paragraph,
  // falls back to the looks of the whole text.
  const looks = meant.length > 0 ? meant.map(({ look }) => look) : texts.flatMap(looksOf);
  const lines = texts.flatMap(text => text.lines);
  const touched = runs && within ? linesTouched(lines.map(textOfLine), within) : lines.keys();
  // A line without an alignment counts as left, so it agrees with one that says left.
  const aligned = [...touched].map(at => lines[at]?.align ?? 'left');
  const align = alike(aligned);
  const fill = shapes.length === 1 ? fillOf(shapes[0]!, theme) : undefined;
  return {
    look: sharedLook(looks),
    ...(align && { align }),
    ...(fill?.type === 'solid' && fill.color && { ground: fill.color }),
    ...(runs && { runs, firstAlign: lines[0]?.align ?? 'left' }),
  };
}

type ReadText = ReturnType<typeof textOfShape>;

/** With what letters have that say nothing. */
const lookOf = (look: CharacterLook, { usual }: ReadText): CharacterLook => ({
  ...look,
  fontName: look.fontName ?? usual.family,
  fontSize: look.fontSize ?? usualSize,
  color: look.color ?? usual.color,
});

function looksOf(text: ReadText): readonly CharacterLook[] {
  // Equations don't count beside ordinary letters. A line with nothing but equations, or with no
  // runs, lends its own look instead, so empty paragraphs still have a say.
  const runs = text.lines.flatMap((line): readonly CharacterLook[] =>
    line.runs.some(run => !run.equation) ? line.runs.filter(run => !run.equation) : [line],
  );
  return (runs.length > 0 ? runs : [{ fontSize: firstSize }]).map(run => lookOf(run, text));
}

/**
 * A break within a paragraph stays one character long, which keeps offsets into the text valid.
 */
const textOfRun = ({ equation, text }: SlideTextRun) =>
  equation ? equationMark : text.replaceAll('\v', '\n');

const textOfLine = ({ runs }: SlideTextLine) => runs.map(textOfRun).join('');

/**
 * The break stands before each line but the first, so lines "ab", "" and "cd" give "ab", "\n",
 * "\n", "cd". An empty line leaves only its break.
 */
const runsOf = (text: ReadText): readonly LetterRun[] =>
  text.lines.flatMap((line, at) => [
    ...(at > 0 ? [{ text: '\n', look: lookOf(line, text) }] : []),
    ...line.runs.map(run => ({ text: textOfRun(run), look: lookOf(run, text) })),
  ]);

/**
 * Offsets run over all runs, breaks included, so `start` must advance even for runs that are
 * dropped. With "ab", "\n", "cd", the stretch 3 to 4 keeps "cd", which covers 3 to 5. A caret at 1
 * lies inside "ab" and keeps it; one at 2 keeps nothing.
 */
function runsWithin(runs: readonly LetterRun[], { from, to }: TextStretch): readonly LetterRun[] {
  let start = 0;
  return runs.filter(({ text }) => {
    const [begin, end] = [start, start + text.length];
    start = end;
    return text !== '\n' && begin < to && end > from;
  });
}

const fillOf = (shape: XmlNode, theme: XmlNode | undefined) =>
  readFormat(shape, { colors: usualColors, formats: drawingTheme(theme).format }).fill;

/**
 * Only `sp` elements count, so a selection of pictures or connectors alone ends with no letters at
 * all.
 */
const shapesIn = (content: XmlNode): readonly XmlNode[] =>
  content.name === 'sp' ? [content] : content.name === 'grpSp' ? descendants(content, 'sp') : [];

/** What commands show of letters. */
const told = [
  'fontName',
  'fontSize',
  'bold',
  'italic',
  'underline',
  'strikethrough',
  'baseline',
  'color',
  'textNoFill',
  'textOutlineColor',
  'textOutlineWidthPt',
  'textOutlineDash',
  'textGradientFill',
  'textPatternFill',
  'textPictureFill',
] as const satisfies readonly (keyof CharacterLook)[];

function sharedLook(looks: readonly CharacterLook[]): CharacterLook {
  return Object.fromEntries(
    told.flatMap(key => {
      // False, zero and empty values count as unset, so a run with bold off agrees with one that
      // doesn't mention it. A key missing from the result therefore means either that the looks
      // differ or that none of them sets it.
      const value = alike(looks.map(look => look[key] || undefined));
      return value === undefined ? [] : [[key, value]];
    }),
  );
}

/**
 * Colors and fills can be separate objects with the same content, so they are compared as JSON,
 * where the order of keys matters. Sizes 12 and 12 give 12, while 12 and 14 give undefined, as
 * does an empty list.
 */
const alike = <Value>([first, ...others]: readonly Value[]): Value | undefined =>
  others.every(each => each === first || JSON.stringify(each) === JSON.stringify(first)) ? first : undefined;
