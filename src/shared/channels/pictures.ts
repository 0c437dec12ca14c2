// Channels of pictures that pages can't decode by themselves.
import { request } from './channel.ts';

export const pictureChannels = {
  /** A picture of an open document as PNG; null when nobody here can read it. */
  pictureAsPng: request<Uint8Array, Uint8Array | null>('pictures:png'),
  /** A large picture with about that many points; null when nobody here can read it. */
  reducedPicture: request<
    { readonly bytes: Uint8Array; readonly mime: string; readonly points: number },
    { readonly bytes: Uint8Array; readonly mime: string } | null
  >('pictures:reduced'),
  /** The same for a photo of an open document that stayed in the main process, by its address. */
  heldPicture: request<
    { readonly address: string; readonly mime: string; readonly points: number },
    { readonly bytes: Uint8Array; readonly mime: string } | null
  >('pictures:held'),
};
