// The one function of this package that is used; it brings no types of its own.
declare module 'heic-convert' {
  export default function convert(picture: {
    readonly buffer: Uint8Array;
    readonly format: 'PNG' | 'JPEG';
    readonly quality?: number;
  }): Promise<ArrayBuffer>;
}
