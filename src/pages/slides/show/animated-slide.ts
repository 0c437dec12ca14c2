// Draws a slide of the show at any moment of its animations.
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { paragraphAddress } from '#text/text-addresses.ts';
import type { Primitive } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { DrawnShape } from '#viewer/stage/slide-stage.ts';
import type { Look, Place } from './animation-looks.ts';
import { type AnimationStep, keyOf, lookAt, stepsOf } from './animation-steps.ts';

/** What is drawn in one go: things that never change together, or one that does. */
interface Layer {
  /**
   * Can grow while `layersOf` builds the list, which is why each layer starts from a copy and
   * leaves the arrays of `drawn` as they are.
   */
  readonly primitives: Primitive[];
  /**
   * The key by which `lookAt` finds the effects; a layer without one is drawn at every moment.
   */
  readonly part?: string;
  readonly place: Place;
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

const wholeSlide: Place = { left: 0, top: 0, right: 1, bottom: 1 };

/**
 * The constructor cuts the slide into layers once. `paint` then goes through them from back to
 * front, asks `lookAt` for the look of those with a part, and puts each one's drawing on the
 * canvas. Drawings are made at first use and kept until `rest`.
 */
export class AnimatedSlide {
  readonly ready: ReadySlide;
  readonly steps: readonly AnimationStep[];
  readonly #layers: readonly Layer[];
  /** `pixels` stand for each point. */
  readonly #pixels: number;
  /** Drawings that are in use while a step plays. */
  readonly #drawn = new Map<Layer, OffscreenCanvas>();

  constructor(ready: ReadySlide, pixels: number) {
    this.ready = ready;
    this.#pixels = pixels;
    const { shapes } = ready.slide;
    const ids = new Set(shapes.map(({ id }) => id));
    // Effects on shapes that are gone play nothing.
    this.steps = stepsOf((ready.slide.animations ?? []).filter(({ shapeId }) => ids.has(shapeId)));
    // Comes after `steps`, as the cuts follow the effects that are left in them.
    this.#layers = layersOf(ready, this.steps);
  }

  /** Draws the moment when `done` steps are over and `ms` of the next one have passed, if it has begun. */
  paint(context: Context, done: number, ms = -1): void {
    context.save();
    // Drawings are as large as the canvas, in its own pixels, so a transform left on the context
    // would change them a second time.
    context.resetTransform();
    for (const layer of this.#layers) {
      const look = layer.part && lookAt(this.steps, layer.part, done, ms, layer.place);
      // A part without a look can't be seen now, while a layer without a part goes on and is drawn
      // plainly.
      if (layer.part && !look) continue;
      this.#paintLayer(context, layer, look || undefined);
    }
    context.restore();
  }

  /** Lets go of the drawings that a step needed. */
  rest(): void {
    this.#drawn.clear();
  }

  #paintLayer(context: Context, layer: Layer, look: Look | undefined): void {
    const { width, height } = context.canvas;
    const drawing = this.#drawingOf(layer, width, height);
    if (!look) {
      context.drawImage(drawing, 0, 0);
      return;
    }
    const { left, top, right, bottom } = layer.place;
    const [boxWidth, boxHeight] = [(right - left) * width, (bottom - top) * height];
    const [middleX, middleY] = [left * width + boxWidth / 2, top * height + boxHeight / 2];
    context.save();
    // A canvas ignores an alpha outside 0 to 1 and would keep the one before.
    context.globalAlpha = Math.max(0, Math.min(1, look.opacity));
    // Read from the last call to the first: the middle of the box goes to the origin, is scaled
    // and turned there, then goes back with the move added. On a canvas 1000 wide, a box from 0.2
    // to 0.6 has its middle at 400, and a move of 0.1 brings it to 500.
    context.translate(middleX + look.move[0] * width, middleY + look.move[1] * height);
    context.rotate((look.turn * Math.PI) / 180);
    context.scale(...look.scale);
    context.translate(-middleX, -middleY);
    const [from, over, to, under] = look.shown;
    // A box that is shown in full isn't clipped, since that would cut off whatever is drawn beyond
    // its edges.
    if (from > 0 || over > 0 || to < 1 || under < 1) {
      context.beginPath();
      context.rect(
        left * width + from * boxWidth,
        top * height + over * boxHeight,
        (to - from) * boxWidth,
        (under - over) * boxHeight,
      );
      context.clip();
    }
    context.drawImage(drawing, 0, 0);
    context.restore();
  }

