// Lines under the misspelt words of the slide in front.
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { paintWave } from '#pages/shared/spelling/paint-wave.ts';
import { speller } from '#pages/shared/spelling/speller.ts';
import { AfterPainting } from '#pages/shared/surface/after-painting.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { textPlaceAt } from '#pages/slides/shapes/pointer/text-under-pointer.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { allTargetsOn, targetsIn } from '#pages/slides/typing/all-texts.ts';
import { isCaret, type TextPlace } from '#pages/slides/typing/text-range.ts';
import { linesOf, placedTextOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import { mapBox, mapPoint, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { PlacedLine } from '#text/model/text-layout.ts';
import { selectionOutlines } from '#text/places/selections.ts';
import type { DrawnShape, DrawnSlide } from '#viewer/stage/slide-stage.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { placedWord, type SlideWord } from './slide-spelling.ts';
import { type LineWord, rangeOf, wordsIn } from './slide-words.ts';

const lineColor = '#e5484d';

/** A line below a word or a part of it, along the text; in points of the slide. */
interface Stretch {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly angle: number;
}

export class SpellingLines {
  readonly #view: SlideRooms;
  readonly #stop: () => void;
  /** Where words stand; a shape that is drawn anew may have them elsewhere. */
  readonly #placed = new WeakMap<DrawnShape, Map<LineWord, readonly Stretch[]>>();
  /** The slide whose words were looked at: one that comes to the front is painted before that. */
  #slide: string | undefined;
  readonly #coming = new AfterPainting(() => this.#came());
  /** The person had all slides checked, not only what is written here. */
  isDeckChecked = false;

  constructor(view: SlideRooms) {
    this.#view = view;
    this.#stop = speller.onNews(() => view.surface.canvas.repaint());
  }

  close(): void {
    this.#stop();
  }

  /** The context counts in points. */
  paint(context: CanvasRenderingContext2D, slide: Slide): void {
    if (slide.partPath !== this.#slide) {
      this.#coming.soon();
      return;
    }
    const ready = this.#view.session.readyToEdit(slide);
    if (ready instanceof Promise) return;
    const own = ready.drawn.shapes.filter(({ shape }) => shape.sourceLayer === undefined);
    context.save();
    for (const [index, drawn] of own.entries())
      for (const target of targetsIn(drawn.shape))
        for (const stretch of this.#stretchesIn(ready, drawn, target))
          if (!isCovered(stretch, own.slice(index + 1))) paintBelow(context, stretch);
    context.restore();
  }

  /** The misspelt word under a point of the slide. */
  at(point: Point): SlideWord | undefined {
    const { slide } = this.#view;
    for (const target of slide ? allTargetsOn(slide).toReversed() : []) {
      const wrong = misspelt(target);
      const place = wrong.length > 0 ? textPlaceAt(this.#view, slide!, target, point) : undefined;
      if (!place?.isInside) continue;
      const { paragraph, offset } = place;
      const found = wrong.find(
        word => word.paragraph === paragraph && word.start <= offset && offset <= word.end,
      );
      if (found) return placedWord(slide!, target, found);
    }
    return undefined;
  }

  #came(): void {
    const { slide, surface } = this.#view;
    this.#slide = slide?.partPath;
    if (slide && allTargetsOn(slide).some(target => misspelt(target).length > 0)) surface.canvas.repaint();
  }

  #stretchesIn(
    { slide, drawn: page }: ReadySlide,
    drawn: DrawnShape,
    target: TextTarget,
  ): readonly Stretch[] {
    const wrong = speller.marked(this.#writtenWords(target));
    const known = this.#placed.get(drawn) ?? new Map<LineWord, readonly Stretch[]>();
    if (wrong.some(word => !known.has(word))) {
      this.#placed.set(drawn, known);
      const text = placedTextOf(this.#view, slide, target);
      const placed = text && withLinesNear(page, text);
      for (const word of wrong) known.set(word, placed ? stretchesOf(placed, word) : []);
    }
    return wrong.flatMap(word => known.get(word)!);
  }

  /** Without the one that is being written: it gets its line when the caret leaves it. */
  #writtenWords(target: TextTarget): readonly LineWord[] {
    const words = wordsIn(linesOf(target));
    const caret = this.#writesAt(target);
    if (!caret) return words;
    const { paragraph, offset } = caret;
    return words.filter(word => word.paragraph !== paragraph || offset < word.start || offset > word.end);
  }

  /** Where the person writes; nothing in all other texts. */
  #writesAt({ shape, cell }: TextTarget): TextPlace | undefined {
    const { typing, editor } = this.#view;
    const { open } = typing;
    if (!open || editor.generation === 0 || !isCaret(open.range)) return undefined;
    const isHere =
      open.shape.id === shape.id && open.cell?.row === cell?.row && open.cell?.column === cell?.column;
    return isHere ? open.range.focus : undefined;
  }
}

const misspelt = (target: TextTarget): readonly LineWord[] => speller.marked(wordsIn(linesOf(target)));

/** Without the lines that are too far from the slide to be seen: text may run on for thousands of them. */
function withLinesNear({ width, height }: DrawnSlide, text: PlacedText): PlacedText {
  const { layout, place } = text;
  const plane = multiply(place, layout.plane);
  const isNear = ({ line, x, y }: PlacedLine): boolean => {
    const box = mapBox(plane, { x: x + line.x, y, width: line.width, height: line.height });
    const isBeside = box.x > 2 * width || box.x + box.width < -width;
    return !isBeside && box.y <= 2 * height && box.y + box.height >= -height;
  };
  return { ...text, layout: { ...layout, lines: layout.lines.filter(isNear) } };
}

function stretchesOf({ layout, place }: PlacedText, word: LineWord): readonly Stretch[] {
  const { anchor, focus } = rangeOf(word);
  return selectionOutlines(layout, anchor, focus, pageMeasurer()).flatMap(outline => {
    const foot = outline.slice(outline.length / 2).map(point => mapPoint(place, ...point));
    return foot.slice(1).map(([x, y], index) => {
      const [toX, toY] = foot[index]!;
      return { x, y, width: Math.hypot(toX - x, toY - y), angle: Math.atan2(toY - y, toX - x) };
    });
  });
}

/** Whether one of the shapes above hides its middle. */
function isCovered({ x, y, width, angle }: Stretch, above: readonly DrawnShape[]): boolean {
  const [middleX, middleY] = [x + (Math.cos(angle) * width) / 2, y + (Math.sin(angle) * width) / 2];
  return above.some(({ primitives }) =>
    primitives.some(item => {
      const isFilled =
        item.kind === 'image' || ((item.kind === 'path' || item.kind === 'rect') && item.fill !== undefined);
      if (!isFilled) return false;
      const box = mapBox(transformAffine(item.transform), item);
      const [across, down] = [middleX - box.x, middleY - box.y];
      return across >= 0 && across <= box.width && down >= 0 && down <= box.height;
    }),
  );
}

function paintBelow(context: CanvasRenderingContext2D, { x, y, width, angle }: Stretch): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  paintWave(context, { x: 0, y: 0, width }, lineColor);
  context.restore();
}
