// A painted canvas as a picture file of any kind that people choose.
import { bmpFile } from './bmp.ts';
import { gifFile } from './gif.ts';

/** The kinds that `encodePicture` writes. */
export type PictureFormat = 'png' | 'jpeg' | 'gif' | 'bmp';

const jpegQuality = 0.92;

/** What the canvas leaves open is white in kinds that can't be seen through. */
export async function encodePicture(canvas: OffscreenCanvas, format: PictureFormat): Promise<Uint8Array> {
  const { width, height } = canvas;
  if (format !== 'png') paintWhiteBehind(canvas);
  const blob = async (type: string) =>
    new Uint8Array(await (await canvas.convertToBlob({ type, quality: jpegQuality })).arrayBuffer());
  const pixels = () => canvas.getContext('2d')!.getImageData(0, 0, width, height).data;
  switch (format) {
    case 'jpeg':
      return blob('image/jpeg');
    case 'gif':
      return gifFile(pixels(), width, height);
    case 'bmp':
      return bmpFile(pixels(), width, height);
    default:
      return blob('image/png');
  }
}

function paintWhiteBehind(canvas: OffscreenCanvas): void {
  const context = canvas.getContext('2d')!;
  context.save();
  context.resetTransform();
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.restore();
}
