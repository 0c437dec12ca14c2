// Shows a picture: first as large as fits, then at any zoom.
import { type DocumentViewFactory, openingState } from '#pages/shared/document-view.ts';
import { Store } from '#pages/shared/store.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { Viewer } from './viewer.ts';

export const openPicture: DocumentViewFactory = async (document, host) => {
  const element = window.document.createElement('div');
  const picture = new Image();
  const { name } = document;
  // Handed to the `Viewer` as well, so what `setZoom` writes here is what the viewer's `state` and
  // `subscribe` give to the frame.
  const store = new Store(openingState);
  element.className = 'viewer picture-viewer';
  element.tabIndex = 0;
  picture.alt = name;
  element.append(picture);

  const setZoom = (zoom: number) => {
    picture.style.width = `${picture.naturalWidth * zoom}px`;
    const size = `${picture.naturalWidth} × ${picture.naturalHeight}`;
    store.update({ zoom, status: [{ id: 'size', text: tr('{size} pixels', { size }) }] });
  };
  /** Once there are both a picture and a place to show it. */
  const fit = () => {
    const { clientWidth, clientHeight } = element;
    // `fit` runs when the picture loads and when the view is shown, and does nothing until both
    // sizes are there. A zoom that is set already stays as it is.
    if (store.state().zoom || !clientWidth || !picture.naturalWidth) return;
    const room = Math.min(clientWidth / picture.naturalWidth, clientHeight / picture.naturalHeight);
    // A picture of 2000 × 1000 in an element of 1000 × 800 has room for 0.5 and gets 0.475, which
    // leaves a small margin. Small pictures aren't enlarged beyond 1.
    setZoom(Math.min(1, Math.max(0.05, room * 0.95)));
  };
  picture.onload = fit;
  picture.onerror = () =>
    void host.showError(new UserFacingError(tr('“{name}” isn’t a picture that can be shown.', { name })));
  const show = (address: string) => (picture.src = address);
  return new Viewer(document, { element, setZoom, show, shown: fit }, store);
};
