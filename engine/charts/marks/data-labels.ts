// The texts that stand at the points of a chart.
import type { ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook, TextLine, TextPiece } from '#charts/model/looks.ts';
import type { ChartSeries, DataLabels } from '#charts/model/series.ts';
import type { Point, TextPlace } from '#charts/paint/brush.ts';
import { paintBlock, type TextBlock, textBlock } from '#charts/paint/text-block.ts';
import { numberColor } from '#charts/scales/number-text.ts';
import type { Box } from '#types/scene.ts';
import { type PaintTools, pointName } from './group-painter.ts';

/**
 * Decides what a label says, how large it is and where it is painted. The facts of a point become
 * text fields, these become lines, and the lines a measured block. The caller needs that block to
 * work out an automatic place, so a label has to be composed before it can be positioned. Painting
 * then keeps it within the chart or applies its own place, and adds a leader line, a callout tip
 * or a key where asked. No label at all is the answer when nothing readable would be left.
 */
export interface PointFacts {
  readonly index: number;
  readonly value: number;
  /** Of the whole pie. */
  readonly share?: number;
  /** The same in full percents, which add up to a hundred for all slices. */
  readonly wholePercent?: number | undefined;
  readonly category?: string;
}

export interface PointLabel {
  readonly block: TextBlock;
  readonly labels: DataLabels;
  /** The sign of its series or point before the text. */
  readonly key?: MarkLook;
  readonly name: string;
}

/** Longer labels are broken between words; a share of the chart's width. */
const widestLabel = 0.22;

/** Nothing for a point without a label. */
export function labelOf(
  group: ChartGroup,
  series: ChartSeries,
  point: PointFacts,
  tools: PaintTools,
): PointLabel | undefined {
  // Only undefined falls back to the labels of the series. An own entry that is null leaves this
  // point without a label.
  const own = series.pointLabels[point.index];
  const labels = own === undefined ? series.labels : own;
  if (!labels) return undefined;
  const fields = fieldsOf(series, point, labels, tools);
  // A text of its own replaces the usual fields altogether; an empty one counts as none.
  const lines = labels.text ? ownLines(labels, fields) : [told(labels, fields)];
  const pieces = lines.flatMap(splitLines).filter(line => line.length > 0);
  if (!pieces.some(line => line.some(({ text }) => text.trim()))) return undefined;
  const { brush, looks } = tools;
  // Wraps at 0.22 of the chart's width, so in a chart 500 wide a label breaks at 110.
  const block = textBlock(
    { text: '', font: labels.font, lines: pieces },
    brush,
    brush.context.clip.width * widestLabel,
  );
  return {
    block,
    labels,
    name: `${pointName(series, point.index)}/label`,
    ...(labels.key && { key: looks.filled(group, series, point.index) }),
  };
}

/** The label as it stands in its mark: one that reaches beyond keeps its letters dark. */
export function labelWithin(label: PointLabel, { width, height }: Pick<Box, 'width' | 'height'>): PointLabel {
  const { block, labels } = label;
  // Both sides must fit: white letters that reach over the edge of the mark could vanish on the
  // background.
  if (!labels.isLightInside || block.width > width || block.height > height) return label;
  // Only pieces in the label's normal colour change; a colour that came from a number format
  // stays.
  const lighten = (piece: TextPiece): TextPiece =>
    piece.font.color === labels.font.color ? { ...piece, font: { ...piece.font, color: '#FFFFFF' } } : piece;
  return { ...label, block: { ...block, lines: block.lines.map(line => line.map(lighten)) } };
}

type Field =
  | 'VALUE'
  | 'CATEGORY NAME'
  | 'SERIES NAME'
  | 'PERCENTAGE'
  | 'BUBBLE SIZE'
  | 'X VALUE'
  | 'Y VALUE'
  | 'CELLRANGE';

type Fields = Readonly<Record<Field, TextPiece>>;

