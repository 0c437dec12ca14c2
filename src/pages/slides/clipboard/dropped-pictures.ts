// Picture files that are dropped on the slide stand where they were let go.
import { insertPicture } from '#pages/slides/commands/insert-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';

const isPicture = ({ type }: { readonly type: string }) => type.startsWith('image/');

export function takeDroppedPictures(view: SlidesView): void {
  const { element } = view.surface;
  element.addEventListener('dragover', event => {
    if (view.readOnly || ![...(event.dataTransfer?.items ?? [])].some(isPicture)) return;
    event.preventDefault();
    event.stopPropagation();
  });
  element.addEventListener('drop', event => {
    const pictures = [...(event.dataTransfer?.files ?? [])].filter(isPicture);
    if (view.readOnly || pictures.length === 0) return;
    event.preventDefault();
    event.stopPropagation();
    const at = view.surface.pointAt(event);
    const insertAll = async () => {
      for (const picture of pictures) await insertPicture(view, picture, picture.name, at);
    };
    insertAll().catch(error => view.host.showError(error));
  });
}
