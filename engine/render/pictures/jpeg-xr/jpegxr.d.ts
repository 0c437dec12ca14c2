// What is used of this package, which brings no types of its own.
declare module 'jpegxr' {
  export interface DecodedPicture {
    readonly width: number;
    readonly height: number;
    readonly pixelInfo: {
      /** `YOnly` (gray), `RGB`, `CMYK` and others. */
      readonly colorFormat: string;
      /** Of one sample, such as `8`, `16Fixed` or `32Float`. */
      readonly bitDepth: string;
      readonly bitsPerPixel: number;
      readonly hasAlpha: boolean;
      readonly premultipledAlpha: boolean;
      /** Blue comes first. */
      readonly bgr: boolean;
    };
    /** Row after row, without anything between them. */
    readonly bytes: Uint8Array;
  }

  export interface Codec {
    decode(picture: Uint8Array): DecodedPicture;
  }

  /** Also listens to the process for errors that nobody caught, and ends it then: only for threads of their own. */
  export default function jpegxr(): Promise<Codec>;
}
