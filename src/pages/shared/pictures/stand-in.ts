// Pixels of drawings, for programs that can't draw them.

const drawnWidth = 2000;

/** A drawing as a picture of its pixels. */
export function drawnUri(image: HTMLImageElement): string {
  const canvas = document.createElement('canvas');
  canvas.width = drawnWidth;
  canvas.height = Math.round((drawnWidth * image.naturalHeight) / (image.naturalWidth || drawnWidth)) || 1;
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/png');
}

/** Programs that can't draw an SVG file show its pixels instead. */
export async function standInOf(picture: Blob): Promise<{ readonly imageFallbackData?: string }> {
  if (picture.type !== 'image/svg+xml') return {};
  const address = URL.createObjectURL(picture);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    const uri = drawnUri(image);
    return { imageFallbackData: uri.slice(uri.indexOf(',') + 1) };
  } catch {
    return {};
  } finally {
    URL.revokeObjectURL(address);
  }
}
