// Pictures, films and sounds that are dropped on the slide stand where they were let go.
import { onDroppedFiles } from '#pages/shared/pictures/dropped-pictures.ts';
import { isClip } from '#pages/slides/clips/clip-files.ts';
import { insertClipFiles } from '#pages/slides/clips/insert-clip.ts';
import { insertPicture } from '#pages/slides/shapes/insert-content.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';

export function takeDroppedFiles(view: SlideRooms): void {
  const insertAll = async (files: readonly File[], event: DragEvent) => {
    const at = view.surface.pointAt(event);
    for (const file of files) {
      if (isClip(file)) await insertClipFiles(view, [file], at);
      else await insertPicture(view, file, { at });
    }
  };
  onDroppedFiles(
    view.surface.element,
    /^(?:image|video|audio)\//,
    () => !view.readOnly,
    (files, event) => view.do(insertAll(files, event)),
  );
}