  #drawingOf(layer: Layer, width: number, height: number): OffscreenCanvas {
    const known = this.#drawn.get(layer);
    // A canvas of another size makes the kept drawing useless; a new one then takes its place.
    if (known?.width === width && known.height === height) return known;
    const canvas = new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d') as unknown as PaintContext;
    paintScene(context, { primitives: layer.primitives }, this.#pixels, this.ready.images);
    this.#drawn.set(layer, canvas);
    return canvas;
  }
}

/** The slide from back to front, cut where something has effects of its own. */
function layersOf({ slide, drawn }: ReadySlide, steps: readonly AnimationStep[]): Layer[] {
  const effects = steps.flatMap(step => step.effects.map(({ effect }) => effect));
  const layers: Layer[] = [{ primitives: [...drawn.background], place: wholeSlide }];
  // Looks at the last layer only, so that the order from back to front stays: parts A, B, A give
  // three layers, not two.
  const add = (primitives: readonly Primitive[], part?: string, place = wholeSlide) => {
    const last = layers.at(-1)!;
    if (last.part === part) last.primitives.push(...primitives);
    else layers.push({ primitives: [...primitives], ...(part && { part }), place });
  };
  for (const each of drawn.shapes) {
    const shape = movingShape(each, slide.shapes, new Set(effects.map(({ shapeId }) => shapeId)));
    const own = effects.filter(({ shapeId }) => shapeId === shape?.id);
    if (!shape || own.length === 0) {
      add(each.primitives);
      continue;
    }
    // For a member of a moving group this is the box of the group, so all members turn and scale
    // around one middle.
    const place = placeOf(shape, drawn);
    // Taken by items that no paragraph effect claims. If it is undefined they are always drawn, as
    // the outline is when only the text has effects.
    const whole = own.some(({ paragraphs }) => !paragraphs) ? keyOf({ shapeId: shape.id }) : undefined;
    for (const item of each.primitives) {
      const paragraph = own.find(effect => effect.paragraphs && isIn(item, effect.paragraphs));
      add([item], paragraph ? keyOf(paragraph) : whole, place);
    }
  }
  return layers;
}

/** The shape itself or the group around it that has effects. */
function movingShape(
  { shape }: DrawnShape,
  shapes: readonly SlideShape[],
  moving: ReadonlySet<number>,
): SlideShape | undefined {
  // Left out before its id is compared, so an equal id among the moving ones can't set it in
  // motion.
  if (shape.sourceLayer !== undefined) return undefined;
  let each: SlideShape | undefined = shape;
  // Goes outwards and stops at the first with effects, so those of a shape come before those of
  // its group.
  while (each && !moving.has(each.id)) {
    const group: number | undefined = each.parentGroupId;
    each = group === undefined ? undefined : shapes.find(({ id }) => id === group);
  }
  return each;
}

/**
 * Both ends belong to the range: [1, 2] tries paragraphs 1 and 2.
 */
function isIn({ source }: Primitive, [first, last]: readonly [number, number]): boolean {
  const { address, objectId } = source ?? {};
  if (!address || !objectId) return false;
  for (let index = first; index <= last; index++) {
    const paragraph = paragraphAddress(objectId, index);
    // The slash lets in what lies below the paragraph, but not an address that only begins alike,
    // as `a/12` does with `a/1`.
    if (address === paragraph || address.startsWith(`${paragraph}/`)) return true;
  }
  return false;
}

function placeOf({ left, top, width, height }: SlideShape, slide: ReadySlide['drawn']): Place {
  // Brings the size of the slide to the pixels that shapes are measured in. At 0.75 points per
  // pixel, 720 points are 960 pixels, and a shape 480 wide at 240 reaches from 0.25 to 0.75.
  const [x, y] = [slide.width / pointsPerPixel, slide.height / pointsPerPixel];
  return { left: left / x, top: top / y, right: (left + width) / x, bottom: (top + height) / y };
}
