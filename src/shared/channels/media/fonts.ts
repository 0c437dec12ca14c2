// Channels of fonts: the faces that pages draw with.
import { request } from '#shared/channels/channel.ts';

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
  /**
   * Where a page finds the families that its browser doesn't know: faces of this machine, and stylesheets of the
   * font service for what the machine lacks.
   */
  fontFaces: request<
    readonly string[],
    { readonly faces: readonly FontFaceAddress[]; readonly stylesheets: readonly string[] }
  >('fonts:faces'),
};
