// Picture files that are dropped on the slide stand where they were let go.
import { onDroppedPictures } from '#pages/shared/pictures/dropped-pictures.ts';
import { insertPicture } from '#pages/slides/commands/insert-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';

export function takeDroppedPictures(view: SlidesView): void {
  const insertAll = async (pictures: readonly File[], event: DragEvent) => {
    const at = view.surface.pointAt(event);
    for (const picture of pictures) await insertPicture(view, picture, { name: picture.name, at });
  };
  onDroppedPictures(
    view.surface.element,
    () => !view.readOnly,
    (pictures, event) => insertAll(pictures, event).catch(error => view.host.showError(error)),
  );
}
