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
};
