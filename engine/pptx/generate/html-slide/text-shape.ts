// The text of a box as paragraphs of a shape, set so that its letters stand where a browser has them.
import type { TextAlign } from '#drawing/model/text.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import type { TextLook } from '#pptx/generate/css/computed-style.ts';
import { pxToPptx, type StyleMap } from '#pptx/generate/css/declarations.ts';
import type { LaidOutInline, TextPiece } from './layout/box.ts';

/** What text has where the slide says nothing of it. */
export const usualInk = '#111827';

const alignments: Readonly<Record<string, TextAlign>> = {
  center: 'center',
  right: 'right',
  end: 'right',
  justify: 'justify',
};
export const alignOf = (css: StyleMap): TextAlign => alignments[css['text-align'] ?? ''] ?? 'left';

/** A line of a slide is so much higher than its letters. */
const singleLine = 1.2;
const ascentShare = 0.81;
/** How far a browser's baseline lies below the middle of its line, beside the size of the text. */
const belowMiddle = 0.345;

const largest = ({ lines }: LaidOutInline, fallback: number) =>
  Math.max(...lines.flat().map(({ look }) => look.sizePx), 0) || fallback;

/** How far text has to move down from where a shape would have it. */
export function baselineShiftPx(text: LaidOutInline, usualSize: number): number {
  const size = largest(text, usualSize);
  const wanted = text.lineHeightPx / (size * singleLine);
  const single = size * singleLine;
  const own = wanted >= 1 ? single * ascentShare * wanted : single * (ascentShare - 1 + wanted);
  return text.lineHeightPx / 2 + size * belowMiddle - own;
}

const fainter = (color: string, opacity: number) => {
  const [plain, alpha = '100000'] = color.split('|alpha=');
  const share = Number(alpha) * opacity;
  return share >= 100_000 ? plain! : `${plain}|alpha=${Math.round(share)}`;
};

function runLook(look: TextLook) {
  const { family } = look;
  return {
    fontSize: pxToPptx(look.sizePx),
    ...(family && { fontName: family }),
    ...(look.bold && { bold: true }),
    ...(look.italic && { italic: true }),
    ...(look.underline && { underline: true }),
    ...(look.strike && { strikethrough: true }),
    ...(look.letterSpacingPx !== 0 && { letterSpacing: pxToPptx(look.letterSpacingPx) }),
    ...(look.highlight && { highlightColor: look.highlight }),
    ...(look.baseline !== 0 && { baseline: look.baseline }),
  };
}

const runOf = ({ text, look }: TextPiece, opacity: number) => ({
  text,
  ...runLook(look),
  color: fainter(look.color ?? usualInk, opacity),
  ...(look.href &&
    /^(?:https?:|mailto:)/i.test(look.href) && {
      hyperlink: { kind: 'url' as const, url: look.href },
      hyperlinkColor: 'tx' as const,
    }),
});

export interface ParagraphLook {
  readonly align: TextAlign;
  readonly sizePx: number;
  /** From 0 to 1, of all that the text lies in. */
  readonly opacity: number;
}

/** One paragraph for each line that the author ended. */
export function paragraphsOf(text: LaidOutInline, { align, sizePx, opacity }: ParagraphLook): EditedLine[] {
  const percent = (text.lineHeightPx / (largest(text, sizePx) * singleLine)) * 100;
  return text.lines.map(line => ({
    text: line.map(piece => piece.text).join(''),
    runs: line.map(piece => runOf(piece, opacity)),
    align,
    lineSpacingPct: Math.round(percent * 10) / 10,
    spaceBeforePt: 0,
    spaceAfterPt: 0,
    fontSize: pxToPptx(line[0]?.look.sizePx ?? sizePx),
  }));
}
