// Writes one picture as a BMP file of 24 bits a pixel.

const headerLength = 54;

/** `pixels` are RGBA; what shines through is laid on white before. */
export function bmpFile(pixels: Uint8ClampedArray, width: number, height: number): Uint8Array {
  const row = Math.ceil((3 * width) / 4) * 4;
  const file = new Uint8Array(headerLength + row * height);
  const header = new DataView(file.buffer);
  file.set([0x42, 0x4d]);
  header.setUint32(2, file.length, true);
  header.setUint32(10, headerLength, true);
  header.setUint32(14, 40, true);
  header.setInt32(18, width, true);
  header.setInt32(22, height, true);
  header.setUint16(26, 1, true);
  header.setUint16(28, 24, true);
  header.setUint32(34, row * height, true);
  for (let y = 0; y < height; y++) {
    // Rows run from the bottom to the top, colors from blue to red.
    let at = headerLength + (height - 1 - y) * row;
    for (let x = 0; x < width; x++) {
      const from = 4 * (y * width + x);
      file[at++] = pixels[from + 2]!;
      file[at++] = pixels[from + 1]!;
      file[at++] = pixels[from]!;
    }
  }
  return file;
}
