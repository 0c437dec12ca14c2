// Files that are dropped on a document.

type Take = (files: readonly File[], event: DragEvent) => void;

/** `take` gets the pictures of a drop; other files, and all while `isOpen` says no, are left to the window. */
export const onDroppedPictures = (element: HTMLElement, isOpen: () => boolean, take: Take): void =>
  onDroppedFiles(element, /^image\//, isOpen, take);

/** The same for files of other types. */
export function onDroppedFiles(element: HTMLElement, types: RegExp, isOpen: () => boolean, take: Take): void {
  const isTaken = ({ type }: { readonly type: string }) => types.test(type);
  element.addEventListener('dragover', event => {
    if (!isOpen() || ![...(event.dataTransfer?.items ?? [])].some(isTaken)) return;
    event.preventDefault();
    event.stopPropagation();
  });
  element.addEventListener('drop', event => {
    const files = [...(event.dataTransfer?.files ?? [])].filter(isTaken);
    if (!isOpen() || files.length === 0) return;
    event.preventDefault();
    event.stopPropagation();
    take(files, event);
  });
}
