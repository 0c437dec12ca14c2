// Tiles of preset patterns, and canvases that hold one tile for a repeating fill.
import { presetPatternMask } from './preset-masks.ts';

export interface MaskTile {
  readonly kind: 'mask';
  /** Rows of `0` and `1`, as many as each is long. */
  readonly rows: readonly string[];
}

/** Parallel lines, as smooth strokes instead of cells. */
export interface HatchTile {
  readonly kind: 'hatch';
  readonly size: number;
  readonly direction: 'up' | 'down';
  readonly width: number;
}

export type PatternTile = MaskTile | HatchTile;

const hatches: Readonly<Record<string, HatchTile>> = {
  ltupdiag: { kind: 'hatch', size: 6, direction: 'up', width: 1 },
  ltdndiag: { kind: 'hatch', size: 6, direction: 'down', width: 1 },
  dkdndiag: { kind: 'hatch', size: 6, direction: 'down', width: 2 },
};

/**
 * The tile of a preset; nothing for percentages without one and for unknown names. `rasterDiagonals` asks for
 * cells also where light and dark diagonals are smooth lines.
 */
export function patternFillTile(
  preset = 'pct5',
  options: { readonly rasterDiagonals?: boolean } = {},
): PatternTile | undefined {
  const hatch = options.rasterDiagonals ? undefined : hatches[preset.toLowerCase()];
  if (hatch) return hatch;
  const rows = presetPatternMask(preset);
  return rows && { kind: 'mask', rows };
}

/** A run of set cells, from its first cell to the one after its last. */
export type CellRun = readonly [start: number, end: number];

export interface MaskRuns {
  /** Where counting begins: an unset cell, so that no run is cut in two where the tile repeats. */
  readonly phase: number;
  readonly runs: readonly CellRun[];
}

/** The set cells of one mask row. */
export function maskRuns(row: string): MaskRuns {
  const phase = Math.max(0, row.indexOf('0'));
  const runs: CellRun[] = [];
  let start = -1;
  for (let at = phase; at <= phase + row.length; at++) {
    const isSet = at < phase + row.length && row[at % row.length] === '1';
    if (isSet && start < 0) start = at;
    if (!isSet && start >= 0) {
      runs.push([start, at]);
      start = -1;
    }
  }
  return { phase, runs };
}

const floorMod = (value: number, by: number) => ((value % by) + by) % by;

/**
 * Adds the set cells over an area, in cells, to the current path. Runs that meet where tiles meet are one
 * rectangle.
 */
export function paintMaskRuns(
  path: Pick<CanvasPath, 'rect'>,
  rows: readonly string[],
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const all = rows.map(maskRuns);
  for (let y = Math.floor(top); y < bottom; y++) {
    const { phase, runs } = all[floorMod(y, rows.length)]!;
    const size = rows[0]!.length;
    const from = Math.max(y, top);
    const height = Math.min(y + 1, bottom) - from;
    if (runs.length === 0 || !(height > 0)) continue;
    if (runs[0]![1] - runs[0]![0] === size) {
      path.rect(left, from, right - left, height);
      continue;
    }
    for (let k = Math.floor((left - phase) / size) - 1; k * size + phase < right; k++) {
      for (const [start, end] of runs) {
        const begin = Math.max(left, start + k * size);
        const width = Math.min(right, end + k * size) - begin;
        if (width > 0) path.rect(begin, from, width, height);
      }
    }
  }
}

export interface PatternColors {
  readonly foreground: string;
  readonly background: string;
}

/** Fills a context of `size` pixels square with one tile. */
export function drawTile(
  context: CanvasRenderingContext2D,
  tile: PatternTile,
  colors: PatternColors,
  size: number,
): void {
  const cells = tile.kind === 'mask' ? tile.rows.length : tile.size;
  context.fillStyle = colors.background;
  context.fillRect(0, 0, size, size);
  context.save();
  context.scale(size / cells, size / cells);
  context.beginPath();
  if (tile.kind === 'mask') {
    paintMaskRuns(context, tile.rows, 0, 0, cells, cells);
    context.fillStyle = colors.foreground;
    context.fill();
  } else {
    for (const offset of [-cells, 0, cells]) {
      context.moveTo(offset, tile.direction === 'up' ? cells : 0);
      context.lineTo(offset + cells, tile.direction === 'up' ? 0 : cells);
    }
    context.strokeStyle = colors.foreground;
    context.lineWidth = tile.width;
    context.stroke();
  }
  context.restore();
}

export type CreateCanvas<Canvas> = (width: number, height: number) => Canvas;

interface DrawableCanvas {
  readonly width: number;
  readonly height: number;
  getContext(kind: '2d'): unknown;
}

const subpixels = 8;

/**
 * A tile whose cells are `cellPx` device pixels wide. It is made of whole pixels, each the average of what lies
 * below it; `scale` brings it back to the size asked for.
 */
export function deviceMaskTile<Canvas extends DrawableCanvas>(
  rows: readonly string[],
  colors: PatternColors,
  createCanvas: CreateCanvas<Canvas>,
  cellPx: number,
): { canvas: Canvas; scale: number } {
  const size = Math.max(1, Math.ceil(rows.length * cellPx));
  const scale = (rows.length * cellPx) / size;
  let canvas = tileCanvas(rows, colors, createCanvas, rows.length * subpixels);
  // Halving again and again averages all cells; one big step would pick some and leave others out.
  while (canvas.width > 2 * size) canvas = resized(canvas, createCanvas, Math.ceil(canvas.width / 2));
  return { canvas: canvas.width === size ? canvas : resized(canvas, createCanvas, size), scale };
}

function tileCanvas<Canvas extends DrawableCanvas>(
  rows: readonly string[],
  colors: PatternColors,
  createCanvas: CreateCanvas<Canvas>,
  size: number,
): Canvas {
  const canvas = createCanvas(size, size);
  drawTile(canvas.getContext('2d') as CanvasRenderingContext2D, { kind: 'mask', rows }, colors, size);
  return canvas;
}

function resized<Canvas extends DrawableCanvas>(
  source: Canvas,
  createCanvas: CreateCanvas<Canvas>,
  size: number,
): Canvas {
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  context.drawImage(source as unknown as HTMLCanvasElement, 0, 0, size, size);
  return canvas;
}
