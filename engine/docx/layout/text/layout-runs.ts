// A paragraph's runs as lines take them: capitals and small capitals written out, raised text made smaller, marks and
// fields as they are shown. Each keeps the run that it came from, so that lines lead back to the document.
import { borderExtent } from '#docx/layout/borders/border-strokes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type TextBorder, type WordTextRun } from '#docx/model/run.ts';
import { WORD_JOINER } from '#lines/prepared-text.ts';
import type { SceneFont } from '#types/scene.ts';
import { drawnFont } from './drawn-font.ts';
import type { LayoutRun } from './layout-run.ts';
import { specialRun } from './special-runs.ts';
import type { WordMeasurer } from './word-measurer.ts';

const SMALL_CAPS_SCALE = 0.8;

/** `characterSpace` is what the section's grid adds to each character's width. */
export function layoutRuns(paragraph: WordParagraph, measure: WordMeasurer, characterSpace = 0): LayoutRun[] {
  const shown = paragraph.runs.filter(run => run.text !== '' || run.display);
  const runs = withBorderRoom(joinedLetters(shown.flatMap(run => layoutRun(run, measure))));
  if (characterSpace === 0) return runs;
  return runs.map(run =>
    run.advance === undefined ? { ...run, font: widened(run.font, characterSpace) } : run,
  );
}

function layoutRun(run: WordTextRun, measure: WordMeasurer): LayoutRun[] {
  const isLabel = run.numberingMarker || run.numberingMarkerTab;
  const offset = isLabel ? undefined : run.source.offset;
  const drawn = drawnFont(run.font);
  const shift = (run.baselineShift ?? 0) - (run.position ?? 0) + drawn.shift;
  const layout: LayoutRun = {
    of: run,
    text: run.text,
    font: drawn.font,
    source: run.source,
    ...(offset !== undefined && { offset }),
    ...(run.advance !== undefined && !run.break && { advance: run.advance }),
    ...(run.significantWhitespace && { significantWhitespace: true }),
    ...(shift !== 0 && { baselineShift: shift }),
    ...(run.positionalTab && { positionalTab: run.positionalTab }),
  };
  if (run.inlineImage) return [...objectRun(layout, run, measure)];
  const special = specialRun(run, layout, measure);
  if (special) return [...special];
  if (run.break) return [{ ...layout, text: '\n' }];
  if (run.display !== undefined) return displayRuns(run, run.display, layout);
  if (run.caps) return [{ ...layout, text: capitals(run.text) }];
  return run.smallCaps ? splitSmallCaps(layout) : [layout];
}

/** What is drawn for a text counts as that text, and wears its capitals: only marks of notes are signs of their own. */
function displayRuns(run: WordTextRun, text: string, layout: LayoutRun): LayoutRun[] {
  const whole = { ...layout, text, counts: run.text.length };
  if (run.noteReference) return [whole];
  if (run.caps) return [{ ...whole, text: capitals(text) }];
  if (!run.smallCaps) return [whole];
  const { offset, counts } = whole;
  return splitSmallCaps(whole).map((piece, at) => {
    const place = offset !== undefined && { offset: at === 0 ? offset : offset + counts };
    return { ...piece, ...place, counts: at === 0 ? counts : 0 };
  });
}

/** Letters of these scripts are written together. */
const joining = /^[\u0620-\u08FF\u1807-\u18AA]/;

/** Files part a word into runs that look the same. Where letters join, they are set as one. */
function joinedLetters(runs: LayoutRun[]): LayoutRun[] {
  const joined: LayoutRun[] = [];
  for (const run of runs) {
    const last = joined.at(-1);
    if (last && joining.test(last.text.at(-1)!) && joining.test(run.text) && goesOn(last, run))
      joined[joined.length - 1] = { ...last, text: last.text + run.text };
    else joined.push(run);
  }
  return joined;
}

function goesOn(run: LayoutRun, next: LayoutRun): boolean {
  if (run.offset === undefined || run.offset + run.text.length !== next.offset) return false;
  if (run.counts !== undefined || next.counts !== undefined) return false;
  const look = ({ of }: LayoutRun) =>
    JSON.stringify(of, (key, value) => (unseen.has(key) ? undefined : value));
  return look(run) === look(next);
}

