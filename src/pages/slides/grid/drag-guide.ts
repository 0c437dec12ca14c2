// Guides are pulled where they are needed, with Ctrl as copies, and off the slide when they aren't any more.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { gridSettings } from './grid-settings.ts';
import { guideNear, guidesSeen, keptGuides, type PlacedGuide } from './guides.ts';

const reach = 3;

const guideUnder = (
  view: SlideRooms,
  point: Point,
  guides: readonly PlacedGuide[] = guidesSeen(view).own,
): PlacedGuide | undefined =>
  gridSettings.state().guides && !view.readOnly
    ? guideNear(guides, point, reach / view.surface.scale)
    : undefined;

export function guideCursor(view: SlideRooms, point: Point): string {
  const guide = guideUnder(view, point);
  return guide ? (guide.along === 'x' ? 'col-resize' : 'row-resize') : '';
}

/** With the last one, guides are no longer shown: turned on again, they begin anew. */
export function setGuides(view: SlideRooms, guides: readonly PlacedGuide[]) {
  if (guides.length === 0) gridSettings.update({ guides: false });
  const { target } = guidesSeen(view);
  return view.edit([
    { type: 'presentation.guides', slideIndex: 0, guides: keptGuides(guides), ...(target && { target }) },
  ]);
}

/** Answers whether there is a guide to be pulled. */
export function dragGuide(view: SlideRooms, pointer: PointerEvent, point: Point): boolean {
  const { surface, front, deck } = view;
  const all = guidesSeen(view).own;
  const guide = guideUnder(view, point, all);
  if (!guide) return false;
  const size = { x: deck.dimensions.width, y: deck.dimensions.height }[guide.along];
  const others = pointer.ctrlKey || pointer.metaKey ? all : all.filter(each => each !== guide);
  let guides = all;
  drag(surface.canvas, pointer, {
    move(moved) {
      const at = surface.toSlide(moved)[guide.along];
      guides = at < 0 || at > size ? others : [...others, { ...guide, at }];
      front.showGuides(guides);
    },
    end(cancelled) {
      const isChanged = !cancelled && guides !== all;
      const done = isChanged ? setGuides(view, guides) : undefined;
      Promise.resolve(done).finally(() => front.showGuides(undefined));
    },
  });
  return true;
}
