// A paragraph's lines at a width: its indents, tabs, alignment and line spacing applied to its text.

import type { WordDocumentModel } from '#docx/model/document.ts';
import type { ParagraphStyle, WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { LineGrid } from '#docx/model/section.ts';
import { type TextPlace, textStart } from '#lines/fill-line.ts';
import type { LineRules } from '#lines/line-rules.ts';
import { fontExtent, nextLine } from '#lines/next-line.ts';
import { type PreparedText, prepareText } from '#lines/prepared-text.ts';
import type { TabStop } from '#lines/tab-stops.ts';
import type { LineRoom, TextLine } from '#lines/text-line.ts';
import type { SceneFont } from '#types/scene.ts';
import { drawnFont } from './drawn-font.ts';
import { dividedWords, type HyphenationSettings } from './hyphens/divided-words.ts';
import type { LayoutRun } from './layout-run.ts';
import { layoutRuns } from './layout-runs.ts';
import { isRelabelled, labelledText, relabelledLines } from './relabelled-lines.ts';
import type { WordLine } from './word-line.ts';
import type { WordMeasurer } from './word-measurer.ts';

/** The settings of a document that decide where its lines break. */
export type LineSettings = Pick<
  WordDocumentModel,
  | 'defaultTabStop'
  | 'decimalSymbol'
  | 'noTabHangInd'
  | 'doNotExpandShiftReturn'
  | 'doNotUseHTMLParagraphAutoSpacing'
  | 'compressesPunctuation'
  | 'dontUseIndentAsNumberingTabStop'
  | 'compatibilityMode'
> &
  HyphenationSettings;

export const sameLineSettings = (one: LineSettings, other: LineSettings): boolean =>
  one.defaultTabStop === other.defaultTabStop &&
  one.decimalSymbol === other.decimalSymbol &&
  one.noTabHangInd === other.noTabHangInd &&
  one.doNotExpandShiftReturn === other.doNotExpandShiftReturn &&
  one.doNotUseHTMLParagraphAutoSpacing === other.doNotUseHTMLParagraphAutoSpacing &&
  one.dontUseIndentAsNumberingTabStop === other.dontUseIndentAsNumberingTabStop &&
  one.compatibilityMode === other.compatibilityMode &&
  one.compressesPunctuation === other.compressesPunctuation &&
  one.autoHyphenation === other.autoHyphenation &&
  one.hyphenateCaps === other.hyphenateCaps &&
  one.hyphenationZone === other.hyphenationZone &&
  one.consecutiveHyphenLimit === other.consecutiveHyphenLimit &&
  one.hyphenateWord === other.hyphenateWord &&
  one.defaultLanguage === other.defaultLanguage;

const WIDTHS = 3;

/** Breaks paragraphs into lines, and keeps what it found for as long as the paragraph's record lives. */
export class ParagraphLines {
  readonly measure: WordMeasurer;
  /** The grid that the text being laid out stands on: that of its section. */
  grid: LineGrid | undefined;
  readonly #settings: LineSettings;
  /** The lines at the last widths: tables try their cells without any, as wide as the file says, and as words ask. */
  readonly #broken = new WeakMap<WordParagraph, readonly BrokenLines[]>();
  /** The list item that was broken last with this text behind its label. */
  readonly #labelled = new WeakMap<WordTextRun, WordParagraph>();
  /** Texts that are being broken; they take far more memory than their lines. */
  readonly #prepared = new WeakMap<WordParagraph, Prepared>();

  constructor(measure: WordMeasurer, settings: LineSettings) {
    this.measure = measure;
    this.#settings = settings;
  }

  /** All lines of a paragraph that stands in a column of this width with nothing beside it. */
  at(paragraph: WordParagraph, width: number): readonly WordLine[] {
    const before = this.#broken.get(paragraph) ?? this.#relabelled(paragraph);
    const known = before.find(each => each.width === width && each.grid === this.grid);
    if (known) return known.lines;
    const lines = [...this.from(paragraph, textStart, width)];
    const longest = longestWord(this.#prepare(paragraph).text);
    this.#broken.set(paragraph, [{ width, lines, grid: this.grid, longest }, ...before.slice(0, WIDTHS - 1)]);
    this.#prepared.delete(paragraph);
    const text = labelledText(paragraph);
    if (text) this.#labelled.set(text, paragraph);
    return lines;
  }

  /** What is known of a list item from before its number changed. */
  #relabelled(paragraph: WordParagraph): readonly BrokenLines[] {
    const text = labelledText(paragraph);
    const old = text && this.#labelled.get(text);
    if (!old || !isRelabelled(old, paragraph)) return [];
    const [before, label] = [old.runs[0]!, paragraph.runs[0]!];
    const kept = (this.#broken.get(old) ?? []).flatMap((each): readonly BrokenLines[] => {
      const lines = relabelledLines(each.lines, before, label, this.measure);
      return lines ? [{ ...each, lines }] : [];
    });
    if (kept.length > 0) {
      this.#broken.set(paragraph, kept);
      this.#labelled.set(text, paragraph);
    }
    return kept;
  }

  /** The lines from a place of the text on; those that begin at `whole` places leave their last word whole. */
  *from(
    paragraph: WordParagraph,
    start: TextPlace,
    width: number,
    whole: readonly TextPlace[] = [],
  ): Generator<WordLine> {
    const row = this.hyphensInRow();
    for (let place = start; ; ) {
      const isWhole = whole.some(each => samePlace(each, place));
      const line = this.next(paragraph, place, width, undefined, isWhole || row.isFull);
      row.count(line);
      yield line;
      if (line.last) return;
      place = line.next;
    }
  }

  /** Counts the lines one below the other that end in a hyphen, until there may be no further one. */
  hyphensInRow(): { readonly isFull: boolean; count(line: WordLine): void } {
    const most = this.#settings.consecutiveHyphenLimit || Number.POSITIVE_INFINITY;
    let hyphens = 0;
    return {
      get isFull() {
        return hyphens >= most;
      },
      count(line) {
        hyphens = endsHyphenated(line) ? hyphens + 1 : 0;
      },
    };
  }

  /** The width below which a paragraph would have to break a word. */
  leastWidth(paragraph: WordParagraph): number {
    const { left, right, firstLine } = paragraph.style;
    // Text beside objects has no lines of its own.
    const longest = this.#broken.get(paragraph)?.[0]?.longest ?? longestWord(this.#prepare(paragraph).text);
    return left + Math.max(0, firstLine) + right + longest;
  }

  /**
   * The line that begins at a place of the paragraph's text; `room` narrows it beside objects. An unhyphenated one leaves
   * its last word whole.
   */
  next(
    paragraph: WordParagraph,
    from: TextPlace,
    width: number,
    room?: LineRoom,
    unhyphenated = false,
  ): WordLine {
    const { text, rules, mark, lineGap, isPictures } = this.#prepare(paragraph);
    const { style } = paragraph;
    const indent =
      style.left + (from === textStart || (from.atom === 0 && from.taken === 0) ? style.firstLine : 0);
    const start = Math.max(indent, room?.start ?? indent);
    const end = Math.min(width - style.right, room?.end ?? Number.POSITIVE_INFINITY);
    const own: LineRules = { ...rules, column: width, ...(style.bidi && { mirrorAt: width }), unhyphenated };
    const { line, next } = nextLine(text, from, { start, end: Math.max(end, start + 1) }, own);
    const extent =
      line.runs.length === 0
        ? { baseline: mark.ascent, height: mark.ascent + mark.descent }
        : (isPictures || endsUnderObjects(line, style)) && { height: line.baseline };
    const natural = { ...line, ...extent };
    const last = next.atom >= text.atoms.length && !(line.manualBreak && !endsPage(line));
    const gap = line.runs.some(({ run }) => run.of.inlineImage) ? 0 : lineGap;
    const placed = spaced(natural, style, this.grid, mark);
    const height = wholeTwips(placed.height);
    // No line reaches into what stands right below it.
    const shown = Math.min(placed.shown, height);
    return { ...placed, height, shown, lineGap: gap, from, next, last };
  }

  #prepare(paragraph: WordParagraph): Prepared {
    const characterSpace = this.grid?.characterSpace;
    let prepared = this.#prepared.get(paragraph);
    if (prepared?.characterSpace !== characterSpace) prepared = undefined;
    if (!prepared) {
      const { style, paragraphMarkFont } = paragraph;
      const runs = layoutRuns(paragraph, this.measure, characterSpace);
      const markFont = drawnFont(paragraphMarkFont).font;
      const text = prepareText(runs, this.measure, {
        ...(style.bidi && { rtl: true }),
        autoSpaceLatin: style.autoSpaceLatin !== false,
        autoSpaceDigits: style.autoSpaceDigits !== false,
      });
      prepared = {
        characterSpace,
        text,
        rules: lineRules(paragraph, text, this.#settings, this.measure),
        mark: fontExtent({ text: '', font: markFont }, this.measure),
        lineGap:
          style.lineRule === 'exact' ? 0 : leastGap([markFont, ...runs.map(run => run.font)], this.measure),
        isPictures: runs.length > 0 && runs.every(isDrawing),
      };
      this.#prepared.set(paragraph, prepared);
    }
    return prepared;
  }
}

