// How text looks in two versions, where its letters stayed the same.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { inheritedFont, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import {
  allOf,
  bold,
  fontFamily,
  fontSize,
  italic,
  runSwitch,
  textColor,
  underline,
  verticalAlign,
} from '#docx/edit/format/run-changes.ts';
import type { Font } from '#docx/model/font.ts';
import type { LookChange, WordTextRun } from '#docx/model/run.ts';
import { resolvedTextFont } from '#docx/read/fonts/text-font.ts';

/** A stretch of a paragraph in one font; offsets are those of carets. */
export interface ReadingFont {
  readonly start: number;
  readonly end: number;
  readonly font: Font;
  /** Who changed it, where that is tracked. */
  readonly change?: WordTextRun['formatChange'];
}

/** Of the text as it reads with its changes accepted. */
export function readingFonts(document: WordEditingDocument, paragraph: number): readonly ReadingFont[] {
  const runs = paragraphModel(document, paragraph)?.runs ?? [];
  return runs
    .filter(run => !run.numberingMarker && !run.numberingMarkerTab && !run.noteReference)
    .filter(({ revision, text }) => text !== '' && !/^(?:deletion|moveFrom)$/.test(revision?.type ?? ''))
    .map(({ text, font, source, formatChange }) => {
      const start = source.offset ?? 0;
      return { start, end: start + text.length, font, ...(formatChange && { change: formatChange }) };
    });
}

/** What a paragraph style gives its text. */
export const styleFont = ({ model }: WordEditingDocument, style: string | undefined): Font =>
  resolvedTextFont(inheritedFont(stylesOf(model), style));

/** The same text once its paragraph has another style: what came from the old one comes from the new one. */
export function restyledFonts(
  fonts: readonly ReadingFont[],
  before: Font,
  after: Font,
): readonly ReadingFont[] {
  const changed = FONT_LOOKS.filter(name => before[name] !== after[name]);
  if (changed.length === 0) return fonts;
  const restyled = (font: Font): Font => {
    const inherited = changed.filter(name => font[name] === before[name]);
    return { ...font, ...Object.fromEntries(inherited.map(name => [name, after[name]])) };
  };
  return fonts.map(({ font, change, ...place }) => ({
    ...place,
    font: restyled(font),
    ...(change && { change: { ...change, font: restyled(change.font) } }),
  }));
}

const FONT_LOOKS = [
  'bold',
  'italic',
  'underline',
  'strike',
  'verticalAlign',
  'size',
  'family',
  'color',
] as const;

/** What has to change of a text's look. */
export interface FormatDifference {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly verticalAlign?: NonNullable<Font['verticalAlign']>;
  readonly size?: number;
  readonly family?: string;
  readonly color?: string;
}

/** Nothing where both look alike. */
function formatDifference(mine: Font, theirs: Font): FormatDifference | undefined {
  if (mine === theirs) return undefined;
  const switches = (['bold', 'italic', 'underline', 'strike'] as const)
    .filter(name => Boolean(mine[name]) !== Boolean(theirs[name]))
    .map(name => [name, Boolean(theirs[name])]);
  const align = theirs.verticalAlign ?? 'baseline';
  const isOther = mine.color.toLowerCase() !== theirs.color.toLowerCase();
  const difference: FormatDifference = {
    ...Object.fromEntries(switches),
    ...((mine.verticalAlign ?? 'baseline') !== align && { verticalAlign: align }),
    ...(mine.size !== theirs.size && { size: theirs.size }),
    ...(mine.family !== theirs.family && { family: theirs.family }),
    ...(isOther && /^#[\da-f]{6}$/i.test(theirs.color) && { color: theirs.color }),
  };
  return Object.keys(difference).length > 0 ? difference : undefined;
}

/** Where two people each changed the look, the second one's changes come on top of the first one's. */
function changeOfLook(mine: ReadingFont, theirs: ReadingFont): FormatDifference | undefined {
  const difference = formatDifference(mine.font, theirs.font);
  const { change } = theirs;
  if (!difference || !change || !mine.change || mine.change.author === change.author) return difference;
  const own = formatDifference(change.font, theirs.font) ?? {};
  const kept = Object.entries(difference).filter(([name]) => name in own);
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** Gives text the look that differs; `theirs` says which kind of line underlines it. */
function formatChange(difference: FormatDifference, theirs: Font): RunChange {
  const { size, family, color, verticalAlign: align } = difference;
  return allOf(
    ...(difference.bold === undefined ? [] : [bold(difference.bold)]),
    ...(difference.italic === undefined ? [] : [italic(difference.italic)]),
    ...(difference.strike === undefined ? [] : [runSwitch('strike', difference.strike)]),
    ...(difference.underline === undefined
      ? []
      : [underline(difference.underline ? (theirs.underlineStyle ?? 'single') : undefined)]),
    ...(align === undefined ? [] : [verticalAlign(align === 'baseline' ? undefined : align)]),
    ...(size === undefined ? [] : [fontSize(size)]),
    ...(family === undefined ? [] : [fontFamily(family)]),
    ...(color === undefined ? [] : [textColor(color)]),
  );
}

/** A stretch of the first text that looks different in the second one. */
export interface FormatRange {
  readonly start: number;
  readonly end: number;
  readonly change: RunChange;
  readonly by?: LookChange;
}

/** Of letters that stand from `start` in one paragraph and from `at` in the other. */
export function formatRanges(
  mine: readonly ReadingFont[],
  theirs: readonly ReadingFont[],
  { start, at, length }: { readonly start: number; readonly at: number; readonly length: number },
): FormatRange[] {
  const ranges: FormatRange[] = [];
  const shift = start - at;
  for (const own of mine) {
    if (own.end <= start || own.start >= start + length) continue;
    for (const other of theirs) {
      const from = Math.max(own.start, other.start + shift, start);
      const to = Math.min(own.end, other.end + shift, start + length);
      // What only the first one's reviewer changed is nothing that the second one took back.
      const isOwn = own.change !== undefined && other.change === undefined;
      const difference = from < to && !isOwn ? changeOfLook(own, other) : undefined;
      if (!difference) continue;
      const change = formatChange(difference, other.font);
      ranges.push({
        start: from,
        end: to,
        change,
        ...(other.change && { by: other.change.later?.at(-1) ?? other.change }),
      });
    }
  }
  return ranges;
}
