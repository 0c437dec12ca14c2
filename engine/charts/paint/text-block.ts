// Texts of a chart as blocks: their lines, their size, and the box behind them.
import type { MarkLook, TextLine, TextPiece } from '#charts/model/looks.ts';
import { mapCommands, outlineOf } from '#painting/shapes/outlines.ts';
import type { Matrix, PathCommand, SceneFont } from '#types/scene.ts';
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

export interface BoxForm {
  /** A preset shape; a rectangle without it. */
  readonly shape?: string;
  /** To where the tip of a callout leads. */
  readonly tip?: Point;
}

/** The block with its box, if it has one. */
export function paintBlock(
  brush: ChartBrush,
  block: TextBlock,
  look: MarkLook,
  place: TextPlace,
  form: BoxForm = {},
): void {
  if (isBoxed(look)) brush.path(boxAround(block, place, form), look);
  brush.lines(block.lines, place);
}

/** Round boxes need more room around the same text. */
const roomFor = (shape: string) => (/ellipse/i.test(shape) ? 1.3 : 1);

/** What is left of a callout whose tip would lie within it. */
const withoutTip: Readonly<Record<string, string>> = {
  wedgeRectCallout: 'rect',
  wedgeRoundRectCallout: 'roundRect',
  wedgeEllipseCallout: 'ellipse',
};

function boxAround(
  block: TextBlock,
  { x, y, align = 'center', rotation = 0 }: TextPlace,
  { shape = 'rect', tip }: BoxForm,
): readonly PathCommand[] {
  const middle = { left: 0.5, center: 0, right: -0.5 }[align] * block.width;
  const width = (block.width + 2 * padding.x) * roomFor(shape);
  const height = (block.height + 2 * padding.y) * roomFor(shape);
  const [cos, sin] = [Math.cos((rotation * Math.PI) / 180), Math.sin((rotation * Math.PI) / 180)];
  const center = { x: x + middle * cos, y: y + middle * sin };
  // In parts of the box, from its middle, as callouts count.
  const [right, down] = tip ? [tip.x - center.x, tip.y - center.y] : [0, 0];
  const [across, along] = [(right * cos + down * sin) / width, (down * cos - right * sin) / height];
  const hasTip = Math.max(Math.abs(across), Math.abs(along)) > 0.5;
  const preset = hasTip ? shape : (withoutTip[shape] ?? shape);
  const adjustments = hasTip ? { adj1: across * 100_000, adj2: along * 100_000 } : undefined;
  const { paths } = outlineOf({ kind: 'preset', preset }, width, height, adjustments);
  const toPage: Matrix = [
    cos,
    sin,
    -sin,
    cos,
    center.x - (width / 2) * cos + (height / 2) * sin,
    center.y - (width / 2) * sin - (height / 2) * cos,
  ];
  return mapCommands(paths[0]?.commands ?? [], toPage);
}
