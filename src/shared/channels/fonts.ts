// Channels of fonts: the faces that pages draw with.
import { request } from './channel.ts';

/** A face as a page loads it. */
export interface FontFaceAddress {
  readonly family: string;
  readonly url: string;
  readonly weight: number;
  readonly style: 'normal' | 'italic';
  /** The characters that this file holds, where a family is divided among several. */
  readonly unicodeRange?: string;
}

export const fontChannels = {
  /** The families that come with the application. Every page loads them before it measures text. */
  broughtFaces: request<void, readonly FontFaceAddress[]>('fonts:brought'),
  /** The names of all installed families, as a font menu lists them. */
  fontFamilies: request<void, readonly string[]>('fonts:families'),
  /** The files of installed families, for pages that must draw with exactly these; and the ones there aren't. */
  fontFaces: request<
    readonly string[],
    { readonly faces: readonly FontFaceAddress[]; readonly missing: readonly string[] }
  >('fonts:faces'),
};
