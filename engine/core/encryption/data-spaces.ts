// The fixed streams that tell other programs how the encrypted package lies in its compound file.
import { utf16 } from '#core/password-hash/iterated.ts';

const dataSpace = 'StrongEncryptionDataSpace';
const transform = 'StrongEncryptionTransform';

/** Appends little-endian numbers and padded texts. */
class Writer {
  readonly #bytes: number[] = [];

  number(...values: number[]): this {
    for (const value of values)
      this.#bytes.push(value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24);
    return this;
  }

  /** A text in UTF-16 after its length in bytes, filled up to four bytes. */
  text(text: string): this {
    this.number(text.length * 2);
    this.#bytes.push(...utf16(text));
    while (this.#bytes.length % 4 !== 0) this.#bytes.push(0);
    return this;
  }

  append(other: Writer): this {
    this.#bytes.push(...other.#bytes);
    return this;
  }

  get length(): number {
    return this.#bytes.length;
  }

  bytes(): Uint8Array {
    return Uint8Array.from(this.#bytes);
  }
}

/** Each stream's bytes by its path. */
export function dataSpacesStreams(): Record<string, Uint8Array> {
  const version = new Writer().text('Microsoft.Container.DataSpaces').number(1, 1, 1);
  const mapEntry = new Writer().number(1, 0).text('EncryptedPackage').text(dataSpace);
  const map = new Writer().number(8, 1, mapEntry.length + 4).append(mapEntry);
  const definition = new Writer().number(8, 1).text(transform);
  const kind = new Writer().number(1).text('{FF9A3F03-56EF-4613-BDD5-5A41C1D07246}');
  const primary = new Writer()
    .number(kind.length + 4)
    .append(kind)
    .text('Microsoft.Container.EncryptionTransform')
    .number(1, 1, 1, 0, 0, 0, 4);
  return {
    '\u0006DataSpaces/Version': version.bytes(),
    '\u0006DataSpaces/DataSpaceMap': map.bytes(),
    [`\u0006DataSpaces/DataSpaceInfo/${dataSpace}`]: definition.bytes(),
    [`\u0006DataSpaces/TransformInfo/${transform}/\u0006Primary`]: primary.bytes(),
  };
}
