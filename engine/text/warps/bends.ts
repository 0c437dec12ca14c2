// How the text of a shape is bent, as a map from its straight lines to the shape. Drawing, carets and clicks share it.
import type { TextAlign } from '#drawing/model/text.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { PlacedLine, TextBend } from '#text/model/text-layout.ts';
import type { Box, SceneFont } from '#types/scene.ts';
import type { FontMetrics, TextMeasurer } from '#types/text-measurer.ts';
import { type Curve, curveLength, pointAt, type WarpPoint } from './curves.ts';
import { textWarpEnvelopes, type WarpEnvelope } from './envelopes.ts';
import { followsPath, textWarpRowPaths } from './row-paths.ts';

/** Nothing for text that isn't bent, that has no letters yet, or whose form nobody knows. */
export function textBend(
  { prstTxWarp: warp, textLines = [] }: TextBody,
  lines: readonly PlacedLine[],
  box: Box,
  measure: TextMeasurer,
): TextBend | undefined {
  const inked = lines.filter(({ line }) => line.width > 0);
  if (!warp || inked.length === 0) return undefined;
  const { preset, adjustments } = warp;
  if (followsPath(preset)) {
    const rows = inked.map(({ line }) => ({ spaceBefore: 0, height: line.height }));
    const curves = textWarpRowPaths(preset, adjustments.adj, box, rows);
    const paths = inked.map((placed, index): RowPath => {
      const { align = 'center' } = textLines[placed.paragraph] ?? {};
      return rowPath(placed, curves[index]!, align, preset === 'textCircle');
    });
    const pathOf = (line: PlacedLine) => paths[rowOf(inked, line)]!;
    return {
      at: (line, x, y) => shifted(box, onPath(pathOf(line), line, x, y)),
      endOf: line => {
        const { curve, start, scale } = pathOf(line);
        return line.x + line.line.x + (curveLength(curve) - start) / scale;
      },
    };
  }
  const envelopes = textWarpEnvelopes(preset, adjustments, box.width, box.height);
  if (!envelopes) return undefined;
  // With several rooms, each takes its share of the lines.
  const share = Math.ceil(inked.length / envelopes.length);
  const rooms = envelopes.flatMap((envelope, index) => {
    const own = inked.slice(index * share, (index + 1) * share);
    return own.length === 0 ? [] : [filledRoom(own, envelope, measure)];
  });
  return {
    at: (line, x, y) => shifted(box, inRoom(rooms[Math.floor(rowOf(inked, line) / share)]!, x, y)),
  };
}

const shifted = ({ x, y }: Box, [across, down]: WarpPoint): WarpPoint => [x + across, y + down];

/** Empty lines stand where the last one with letters does. */
function rowOf(inked: readonly PlacedLine[], { y }: PlacedLine): number {
  return Math.max(
    0,
    inked.findLastIndex(row => row.y <= y),
  );
}

interface RowPath {
  readonly curve: Curve;
  /** How far along the curve the line begins, and by what its letters are multiplied. */
  readonly start: number;
  readonly scale: number;
}

/** Text around a whole circle shrinks until it has room. */
function rowPath({ line }: PlacedLine, curve: Curve, align: TextAlign, shrinks: boolean): RowPath {
  const length = curveLength(curve);
  const scale = shrinks ? Math.min(1, length / line.width) : 1;
  const free = Math.max(0, length - line.width * scale);
  return { curve, scale, start: align === 'left' ? 0 : align === 'right' ? free : free / 2 };
}

function onPath({ curve, start, scale }: RowPath, placed: PlacedLine, x: number, y: number): WarpPoint {
  const length = curveLength(curve);
  const along = start + (x - placed.x - placed.line.x) * scale;
  const { point, way } = pointAt(curve, along / length);
  const steps = Math.hypot(...way) || 1;
  const [dx, dy] = [way[0] / steps, way[1] / steps];
  const beyond = along - Math.min(length, Math.max(0, along));
  const down = (y - placed.y - placed.line.baseline) * scale;
  return [point[0] + dx * beyond - dy * down, point[1] + dy * beyond + dx * down];
}

/** The part of the text's plane that fills an envelope. */
interface FilledRoom extends WarpEnvelope, Box {}

const hanging = /[gjpqyQ,;()[\]{}]/;
/** In ems, where nobody can measure them. */
const usualInk: FontMetrics = { ascent: 0.72, descent: 0.21 };

/** The widest line runs from one end of the curves to the other; the text fills the room between them. */
function filledRoom(lines: readonly PlacedLine[], envelope: WarpEnvelope, measure: TextMeasurer): FilledRoom {
  const inkOf = (text: string, { line }: PlacedLine, side: keyof FontMetrics) =>
    Math.max(
      ...line.pieces.map(
        ({ span: { font } }) => inkHeight(text, font, measure)[side] || usualInk[side] * font.size,
      ),
    );
  const baselineOf = ({ line, y }: PlacedLine) => y + line.baseline;
  const [first, last] = [lines[0]!, lines.at(-1)!];
  const top = baselineOf(first) - inkOf('H', first, 'ascent');
  const hangs = last.line.pieces.some(piece => hanging.test(piece.text));
  const bottom = baselineOf(last) + (hangs ? inkOf('p', last, 'descent') : 0);
  const left = Math.min(...lines.map(({ line, x }) => x + line.x));
  const right = Math.max(...lines.map(({ line, x }) => x + line.x + line.width));
  return { ...envelope, x: left, y: top, width: right - left, height: bottom - top };
}

const inkHeight = (text: string, font: SceneFont, measure: TextMeasurer): FontMetrics =>
  measure.inkHeight?.(text, font) ?? { ascent: 0, descent: 0 };

function inRoom(
  { top, bottom, x: left, y: upper, width, height }: FilledRoom,
  x: number,
  y: number,
): WarpPoint {
  const [u, v] = [(x - left) / width, (y - upper) / height];
  const [above, below] = [beyondEnds(top, u), beyondEnds(bottom, u)];
  return [above[0] * (1 - v) + below[0] * v, above[1] * (1 - v) + below[1] * v];
}

/** Goes on straight where the curve ends. */
function beyondEnds(curve: Curve, share: number): WarpPoint {
  const { point, way } = pointAt(curve, share);
  const beyond = share - Math.min(1, Math.max(0, share));
  return [point[0] + way[0] * beyond, point[1] + way[1] * beyond];
}