/** Atoms that no line may end between are one word. */
function longestWord({ atoms }: PreparedText<LayoutRun>): number {
  let longest = 0;
  let word = 0;
  for (const { kind, width, breaksAfter } of atoms) {
    word = kind === 'word' || kind === 'object' ? word + width : 0;
    longest = Math.max(longest, word);
    if (breaksAfter) word = 0;
  }
  return longest;
}

interface BrokenLines {
  readonly width: number;
  readonly grid: LineGrid | undefined;
  readonly lines: readonly WordLine[];
  readonly longest: number;
}

interface Prepared {
  readonly characterSpace: number | undefined;
  readonly text: PreparedText<LayoutRun>;
  readonly rules: LineRules;
  readonly mark: { readonly ascent: number; readonly descent: number };
  readonly lineGap: number;
  /** Nothing but pictures stands in the paragraph. */
  readonly isPictures: boolean;
}

/** The break that the line ends with, when it sends what follows to another page or column. */
export const endsPage = (line: TextLine<LayoutRun>): 'page' | 'column' | undefined =>
  line.manualBreak ? line.runs.at(-1)?.run.of.break : undefined;

/** Newer documents let the blanks of justified lines shrink to this share of their width. */
const LEAST_BLANK = 0.8;

/** Points at a line's end that documents leave free without saying so, before a word is divided. */
export const USUAL_HYPHENATION_ZONE = 18;

