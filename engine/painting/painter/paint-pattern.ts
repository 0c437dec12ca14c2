// Preset patterns of rectangles and paths: as exact cells where there are few, else as a repeating tile.

import { remembered } from '#core/lists/remembered.ts';
import {
  deviceMaskTile,
  drawTile,
  type HatchTile,
  type MaskTile,
  type PatternColors,
  type PatternTile,
  paintMaskRuns,
  patternFillTile,
} from '#painting/patterns/pattern-tiles.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, PatternPaint } from '#types/scene.ts';
import { channelsOf } from './colors.ts';
import { createLayer, deviceScale, isSharpened } from './layers.ts';

/** A pixel of the screen, in points: what one cell covers unless the pattern says otherwise. */
const defaultCell = 0.75;
/**
 * At the default cell of 0.75 this is reached by a box of 150 by 75 units.
 */
const mostCells = 20_000;
/**
 * Counted for each context, as each has a map of its own.
 */
const mostTiles = 64;

interface RepeatingTile {
  readonly pattern: CanvasPattern;
  /** Scene units that one pixel of the tile covers. */
  readonly unit: number;
}

/** A canvas's pattern belongs to the context that made it. */
const tilesOf = remembered((_: PaintContext): Map<string, RepeatingTile | undefined> => new Map());

/** Fills the box with the pattern, within the context's clip. */
export function paintPattern(context: PaintContext, box: Box, pattern: PatternPaint): void {
  // A tile that comes with the pattern goes before the preset's name.
  const tile = storedTile(pattern) ?? patternFillTile(pattern.preset, { rasterDiagonals: pattern.drawingML });
  if (!tile) {
    context.fillStyle = mixed(pattern);
    context.fillRect(box.x, box.y, box.width, box.height);
    return;
  }
  // A missing, zero or negative size falls back to the default, which also keeps the divisions
  // below from dividing by zero.
  const cell = pattern.cell && pattern.cell > 0 ? pattern.cell : defaultCell;
  const isSmall = (box.width * box.height) / (cell * cell) <= mostCells;
  // In a PDF cells stay sharp at any zoom; on a screen they would blur wherever they miss whole pixels.
  if (tile.kind === 'mask' && isSmall && isSharpened(context))
    paintCells(context, box, pattern, tile.rows, cell);
  else paintRepeated(context, box, pattern, tile, cell);
}

function storedTile({ tile }: PatternPaint): PatternTile | undefined {
  if (!tile) return undefined;
  return 'mask' in tile ? { kind: 'mask', rows: tile.mask } : { kind: 'hatch', ...tile };
}

/** Percentages without a tile are shown as the color that they look like from afar. */
function mixed({ preset, foreground, background }: PatternPaint): string {
  // Names of another form give NaN here, and the plain background is shown, as it is when either
  // color can't be read.
  const percent = Number(/^pct(\d+)$/i.exec(preset)?.[1]);
  const [front, back] = [channelsOf(foreground), channelsOf(background)];
  if (!Number.isFinite(percent) || !front || !back) return background;
  const share = Math.min(1, percent / 100);
  // Alpha is mixed like the colors but not rounded. For `pct25` in black on white, each channel is
  // 0 × 0.25 + 255 × 0.75 = 191.25, so 191.
  const [red, green, blue, alpha] = front.map((value, index) => value * share + back[index]! * (1 - share));
  return `rgba(${Math.round(red!)}, ${Math.round(green!)}, ${Math.round(blue!)}, ${alpha})`;
}

