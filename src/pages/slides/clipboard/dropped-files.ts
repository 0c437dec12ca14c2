// Pictures, films and sounds that are dropped on the slide stand where they were let go.
import { onDroppedFiles } from '#pages/shared/pictures/dropped-pictures.ts';
import { putReadable } from '#pages/shared/pictures/picked-pictures.ts';
import { isClip } from '#pages/slides/clips/clip-files.ts';
import { insertClipFiles } from '#pages/slides/clips/insert-clip.ts';
import { insertPictures, readPicture } from '#pages/slides/shapes/insert-content.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';

export function takeDroppedFiles(view: SlideRooms): void {
  const insertAll = async (files: readonly File[], event: DragEvent) => {
    // Read before the first await, so a single point from the event serves all files of the drop.
    const at = view.surface.pointAt(event);
    // Clips go in one at a time and before the pictures. If one is rejected, the loop ends there,
    // and neither the later clips nor the pictures are reached; the rejection travels through the
    // promise given to view.do.
    for (const file of files.filter(isClip)) await insertClipFiles(view, [file], at);
    const pictures = files.filter(file => !isClip(file));
    await putReadable(pictures, readPicture, read => insertPictures(view, read, { at }));
  };
  onDroppedFiles(
    view.surface.element,
    /^(?:image|video|audio)\//,
    () => !view.readOnly,
    (files, event) => view.do(insertAll(files, event)),
  );
}
