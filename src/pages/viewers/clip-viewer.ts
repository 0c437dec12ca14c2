// Plays video and sound. A clip behind another tab pauses.
import type { DocumentViewFactory } from '#pages/shared/document-view.ts';
import { Viewer } from './viewer.ts';

export const openClip: DocumentViewFactory = async document => {
  const element = window.document.createElement('div');
  const player = window.document.createElement('video');
  element.className = 'viewer clip-viewer';
  player.controls = true;
  player.ariaLabel = document.name;
  element.append(player);
  return new Viewer(document, {
    element,
    show: address => (player.src = address),
    shown: visible => visible || player.pause(),
  });
};
