// Lines of text: collected from the elements that they run through, and broken at a width.
import { type ComputedStyle, inlineStyle, type TextLook } from '#pptx/generate/css/computed-style.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { CssRule } from '#pptx/generate/css/rules.ts';
import { heuristicMetrics } from '#pptx/generate/css/text-metrics.ts';
import type { LaidOutInline, TextLines, TextPiece } from './box.ts';

/** Whoever has fonts at hand tells true widths. */
export interface MeasureText {
  widthPx(text: string, look: TextLook): number;
  /** Of the face itself. */
  lineHeightPx(look: TextLook): number;
}

/**
 * An estimate for when no font is at hand: bold text counts as 6% wider, and the letter spacing is
 * added once per character, the last one included.
 */
export const roughMeasure: MeasureText = {
  widthPx: (text, { family = 'Arial', sizePx, bold, letterSpacingPx }) =>
    heuristicMetrics.measureTextWidthPt(text, family, sizePx) * (bold ? 1.06 : 1) +
    letterSpacingPx * text.length,
  lineHeightPx: ({ sizePx }) => sizePx * 1.2,
};

export function textLines(
  nodes: readonly (HtmlElement | string)[],
  style: ComputedStyle,
  rules: readonly CssRule[],
): TextLines {
  // Pieces go to the last line in this list, so there has to be one from the start. Elements are
  // walked in depth, and a `br` anywhere in them opens a new line for all that follows.
  const lines: TextPiece[][] = [[]];
  const keeps = (each: ComputedStyle) => /^pre/.test(each.css['white-space'] ?? '');
  const add = (node: HtmlElement | string, around: ComputedStyle) => {
    if (typeof node === 'string') {
      // Where white space is kept, each line feed starts a line; elsewhere any run of blanks and
      // line feeds becomes a single space.
      const written = keeps(around) ? node.split('\n') : [node.replace(/[ \t\r\n\f]+/g, ' ')];
      for (const [index, text] of written.entries()) {
        if (index > 0) lines.push([]);
        lines.at(-1)!.push({ text: transformed(text, around), look: around.look });
      }
    } else if (node.tagName === 'br') lines.push([]);
    else {
      const own = inlineStyle(node, around, rules);
      if (own.css.display !== 'none') for (const child of node.children) add(child, own);
    }
  };
  for (const node of nodes) add(node, style);
  const trimmed = keeps(style) ? lines : lines.map(withoutOuterBlanks);
  // The last line break of a paragraph ends its line, and begins none.
  return trimmed.length > 1 && trimmed.at(-1)!.length === 0 ? trimmed.slice(0, -1) : trimmed;
}

function transformed(text: string, { css }: ComputedStyle): string {
  const transform = css['text-transform'];
  if (transform === 'uppercase') return text.toUpperCase();
  if (transform === 'lowercase') return text.toLowerCase();
  return transform === 'capitalize' ? text.replace(/(^|\s)(\p{L})/gu, match => match.toUpperCase()) : text;
}

/** Blanks at the ends of a line, and behind others, don't show. */
function withoutOuterBlanks(line: readonly TextPiece[]): TextPiece[] {
  // Carried from piece to piece, since a blank may end one and begin the next: "a " and " b"
  // become "a " and "b". It starts as true so that a line can't begin with a blank. Pieces left
  // empty don't change it.
  let isAfterBlank = true;
  const joined = line.map(piece => {
    const text = isAfterBlank ? piece.text.replace(/^ /, '') : piece.text;
    if (text !== '') isAfterBlank = text.endsWith(' ');
    return { ...piece, text };
  });
  // This is -1 for a line of blanks alone, and the slice below then leaves nothing, which is how
  // `hasText` comes to tell blank text from real text.
  const last = joined.findLastIndex(piece => piece.text.trim() !== '');
  return joined
    .slice(0, last + 1)
    .map((piece, index) => (index === last ? { ...piece, text: piece.text.trimEnd() } : piece))
    .filter(piece => piece.text !== '');
}

export const hasText = (lines: TextLines): boolean => lines.some(line => line.length > 0);

/** Lines broken at a width; a word that is wider has a line of its own. */
export function layOutInline(
  lines: TextLines,
  widthPx: number,
  style: ComputedStyle,
  measure: MeasureText,
): LaidOutInline {
  // `pre-wrap` and `pre-line` keep line feeds too, but still break at the width, so they aren't
  // matched here.
  const isWhole = /^(?:nowrap|pre)$/.test(style.css['white-space'] ?? '');
  const broken = lines.flatMap(line =>
    brokenLine(line, isWhole ? Number.POSITIVE_INFINITY : widthPx, measure),
  );
  const heights = lines.flat().map(({ look }) => style.lineHeightPx ?? measure.lineHeightPx(look));
  // One height serves all lines, that of the tallest piece. The look of the paragraph itself
  // counts too, which gives lines without pieces a height.
  const lineHeightPx = Math.max(style.lineHeightPx ?? measure.lineHeightPx(style.look), ...heights);
  return {
    lines,
    lineCount: broken.length,
    widthPx: Math.max(0, ...broken),
    heightPx: broken.length * lineHeightPx,
    lineHeightPx,
  };
}

/** The widths of the lines into which one is broken. */
function brokenLine(line: readonly TextPiece[], room: number, measure: MeasureText): number[] {
  const widths: number[] = [];
  let width = 0;
  let blank = 0;
  let word = 0;
  // Decides whether the word just read still fits. In a room of 100, with 60 used, a blank of 5
  // and a word of 40, the line closes at 60 and the next begins with 40; the blank between them is
  // dropped. The 0.01 forgives rounding, and an empty line takes its word however wide.
  const endWord = () => {
    if (width > 0 && width + blank + word > room + 0.01) {
      widths.push(width);
      width = word;
    } else width += blank + word;
    [blank, word] = [0, 0];
  };
  for (const { text, look } of line)
    for (const piece of text.split(/( +|(?<=[-–—/])(?=\p{L}))/u)) {
      if (piece === '') continue;
      const isBlank = piece.trim() === '';
      // Only a blank ends a word, not the end of a piece, so a word that changes its look midway
      // stays whole.
      if (isBlank) endWord();
      const pieceWidth = measure.widthPx(piece, look);
      if (isBlank) blank += pieceWidth;
      else word += pieceWidth;
    }
  // The last word has no blank behind it to end it. An empty line comes out as one width of 0 and
  // so still counts as a line.
  endWord();
  return [...widths, width];
}
