// The ways of motion paths over the slide: a green start, a red end, and handles to pull, turn and size them.

import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { type DragHandlers, drag } from '#pages/shared/surface/drag.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import {
  dragPath,
  type FrameHandle,
  frameHandles,
  isTurned,
  type MotionPathDrag,
  type MotionPathEdit,
  type PathTurn,
  pathFrame,
  rotatePath,
} from '#pptx/animations/paths/drag-path.ts';
import { type MotionPath, type PathPoint, readMotionPath } from '#pptx/animations/paths/motion-path.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import { chooseEffects, chosenEffects, effectsOf } from './chosen-effects.ts';

/** In pixels of the screen: how large marks are, how near a line the pointer catches it, where the turning handle stands. */
const [markSize, reach, turnDistance] = [6, 12, 26];
/**
 * In degrees, while Shift is held.
 */
const turnStep = 15;

/**
 * The place is the effect's index among the animations of the slide, by which an edit addresses
 * it. During a drag, the effect is a copy that carries the path as pulled.
 */
interface ShownPath {
  readonly place: number;
  readonly effect: AnimationEffect;
  readonly shape: SlideShape;
}

type Attributes = Readonly<Record<string, string | number>>;

/**
 * Keeps one SVG sheet over the canvas and rebuilds its content with each drawing. Pressing a mark
 * leads to #pull or #turn, which differ only in how they compute the new path. Both go through
 * #change, which previews the result on the sheet while the pointer moves and writes it to the
 * deck at the end. The owner calls update() when something changes and remove() when the sheet is
 * no longer needed.
 */
export class MotionPaths {
  readonly #view: SlideEditor;
  readonly #svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  /**
   * True from the first usable move until the pointer is let go. Without it, an update from
   * outside would draw the stored path over the pulled one.
   */
  #isPulled = false;

