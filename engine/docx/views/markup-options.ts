// What a page shows of tracked changes, and which of their text a view leaves out.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type { Font } from '#docx/model/font.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { MathFont } from '#math/model/math-node.ts';

export interface MarkupOptions {
  /** All Markup, Simple Markup, No Markup or Original. */
  readonly view: 'all' | 'simple' | 'none' | 'original';
  /** Insertions are underlined and deletions struck through where this is absent, each in its reviewer's color. */
  readonly style?: MarkupStyle;
  /** Deleted text stands beside the page. */
  readonly deletionsInBalloons?: boolean;
  /** On unless `false`. */
  readonly insertionsAndDeletions?: boolean;
  /** Only changes of these reviewers are shown as changes. */
  readonly authors?: readonly string[];
  /** The same function for as long as the view is the same. */
  readonly authorColor?: (author: string) => string;
}

export interface MarkupStyle {
  readonly insertions: MarkStyle;
  readonly deletions: MarkStyle;
}

export interface MarkStyle {
  /** `none`, `hidden`, `bold`, `italic`, `underline` or `strike`, and `doubleUnderline` and `doubleStrike` of moves. */
  readonly mark: string;
  /** The reviewer's when absent. */
  readonly color?: string;
}

export const defaultStyle: MarkupStyle = { insertions: { mark: 'underline' }, deletions: { mark: 'strike' } };

/** Moved text has one color, whoever moved it: it was neither written nor given up. */
const moveColor = '#00803c';
const moveMarks: Readonly<Record<string, string>> = { underline: 'doubleUnderline', strike: 'doubleStrike' };

/** How a change's text is marked. Moved text has the lines of insertions and deletions twice. */
export function markOf(revision: RevisionMark, { insertions, deletions }: MarkupStyle): MarkStyle {
  const style = removesText(revision) ? deletions : insertions;
  if (revision.type === 'insertion' || revision.type === 'deletion') return style;
  return { mark: moveMarks[style.mark] ?? style.mark, color: moveColor };
}

export const removesText = ({ type }: RevisionMark): boolean => type === 'deletion' || type === 'moveFrom';

/** Whether a view leaves a change's text out. The caret skips exactly that text. */
export function hiddenInView(revision: RevisionMark, options: MarkupOptions): boolean {
  const { view, style, deletionsInBalloons, insertionsAndDeletions, authors } = options;
  if (removesText(revision) === (view === 'original')) return false;
  return (
    view !== 'all' ||
    (revision.type === 'deletion' && style?.deletions.mark === 'hidden') ||
    Boolean(deletionsInBalloons) ||
    insertionsAndDeletions === false ||
    (authors !== undefined && !authors.includes(revision.author))
  );
}

/** The font as a mark shows it; the same record for the same mark. */
export function marked(font: Font, { mark, color }: MarkStyle, reviewerColor: string): Font {
  if (mark === 'none' || mark === 'hidden') return font;
  const shown = color ?? reviewerColor;
  return markedFont(font, `${mark} ${shown}`, mark, shown);
}

const markedFont = rememberedPairs(
  (font: Font, _look: string, mark: MarkStyle['mark'], color: string): Font => ({
    ...font,
    color,
    ...(mark === 'bold' && { bold: true }),
    ...(mark === 'italic' && { italic: true }),
    ...(mark === 'underline' && { underline: true }),
    ...(mark === 'strike' && { strike: true }),
    ...(mark === 'doubleUnderline' && { underline: true, underlineStyle: 'double' }),
    ...(mark === 'doubleStrike' && { doubleStrike: true }),
  }),
);

/** The same for letters of equations, which are slanted anyway. */
export const markedLetters = (
  { mark, color }: MarkStyle,
  reviewerColor: string,
): Partial<MathFont> | undefined =>
  mark === 'none' || mark === 'hidden'
    ? undefined
    : {
        color: color ?? reviewerColor,
        ...(mark === 'bold' && { bold: true }),
        ...(mark.endsWith('nderline') && { line: 'under' }),
        ...(mark.endsWith('trike') && { line: 'through' }),
      };