/** What a label can tell of its point. */
function fieldsOf(
  series: ChartSeries,
  { index, value, share, wholePercent = share, category }: PointFacts,
  labels: DataLabels,
  { format }: PaintTools,
): Fields {
  const { font } = labels;
  const own = series.pointFormats?.[index] ?? series.valueFormat;
  // A format with a percent sign belongs to the share when one is shown. With '0.0%' a share of
  // 0.125 reads 12.5%, while the value keeps the format of its point or series.
  const isShareFormat = labels.percent && labels.format?.includes('%');
  const code = isShareFormat ? own : (labels.format ?? own);
  const shareCode = (isShareFormat && labels.format) || '0%';
  const color = numberColor(value, code);
  const plain = (text: string): TextPiece => ({ text, font });
  const written = { text: format(value, code), font: color ? { ...font, color } : font };
  const across = series.xValues?.[index];
  const placed = across === undefined ? undefined : format(across, series.xFormat);
  const size = series.sizes?.[index];
  // Full percents use the adjusted number, so the slices add up to a hundred; any other format
  // shows the exact share.
  const percent = shareCode === '0%' ? wholePercent : share;
  return {
    VALUE: written,
    'Y VALUE': written,
    'X VALUE': plain(placed ?? String(index + 1)),
    'CATEGORY NAME': plain(category ?? placed ?? series.categories[index] ?? String(index + 1)),
    'SERIES NAME': plain(series.name),
    PERCENTAGE: plain(percent === undefined ? '' : format(percent, shareCode)),
    'BUBBLE SIZE': plain(size === undefined ? '' : format(size, labels.format)),
    CELLRANGE: plain(series.cellTexts?.[index] ?? ''),
  };
}

/** What the label was asked to tell, in its usual order. */
function told(labels: DataLabels, fields: Fields): TextLine {
  // Empty fields are dropped before joining, so no separator stands at an end or twice in a row.
  const parts = [
    labels.cell && fields.CELLRANGE,
    labels.series && fields['SERIES NAME'],
    labels.category && fields['CATEGORY NAME'],
    labels.value && fields.VALUE,
    labels.size && fields['BUBBLE SIZE'],
    labels.percent && fields.PERCENTAGE,
  ].filter(part => part && part.text !== '') as TextPiece[];
  const separator = { text: labels.separator, font: labels.font };
  return parts.flatMap((part, index) => (index > 0 ? [separator, part] : [part]));
}

const fieldPattern =
  /(\[(?:VALUE|CATEGORY NAME|SERIES NAME|PERCENTAGE|BUBBLE SIZE|X VALUE|Y VALUE|CELLRANGE)\])/;

/** A text of the label's own, with what its fields tell now. */
function ownLines({ text = '', lines, font }: DataLabels, fields: Fields): readonly TextLine[] {
  const stated = lines ?? text.split('\n').map(line => [{ text: line, font }]);
  return stated.map(line =>
    line.flatMap(piece =>
      piece.text.split(fieldPattern).map((part, index) => {
        // Splitting by a pattern with a group puts the fields at odd places: 'Sum: [VALUE] kg'
        // gives 'Sum: ', '[VALUE]' and ' kg'. The slice takes off the brackets.
        const field = index % 2 === 1 ? fields[part.slice(1, -1) as Field] : undefined;
        if (!field) return { ...piece, text: part };
        // The piece keeps its font but takes the field's colour, which may come from the number
        // format.
        return { ...piece, text: field.text, font: { ...piece.font, color: field.font.color } };
      }),
    ),
  );
}

/** Separators and cells may hold breaks. */
function splitLines(line: TextLine): TextLine[] {
  // Starts with one line and opens another at each break, so two breaks in a row leave an empty
  // line, which labelOf removes.
  const lines: TextPiece[][] = [[]];
  for (const piece of line) {
    for (const [index, text] of piece.text.split(/\r?\n/).entries()) {
      if (index > 0) lines.push([]);
      if (text) lines.at(-1)!.push({ ...piece, text });
    }
  }
  return lines;
}

export interface LabelPlace extends TextPlace {
  /** To where a line leads from a label that was moved away. */
  readonly anchor?: Point;
}

