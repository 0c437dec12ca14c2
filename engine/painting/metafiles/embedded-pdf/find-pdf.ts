// Some programs put a PDF of the same drawing into a metafile, beside its records.
const [comment, end] = [70, 14];
const [publicComment, severalFormats, pdfFormat] = [0x43494447, 0x40000004, 0x50444620];
const mostRecords = 1_000_000;

/** The bytes of that file, if there is one. */
export function embeddedPdf(metafile: Uint8Array): Uint8Array | undefined {
  const view = new DataView(metafile.buffer, metafile.byteOffset, metafile.byteLength);
  const word = (at: number) => view.getUint32(at, true);
  for (let at = 0, count = 0; count < mostRecords && at + 8 <= metafile.length; count++) {
    const [type, size] = [word(at), word(at + 4)];
    if (size < 8 || size % 4 !== 0 || at + size > metafile.length || type === end) return undefined;
    if (
      type === comment &&
      size >= 40 &&
      word(at + 12) === publicComment &&
      word(at + 16) === severalFormats
    ) {
      for (
        let format = at + 40, left = word(at + 36);
        left > 0 && format + 16 <= at + size;
        left--, format += 16
      ) {
        if (word(format) !== pdfFormat) continue;
        const [length, offset] = [word(format + 8), word(format + 12)];
        // Programs count from one of two places.
        for (const start of [at + 12 + offset, at + offset]) {
          const isWithin = start + length <= at + size && length > 4;
          if (isWithin && metafile[start] === 0x25 && metafile[start + 1] === 0x50)
            return metafile.subarray(start, start + length);
        }
      }
    }
    at += size;
  }
  return undefined;
}
