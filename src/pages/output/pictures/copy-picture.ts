// A picture for the clipboard: its dots, and its lines and letters for programs that take them.
import { kestro } from '#bridge/kestro.ts';
import { writeClipboard } from '#pages/shared/clipboard.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { IPC } from '#shared/channels.ts';
import type { Scene } from '#types/scene.ts';

export async function copyPicture({
  picture,
  pictureSize,
  scene,
}: {
  /** PNG. */
  readonly picture: Blob;
  readonly pictureSize: PictureSize;
  /** With its pictures inside it. */
  readonly scene: Scene;
}): Promise<void> {
  // A selection may be too large for a PDF, and is still a picture.
  const pdf = await kestro()
    .request(IPC.picturePdf, scene)
    .catch(() => undefined);
  await writeClipboard({ picture, pictureSize, ...(pdf && { pdf }) });
}
