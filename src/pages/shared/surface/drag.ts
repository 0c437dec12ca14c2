// A pointer held down and moved: across the edge of the view, which then scrolls, until it is let go or Escape.
import type { ObjectSurface, Point } from './canvas-surface.ts';

export interface DragHandlers {
  /** With the pointer's place in the document, also while only the view moves below it. */
  move(point: Point, event: PointerEvent): void;
  /** `cancelled` by Escape or the system: put everything back. */
  end(cancelled: boolean, event?: PointerEvent): void;
}

/** How far from the edge scrolling begins, and its most pixels for each frame. */
const edge = 20;
const fastest = 24;

/** `latest` is what the pointer did last, where it took a while to know that `start` begins a drag. */
export function drag(
  surface: ObjectSurface,
  start: PointerEvent,
  handlers: DragHandlers,
  latest = start,
): void {
  const events = new AbortController();
  const options = { signal: events.signal, capture: true };
  let last = start;
  let scrolling = 0;
  const end = (cancelled: boolean, event?: PointerEvent) => {
    events.abort();
    cancelAnimationFrame(scrolling);
    handlers.end(cancelled, event);
  };
  const scroll = () => {
    const view = surface.element.getBoundingClientRect();
    const pull = (at: number, from: number, to: number) =>
      Math.max(-fastest, Math.min(fastest, Math.min(0, at - from - edge) + Math.max(0, at - to + edge)));
    const x = pull(last.clientX, view.left, view.right);
    const y = pull(last.clientY, view.top, view.bottom);
    if (x || y) {
      surface.scrollBy(x, y);
      handlers.move(surface.pointAt(last), last);
    }
    scrolling = requestAnimationFrame(scroll);
  };
  const move = (event: PointerEvent) => {
    if (event.pointerId !== start.pointerId) return;
    last = event;
    // Scrolling begins with the first movement: a click near the edge must not move the document.
    scrolling ||= requestAnimationFrame(scroll);
    handlers.move(surface.pointAt(event), event);
  };
  addEventListener('pointermove', move, options);
  addEventListener('pointerup', event => event.pointerId === start.pointerId && end(false, event), options);
  addEventListener('pointercancel', () => end(true), options);
  addEventListener(
    'keydown',
    event => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      end(true);
    },
    options,
  );
  if (latest !== start) move(latest);
  if (latest.type === 'pointerup') end(false, latest);
}
