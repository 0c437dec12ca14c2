// Channels of pictures that pages can't decode by themselves.
import { request } from '#shared/channels/channel.ts';

export const pictureChannels = {
  /** A picture in a form that pages show: a photo as JPEG, anything else as PNG; null when nobody here can read it. */
  drawablePicture: request<Uint8Array, { readonly bytes: Uint8Array; readonly mime: string } | null>(
    'pictures:drawable',
  ),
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