  constructor(view: SlideEditor) {
    this.#view = view;
    this.#svg.classList.add('motion-paths');
    view.surface.canvas.overlay.append(this.#svg);
  }

  /** Follows the selection and the slide. While a path is pulled, it is drawn as it will be. */
  update(): void {
    if (!this.#isPulled) this.#draw(this.#shown());
  }

  remove(): void {
    this.#svg.remove();
  }

  /** Those of the selected shapes, and of all while the list of effects is open. */
  #shown(): readonly ShownPath[] {
    const view = this.#view;
    if (view.showsMasters || view.showsSorter || !view.slide) return [];
    const effects = view.panes.isOpen('animations') ? effectsOf(view) : chosenEffects(view);
    return effects.flatMap(({ place, effect }) => {
      const shape = view.slide!.shapes.find(({ id }) => id === effect.shapeId);
      return shape && effect.presetClass === 'path' && effect.path ? [{ place, effect, shape }] : [];
    });
  }

  /**
   * Draws just the paths it is given, so the others disappear while one is pulled. The marks are
   * replaced too, even the one that was pressed.
   */
  #draw(paths: readonly ShownPath[]): void {
    const { surface, deck } = this.#view;
    const { width, height } = deck.dimensions;
    this.#svg.replaceChildren();
    this.#svg.style.display = paths.length > 0 ? '' : 'none';
    this.#svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
    surface.canvas.place(this.#svg, surface.slideBox());
    for (const path of paths) this.#drawPath(path);
  }

  #drawPath(shown: ShownPath): void {
    const { effect, shape, place } = shown;
    const path = readMotionPath(effect.path!);
    if (!path) return;
    // One pixel of the screen in slide points, so that marks keep their size when zoomed: at a
    // scale of 2 it is 0.5.
    const unit = 1 / this.#view.surface.scale;
    const { width, height } = this.#view.deck.dimensions;
    const middle = { x: shape.left + shape.width / 2, y: shape.top + shape.height / 2 };
    // Path points are shares of the slide, counted from the shape's middle. On a slide 960 wide,
    // with the middle at x = 200, a point with x = 0.25 lies at 440.
    const at = ({ x, y }: PathPoint): Point => ({ x: middle.x + x * width, y: middle.y + y * height });
    const d = lineOf(path, at);
    this.#add('path', { d, class: 'motion-path', 'stroke-width': 1.5 * unit, 'stroke-dasharray': 5 * unit });
    const readOnly = this.#view.readOnly;
    // The same line again, but wider, to catch the pointer near the thin dashed one.
    const line = this.#add('path', { d, class: 'motion-path-line', 'stroke-width': reach * unit });
    // Choosing works in a read-only deck too; pulling doesn't.
    line.addEventListener('pointerdown', event => {
      chooseEffects(this.#view, [place]);
      if (!readOnly) this.#pull(event, shown, by => ({ part: 'path', ...by }));
    });
    const radius = markSize * unit;
    const end = path.closed ? undefined : path.segments.at(-1)!.to;
    // A closed path has no end mark. The start is added later and so lies on top where both meet.
    if (end) this.#end('end', at(end), radius, shown);
    this.#end('start', at(path.start), radius, shown);
    if (!readOnly) this.#drawFrame(shown, path, at, unit);
  }

  #end(part: 'start' | 'end', { x: cx, y: cy }: Point, r: number, shown: ShownPath): void {
    const mark = this.#add('circle', { cx, cy, r, class: `motion-path-${part}` });
    mark.append(titled(part === 'start' ? tr('Start of the path') : tr('End of the path')));
    // A turned path has handles of its own.
    const isFree = !this.#view.readOnly && !isTurned(shown.effect.pathTurn ?? {});
    if (isFree)
      mark.addEventListener('pointerdown', event => this.#pull(event, shown, by => ({ part, ...by })));
  }

  #drawFrame(shown: ShownPath, path: MotionPath, at: (point: PathPoint) => Point, unit: number): void {
    const turn: PathTurn = shown.effect.pathTurn ?? {};
    const slide = this.#slide();
    const handles = frameHandles(path, turn, slide);
    const size = markSize * 1.3 * unit;
    // The frame's sizing handles appear only for a turned path, while the handle for turning is
    // there for each path that can be edited.
    if (isTurned(turn)) {
      for (const [name, point] of Object.entries(handles)) {
        const { x, y } = at(point);
        const box = {
          x: x - size / 2,
          y: y - size / 2,
          width: size,
          height: size,
          class: 'motion-path-handle',
        };
        const handle = name as FrameHandle;
        this.#add('rect', box).addEventListener('pointerdown', event =>
          this.#pull(event, shown, by => ({ part: 'frame', handle, ...by })),
        );
      }
    }
    const [top, center] = [at(handles.n), at(pathFrame(path, turn, slide).center)];
    // The rotation counts in 60000ths of a degree. Taking off 90 makes the handle stand above the
    // frame's top when nothing is turned; with 5400000, which is 90 degrees, it stands to the
    // right of that point.
    const angle = ((turn.rotation ?? 0) / 60000 - 90) * (Math.PI / 180);
    const distance = turnDistance * unit;
    const place = { cx: top.x + Math.cos(angle) * distance, cy: top.y + Math.sin(angle) * distance };
    const mark = this.#add('circle', { ...place, r: size / 2, class: 'motion-path-handle' });
    mark.append(titled(tr('Turn the path')));
    mark.addEventListener('pointerdown', event => this.#turn(event, shown, center));
  }

