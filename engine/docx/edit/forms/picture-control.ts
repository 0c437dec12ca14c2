// Controls for a picture: until somebody chooses one, they show a grey square that asks for it.

import { removeChildren } from '#core/lossless/child-order.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { encodePng } from '#painting/metafiles/png.ts';
import { controlProperties, controlsAt, type FoundControl, ownControl } from './controls.ts';

const pixels = 96;
const background = 0xf2;
const ink = 0xa6;

/** A frame with a sun and two hills, in the middle of the square. */
function isInk(x: number, y: number): boolean {
  if (x < 28 || x > 67 || y < 32 || y > 63) return false;
  const isFrame = x < 30 || x >= 66 || y < 34 || y >= 62;
  const isSun = (x - 58) ** 2 + (y - 41) ** 2 <= 16;
  const isHill = y >= 46 + Math.abs(x - 42) || y >= 52 + Math.abs(x - 56);
  return isFrame || isSun || isHill;
}

let drawn: NewPicture | undefined;

/** The square, drawn once. */
export function placeholderPicture(): NewPicture {
  if (drawn) return drawn;
  const rgba = new Uint8Array(pixels * pixels * 4).fill(255);
  for (let at = 0; at < pixels * pixels; at++)
    rgba.fill(isInk(at % pixels, Math.floor(at / pixels)) ? ink : background, at * 4, at * 4 + 3);
  const bytes = encodePng({ width: pixels, height: pixels, rgba });
  drawn = { bytes, type: 'image/png', width: 150, height: 150 };
  return drawn;
}

/** The control at a place that still asks for its picture. */
export const emptyPictureControl = (
  document: WordEditingDocument,
  place: WordPosition,
): FoundControl | undefined =>
  controlsAt(document, place).find(
    ({ info }) => info.kind === 'picture' && info.placeholder && !info.contentLocked,
  );

/** The selected control has its picture now. */
export const endPictureRequest: WordCommand = edit => {
  const found = emptyPictureControl(edit.document, edit.range.start);
  if (found) removeChildren(controlProperties(ownControl(edit, found))!, 'showingPlcHdr');
  return undefined;
};
