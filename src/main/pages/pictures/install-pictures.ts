// Converts pictures of documents for pages that can't decode them. The work is done beside the main thread.
import { drawablePicture } from '#render/pictures/drawable-picture.ts';
import { reducedPicture } from '#render/pictures/reduced-picture.ts';
import { pictureChannels } from '#shared/channels/pictures.ts';
import type { Messages } from '#shell/shell.ts';

/** Whoever asks for less has no screen. */
const leastPoints = 1_000_000;

export function installPictures(messages: Pick<Messages, 'answer'>): void {
  messages.answer(pictureChannels.pictureAsPng, async bytes => {
    if (!(bytes instanceof Uint8Array)) throw new Error('Invalid picture');
    const picture = await drawablePicture({ bytes, mime: 'image/tiff' });
    return picture?.bytes ?? null;
  });
  messages.answer(pictureChannels.reducedPicture, async ({ bytes, mime, points }) => {
    if (!(bytes instanceof Uint8Array) || !(points >= leastPoints)) throw new Error('Invalid picture');
    return (await reducedPicture({ bytes, mime: String(mime) }, points)) ?? null;
  });
}
