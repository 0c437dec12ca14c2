// Draws a slide of the show at any moment of its animations.
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { type Look, plainLook } from '#pages/slides/show/animations/looks/look.ts';
import { repaintedDrawing } from '#pages/slides/show/animations/looks/repaint.ts';
import type { ClipPicture } from '#pages/slides/show/show-clips.ts';
import { clipTo } from '#pages/slides/transitions/paint-transition.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { Primitive } from '#types/scene.ts';
import { type Layer, layersOf } from './animated-layers.ts';
import { type AnimationStep, goesOn, keyOf, lookAt, playsInPieces, stepsOf } from './animation-steps.ts';
import { type Canvas2D, paintCaptions, paintFilm, paintFullScreen } from './paint-clip.ts';
import type { TextPiece } from './text-pieces.ts';

/** A picture, and where it stands on the whole one. */
interface Drawing {
  readonly canvas: OffscreenCanvas;
  readonly x: number;
  readonly y: number;
  /** Of the whole picture. */
  readonly width: number;
  readonly height: number;
}

export class AnimatedSlide {
  readonly ready: ReadySlide;
  /** Those that clicks on shapes start stand at the end, and once more where they were played. */
  readonly #steps: AnimationStep[];
  /** How many steps the slide has without those that wait for a click on a shape. */
  #count: number;
  /** The steps that clicks on shapes start, with the next one of each. */
  readonly #triggered = new Map<number, { readonly steps: readonly AnimationStep[]; next: number }>();
  readonly #layers: readonly Layer[];
  /** `pixels` stand for each point. */
  readonly #pixels: number;
  readonly #clipOf: (shapeId: number) => ClipPicture | undefined;
  /** When each step began, by the clock. */
  readonly #begun = new Map<AnimationStep, number>();
  /** Milliseconds; a movie has its own. */
  clock = () => performance.now();
  /** Drawings that are in use while a step plays. */
  readonly #drawn = new Map<Layer | TextPiece, Drawing>();