  #slide() {
    const { width, height } = this.#view.deck.dimensions;
    return { widthPt: width, heightPt: height };
  }

  /**
   * Turns the way of the pointer since the press into shares of the slide. Each move starts again
   * from the effect's stored path, so rounding doesn't add up and moving back restores the
   * beginning.
   */
  #pull(
    start: PointerEvent,
    shown: ShownPath,
    dragOf: (by: { readonly dx: number; readonly dy: number }) => MotionPathDrag,
  ): void {
    const { width, height } = this.#view.deck.dimensions;
    const { shape, effect } = shown;
    const origin = { x: (shape.left + shape.width / 2) / width, y: (shape.top + shape.height / 2) / height };
    const from = this.#view.surface.pointAt(start);
    this.#change(start, shown, point => {
      const by = { dx: (point.x - from.x) / width, dy: (point.y - from.y) / height };
      return dragPath(effect.path!, { ...dragOf(by), origin }, this.#slide(), effect.pathTurn);
    });
  }

  #turn(start: PointerEvent, shown: ShownPath, center: Point): void {
    // The y axis points down, so growing angles turn clockwise.
    const angleOf = ({ x, y }: Point) => (Math.atan2(y - center.y, x - center.x) * 180) / Math.PI;
    const from = angleOf(this.#view.surface.pointAt(start));
    const { path, pathTurn = {} } = shown.effect;
    this.#change(start, shown, (point, { shiftKey }) => {
      const degrees = angleOf(point) - from;
      // With Shift, the turn snaps to the nearest step: 37 degrees become 30, and 38 become 45.
      const steps = shiftKey ? Math.round(degrees / turnStep) * turnStep : degrees;
      return rotatePath(path!, steps, pathTurn, this.#slide());
    });
  }

  /** Shows the path as the pointer has it, and keeps it when it is let go. */
  #change(
    start: PointerEvent,
    shown: ShownPath,
    edited: (point: Point, event: PointerEvent) => MotionPathEdit | undefined,
  ): void {
    // Other buttons are left to whoever else listens. A press that is taken goes no further, so
    // nothing behind the mark reacts to it.
    if (start.button !== 0) return;
    start.preventDefault();
    start.stopPropagation();
    const view = this.#view;
    let last: MotionPathEdit | undefined;
    const events: DragHandlers = {
      move: (point, event) => {
        // Where a position gives no path, the last good one stays. Until there is one, nothing is
        // redrawn and updates go on as usual.
        last = edited(view.surface.toSlide(point), event) ?? last;
        if (!last) return;
        this.#isPulled = true;
        const { path, rotation, rotationCenter } = last;
        this.#draw([{ ...shown, effect: { ...shown.effect, path, pathTurn: { rotation, rotationCenter } } }]);
      },
      end: cancelled => {
        // Must come before update(), which does nothing while a path is pulled. A cancelled drag,
        // or a press without a usable move, thus brings the stored path back.
        this.#isPulled = false;
        if (cancelled || !last) this.update();
        else void this.#keep(shown.place, last);
      },
    };
    drag(view.surface.canvas, start, events);
  }

  /**
   * The edit carries the path with its rotation and center. The sheet is drawn anew only after the
   * edit is done, so the preview stays until then.
   */
  async #keep(place: number, edit: MotionPathEdit): Promise<void> {
    const view = this.#view;
    await view.edit([{ type: 'animation.path', slideIndex: view.current, place, ...edit }]);
    this.update();
  }

  #add(name: 'path' | 'circle' | 'rect', attributes: Attributes): SVGElement {
    const element = document.createElementNS('http://www.w3.org/2000/svg', name);
    for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value));
    this.#svg.append(element);
    return element;
  }
}

/**
 * Browsers show an SVG title as the tooltip of the element that contains it.
 */
function titled(text: string): SVGElement {
  const title = document.createElementNS('http://www.w3.org/2000/svg', 'title');
  title.textContent = text;
  return title;
}

/** The path as an SVG drawing has it. */
function lineOf({ start, segments, closed }: MotionPath, at: (point: PathPoint) => Point): string {
  // Coordinates are converted here, so the line comes out in slide points. A start at (200, 100)
  // and one straight segment to (440, 100) give M200 100L440 100, with a Z behind it if the path
  // is closed.
  const text = (point: PathPoint) => {
    const { x, y } = at(point);
    return `${x} ${y}`;
  };
  const parts = segments.map(each =>
    each.kind === 'C' ? `C${text(each.c1)} ${text(each.c2)} ${text(each.to)}` : `L${text(each.to)}`,
  );
  return `M${text(start)}${parts.join('')}${closed ? 'Z' : ''}`;
}