export const samePlace = (one: TextPlace, other: TextPlace): boolean =>
  one.atom === other.atom && one.taken === other.taken;

/** Whether a word goes on in the next line behind a hyphen that the line shows for it. */
export const endsHyphenated = (line: TextLine<LayoutRun>): boolean => line.runs.at(-1)?.hyphen !== undefined;

function lineRules(
  paragraph: WordParagraph,
  { atoms }: PreparedText<LayoutRun>,
  settings: LineSettings,
  measure: WordMeasurer,
): LineRules {
  const { style } = paragraph;
  const hyphenate = dividedWords(paragraph, atoms, settings);
  const { align, justify, justification, bidi } = style;
  // Left and right mean the sides where a line begins and ends.
  const isEnd = align === 'end' || align === 'right';
  const own = align === 'center' ? 'center' : isEnd === Boolean(bidi) ? 'left' : 'right';
  const side = equationSide(paragraph) ?? own;
  return {
    measure,
    align: side,
    tabs: {
      stops: tabStops(style, settings),
      every: settings.defaultTabStop,
      decimalSymbol: settings.decimalSymbol,
    },
    ...(justify && { justify }),
    ...(hyphenate && { hyphenate }),
    ...(hyphenate && { hyphenationZone: settings.hyphenationZone ?? USUAL_HYPHENATION_ZONE }),
    ...((justification === 'distribute' || justification === 'thaiDistribute') && { justifyLast: true }),
    ...(!settings.doNotExpandShiftReturn && { justifyBreaks: true }),
    ...(settings.compressesPunctuation && { narrowsPunctuation: true }),
    ...((settings.compatibilityMode ?? 0) >= 15 && { leastBlank: LEAST_BLANK }),
  };
}

