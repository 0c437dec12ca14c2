// Where on a page the pointer pulls up a new shape.
import type { NewShape } from '#docx/edit/objects/shapes/new-look.ts';
import { positionAt } from '#docx/layout/places/pointed-text.ts';
import type { PulledPlace, PulledShape } from '#pages/shared/objects/place/shape-pulling.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { beginningOn, placeInText } from './place-in-text.ts';

type ShapePlace = Pick<NewShape, 'width' | 'height' | 'x' | 'y' | 'flipsH' | 'flipsV'>;

/**
 * Waits until somebody pulls a shape up, selects the place in the text on which it is to hang, and puts it in. The window
 * stays where the person drew, however far above that place is.
 */
export async function insertPulled(
  view: WordRooms,
  shape: PulledShape,
  insert: (place: ShapePlace) => void,
): Promise<void> {
  const place = await view.pulling.pull(shape);
  view.focus();
  if (!place) return;
  view.pages.keepingSight(() => {
    // Neither a text box nor a note can hold a shape: it stands beside them, in the text of the page.
    const open = view.stories.place?.kind;
    if (open === 'textBox' || open === 'note') view.stories.close();
    insert(placeOf(view, place, shape.isLine));
  });
}

/** It hangs on the paragraph beside its beginning, and counts its place from there. */
function placeOf(view: WordRooms, { from, to }: PulledPlace, isLine: boolean): ShapePlace {
  const { pages } = view;
  const at = ({ x, y }: PulledPlace['from']) =>
    pages.pagePoint(pages.surface.pointAt({ clientX: x, clientY: y }));
  const [start, end] = [at(from), at(to)];
  const { page } = start;
  // A shape ends on the page on which it begins.
  const below = end.page === page ? end.y : pages.pages.size(page).height;
  const box = {
    width: Math.abs(end.x - start.x),
    height: Math.abs(below - start.y),
    ...(isLine && { flipsH: end.x < start.x, flipsV: below < start.y }),
  };
  const near = positionAt(pages.pages, page, start, view.stories.place);
  const position = near && beginningOn(pages.pages.page(page), near);
  const place = position && view.wordPosition(position);
  if (!position || !place) return box;
  view.select({ anchor: place, focus: place });
  const corner = { x: Math.min(start.x, end.x), y: Math.min(start.y, below) };
  return { ...box, ...placeInText(pages.pages.page(page), position.paragraph.address, corner) };
}
