// Picture files that are dropped on the pages go where they are let go.

import { positionAt } from '#docx/layout/places/text-places.ts';
import { putPictures } from '#pages/word/commands/object-commands.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

export function takeDroppedPictures(view: WordView): void {
  const { element } = view.pages.surface;
  const isPicture = ({ type }: { readonly type: string }) => type.startsWith('image/');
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
    const at = view.pages.pagePoint(view.pages.surface.pointAt(event));
    const position = positionAt(view.pages.pages, at.page, at, view.stories.place);
    const place = position && view.wordPosition(position);
    if (place) view.select({ anchor: place, focus: place });
    putPictures(view, pictures).catch(error => view.host.showError(error));
  });
}
