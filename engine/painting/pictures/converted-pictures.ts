// Pictures of formats that neither browsers nor canvases decode, in ones that they do.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';

/** The host's own way to read such a picture; nothing for one that it can't read. */
type Convert = (
  bytes: Uint8Array,
) => Promise<{ readonly bytes: Uint8Array; readonly mime: string } | null | undefined>;

const converted = /^data:image\/(?:tiff|vnd\.ms-photo|jxr|hei[cf]);base64,/;

/** Whether a picture's data URI has to be converted before anybody can decode it. */
export const needsConversion = (dataUri: string): boolean => converted.test(dataUri.slice(0, 64));

/** Converted pictures are large, and mostly one or two are in view. */
const mostKept = 8;

/** Converts each picture once, however many pages show it, and keeps those that were asked for lately. */
export class ConvertedPictures {
  readonly #host: Convert;
  readonly #kept = new Map<string, Promise<string>>();

  constructor(host: Convert) {
    this.#host = host;
  }

  /** A data URI that the host decodes: the given one, wherever that will do. Rejects for a damaged picture. */
  async decodable(dataUri: string): Promise<string> {
    if (!needsConversion(dataUri)) return dataUri;
    const converted = this.#kept.get(dataUri) ?? this.#convert(dataUri);
    // The one asked for last is forgotten last.
    this.#kept.delete(dataUri);
    this.#kept.set(dataUri, converted);
    if (this.#kept.size > mostKept) this.#kept.delete(this.#kept.keys().next().value!);
    return converted;
  }

  async #convert(dataUri: string): Promise<string> {
    const picture = await this.#host(fromBase64(dataUri.slice(dataUri.indexOf(',') + 1)));
    if (!picture) throw new Error('The picture is damaged or of an unknown kind');
    return `data:${picture.mime};base64,${toBase64(picture.bytes)}`;
  }
}