/** Where the person put it, else in its automatic place. */
export function paintDataLabel(tools: PaintTools, label: PointLabel, automatic: LabelPlace): void {
  const { brush } = tools;
  const { block, labels, name } = label;
  const { anchor } = automatic;
  // An offset counts from the place already pushed into the chart, and the result is not pushed
  // again.
  const place = movedPlace(label, withinChart(label, automatic, brush.context.clip), brush.context.clip);
  brush.within(name, () => {
    const { shape } = labels;
    // A callout points at its mark with its own tip, so it gets no leader line.
    const tip = /callout/i.test(shape ?? '') ? anchor : undefined;
    if (anchor && !tip && isMoved(labels)) paintLeader(tools, label, place, anchor);
    const size = labels.font.size;
    // Moves the text right to make room for the key. Centred text moves by only half, which keeps
    // key and text together in the middle.
    const shifted = label.key ? { ...place, x: place.x + (place.align === 'left' ? size : size / 2) } : place;
    const turned = labels.rotation ? { ...shifted, rotation: labels.rotation } : shifted;
    paintBlock(brush, block, labels.look, turned, { ...(shape && { shape }), ...(tip && { tip }) });
    if (!label.key) return;
    const left = { left: 0, center: -block.width / 2, right: -block.width }[place.align ?? 'center'];
    const edge = size * 0.6;
    // At size 10 the key reaches from 8.5 to 2.5 points left of the text, so a small gap remains.
    brush.rect(
      { x: shifted.x + left - size * 0.85, y: place.y - edge / 2, width: edge, height: edge },
      label.key,
    );
  });
}

/**
 * Zero counts as a place too, so the check is for undefined.
 */
const isMoved = ({ place }: DataLabels) => place?.x !== undefined || place?.y !== undefined;

/** Labels beside the outermost marks stay readable. */
function withinChart({ block, labels }: PointLabel, place: LabelPlace, { x, width }: ChartClip): LabelPlace {
  if (labels.rotation || block.width > width) return place;
  const left = place.x + { left: 0, center: -0.5, right: -1 }[place.align ?? 'center'] * block.width;
  // At most one side needs a push, as wider blocks were returned above. In a chart from 0 to 400,
  // a centred label 60 wide at 10 starts at -20 and moves by 20.
  const by = Math.max(x - left, 0) + Math.min(x + width - left - block.width, 0);
  return by === 0 ? place : { ...place, x: place.x + by };
}

function movedPlace({ labels, block }: PointLabel, automatic: TextPlace, chart: ChartClip): TextPlace {
  const { place } = labels;
  if (!place || !isMoved(labels)) return automatic;
  const [right, down] = [(place.x ?? 0) * chart.width, (place.y ?? 0) * chart.height];
  if (place.isOffset) return { ...automatic, x: automatic.x + right, y: automatic.y + down };
  // Without isOffset the shares give the top left corner, turned into the middle here. In a chart
  // of 400 by 300 at 0, 0, shares of 0.1 and 0.2 put a block of 60 by 20 at 70, 70.
  return { x: chart.x + right + block.width / 2, y: chart.y + down + block.height / 2 };
}

type ChartClip = PaintTools['brush']['context']['clip'];

/** From the point to the nearest edge of its label, unless the label stands right there. */
function paintLeader({ brush }: PaintTools, { block, labels }: PointLabel, place: TextPlace, anchor: Point) {
  const left = place.x + { left: 0, center: -block.width / 2, right: -block.width }[place.align ?? 'center'];
  const near = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high);
  const end = {
    x: near(anchor.x, left - 2, left + block.width + 2),
    y: near(anchor.y, place.y - block.height / 2, place.y + block.height / 2),
  };
  // At size 10 the line needs a gap of more than 8 points. A point inside the label has a distance
  // of zero and gets none.
  if (Math.hypot(end.x - anchor.x, end.y - anchor.y) > labels.font.size * 0.8) {
    brush.line(anchor, end, labels.leaderLines);
  }
}
