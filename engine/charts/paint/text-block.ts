// Texts of a chart as blocks: their lines, their size, and the box behind them.
import type { MarkLook, TextLine, TextPiece } from '#charts/model/looks.ts';
import type { SceneFont } from '#types/scene.ts';
import { type ChartBrush, heightOf, type Point, type TextPlace } from './brush.ts';

export interface BlockText {
  readonly text: string;
  readonly font: SceneFont;
  readonly lines?: readonly TextLine[];
}

export interface TextBlock {
  readonly lines: readonly TextLine[];
  readonly width: number;
  readonly height: number;
}

/** The text in lines that are no longer than `widest`, where words allow that. */
export function textBlock(
  { text, font, lines }: BlockText,
  brush: ChartBrush,
  widest = Number.POSITIVE_INFINITY,
): TextBlock {
  const stated = lines ?? text.split('\n').map(line => [{ text: line, font }]);
  const broken = stated.flatMap(line => brokenLine(line, widest, brush));
  return {
    lines: broken,
    width: broken.reduce((most, line) => Math.max(most, widthOf(line, brush)), 0),
    height: broken.reduce((sum, line) => sum + heightOf(line), 0),
  };
}

const widthOf = (line: TextLine, brush: ChartBrush): number =>
  line.reduce((sum, { text, font }) => sum + brush.widthOf(text, font), 0);

function brokenLine(line: TextLine, widest: number, brush: ChartBrush): TextLine[] {
  if (widthOf(line, brush) <= widest) return [line];
  const done: TextPiece[][] = [[]];
  let width = 0;
  for (const piece of line) {
    // Each word takes the blank behind it along.
    for (const word of piece.text.split(/(?<= )/)) {
      const length = brush.widthOf(word.trimEnd(), piece.font);
      if (width > 0 && width + length > widest) {
        done.push([]);
        width = 0;
      }
      width += brush.widthOf(word, piece.font);
      const pieces = done.at(-1)!;
      const last = pieces.at(-1);
      if (last && last.font === piece.font) pieces[pieces.length - 1] = { ...last, text: last.text + word };
      else pieces.push({ ...piece, text: word });
    }
  }
  return done.map(pieces =>
    pieces.map((piece, index) =>
      index === pieces.length - 1 ? { ...piece, text: piece.text.trimEnd() } : piece,
    ),
  );
}

/** Between a text and the edge of its box. */
const padding = { x: 4, y: 2 };

const isBoxed = ({ fill, line }: MarkLook): boolean =>
  (fill !== undefined && fill.type !== 'none') || (line !== undefined && !line.none);

/** The block with its box, if it has one. */
export function paintBlock(
  brush: ChartBrush,
  block: TextBlock,
  look: MarkLook,
  place: TextPlace,
  /** To where a tip of the box leads. */
  tip?: Point,
): void {
  if (isBoxed(look)) {
    const corners = cornersOf(block, place);
    brush.polygon(tip ? withTip(corners, tip) : corners, look);
  }
  brush.lines(block.lines, place);
}

/** On the side that is nearest to the tip, a third of it wide; none where the tip lies within the box. */
function withTip(corners: readonly Point[], tip: Point): Point[] {
  const middle = {
    x: corners.reduce((sum, { x }) => sum + x / corners.length, 0),
    y: corners.reduce((sum, { y }) => sum + y / corners.length, 0),
  };
  // How far the tip lies beyond each side, away from the middle.
  const beyond = corners.map((start, at) => {
    const end = corners[(at + 1) % corners.length]!;
    const normal = { x: (start.x + end.x) / 2 - middle.x, y: (start.y + end.y) / 2 - middle.y };
    const length = Math.hypot(normal.x, normal.y) || 1;
    return ((tip.x - middle.x) * normal.x + (tip.y - middle.y) * normal.y) / length - length;
  });
  const most = Math.max(...beyond);
  if (most <= 0) return [...corners];
  const at = beyond.indexOf(most);
  const [start, end] = [corners[at]!, corners[(at + 1) % corners.length]!];
  const along = (share: number) => ({
    x: start.x + (end.x - start.x) * share,
    y: start.y + (end.y - start.y) * share,
  });
  return corners.toSpliced(at + 1, 0, along(1 / 3), tip, along(2 / 3));
}

function cornersOf({ width, height }: TextBlock, place: TextPlace): Point[] {
  const { x, y, align = 'center', rotation = 0 } = place;
  const left = { left: 0, center: -width / 2, right: -width }[align] - padding.x;
  const right = left + width + 2 * padding.x;
  const half = height / 2 + padding.y;
  const [cos, sin] = [Math.cos((rotation * Math.PI) / 180), Math.sin((rotation * Math.PI) / 180)];
  const corners = [
    [left, -half],
    [right, -half],
    [right, half],
    [left, half],
  ] as const;
  return corners.map(([across, down]) => ({
    x: x + across * cos - down * sin,
    y: y + across * sin + down * cos,
  }));
}
