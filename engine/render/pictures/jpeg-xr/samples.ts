// How JPEG XR pictures store the parts of a color.

export interface Samples {
  /** The last byte of the id that gray pictures with such samples have. */
  readonly grayFormat: number;
  /** Of one sample. */
  readonly bytes: number;
  /** Light as it is measured, not as an eye tells it apart. */
  readonly isLinear: boolean;
  /** From 0 to 1; brighter than white is more. */
  readonly read: (view: DataView, at: number) => number;
}

const kinds: Readonly<Record<string, Samples>> = {
  '8': { grayFormat: 0x08, bytes: 1, isLinear: false, read: (view, at) => view.getUint8(at) / 255 },
  '16': {
    grayFormat: 0x0b,
    bytes: 2,
    isLinear: false,
    read: (view, at) => view.getUint16(at, true) / 65_535,
  },
  '16Fixed': {
    grayFormat: 0x13,
    bytes: 2,
    isLinear: true,
    read: (view, at) => view.getInt16(at, true) / 2 ** 13,
  },
  '16Float': { grayFormat: 0x3e, bytes: 2, isLinear: true, read: (view, at) => view.getFloat16(at, true) },
  '32Fixed': {
    grayFormat: 0x3f,
    bytes: 4,
    isLinear: true,
    read: (view, at) => view.getInt32(at, true) / 2 ** 24,
  },
  '32Float': { grayFormat: 0x11, bytes: 4, isLinear: true, read: (view, at) => view.getFloat32(at, true) },
};

/** `depth` as the decoder names it. */
export function samplesOf(depth: string): Samples {
  const samples = kinds[depth];
  if (!samples) throw new Error(`JPEG XR pictures with samples of the kind ${depth} aren't read`);
  return samples;
}

/** A sample as screens want it, from 0 to 255. */
export function shownByte({ isLinear, read }: Samples, view: DataView, at: number): number {
  const value = read(view, at);
  if (!isLinear) return value * 255;
  return 255 * (value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055);
}
