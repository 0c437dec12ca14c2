// Plays video and sound. A clip behind another tab pauses.
import type { DocumentViewFactory } from '#pages/shared/document-view.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { Viewer } from './viewer.ts';

/**
 * The `Viewer` constructor calls `show` at once, so the element is put together and the error
 * handler is in place before the first address is set.
 */
export const openClip: DocumentViewFactory = async (document, host) => {
  const element = window.document.createElement('div');
  const player = window.document.createElement('video');
  element.className = 'viewer clip-viewer';
  player.controls = true;
  player.ariaLabel = document.name;
  element.append(player);
  player.onerror = () =>
    void host.showError(
      new UserFacingError(
        tr('“{name}” can’t be played here. Another program may know it.', { name: document.name }),
      ),
    );
  return new Viewer(document, {
    element,
    show: address => (player.src = address),
    // Only hiding does something: `visible ||` skips the pause when the view comes back, and the
    // clip stays paused until the person plays it.
    shown: visible => visible || player.pause(),
  });
};
