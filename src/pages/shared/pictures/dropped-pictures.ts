// Picture files that are dropped on a document.

const isPicture = ({ type }: { readonly type: string }) => type.startsWith('image/');

/** `take` gets the pictures of a drop; other files, and all while `isOpen` says no, are left to the window. */
export function onDroppedPictures(
  element: HTMLElement,
  isOpen: () => boolean,
  take: (pictures: readonly File[], event: DragEvent) => void,
): void {
  element.addEventListener('dragover', event => {
    if (!isOpen() || ![...(event.dataTransfer?.items ?? [])].some(isPicture)) return;
    event.preventDefault();
    event.stopPropagation();
  });
  element.addEventListener('drop', event => {
    const pictures = [...(event.dataTransfer?.files ?? [])].filter(isPicture);
    if (!isOpen() || pictures.length === 0) return;
    event.preventDefault();
    event.stopPropagation();
    take(pictures, event);
  });
}