function paintCells(
  context: PaintContext,
  box: Box,
  { foreground, background, origin = { x: 0, y: 0 } }: PatternPaint,
  rows: readonly string[],
  cell: number,
): void {
  context.fillStyle = background;
  context.fillRect(box.x, box.y, box.width, box.height);
  // The box's corner in cells counted from the pattern's origin, so boxes with a common origin
  // share one grid. At x 9 with an origin of 3 and cells of 0.75, the left edge is cell 8.
  const [left, top] = [(box.x - origin.x) / cell, (box.y - origin.y) / cell];
  context.save();
  context.translate(origin.x, origin.y);
  context.scale(cell, cell);
  // The runs are gathered in one path and filled once, after the background has covered the box.
  context.beginPath();
  paintMaskRuns(context, rows, left, top, left + box.width / cell, top + box.height / cell);
  context.fillStyle = foreground;
  context.fill();
  context.restore();
}

function paintRepeated(
  context: PaintContext,
  box: Box,
  pattern: PatternPaint,
  tile: PatternTile,
  cell: number,
): void {
  const repeating = repeatingTile(context, pattern, tile, cell);
  if (!repeating) return;
  const { x, y } = pattern.origin ?? { x: 0, y: 0 };
  context.save();
  context.translate(x, y);
  // From here one unit is one pixel of the tile, and the tile repeats from the origin, not from
  // the box's corner. The box is therefore converted to the same units below.
  context.scale(repeating.unit, repeating.unit);
  context.fillStyle = repeating.pattern;
  const { unit } = repeating;
  context.fillRect((box.x - x) / unit, (box.y - y) / unit, box.width / unit, box.height / unit);
  context.restore();
}

function repeatingTile(
  context: PaintContext,
  { foreground, background }: PatternPaint,
  tile: PatternTile,
  cell: number,
): RepeatingTile | undefined {
  // Device pixels for each cell, at most 16, so that a strong zoom enlarges the tile instead of
  // making ever larger ones.
  const cellPx = Math.min(16, cell * deviceScale(context));
  // Holds all that the tile's look depends on, the zoom included: a new scale gets a new tile,
  // while differences beyond three decimals share one.
  const key = [JSON.stringify(tile), foreground, background, cell, cellPx.toFixed(3)].join('|');
  const tiles = tilesOf(context);
  // Asks `has`, not the value: a tile that couldn't be made is kept as undefined and not tried
  // again.
  if (!tiles.has(key)) {
    // A map lists its keys in the order of insertion, so the tile made first goes, even if it was
    // used just now.
    if (tiles.size >= mostTiles) tiles.delete(tiles.keys().next().value!);
    const colors = { foreground, background };
    const make =
      tile.kind === 'mask'
        ? cellTile(context, tile, colors, cell, cellPx)
        : lineTile(context, tile, colors, cell, cellPx);
    tiles.set(key, make);
  }
  return tiles.get(key);
}

function cellTile(
  context: PaintContext,
  tile: MaskTile,
  colors: PatternColors,
  cell: number,
  cellPx: number,
): RepeatingTile | undefined {
  const made = deviceMaskTile(
    tile.rows,
    colors,
    (width, height) => createLayer(context, width, height)!.canvas,
    cellPx,
  );
  const pattern = context.createPattern(made.canvas, 'repeat');
  // With a `scale` of 1 and `cellPx` below its limit, this is one device pixel in scene units.
  return pattern ? { pattern, unit: (made.scale * cell) / cellPx } : undefined;
}

function lineTile(
  context: PaintContext,
  tile: HatchTile,
  colors: PatternColors,
  cell: number,
  cellPx: number,
): RepeatingTile | undefined {
  // Each cell gets a whole number of pixels, at least one. A tile of 8 cells at 1.5 pixels becomes
  // 16 pixels wide; with cells of 0.75 its unit is 8 × 0.75 / 16 = 0.375, so the tile still covers
  // 6 scene units.
  const size = tile.size * Math.max(1, Math.round(cellPx));
  const layer = createLayer(context, size, size);
  if (!layer) return undefined;
  drawTile(layer, tile, colors, size);
  const pattern = context.createPattern(layer.canvas, 'repeat');
  return pattern ? { pattern, unit: (tile.size * cell) / size } : undefined;
}
