// Names that a disk takes: most of them allow 255 bytes, which are only 85 Chinese characters.

/** The beginning of a name that fits into so many bytes; no character is cut in half. */
export function fittingName(name: string, mostBytes: number): string {
  const { read } = new TextEncoder().encodeInto(name, new Uint8Array(mostBytes));
  return name.slice(0, read);
}
