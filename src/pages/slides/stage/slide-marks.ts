// What lies over the slide in front: selected text, frames of selected shapes, guides, and the box that is drawn around
// shapes to select them.
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { ObjectFrame } from '#pages/shared/surface/object-frame.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import type { Guide } from '#pages/slides/shapes/snapping.ts';
import { comingNumber } from '#pages/slides/typing/numbers.ts';
import { isCaret, type TextPlace } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTextLine } from '#pptx/deck-model/text.ts';
import { type CellArea, holdsCell } from '#pptx/edit/tables/cell-area.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';
import type { PlacedText } from '#viewer/shapes/placed-text.ts';
import type { PlacedCell } from '#viewer/tables/placed-cells.ts';
import { selectionQuads } from '#viewer/text/places/selections.ts';
import { caretAt } from '#viewer/text/places/text-places.ts';

export interface SlideMarks {
  readonly selected: readonly SlideShape[];
  readonly text?: OpenText | undefined;
  /** Where dragged text would go. */
  readonly drop?: TextPlace | undefined;
  readonly guides: readonly Guide[];
  /** Drawn with the pointer. */
  readonly box?: Box | undefined;
  /** Where the end of a line can be attached. */
  readonly sites: { readonly all: readonly Point[]; readonly chosen?: Point | undefined };
  /** Selected cells of the one table. */
  readonly cells?: { readonly area: CellArea; readonly placed: readonly PlacedCell[] } | undefined;
}

const blue = '#2b6cd4';
const selection = 'rgb(58 122 224 / 32%)';

/** `unit` is a pixel of the screen in the context's own unit. */
export function paintMarks(
  context: CanvasRenderingContext2D,
  { selected, text, drop, guides, box, sites, cells }: SlideMarks,
  unit: number,
): void {
  if (text) paintText(context, text);
  if (text && drop) paintDrop(context, text.placed, drop, unit);
  if (cells) paintCells(context, cells);
  if (selected.length > 1 || text)
    for (const shape of selected) paintFrame(context, frameOf(shape), unit, text);
  for (const guide of guides) paintGuide(context, guide, unit);
  context.setLineDash([]);
  for (const site of sites.all) paintSite(context, site, unit, site === sites.chosen);
  if (!box) return;
  context.fillStyle = 'rgb(58 122 224 / 12%)';
  context.fillRect(box.x, box.y, box.width, box.height);
  context.strokeStyle = blue;
  context.lineWidth = unit;
  context.strokeRect(box.x, box.y, box.width, box.height);
}

/** A dashed line, or between shapes one with ends. */
function paintGuide(
  context: CanvasRenderingContext2D,
  { along, at, from, to, isGap }: Guide,
  unit: number,
): void {
  const place = (a: number, b: number, aside: number): readonly [number, number, number, number] =>
    along === 'x' ? [at - aside, a, at + aside, b] : [a, at - aside, b, at + aside];
  context.strokeStyle = '#e0457b';
  context.lineWidth = unit;
  context.setLineDash(isGap ? [] : [4 * unit, 3 * unit]);
  const beyond = isGap ? 0 : 8 * unit;
  line(context, place(from - beyond, to + beyond, 0));
  if (isGap) for (const end of [from, to]) line(context, place(end, end, 4 * unit));
}

function paintSite(
  context: CanvasRenderingContext2D,
  { x, y }: Point,
  unit: number,
  isChosen: boolean,
): void {
  context.beginPath();
  context.arc(x, y, (isChosen ? 5.5 : 3.5) * unit, 0, 2 * Math.PI);
  context.fillStyle = isChosen ? '#2e9e5b' : '#7a8290';
  context.fill();
  context.strokeStyle = '#ffffff';
  context.lineWidth = unit;
  context.stroke();
}

function line(
  context: CanvasRenderingContext2D,
  [x, y, toX, toY]: readonly [number, number, number, number],
) {
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(toX, toY);
  context.stroke();
}

/** Dashed while its text is open. */
function paintFrame(
  context: CanvasRenderingContext2D,
  { x, y, width, height, rotation }: ObjectFrame,
  unit: number,
  text: OpenText | undefined,
): void {
  context.save();
  context.translate(x + width / 2, y + height / 2);
  context.rotate((rotation * Math.PI) / 180);
  context.strokeStyle = blue;
  context.lineWidth = unit;
  if (text) context.setLineDash([4 * unit, 3 * unit]);
  context.strokeRect(-width / 2, -height / 2, width, height);
  context.restore();
}

function paintText(context: CanvasRenderingContext2D, { lines, range, placed }: OpenText): void {
  if (isCaret(range)) {
    paintWaitingBullet(context, placed, lines, range.focus.paragraph);
    return;
  }
  context.save();
  context.scale(pixelsPerPoint, pixelsPerPoint);
  context.fillStyle = selection;
  for (const quad of selectionQuads(placed.layout, range.anchor, range.focus, pageMeasurer())) {
    context.beginPath();
    for (const [x, y] of quad) context.lineTo(...mapPoint(placed.place, x, y));
    context.fill();
  }
  context.restore();
}

function paintDrop(
  context: CanvasRenderingContext2D,
  { layout, place }: PlacedText,
  drop: TextPlace,
  unit: number,
): void {
  const caret = caretAt(layout, drop, pageMeasurer());
  if (!caret) return;
  context.save();
  context.scale(pixelsPerPoint, pixelsPerPoint);
  context.beginPath();
  for (const [x, y] of [caret.top, caret.foot]) context.lineTo(...mapPoint(place, x, y));
  context.restore();
  context.strokeStyle = blue;
  context.lineWidth = 2 * unit;
  context.stroke();
}

/** Who is about to type an item sees its bullet or number, and that it isn't there yet. */
function paintWaitingBullet(
  context: CanvasRenderingContext2D,
  { layout, place }: PlacedText,
  lines: readonly SlideTextLine[],
  paragraph: number,
): void {
  const placed = layout.lines.find(each => each.paragraph === paragraph);
  const marker = placed?.line.marker;
  if (!marker?.waits || marker.shown.kind !== 'text') return;
  const text = marker.shown.text || comingNumber(lines, paragraph) || '';
  context.save();
  context.scale(pixelsPerPoint, pixelsPerPoint);
  context.transform(...place);
  context.transform(...layout.plane);
  context.globalAlpha = 0.4;
  context.font = fontCss(marker.shown.font);
  context.fillStyle = marker.shown.font.color;
  // What is known of the marker's width is that of its text: a number to come has none yet.
  const beyond = placed!.rtl ? context.measureText(text).width - marker.shown.width : 0;
  context.fillText(text, placed!.x + marker.x - beyond, placed!.y + placed!.line.baseline);
  context.restore();
}

function paintCells(
  context: CanvasRenderingContext2D,
  { area, placed }: NonNullable<SlideMarks['cells']>,
): void {
  context.fillStyle = selection;
  for (const cell of placed) {
    const { x, y, width, height } = cell.box;
    if (holdsCell(area, cell)) context.fillRect(x, y, width, height);
  }
}
