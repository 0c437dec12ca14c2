// Decodes the pictures of scenes in a page.
import { kestro } from '#bridge/kestro.ts';
import { ConvertedPictures } from '#painting/pictures/converted-pictures.ts';
import { IPC } from '#shared/channels.ts';

const converted = new ConvertedPictures(
  async bytes => (await kestro().request(IPC.pictureAsPng, bytes)) ?? undefined,
);

/** Takes everything that a scene may show, also drawings and scans. Rejects for a damaged picture. */
export async function decodePicture(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = await converted.decodable(uri);
  await image.decode();
  return image;
}
