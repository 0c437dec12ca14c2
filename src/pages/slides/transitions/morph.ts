// What two slides have in common goes over from its old place and look to the new one; all else fades.
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import type { AnimatedSlide } from '#pages/slides/show/animations/animated-slide.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import type { Primitive, TextPrimitive } from '#types/scene.ts';
import type { DrawnShape } from '#viewer/stage/slide-stage.ts';
import { chosenAtRandom, movesContents } from './catalog.ts';
import { paintTransition, type TransitionSlides } from './paint-transition.ts';

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Where a shape lies, in points: its middle, its size, and its turn in degrees. */
interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly turn: number;
}

/** A drawing of a shape, larger than the shape by what reaches beyond it. */
interface Picture {
  readonly canvas: OffscreenCanvas;
  readonly x: number;
  readonly y: number;
  readonly place: Place;
}

interface Part {
  readonly old?: Picture | undefined;
  readonly next?: Picture | undefined;
  /** Both slides have it from the same layout. */
  readonly stays?: boolean;
}

/** What reaches farther from its middle than a slide does is cut off, in points. */
const farthest = 1200;
/** Room for what lies around a shape. */
const shadow = 24;

const placeOf = ({ left, top, width, height, rotation = 0 }: SlideShape): Place => ({
  x: left + width / 2,
  y: top + height / 2,
  width,
  height,
  turn: rotation,
});

/** Their middle, as it stands in the turned shape, and the size of the first of them. */
function placeOfLetters(letters: readonly TextPrimitive[], { x, y, turn }: Place): Place {
  const { size } = letters[0]!.font;
  const widthOf = ({ text, layoutWidth, font }: TextPrimitive) =>
    layoutWidth ?? (text.length * font.size) / 2;
  const middle = (low: readonly number[], high: readonly number[]) =>
    (Math.min(...low) + Math.max(...high)) / 2;
  const across = middle(
    letters.map(each => each.x),
    letters.map(each => each.x + widthOf(each)),
  );
  const down = middle(
    letters.map(each => each.y - each.font.size),
    letters.map(each => each.y),
  );
  const [cos, sin] = [Math.cos, Math.sin].map(of => of((turn * Math.PI) / 180)) as [number, number];
  return {
    x: x + (across - x) * cos - (down - y) * sin,
    y: y + (across - x) * sin + (down - y) * cos,
    width: size,
    height: size,
    turn,
  };
}

/** A slide after some of its steps. */
export interface SlideMoment {
  readonly slide: AnimatedSlide;
  readonly done: number;
}

/**
 * What draws the moments of a transition, from 0 to 1. `slides` are those of the stills, the old one only where there
 * was one.
 */
export function transitionPainter(
  wanted: SlideTransition,
  stills: TransitionSlides,
  { old, next }: { readonly old: SlideMoment | undefined; readonly next: SlideMoment },
  pixels: number,
): (context: Context, at: number) => void {
  const minute = Math.floor(Date.now() / 60_000);
  const transition = chosenAtRandom(wanted, `${next.slide.ready.slide.partPath} ${minute}`);
  const paint = (slides: TransitionSlides) => (context: Context, at: number) =>
    paintTransition(context, at < 1 ? slides : stills, transition, at);
  if (!old) return paint(stills);
  if (transition.kind === 'morph') {
    const morph = new Morph(old, next, pixels);
    return (context, at) => (at < 1 ? morph.paint(context, at) : paint(stills)(context, at));
  }
  if (!movesContents(transition)) return paint(stills);
  const both = (of: 'background' | 'contents') => ({
    old: old.slide.still(of, old.done),
    next: next.slide.still(of, next.done),
  });
  return paint({ ...both('contents'), behind: both('background') });
}

/** Two exclamation marks in front of a name say that it is one thing, whatever it looks like. */
const keyOf = ({ shape: { name, shapeType } }: DrawnShape): string =>
  name.startsWith('!!') ? name : `${shapeType} ${name}`;

class Morph {
  readonly #pixels: number;
  readonly #backgrounds: readonly (OffscreenCanvas | undefined)[];
  /** From back to front. */
  readonly #parts: readonly Part[];