/** Equations on lines of their own stand in the middle of them, or where they say. */
function equationSide({ runs }: WordParagraph): LineRules['align'] | undefined {
  const equation = runs.find(run => run.math?.display)?.math;
  const isAlone = runs.every(run => run.math?.display || run.text.trim() === '');
  return equation && isAlone ? (equation.align ?? 'center') : undefined;
}

/** A hanging indent is where the text behind a label or a first tab begins. */
function tabStops({ tabs, left, firstLine }: ParagraphStyle, settings: LineSettings): readonly TabStop[] {
  if (firstLine >= 0 || settings.noTabHangInd) return tabs;
  return [...tabs, { position: left, alignment: 'left' }];
}

const leastGap = (fonts: readonly SceneFont[], measure: WordMeasurer): number =>
  Math.min(...fonts.map(font => measure.fontMetrics(font).lineGap ?? 0));

/** Not an embedded object or an older drawing: those stand among letters even where there are none. */
const isDrawing = ({ of, baselineShift }: LayoutRun): boolean =>
  !baselineShift && of.inlineImage?.source.objectId?.includes('#drawing:') === true;

/** Lines follow one another in steps of a twentieth of a point; over a page, the rest of each adds up to half a point. */
const wholeTwips = (height: number): number => Math.round(height * 20) / 20;

/** In front of a line break, objects alone leave no room for letters below them. */
const endsUnderObjects = (
  { runs, manualBreak }: TextLine<LayoutRun>,
  { lineRule, line }: ParagraphStyle,
): boolean =>
  manualBreak === true &&
  lineRule === 'auto' &&
  line === 240 &&
  runs.length > 1 &&
  runs.every(({ run, text }) => run.of.inlineImage || text === '\n');

/** Lines of an exact height have their baseline here, whatever stands on it; initials that span lines rely on it. */
const EXACT_ASCENT = 0.8;

/** A picture alone on its line keeps off the grid; charts and embedded objects take whole lines of it. */
function isLoneDrawing({ runs }: TextLine<LayoutRun>): boolean {
  const drawing = runs.length === 1 ? runs[0]!.run.of.inlineImage : undefined;
  return drawing?.source.objectId?.includes('#drawing:') === true && !drawing.graphic;
}

/** The line with the paragraph's spacing: exact and least heights move the text down, multiples leave room below it. */
function spaced<L extends TextLine<LayoutRun>>(
  line: L,
  { line: value, lineRule, snapToGrid }: ParagraphStyle,
  grid: LineGrid | undefined,
  mark: Prepared['mark'],
) {
  const natural = line.height;
  if (lineRule === 'exact') {
    const height = value / 20;
    return { ...line, height, baseline: height * EXACT_ASCENT, shown: height };
  }
  const pitch = snapToGrid === false || isLoneDrawing(line) ? 0 : (grid?.linePitch ?? 0);
  // On a grid, text stands in the middle of as many of its lines as it needs.
  const own = pitch > 0 ? Math.ceil(natural / pitch - 0.01) * pitch : natural;
  const baseline = line.baseline + (own - natural) / 2;
  if (lineRule === 'auto') {
    // Pictures aren't spread: only the text beside them has room below it.
    const spread = line.runs.some(({ run }) => run.of.inlineImage) ? mark.ascent + mark.descent : own;
    const more = spread * (value / 240 - 1);
    return { ...line, baseline, height: own + (spread === own ? more : Math.max(0, more)), shown: own };
  }
  const height = Math.max(own, value / 20);
  return { ...line, height, baseline: baseline + height - own, shown: height };
}