  /** One that `isStill` shows everything at once. */
  constructor(
    ready: ReadySlide,
    pixels: number,
    clipOf: (shapeId: number) => ClipPicture | undefined = () => undefined,
    isStill = false,
  ) {
    this.ready = ready;
    this.#pixels = pixels;
    this.#clipOf = clipOf;
    const { shapes, animations = [], inheritedAnimations = [] } = ready.slide;
    const ids = new Set(shapes.map(({ id }) => id));
    // Effects on shapes that are gone play nothing.
    const effects = isStill
      ? []
      : [...inheritedAnimations, ...animations].filter(({ shapeId, layer }) => layer || ids.has(shapeId));
    this.#layers = layersOf(ready, effects);
    const pieces = (effect: AnimationEffect) =>
      Math.max(0, ...this.#layers.map(layer => (layer.part === keyOf(effect) && layer.pieces?.length) || 0));
    const main = stepsOf(effects, undefined, pieces);
    this.#count = main.length;
    for (const trigger of new Set(effects.map(effect => effect.trigger)))
      if (trigger !== undefined)
        this.#triggered.set(trigger, { steps: stepsOf(effects, trigger, pieces), next: 0 });
    this.#steps = [...main, ...[...this.#triggered.values()].flatMap(({ steps }) => steps)];
  }

  /** Those that play one after the other; what a click on a shape started is among them. */
  get steps(): readonly AnimationStep[] {
    return this.#steps.slice(0, this.#count);
  }

  /** Whether something that began in the steps before still moves. */
  moves(done: number): boolean {
    return this.#steps
      .slice(0, done)
      .some(step => this.#begun.has(step) && step.effects.some(({ effect }) => goesOn(effect)));
  }

  /** Whether a click on this shape starts something. */
  hasTrigger(shapeId: number): boolean {
    return this.#triggered.has(shapeId);
  }

  /** Has what a click on a shape starts play as the next step, after `done` others. */
  trigger(shapeId: number, done: number): void {
    const sequence = this.#triggered.get(shapeId);
    const step = sequence?.steps[sequence.next];
    if (!sequence || !step) return;
    sequence.next = (sequence.next + 1) % sequence.steps.length;
    this.#steps.splice(done, 0, step);
    this.#count++;
  }

  /** The slide as it is when `done` steps are over, or only what stands behind its contents, or these alone. */
  still(of: 'all' | 'background' | 'contents', done: number): OffscreenCanvas {
    const { width, height } = this.ready.drawn;
    const canvas = new OffscreenCanvas(Math.round(width * this.#pixels), Math.round(height * this.#pixels));
    const isBehind = of === 'background';
    const layers = this.#layers.filter(layer => of === 'all' || (layer.isBehind === true) === isBehind);
    this.paint(canvas.getContext('2d')!, done, -1, layers);
    return canvas;
  }

  /** What can be seen of a drawing when `done` steps are over. */
  seen(primitives: readonly Primitive[], done: number): readonly Primitive[] {
    const hidden = this.#layers.filter(
      ({ part, place }) => part && !lookAt(this.#steps, part, done, -1, place),
    );
    const unseen = new Set(hidden.flatMap(layer => layer.primitives));
    return unseen.size > 0 ? primitives.filter(item => !unseen.has(item)) : primitives;
  }

  /** Draws the moment when `done` steps are over and `ms` of the next one have passed, if it has begun. */
  paint(context: Canvas2D, done: number, ms = -1, layers = this.#layers): void {
    context.save();
    context.resetTransform();
    const full: ClipPicture[] = [];
    const [now, step] = [this.clock(), this.#steps[done]];
    if (step && ms >= 0) this.#begun.set(step, now - ms);
    // A click may have come before something could begin.
    for (const earlier of this.#steps.slice(0, done))
      if (!this.#begun.has(earlier)) this.#begun.set(earlier, now);
    const since = (index: number) => {
      const begun = this.#begun.get(this.#steps[index]!);
      return begun === undefined ? undefined : now - begun;
    };
    for (const layer of layers) {
      if (layer.part && layer.pieces && playsInPieces(this.#steps, layer.part, done, ms)) {
        for (const [index, piece] of layer.pieces.entries()) {
          const look = lookAt(this.#steps, layer.part, done, ms, piece.place, index, since);
          if (look) this.#paintLayer(context, piece, look);
        }
        continue;
      }
      const look = layer.part && lookAt(this.#steps, layer.part, done, ms, layer.place, undefined, since);
      if (layer.part && !look) continue;
      const clip = layer.clip && this.#clipOf(layer.clip.id);
      if (clip?.isHidden) continue;
      if (clip?.fillsScreen) full.push(clip);
      this.#paintLayer(context, layer, look || undefined, clip);
    }
    for (const clip of full) paintFullScreen(context, clip);
    context.restore();
  }

  /** Lets go of the drawings that a step needed. */
  rest(): void {
    this.#drawn.clear();
  }

  #paintLayer(context: Canvas2D, layer: Layer | TextPiece, look: Look | undefined, clip?: ClipPicture): void {
    const { width, height } = context.canvas;
    if (!look || (look === plainLook && !clip?.film)) {
      putDrawing(context, this.#drawingOf(layer, width, height));
      return;
    }
    const { left, top, right, bottom } = layer.place;
    const [boxWidth, boxHeight] = [(right - left) * width, (bottom - top) * height];
    const [middleX, middleY] = [left * width + boxWidth / 2, top * height + boxHeight / 2];
    context.save();
    context.globalAlpha = Math.max(0, Math.min(1, look.opacity));
    context.translate(middleX + look.move[0] * width, middleY + look.move[1] * height);
    context.rotate((look.turn * Math.PI) / 180);
    context.scale(...look.scale);
    context.translate(-middleX, -middleY);
    const [from, over, to, under] = look.shown;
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
    if (look.within) {
      context.translate(left * width, top * height);
      clipTo(context, look.within, boxWidth, boxHeight);
      context.translate(-left * width, -top * height);
    }
    if (clip?.film && 'clip' in layer) {
      paintFilm(context, layer.clip!, clip.film, {
        x: left * width,
        y: top * height,
        width: boxWidth,
        height: boxHeight,
      });
      paintCaptions(context, clip, { x: left * width, y: top * height, width: boxWidth, height: boxHeight });
    } else {
      const { repaints } = look;
      const { colors } = this.ready.drawn;
      const repainted = repaints && {
        ...layer,
        primitives: repaintedDrawing(layer.primitives, repaints, colors),
      };
      const drawing = repainted
        ? this.#draw(repainted, width, height)
        : this.#drawingOf(layer, width, height);
      putDrawing(context, drawing);
    }
    context.restore();
  }

  #drawingOf(layer: Layer | TextPiece, width: number, height: number): Drawing {
    const known = this.#drawn.get(layer);
    if (known?.width === width && known.height === height) return known;
    const drawing = this.#draw(layer, width, height);
    this.#drawn.set(layer, drawing);
    return drawing;
  }

  #draw(layer: Layer | TextPiece, width: number, height: number): Drawing {
    const { primitives } = layer;
    const box = 'box' in layer && layer.box;
    const [x, y] = box ? [Math.floor(box.x * this.#pixels), Math.floor(box.y * this.#pixels)] : [0, 0];
    const canvas = box
      ? new OffscreenCanvas(Math.ceil(box.width * this.#pixels), Math.ceil(box.height * this.#pixels))
      : new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d') as unknown as PaintContext;
    context.translate(-x, -y);
    paintScene(context, { primitives }, this.#pixels, this.ready.images);
    return { canvas, x, y, width, height };
  }
}

const putDrawing = (context: Canvas2D, { canvas, x, y }: Drawing): void => context.drawImage(canvas, x, y);
