// Lays out a text body: its paragraphs set into columns, fitted, and anchored in the room that the shape gives.
import { remembered } from '#core/lists/remembered.ts';
import type { SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import { isCondensed } from '#painting/fonts/missing-faces.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { TextContext } from '#text/model/text-context.ts';
import type { PlacedLine, TextLayout } from '#text/model/text-layout.ts';
import { type ColumnRules, setParagraph } from '#text/paragraphs/set-paragraph.ts';
import { slideMeasurer } from '#text/paragraphs/slide-measurer.ts';
import { textBend } from '#text/warps/bends.ts';
import type { Box } from '#types/scene.ts';
import { findFit, storedFit, type TextFit } from './autofit.ts';
import { type Flowed, flowColumns, textColumns } from './columns.ts';
import { type TextArea, textArea } from './text-area.ts';

/** `box` is what the shape's form leaves to text, insets included. */
export function layOutTextBody(body: TextBody, box: Box, context: TextContext): TextLayout {
  if (!body.prstTxWarp) return layOutStraight(body, box, context);
  const straight = layOutStraight(unbroken(body), box, context);
  const bend = textBend(body, straight.lines, box, context.measure);
  return bend ? { ...straight, bend } : layOutStraight(body, box, context);
}

const withoutBullet = remembered((line: SlideTextLine): SlideTextLine => {
  const { bulletChar, bulletNumberText, bulletImageData, ...plain } = line;
  return bulletChar || bulletNumberText || bulletImageData ? plain : line;
});

/** Bent text has neither margins nor bullets, and breaks only where somebody broke it. */
function unbroken({ textLines = [], textAlign }: TextBody): TextBody {
  return {
    textLines: textLines.map(line => withoutBullet(line)),
    ...(textAlign && { textAlign }),
    wordWrap: false,
    marginLeftPt: 0,
    marginTopPt: 0,
    marginRightPt: 0,
    marginBottomPt: 0,
  };
}

function layOutStraight(body: TextBody, box: Box, context: TextContext): TextLayout {
  const fit = drawnFit(body, box, context);
  const area = textArea(withFittedMargins(body, fit), box);
  const { textVerticalOverflow: overflow } = body;
  const { lines, height } = flowedAt(fit, body, area, context);
  const counted = countedHeight(body, lines, height);
  const down = anchored(body, area.height - counted);
  const across = body.anchorCtr ? centeredBlock(lines, area.width) : 0;
  const placed = lines.map(line => ({ ...line, x: line.x + across, y: line.y + down }));
  return {
    lines: area.leftToRight ? placed.map(line => mirroredLine(line, area.height)) : placed,
    width: area.width,
    height: area.height,
    textHeight: counted,
    plane: area.plane,
    ...(area.upright && { upright: true }),
    ...(overflow && overflow !== 'overflow' && { overflow }),
    ...(body.textHorizontalOverflow !== 'clip' && { reachesOut: true }),
  };
}

/** Nobody has fitted the text of a diagram's shapes to the fonts of this machine yet. */
function drawnFit(body: TextBody, box: Box, context: TextContext): TextFit {
  const isOpen = body.smartArtShapeModelId !== undefined && body.autoFitFontScale === undefined;
  return isOpen && body.autoSize === 'TEXT_TO_FIT_SHAPE' ? fitText(body, box, context) : storedFit(body);
}

/**
 * How much a body that shrinks its text must shrink it now. An editor asks after each change, and keeps the answer in
 * the body's `autoFitFontScale` and `autoFitLineSpacingReduction`.
 */
export function fitText(body: TextBody, box: Box, context: TextContext): TextFit {
  const room = textArea(body, box).height;
  return findFit(body, room, fit => {
    const area = textArea(withFittedMargins(body, fit), box);
    const { lines, height } = flowedAt(fit, body, area, context);
    if (body.smartArtShapeModelId !== undefined && breaksWord(body, lines)) return Number.POSITIVE_INFINITY;
    // What the margins leave free besides counts as if the text were lower.
    return countedHeight(body, lines, height) - (area.height - room);
  });
}

/** Whether a word is wider than its line. Diagrams make it smaller instead. */
const breaksWord = ({ textLines = [] }: TextBody, lines: readonly PlacedLine[]): boolean =>
  lines.some(({ paragraph, line: { end } }) =>
    withinWord.test(textLines[paragraph]?.text.slice(end - 1, end + 1) ?? ''),
  );

/** Other scripts may break their lines between any letters. */
const withinWord =
  /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Arabic}\p{Script=Hebrew}\p{N}]{2}$/u;

/** In diagrams, margins may follow the size of the text. */
function withFittedMargins(body: TextBody, { fontScale }: TextFit): TextBody {
  const { smartArtFontRelative: relative } = body;
  if (!relative || fontScale >= 1) return body;
  const { marginLeftPt: left, marginTopPt: top, marginRightPt: right, marginBottomPt: bottom } = body;
  return {
    ...body,
    ...(relative.left && left !== undefined && { marginLeftPt: left * fontScale }),
    ...(relative.top && top !== undefined && { marginTopPt: top * fontScale }),
    ...(relative.right && right !== undefined && { marginRightPt: right * fontScale }),
    ...(relative.bottom && bottom !== undefined && { marginBottomPt: bottom * fontScale }),
  };
}