/** What joined letters may differ in. */
const unseen = new Set(
  'text source language bidiLanguage eastAsiaLanguage noProof fontHint fieldCode outerField goneBefore goneBehind'.split(
    ' ',
  ),
);

/** Bordered text is set in by its line and the room inside, and what follows is moved out by as much. */
function withBorderRoom(runs: LayoutRun[]): LayoutRun[] {
  if (!runs.some(isBordered)) return runs;
  return runs.flatMap((run, at) => {
    if (!isBordered(run)) return [run];
    const room: LayoutRun = {
      of: run.of,
      text: WORD_JOINER,
      font: run.font,
      advance: borderExtent(run.of.border) + run.of.border.space,
    };
    return [
      ...(sharesBorder(runs[at - 1], run) ? [] : [room]),
      run,
      ...(sharesBorder(run, runs[at + 1]) ? [] : [room]),
    ];
  });
}

type BorderedRun = LayoutRun & { readonly of: { readonly border: TextBorder } };

const isBordered = (run: LayoutRun): run is BorderedRun =>
  run.of.border !== undefined && run.of.border.width > 0 && !run.of.numberingMarker;

/** Whether two neighbors stand in one box. */
export function sharesBorder(one: LayoutRun | undefined, other: LayoutRun | undefined): boolean {
  if (!one || !other || !isBordered(one) || !isBordered(other)) return false;
  const [a, b] = [one.of.border, other.of.border];
  return a.style === b.style && a.color === b.color && a.width === b.width && a.space === b.space;
}

/** An object stands on the line that its letters would stand on; a list's picture bullet has its tab behind it. */
function* objectRun(
  layout: LayoutRun,
  { inlineImage, text }: WordTextRun,
  measure: WordMeasurer,
): Generator<LayoutRun> {
  const { width, height, effect } = inlineImage!;
  const { baselineShift: lowered = 0 } = layout;
  const ascent = height + (effect?.top ?? 0) + (effect?.bottom ?? 0) - lowered;
  const advance = width + (effect?.left ?? 0) + (effect?.right ?? 0);
  yield {
    ...layout,
    text: OBJECT_CHARACTER,
    advance,
    extent: { ascent, descent: Math.max(lowered, measure.fontMetrics(layout.font).descent) },
  };
  if (text.length > 1) yield { ...layout, text: text.slice(1) };
}

/** Letters whose capital is written with more than one stay as they are, so that every character keeps its offset. */
const capitals = (text: string): string =>
  text.replace(/./gsu, character => {
    const capital = character.toUpperCase();
    return capital.length === character.length ? capital : character;
  });

/** Small letters as smaller capitals, in runs of their own. */
function splitSmallCaps(run: LayoutRun): LayoutRun[] {
  const pieces: LayoutRun[] = [];
  const small = scaled(run.font, SMALL_CAPS_SCALE);
  let start = 0;
  for (const [piece] of run.text.matchAll(/\p{Ll}+|\P{Ll}+/gu)) {
    const text = capitals(piece);
    const isSmall = text !== piece;
    const offset = run.offset === undefined ? undefined : run.offset + start;
    pieces.push({ ...run, text, font: isSmall ? small : run.font, ...(offset !== undefined && { offset }) });
    start += piece.length;
  }
  return pieces;
}

/** Changes fonts by a number; equal fonts stay one record, by which widths are remembered. */
function keptFonts(
  change: (font: SceneFont, by: number) => SceneFont,
): (font: SceneFont, by: number) => SceneFont {
  const all = new WeakMap<SceneFont, Map<number, SceneFont>>();
  return (font, by) => {
    let own = all.get(font);
    if (!own) all.set(font, (own = new Map()));
    let found = own.get(by);
    if (!found) own.set(by, (found = change(font, by)));
    return found;
  };
}

const scaled = keptFonts((font, factor) => ({ ...font, size: font.size * factor }));
const widened = keptFonts((font, by) => ({ ...font, letterSpacing: (font.letterSpacing ?? 0) + by }));
