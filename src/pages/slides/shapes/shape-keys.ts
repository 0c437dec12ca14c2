// Keys while shapes are selected, or nothing is.
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { openNextPlaceholder } from '#pages/slides/typing/next-placeholder.ts';
import { holdsText } from '#pages/slides/typing/text-target.ts';
import { tr } from '#types/tr.ts';
import { frameOf, placeOperations, withMoved } from './frames.ts';
import { nothing, selectedShapes, topLevelShapes } from './selection.ts';

/** How far an arrow key moves, in the deck's unit; with Ctrl by as little as can be seen. */
const [step, smallStep] = [8, 1];

const directions: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Keys that lead to another slide, by how far; the ends of the deck are beyond any number of slides. */
const slideSteps: Readonly<Record<string, number>> = {
  PageUp: -1,
  PageDown: 1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** `true` when the key was used. */
export function pressShapeKey(view: SlidesView, event: KeyboardEvent): boolean {
  const shapes = selectedShapes(view.slide, view.selection);
  if (view.cropping.isOn && (event.key === 'Escape' || event.key === 'Enter')) {
    view.cropping.toggle();
    return true;
  }
  const slideStep = slideSteps[event.key] ?? (shapes.length === 0 ? arrowStep(event.key) : undefined);
  if (slideStep !== undefined && !event.altKey) {
    view.showSlide(view.current + slideStep);
    return true;
  }
  switch (event.key) {
    case 'Escape':
      if (view.drawing.isArmed) view.drawing.arm(undefined);
      else view.select(nothing);
      return true;
    case 'Tab':
      if (event.ctrlKey) return false;
      selectNext(view, event.shiftKey ? -1 : 1);
      return true;
    case 'Delete':
    case 'Backspace':
      if (shapes.length === 0) return false;
      view.run('shape.delete');
      return true;
    case 'Enter':
    case 'F2': {
      const [shape] = shapes;
      if (event.ctrlKey || event.metaKey) {
        openNextPlaceholder(view, shape);
        return true;
      }
      if (!shape || !holdsText({ shape })) return false;
      view.openText({ shape });
      return true;
    }
  }
  const direction = directions[event.key];
  if (!direction || shapes.length === 0) return false;
  if (event.altKey) turn(view, direction[0]);
  else if (event.shiftKey) resize(view, direction);
  else nudge(view, direction, event.ctrlKey || event.metaKey ? smallStep : step);
  return true;
}

const arrowStep = (key: string): number | undefined => {
  const [x, y] = directions[key] ?? [];
  return x === undefined ? undefined : x || y;
};

function selectNext(view: SlidesView, by: 1 | -1): void {
  if (!view.slide) return;
  const shapes = topLevelShapes(view.slide);
  if (shapes.length === 0) return;
  const at = shapes.findIndex(shape => view.selection.shapes.includes(shape.id));
  const next = at < 0 ? (by > 0 ? 0 : shapes.length - 1) : (at + by + shapes.length) % shapes.length;
  view.select({ shapes: [shapes[next]!.id] });
}

function nudge(view: SlidesView, [x, y]: readonly [number, number], by: number): void {
  change(view, tr('Move'), 'nudge', frame => ({ ...frame, x: frame.x + x * by, y: frame.y + y * by }));
}

/** Shift and an arrow make the shapes larger or smaller by a tenth. */
function resize(view: SlidesView, [x, y]: readonly [number, number]): void {
  const grow = (size: number, by: number) => Math.max(1, size * (by > 0 ? 1.1 : by < 0 ? 1 / 1.1 : 1));
  change(view, tr('Resize'), 'grow', frame => {
    const width = grow(frame.width, x);
    const height = grow(frame.height, -y);
    return {
      ...frame,
      x: frame.x - (width - frame.width) / 2,
      y: frame.y - (height - frame.height) / 2,
      width,
      height,
    };
  });
}

function turn(view: SlidesView, by: number): void {
  if (by === 0) return;
  change(view, tr('Rotate'), 'turn', frame => ({
    ...frame,
    rotation: (frame.rotation + by * 15 + 360) % 360,
  }));
}

type Frame = ReturnType<typeof frameOf>;

function change(view: SlidesView, name: string, joins: string, moved: (frame: Frame) => Frame): void {
  const { slide, selection } = view;
  if (!slide || view.readOnly) return;
  const moves = new Map(
    selectedShapes(slide, selection).map(shape => {
      const from = frameOf(shape);
      return [shape.id, { from, to: moved(from) }] as const;
    }),
  );
  const after = withMoved(slide, moves);
  view.edit(name, placeOperations(slide, after, selection.shapes), {
    foreseen: view.withSlide(after),
    joins: `${joins} ${selection.shapes.join(' ')}`,
  });
}