const mostOnOneLine = 32;

/** A shape that fits a short text in narrow letters has room for it: those that show it here may be a little wider. */
function staysOnOneLine({ autoSize, textLines: [line, ...others] = [] }: TextBody): boolean {
  if (autoSize !== 'SHAPE_TO_FIT_TEXT' || !line || others.length > 0) return false;
  const isShort = line.text.trim().length <= mostOnOneLine && !line.text.includes('\v');
  return isShort && line.runs.length > 0 && line.runs.every(({ fontName }) => isCondensed(fontName ?? ''));
}

function flowedAt(
  { fontScale, spacingReduction }: TextFit,
  body: TextBody,
  area: TextArea,
  context: TextContext,
): Flowed {
  const columns = textColumns(body, area.width);
  const rules: ColumnRules = {
    width: columns.width,
    wraps: body.wordWrap ?? !staysOnOneLine(body),
    spacingReduction,
    align: usualAlign(body),
  };
  const measure = slideMeasurer(context.measure);
  const setting = {
    ...context,
    measure,
    fontScale,
    fonts: new Map(),
    ...(area.stacked && { stacked: true }),
  };
  const lines: PlacedLine[] = [];
  let y = 0;
  for (const [paragraph, record] of (body.textLines ?? []).entries()) {
    const set = setParagraph(record, rules, setting);
    // Space above the first paragraph would move the text away from its shape's edge.
    if (paragraph > 0 || body.useParagraphSpacing) y += set.spaceBefore;
    for (const line of set.lines) {
      lines.push({ paragraph, line, x: 0, y, rtl: set.rtl });
      y += line.height;
    }
    y += set.spaceAfter;
  }
  return flowColumns(lines, columns, area.height);
}

const anchored = ({ verticalAlign }: TextBody, free: number): number =>
  verticalAlign === 'bottom' ? free : verticalAlign === 'middle' ? free / 2 : 0;

/** The text as one block in the middle of its room; its lines stay aligned with one another. */
function centeredBlock(lines: readonly PlacedLine[], width: number): number {
  let [left, right] = [Number.POSITIVE_INFINITY, 0];
  for (const { line, x } of lines) {
    if (line.width === 0) continue;
    left = Math.min(left, x + (line.marker ? Math.min(line.marker.x, line.x) : line.x));
    right = Math.max(right, x + line.x + line.width);
  }
  return left < right ? (width - right - left) / 2 : 0;
}

const mirroredLine = (placed: PlacedLine, height: number): PlacedLine => ({
  ...placed,
  y: height - placed.y - placed.line.height,
});

const isBlank = ({ text }: SlideTextLine) => text.trim() === '';

/** Text that is fitted to its shape leaves out empty paragraphs at its end that would only make it smaller. */
function countedHeight(body: TextBody, lines: readonly PlacedLine[], height: number): number {
  const paragraphs = body.textLines ?? [];
  const shown = paragraphs.length - trailingBlanks(body, paragraphs);
  if (shown === paragraphs.length) return height;
  const counted = lines.filter(line => line.paragraph < shown);
  return counted.reduce((bottom, { y, line }) => Math.max(bottom, y + line.height), 0);
}

function trailingBlanks({ autoSize }: TextBody, paragraphs: readonly SlideTextLine[]): number {
  if (autoSize !== 'TEXT_TO_FIT_SHAPE') return 0;
  const last = paragraphs.findLastIndex(paragraph => !isBlank(paragraph));
  const blanks = paragraphs.slice(last + 1);
  if (blanks.length === 0 || blanks.length > 2) return blanks.length;
  const sizes = paragraphs.slice(0, last + 1).flatMap(({ fontSize }) => fontSize ?? []);
  const largest = Math.max(...sizes);
  const isLarger = ({ runs, fontSize = 0 }: SlideTextLine) => runs.length === 0 && fontSize > largest;
  return sizes.length > 0 && blanks.every(isLarger) ? blanks.length : 0;
}

/** The alignment of paragraphs that state none and inherit none: labels of round shapes stand in their middle. */
function usualAlign(body: TextBody): TextAlign {
  if (body.anchorCtr) return 'center';
  if (body.textAlign) return body.textAlign;
  if (body.isPlaceholder || body.verticalAlign !== 'middle') return 'left';
  if (body.autoShapeType === 'roundRect') return 'center';
  return body.autoShapeType === 'ellipse' && isFilled(body) && isLabel(body) ? 'center' : 'left';
}

const isFilled = ({ fill }: TextBody) => fill !== undefined && fill.type !== 'none';

/** A single paragraph that is no item of a list. */
function isLabel({ textLines = [] }: TextBody): boolean {
  const [first, ...others] = textLines.filter(paragraph => !isBlank(paragraph));
  if (!first || others.length > 0) return false;
  return !first.bulletChar && !first.bulletNumberText && !first.bulletImageData;
}
