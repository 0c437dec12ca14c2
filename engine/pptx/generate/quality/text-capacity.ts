// Whether a block of text fits a box, and how much text one holds. Lengths are points.
import { heuristicMetrics, type TextWidthMetrics } from '#pptx/generate/css/text-metrics.ts';

export interface MeasuredRun {
  /** A line feed ends its paragraph. */
  readonly text: string;
  readonly fontName: string;
  readonly fontPt: number;
  readonly bold?: boolean;
}

export interface BlockMeasure {
  readonly heightPt: number;
  readonly lines: number;
  readonly maxLineHeightPt: number;
  /** What of the highest line is ink. */
  readonly maxLineInkPt: number;
  readonly maxLineWidthRawPt: number;
}

export interface BlockLayout {
  readonly innerWidthPt: number;
  readonly lineSpacingPct: number;
  readonly paragraphSpacingPt: number;
  readonly wrap: boolean;
}

const singleLine = 1.2;
const inkShare = 0.95;
const boldShare = 1.06;

/** Lays text out in lines: of a paragraph's runs the largest tells how high they are. */
function measureTextBlock(
  runs: readonly MeasuredRun[],
  { innerWidthPt, lineSpacingPct, paragraphSpacingPt, wrap }: BlockLayout,
  metrics: TextWidthMetrics = heuristicMetrics,
): BlockMeasure {
  let [lines, paragraphs, height, widest, highest] = [0, 0, 0, 0, 0];
  for (const paragraph of paragraphsOf(runs)) {
    const size = Math.max(...paragraph.map(run => run.fontPt));
    const widths = wrappedWidths(paragraph, wrap ? innerWidthPt : Number.POSITIVE_INFINITY, metrics);
    const lineHeight = size * singleLine * (lineSpacingPct / 100);
    lines += widths.length;
    paragraphs++;
    height += widths.length * lineHeight;
    widest = Math.max(widest, ...widths);
    highest = Math.max(highest, size);
  }
  return {
    heightPt: height + Math.max(0, paragraphs - 1) * paragraphSpacingPt,
    lines,
    maxLineHeightPt: highest * singleLine * (lineSpacingPct / 100),
    maxLineInkPt: highest * inkShare,
    maxLineWidthRawPt: widest,
  };
}

function paragraphsOf(runs: readonly MeasuredRun[]): MeasuredRun[][] {
  const paragraphs: MeasuredRun[][] = [[]];
  for (const run of runs)
    for (const [index, text] of run.text.split('\n').entries()) {
      if (index > 0) paragraphs.push([]);
      paragraphs.at(-1)!.push({ ...run, text });
    }
  return paragraphs.filter(paragraph => paragraph.length > 0);
}

function wrappedWidths(runs: readonly MeasuredRun[], room: number, metrics: TextWidthMetrics): number[] {
  const widths = [0];
  for (const { text, fontName, fontPt, bold } of runs)
    for (const word of text.split(/(?<= )/)) {
      const width = metrics.measureTextWidthPt(word, fontName, fontPt) * (bold ? boldShare : 1);
      const line = widths.at(-1)!;
      if (line > 0 && line + width > room) widths.push(width);
      else widths[widths.length - 1] = line + width;
    }
  return widths;
}

export interface FitBox {
  /** Within its insets. */
  readonly innerHeightPt: number;
  readonly outerHeightPt: number;
  /** Ink has to stay within the box. */
  readonly inkBounded?: boolean;
  /** Where lines don't wrap. */
  readonly widthPt?: number;
}

export interface BlockFit {
  readonly overflows: boolean;
  readonly overflowHeightPt: number;
  readonly overflowLines: number;
  readonly fillPct: number;
  readonly overflowsWidth: boolean;
  readonly overflowWidthPt: number;
}

/** What nobody notices. */
const tolerancePt = 1;

/** Text may run into the inset of its box; a single line never overflows by the air above its letters. */
export function assessBlockFit(measure: BlockMeasure, box: FitBox): BlockFit {
  const { heightPt, lines, maxLineHeightPt } = measure;
  const ink = box.inkBounded ? measure.maxLineInkPt : 0;
  const grace = Math.max(0, maxLineHeightPt - ink);
  const capacity = Math.max(box.outerHeightPt, Math.min(maxLineHeightPt, box.outerHeightPt + grace));
  const overflowHeightPt = Math.max(0, Math.max(heightPt, ink) - capacity);
  const overflows = overflowHeightPt > tolerancePt;
  const whole = Math.max(box.innerHeightPt, maxLineHeightPt);
  const overflowWidthPt =
    box.widthPt === undefined ? 0 : Math.max(0, measure.maxLineWidthRawPt - box.widthPt);
  return {
    overflows,
    overflowHeightPt,
    overflowLines:
      overflows && lines > 0 ? Math.max(1, Math.round(overflowHeightPt / (heightPt / lines))) : 0,
    fillPct: whole <= 0 ? 0 : Math.min(100, Math.round((heightPt / whole) * 100)),
    overflowsWidth: overflowWidthPt > tolerancePt,
    overflowWidthPt,
  };
}

export interface CapacityBox {
  readonly fontName: string;
  readonly fontPt: number;
  readonly bold?: boolean;
  readonly innerWidthPt: number;
  readonly innerHeightPt: number;
  readonly outerHeightPt: number;
  readonly lineSpacingPct?: number;
  readonly paragraphSpacingPt?: number;
  readonly wordWrap?: boolean;
}

/** What words that are longer than usual need. */
const safety = 0.1;
const mostTried = 20_000;

/** How many characters a box holds: of prose, or of bullets of a length. */
export function computeCharCapacity(
  box: CapacityBox,
  metrics?: TextWidthMetrics,
  { perBulletChars = 0 }: { readonly perBulletChars?: number } = {},
): number {
  const wrap = box.wordWrap !== false;
  const { lineSpacingPct = 100, paragraphSpacingPt = 0, innerWidthPt } = box;
  const fits = (count: number) => {
    const text = perBulletChars > 0 ? sampleBullets(count, perBulletChars) : sampleProse(count);
    const layout = { innerWidthPt, lineSpacingPct, paragraphSpacingPt, wrap };
    const fit = assessBlockFit(measureTextBlock([{ ...box, text }], layout, metrics), {
      ...box,
      ...(!wrap && { widthPt: innerWidthPt }),
    });
    return !fit.overflows && !fit.overflowsWidth;
  };
  if (!fits(1)) return 1;
  let [low, high] = [1, 2];
  while (high < mostTried && fits(high)) [low, high] = [high, high * 2];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(middle)) low = middle;
    else high = middle - 1;
  }
  return Math.max(1, Math.floor(low * (1 - safety)));
}

const sentence = 'Plain words of usual length tell how much room a text will need on its slide. ';

const sampleProse = (length: number): string =>
  sentence.repeat(Math.ceil(length / sentence.length)).slice(0, length);

/** Bullets of a length, as many as it takes; what ends them doesn't count. */
export function sampleBullets(length: number, perBulletChars: number): string {
  const size = Math.max(4, Math.floor(perBulletChars));
  const count = Math.min(4000, Math.ceil(Math.max(0, length) / size));
  return Array.from({ length: count }, (_, index) => sampleProse(Math.min(size, length - index * size))).join(
    '\n',
  );
}
