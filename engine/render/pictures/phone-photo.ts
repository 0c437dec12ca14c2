// Photos as phones keep them (HEIC), which neither browsers nor canvases decode.
import { decodedOnThread } from './decode-on-thread.ts';

const brands = /^ftyp(?:hei[cmsx]|hev[cmsx]|mif1|msf1)/;

export const isPhonePhoto = (bytes: Uint8Array): boolean =>
  brands.test(String.fromCharCode(...bytes.subarray(4, 12)));

/** The photo as JPEG. Fails for a damaged one. */
export const phonePhotoAsJpeg = (bytes: Uint8Array): Promise<Uint8Array> =>
  decodedOnThread(new URL('./phone-photo.thread.ts', import.meta.url), bytes);
