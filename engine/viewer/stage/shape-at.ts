// Which shape of a slide lies under a point.
import { traceCommands } from '#painting/painter/paths.ts';
import { invert, mapPoint, transformAffine } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { PathCommand, Primitive } from '#types/scene.ts';
import { frameOf } from '#viewer/context/shape-frame.ts';
import type { DrawnSlide } from './slide-stage.ts';

export interface SlidePoint {
  /** In points from the slide's top left corner. */
  readonly x: number;
  readonly y: number;
  /** How far beside a line a person may point, in points. */
  readonly tolerance: number;
}

/**
 * The topmost of the slide's own shapes that shows something there; shapes of the layout can't be taken hold of. A
 * chart is taken hold of anywhere in its frame.
 * `context` is any canvas that nobody draws on meanwhile.
 */
export function shapeAt(slide: DrawnSlide, point: SlidePoint, context: PaintContext): SlideShape | undefined {
  return slide.shapes.findLast(
    ({ shape, primitives }) =>
      !shape.sourceLayer &&
      ((shape.shapeType === 'CHART' && isInBox(frameOf(shape), point.x, point.y)) ||
        primitives.some(item => isHit(item, point, context))),
  )?.shape;
}

function isHit(item: Primitive, { x, y, tolerance }: SlidePoint, context: PaintContext): boolean {
  if ((item.kind === 'path' && (item.blur || item.reflection)) || (item.kind === 'image' && item.cast))
    return false;
  const back = invert(transformAffine(item.transform));
  if (!back) return false;
  const [px, py] = mapPoint(back, x, y);
  switch (item.kind) {
    case 'path':
      return isOnPath(item, item.commands, px, py, tolerance, context);
    case 'image': {
      const { clipPath, shape } = item;
      const isInside = isInBox(item, px, py);
      if (!isInside || (!clipPath && !shape)) return isInside;
      const place = clipPath ?? { x: 0, y: 0 };
      return isOnPath({ ...place, fill: '#000000' }, clipPath?.commands ?? shape!, px, py, 0, context);
    }
    case 'text': {
      const { size } = item.font;
      const width = item.layoutWidth ?? (item.text.length * size) / 2;
      return isInBox({ x: item.x, y: item.y - size, width, height: 1.3 * size }, px, py);
    }
    case 'rect':
      return isInBox(item, px, py);
    default:
      return false;
  }
}

interface PathLook {
  readonly x: number;
  readonly y: number;
  readonly fill?: string;
  readonly gradient?: unknown;
  readonly pattern?: unknown;
  readonly stroke?: string;
  readonly strokeWidth?: number;
}

function isOnPath(
  look: PathLook,
  commands: readonly PathCommand[],
  x: number,
  y: number,
  tolerance: number,
  context: PaintContext,
): boolean {
  context.save();
  context.resetTransform();
  context.beginPath();
  traceCommands(context, commands, look.x, look.y);
  const isFilled = look.fill || look.gradient || look.pattern;
  const isInside = Boolean(isFilled) && context.isPointInPath(x, y);
  context.lineWidth = (look.strokeWidth ?? 1) + 2 * tolerance;
  context.setLineDash([]);
  const isBeside = !isInside && Boolean(look.stroke) && context.isPointInStroke(x, y);
  context.restore();
  return isInside || isBeside;
}

const isInBox = (
  box: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
  x: number,
  y: number,
): boolean => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;
