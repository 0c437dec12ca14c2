// Picture files that are dropped on the pages go where they are let go.
import { positionAt } from '#docx/layout/places/pointed-text.ts';
import { onDroppedPictures } from '#pages/shared/pictures/dropped-pictures.ts';
import { putPictures } from '#pages/word/objects/put-objects.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/**
 * Whether the document may be edited is asked through a function, so the answer is not fixed at
 * the time of this call.
 */
export function takeDroppedPictures(view: WordRooms): void {
  const { surface } = view.pages;
  onDroppedPictures(
    surface.element,
    () => !view.readOnly,
    (pictures, event) => {
      const at = view.pages.pagePoint(surface.pointAt(event));
      const position = positionAt(view.pages.pages, at.page, at, view.stories.place);
      const place = position && view.wordPosition(position);
      // The cursor moves to the drop point before the pictures are put in. Where no text position
      // is found there, the selection stays as it was and the pictures are still put in.
      if (place) view.select({ anchor: place, focus: place });
      view.do(putPictures(view, pictures));
    },
  );
}
