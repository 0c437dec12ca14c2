// Converts pictures of documents for pages that can't decode them. The work is done beside the main thread, by code that
// is loaded with the first of them.

import type { KeptParts } from '#main/pages/messages/kept-parts.ts';
import { isLargerThan } from '#pptx/stored/media/picture-size.ts';
import type { PictureBytes } from '#render/pictures/reduced-picture.ts';
import { pictureChannels } from '#shared/channels/media/pictures.ts';
import type { Messages } from '#shell/shell.ts';

/** Whoever asks for less has no screen. */
const leastPoints = 1_000_000;

export function installPictures(messages: Pick<Messages, 'answer'>, parts: Pick<KeptParts, 'content'>): void {
  messages.answer(pictureChannels.drawablePicture, async bytes => {
    if (!(bytes instanceof Uint8Array)) throw new Error('Invalid picture');
    const { drawablePicture } = await import('#render/pictures/drawable-picture.ts');
    return (await drawablePicture({ bytes, mime: 'image/tiff' })) ?? null;
  });
  messages.answer(pictureChannels.reducedPicture, async ({ bytes, mime, points }) => {
    if (!(bytes instanceof Uint8Array) || !(points >= leastPoints)) throw new Error('Invalid picture');
    return reduced({ bytes, mime: String(mime) }, points);
  });
  messages.answer(pictureChannels.heldPicture, async ({ address, mime, points }) => {
    const bytes = await parts.content(String(address));
    if (!bytes || !(points >= leastPoints)) return null;
    // A browser shows what it can of a damaged photo.
    if (!isLargerThan(points, bytes)) return { bytes, mime };
    return reduced({ bytes, mime: String(mime) }, points);
  });
}

async function reduced(picture: PictureBytes, points: number): Promise<PictureBytes | null> {
  const { reducedPicture } = await import('#render/pictures/reduced-picture.ts');
  return (await reducedPicture(picture, points)) ?? null;
}