  /** `pixels` stand for each point. */
  constructor(before: SlideMoment, after: SlideMoment, pixels: number) {
    this.#pixels = pixels;
    const [old, next] = [before.slide.ready, after.slide.ready];
    this.#backgrounds = [old, next].map(slide => this.#whole(slide));
    // What an effect still has to bring isn't there on the way either.
    const [leaving, coming] = [before, after].map(({ slide, done }) =>
      slide.ready.drawn.shapes.map(each => ({ ...each, primitives: slide.seen(each.primitives, done) })),
    ) as [DrawnShape[], DrawnShape[]];
    const known = Map.groupBy(leaving, keyOf);
    const parts = coming.flatMap((shape): Part[] => {
      const same = known.get(keyOf(shape))?.shift();
      const stays = same?.shape.sourceLayer !== undefined && old.slide.layoutId === next.slide.layoutId;
      const [body, letters] = this.#pictures(next, shape);
      const [oldBody, oldLetters] = same && !stays ? this.#pictures(old, same) : [];
      return [
        { old: oldBody, next: body, stays },
        { old: oldLetters, next: letters, stays },
      ];
    });
    const gone = [...known.values()]
      .flat()
      .flatMap(shape => this.#pictures(old, shape).map((picture): Part => ({ old: picture })));
    this.#parts = [...gone, ...parts].filter(({ old: was, next: will }) => was || will);
  }

  /** `at` runs from 0 to 1. */
  paint(context: Context, at: number): void {
    const smooth = at * at * (3 - 2 * at);
    context.save();
    context.resetTransform();
    for (const [index, background] of this.#backgrounds.entries()) {
      context.globalAlpha = index === 0 ? 1 : smooth;
      if (background) context.drawImage(background, 0, 0);
    }
    for (const { old, next, stays } of this.#parts) {
      const place = old && next ? between(old.place, next.place, smooth) : (old ?? next)!.place;
      // Of what stays, one of both looks is always whole.
      const [leaving, coming] = old && next ? [2 - 2 * smooth, 2 * smooth] : [1 - 2 * smooth, 2 * smooth - 1];
      if (old) this.#put(context, old, place, leaving);
      if (next) this.#put(context, next, place, stays ? 1 : coming);
    }
    context.restore();
  }

  #put(context: Context, { canvas, x, y, place: own }: Picture, now: Place, opacity: number): void {
    if (opacity <= 0) return;
    context.save();
    context.globalAlpha = Math.min(1, opacity);
    context.scale(this.#pixels, this.#pixels);
    context.translate(now.x, now.y);
    context.rotate((now.turn * Math.PI) / 180);
    context.scale(ratio(now.width, own.width), ratio(now.height, own.height));
    context.rotate((-own.turn * Math.PI) / 180);
    context.translate(-own.x, -own.y);
    context.drawImage(canvas, x, y, canvas.width / this.#pixels, canvas.height / this.#pixels);
    context.restore();
  }

  #whole({ drawn: { background, width, height }, images }: ReadySlide): OffscreenCanvas {
    return this.#draw(background, { x: 0, y: 0, width, height }, images);
  }

  /** The shape and its letters, which keep their proportions when it gets others. */
  #pictures(slide: ReadySlide, drawn: DrawnShape): readonly [Picture | undefined, Picture | undefined] {
    const { shape, primitives } = drawn;
    const letters = primitives.filter(each => each.kind === 'text');
    // Texts of a table or diagram stand in its cells and shapes.
    const isPlain = shape.textLines !== undefined && !shape.tableData && !shape.diagram;
    if (!isPlain || letters.length === 0) return [this.#picture(slide, drawn), undefined];
    const others = primitives.filter(each => each.kind !== 'text');
    const written = this.#picture(slide, { shape, primitives: letters });
    return [
      this.#picture(slide, { shape, primitives: others }),
      written && { ...written, place: placeOfLetters(letters, written.place) },
    ];
  }

  #picture({ images }: ReadySlide, { shape, primitives }: DrawnShape): Picture | undefined {
    const place = placeOf(shape);
    const [cos, sin] = [Math.cos, Math.sin].map(of => Math.abs(of((place.turn * Math.PI) / 180)));
    const reach = (one: number, other: number) =>
      Math.min(farthest, (one * cos! + other * sin!) / 2 + shadow);
    const [across, down] = [reach(place.width, place.height), reach(place.height, place.width)];
    const box = { x: place.x - across, y: place.y - down, width: 2 * across, height: 2 * down };
    if (primitives.length === 0) return undefined;
    return { canvas: this.#draw(primitives, box, images), x: box.x, y: box.y, place };
  }

  #draw(
    primitives: readonly Primitive[],
    box: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
    images: ReadySlide['images'],
  ): OffscreenCanvas {
    const canvas = new OffscreenCanvas(
      Math.ceil(box.width * this.#pixels),
      Math.ceil(box.height * this.#pixels),
    );
    const context = canvas.getContext('2d') as unknown as PaintContext;
    context.translate(-box.x * this.#pixels, -box.y * this.#pixels);
    paintScene(context, { primitives }, this.#pixels, images);
    return canvas;
  }
}

const ratio = (now: number, own: number) => (own > 0 ? now / own : 1);

function between(old: Place, next: Place, at: number): Place {
  const mixed = (from: number, to: number) => from + (to - from) * at;
  // The shorter way round.
  const turn = ((((next.turn - old.turn) % 360) + 540) % 360) - 180;
  return {
    x: mixed(old.x, next.x),
    y: mixed(old.y, next.y),
    width: mixed(old.width, next.width),
    height: mixed(old.height, next.height),
    turn: old.turn + turn * at,
  };
}
