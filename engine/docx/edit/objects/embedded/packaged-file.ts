// Files of any kind as documents hold them: wrapped up with their name, in the form that the desktop's packager reads.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { CompoundFile, isCompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import type { ObjectContent } from './new-object.ts';

export interface NamedFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

/** Documents that stay as they are: their programs open them by themselves. */
const documents: Readonly<Record<string, readonly [program: string, name: string, type: string]>> = {
  docx: ['Word.Document.12', 'Microsoft_Word_Document1', 'wordprocessingml.document'],
  xlsx: ['Excel.Sheet.12', 'Microsoft_Excel_Worksheet1', 'spreadsheetml.sheet'],
  pptx: ['PowerPoint.Show.12', 'Microsoft_PowerPoint_Presentation1', 'presentationml.presentation'],
};

/** What a document keeps of the file. */
export function embeddedFile({ name, bytes }: NamedFile): ObjectContent {
  const extension = /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';
  const own = Object.hasOwn(documents, extension) ? documents[extension] : undefined;
  const isArchive = bytes[0] === 0x50 && bytes[1] === 0x4b;
  if (own && isArchive) {
    const [program, part, type] = own;
    const contentType = `application/vnd.openxmlformats-officedocument.${type}`;
    return { bytes, program, name: `${part}.${extension}`, contentType, relationship: 'package' };
  }
  return {
    bytes: packaged({ name: name.split(/[/\\]/).at(-1) || 'file', bytes }),
    program: 'Package',
    name: 'oleObject1.bin',
    contentType: 'application/vnd.openxmlformats-officedocument.oleObject',
    relationship: 'oleObject',
  };
}

const nativeStream = '\u0001Ole10Native';

/** The class of the packager, as compound files store it. */
const packager = [0x0c, 0, 3, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0x46];

const numbers = (...values: readonly number[]) => new Uint8Array(Uint32Array.from(values).buffer);
const shorts = (...values: readonly number[]) => new Uint8Array(Uint16Array.from(values).buffer);

/** One byte for each letter, and an end; the full name stands beside it. */
const plain = (text: string) => {
  const letters = Array.from({ length: text.length }, (_, at) => text.charCodeAt(at));
  return Uint8Array.from([...letters.map(letter => (letter > 0xff ? 0x5f : letter)), 0]);
};

const wide = (text: string) => {
  const units = Array.from({ length: text.length }, (_, at) => text.charCodeAt(at));
  return joinArrays([numbers(text.length), shorts(...units)]);
};

function packaged({ name, bytes }: NamedFile): Uint8Array {
  const label = plain(name);
  const native = joinArrays([
    shorts(2),
    label,
    label,
    shorts(0, 3),
    numbers(label.length),
    label,
    numbers(bytes.length),
    bytes,
    ...[name, name, name].map(wide),
  ]);
  const description = joinArrays([
    numbers(0xfffe0001, 0x0a03, 0xffffffff),
    Uint8Array.from(packager),
    numbers(12),
    plain('OLE Package'),
    numbers(0, 8),
    plain('Package'),
    numbers(0x71b239f4, 0, 0, 0),
  ]);
  return writeCompoundFile(
    {
      '\u0001Ole': numbers(0x02000001, 0, 0, 0, 0),
      '\u0001CompObj': description,
      [nativeStream]: joinArrays([numbers(native.length), native]),
    },
    { '': Uint8Array.from(packager) },
  );
}

/** The file in an embedded object; nothing where that holds something else. `part` is the name of its content. */
export function fileIn(part: string, bytes: Uint8Array): NamedFile | undefined {
  const name = part.slice(part.lastIndexOf('/') + 1);
  if (!isCompoundFile(bytes)) return { name, bytes };
  const native = new CompoundFile(bytes).stream(nativeStream);
  if (!native) return /\.bin$/i.test(name) ? undefined : { name, bytes };
  const view = new DataView(native.buffer, native.byteOffset, native.byteLength);
  let at = 6;
  const text = () => {
    const end = native.indexOf(0, at);
    const read = String.fromCharCode(...native.subarray(at, end < 0 ? at : end));
    at = end + 1;
    return read;
  };
  const label = text();
  text();
  at += 8 + view.getUint32(at + 4, true);
  const size = view.getUint32(at, true);
  const data = native.subarray(at + 4, at + 4 + size);
  if (data.length !== size) return undefined;
  at += 4 + size;
  // The name in full stands behind the data, after that of the file that was opened.
  const wideText = () => {
    const length = at + 4 <= native.length ? view.getUint32(at, true) : 0;
    const read = new TextDecoder('utf-16le').decode(native.subarray(at + 4, at + 4 + length * 2));
    at += 4 + length * 2;
    return read;
  };
  wideText();
  return { name: wideText() || label, bytes: data };
}
