// A picture for the clipboard: its dots, and its lines and letters for programs that take them.
import { kestro } from '#bridge/kestro.ts';
import { writeClipboard } from '#pages/shared/clipboard/clipboard.ts';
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
  const [pdf, drawing] = await Promise.all([
    kestro()
      .request(IPC.picturePdf, scene)
      .catch(() => undefined),
    isDrawing(scene)
      ? kestro()
          .request(IPC.pictureDrawing, scene)
          .catch(() => undefined)
      : undefined,
  ]);
  await writeClipboard({ picture, pictureSize, ...(pdf && { pdf }), ...(drawing && { drawing }) });
}

/** Photos, and all that is blurred or mixed with what lies below, are dots. */
const isDrawing = ({ primitives }: Scene): boolean =>
  primitives.every(item => {
    if (item.kind === 'text') return !item.font.shadow && !item.font.glow && !item.font.reflection;
    if (item.kind !== 'path') return item.kind !== 'image';
    return !item.blur && !item.softEdge && !item.innerShadow && !item.blend && !item.pattern;
  });
