// A motion path of one's own: each click on the slide is a corner, a double click or Enter ends it.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { writeMotionPath } from '#pptx/animations/paths/motion-path.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import { chooseEffects } from './chosen-effects.ts';
import { previewChosen } from './preview-chosen.ts';

/**
 * Draws a polyline over the slide from pointer presses and turns it into a motion path effect of
 * the first selected shape. A sheet above the canvas catches the pointer, a key listener on the
 * window ends or drops the drawing, and the corners gather in slide points. Ending it first takes
 * sheet and listeners away, then has the path added, chosen and previewed. The function that stops
 * a drawing is shared by the whole module, so beginning a new one drops the one under way.
 */
const usualMs = 2000;
/** Two corners nearer than this are one, in points. */
const nearest = 3;

let stopLast = () => {};

const isOn = ({ left, top, width, height }: SlideShape, { x, y }: Point) =>
  x >= left && x <= left + width && y >= top && y <= top + height;

/** Begins at the selected shape. */
export function drawMotionPath(view: SlideEditor): void {
  stopLast();
  const [shape] = view.selected;
  if (!shape) return;
  const { surface, deck } = view;
  const begin = { x: shape.left + shape.width / 2, y: shape.top + shape.height / 2 };
  const corners: Point[] = [begin];
  let hasBegun = false;
  const sheet = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const line = document.createElementNS('http://www.w3.org/2000/svg', 'polyline');
  sheet.classList.add('path-sheet');
  sheet.setAttribute('viewBox', `0 0 ${deck.dimensions.width} ${deck.dimensions.height}`);
  sheet.append(line);
  surface.canvas.place(sheet, surface.slideBox());
  surface.canvas.overlay.append(sheet);
  view.host.notify(tr('Click where the path turns, and twice where it ends.'));

  const events = new AbortController();
  const { signal } = events;
  stopLast = () => {
    events.abort();
    sheet.remove();
  };
  const pointOf = (event: PointerEvent) => surface.pointAt(event);
  const show = (...more: readonly Point[]) =>
    line.setAttribute('points', [...corners, ...more].map(({ x, y }) => `${x},${y}`).join(' '));
  const end = () => {
    stopLast();
    if (corners.length > 1) view.do(addPath(view, shape, corners));
  };
  // The first press on the shape adds no corner. Later, a press close to the last corner ends the
  // path, which is how a double click works: with a corner set at (300, 100), the second press at
  // (301, 100) is 1 point away and ends it.
  const press = (event: PointerEvent) => {
    event.stopPropagation();
    event.preventDefault();
    const point = pointOf(event);
    const last = corners.at(-1)!;
    const isNear = Math.hypot(point.x - last.x, point.y - last.y) < nearest;
    // People press on the shape first, though the path begins there by itself.
    const isBegin = !hasBegun && (isNear || isOn(shape, point));
    hasBegun = true;
    if (isBegin) return;
    if (!isNear) corners.push(point);
    else if (corners.length > 1) end();
    show();
  };
  const key = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.stopPropagation();
    event.preventDefault();
    if (event.key === 'Enter') end();
    else stopLast();
  };
  sheet.addEventListener('pointerdown', press, { signal });
  sheet.addEventListener('pointermove', event => show(pointOf(event)), { signal });
  addEventListener('keydown', key, { signal, capture: true });
}

async function addPath(view: SlideEditor, { id }: SlideShape, corners: readonly Point[]): Promise<void> {
  const { width, height } = view.deck.dimensions;
  const [begin, ...rest] = corners;
  // Corners become offsets from the beginning, as shares of the slide: on a slide 960 wide, a
  // corner 240 points to the right gets x = 0.25.
  const segments = rest.map(({ x, y }) => ({
    kind: 'L' as const,
    to: { x: (x - begin!.x) / width, y: (y - begin!.y) / height },
  }));
  const path = writeMotionPath({ start: { x: 0, y: 0 }, segments, closed: false });
  const effect = {
    presetClass: 'path',
    presetId: 0,
    presetSubtype: 0,
    start: 'onClick',
    durationMs: usualMs,
  } as const;
  await view.edit(
    [{ type: 'animation.add', slideIndex: view.current, shapeId: String(id), ...effect, path }],
    { name: tr('Motion Path') },
  );
  // The new effect is taken to be the last one without a trigger. Its count serves as a place in
  // the whole list, which relies on effects with triggers standing behind the others.
  const own = (view.slide?.animations ?? []).filter(({ trigger }) => trigger === undefined);
  chooseEffects(view, [own.length - 1]);
  await previewChosen(view);
}
