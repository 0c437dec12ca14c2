// What lies over the slide in front: selected text, the frame around it, and the box that is drawn around shapes to
// select them.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import { comingNumber } from '#pages/slides/typing/numbers.ts';
import { isCaret, type TextPlace } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { type CellArea, holdsCell } from '#pptx/edit/tables/cell-area.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { selectionOutlines } from '#text/places/selections.ts';
import { caretAt } from '#text/places/text-places.ts';
import type { Box } from '#types/scene.ts';
import type { PlacedCell } from '#viewer/tables/placed-cells.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';

export interface SlideMarks {
  readonly selected: readonly SlideShape[];
  readonly text?: OpenText | undefined;
  /** Where dragged text would go. */
  readonly drop?: TextPlace | undefined;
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
  { selected, text, drop, box, sites, cells }: SlideMarks,
  unit: number,
): void {
  if (text) paintText(context, text);
  if (text && drop) paintDrop(context, text.placed, drop, unit);
  if (cells) paintCells(context, cells);
  if (text) for (const shape of selected) paintFrame(context, frameOf(shape), unit);
  for (const site of sites.all) paintSite(context, site, unit, site === sites.chosen);
  if (!box) return;
  context.fillStyle = 'rgb(58 122 224 / 12%)';
  context.fillRect(box.x, box.y, box.width, box.height);
  context.strokeStyle = blue;
  context.lineWidth = unit;
  context.strokeRect(box.x, box.y, box.width, box.height);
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

/** Around a shape whose text is open. */
function paintFrame(
  context: CanvasRenderingContext2D,
  { x, y, width, height, rotation }: ObjectFrame,
  unit: number,
): void {
  context.save();
  context.translate(x + width / 2, y + height / 2);
  context.rotate((rotation * Math.PI) / 180);
  context.strokeStyle = blue;
  context.lineWidth = unit;
  context.setLineDash([4 * unit, 3 * unit]);
  context.strokeRect(-width / 2, -height / 2, width, height);
  context.restore();
}

function paintText(context: CanvasRenderingContext2D, { lines, range, placed }: OpenText): void {
  if (isCaret(range)) {
    paintWaitingBullet(context, placed, lines, range.focus.paragraph);
    return;
  }
  context.save();
  context.fillStyle = selection;
  for (const outline of selectionOutlines(placed.layout, range.anchor, range.focus, pageMeasurer())) {
    context.beginPath();
    for (const [x, y] of outline) context.lineTo(...mapPoint(placed.place, x, y));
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
