// Looks at a package before anything reads it further, and says what is wrong in words that help.
import { basename } from 'node:path';
import { strFromU8 } from 'fflate';
import { isCompoundFile } from '#core/compound-file/read.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { holdsEntryIn } from '#core/rescue/local-entries.ts';
import { meantName } from '#core/zip/directory.ts';
import { damagedAdvice, damagedText } from '#shared/documents/damaged-file.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { xlsxPackageDamaged } from '#xlsx/read/repair/package-damage.ts';
import { aKind, DOCUMENT_KINDS, isntKind, kindFolder, OFFICE_MAIN_PARTS } from './document-kinds.ts';

/** A document whose zip is cut short or has lost its directory: what is left of it can be repaired. */
export class DamagedDocumentError extends UserFacingError {
  override name = 'DamagedDocumentError';
  readonly kind: OfficeKind;
  readonly bytes: Uint8Array;
  readonly filePath: string;

  constructor(kind: OfficeKind, message: string, bytes: Uint8Array, filePath: string) {
    super(message);
    this.kind = kind;
    this.bytes = bytes;
    this.filePath = filePath;
  }
}

/** A file of the 97-2003 formats under a name of today: it opens as a new document. */
export class OlderFormatError extends UserFacingError {
  override name = 'OlderFormatError';
}

/** Passes a package that opens as this kind; fails with the sentence for everything else. */
export function checkPackage(kind: OfficeKind, bytes: Uint8Array, filePath: string): void {
  const name = basename(filePath);
  if (isCompoundFile(bytes)) throw new OlderFormatError(olderFormat(kind, name));
  const problem = officePackageProblem(kind, bytes, name);
  const isDamaged = problem === damagedText(name) || (kind === 'xlsx' && xlsxPackageDamaged(bytes));
  if (isDamaged && holdsEntryIn(bytes, kindFolder(kind))) {
    throw new DamagedDocumentError(kind, problem ?? damagedText(name), bytes, filePath);
  }
  if (problem === damagedText(name)) throw new UserFacingError(`${problem} ${damagedAdvice()}`);
  if (problem) throw new UserFacingError(problem);
}

const isZip = (bytes: Uint8Array) => bytes[0] === 80 && bytes[1] === 75 && bytes[2] === 3 && bytes[3] === 4;

/** The sentence that tells why the package can't be opened as this kind, or nothing. */
export function officePackageProblem(kind: OfficeKind, bytes: Uint8Array, name: string): string | undefined {
  const extension = openDocumentExtension(bytes);
  if (extension) {
    return tr(
      "{name} can't be opened: it {isntKind} but an OpenDocument file. Rename it to .{extension} and open it in a program that reads that format.",
      {
        name,
        isntKind: isntKind(kind),
        extension,
      },
    );
  }
  if (!isZip(bytes)) return damagedText(name);
  const other = otherPackageProblem(kind, bytes, endOfDirectory(bytes), name);
  if (other) return other;
  try {
    const opened = new OfficePackage(bytes, undefined, { keepBytes: true });
    const isUsual = opened.partNames().some(part => part.startsWith(kindFolder(kind)));
    return isUsual || isBuiltAs(kind, opened) ? undefined : damagedText(name);
  } catch (error) {
    const limit = error instanceof UserFacingError;
    return limit ? error.message : damagedText(name);
  }
}

const roots: Readonly<Record<OfficeKind, RegExp>> = {
  docx: /<(?:\w+:)?document[\s>]/,
  xlsx: /<(?:\w+:)?workbook[\s>]/,
  pptx: /<(?:\w+:)?presentation[\s>]/,
};

/** Some programs name the folder of the parts otherwise; the package tells where it begins. */
function isBuiltAs(kind: OfficeKind, opened: OfficePackage): boolean {
  const main = opened.related('', 'officeDocument');
  return main !== undefined && opened.has(main) && roots[kind].test(strFromU8(opened.partHead(main, 4096)));
}

const olderFormat = (kind: OfficeKind, name: string) =>
  tr(
    "{name} can't be read here: it is in an Office 97-2003 format. Open it by itself, save it as .{extension}, and take that file.",
    { name, extension: kind },
  );

/** Where the end record of the zip's directory begins, or -1. */
function endOfDirectory(bytes: Uint8Array): number {
  const lowest = Math.max(0, bytes.length - 22 - 0xffff);
  for (let at = bytes.length - 22; at >= lowest; at--) {
    if (bytes[at] === 0x50 && bytes[at + 1] === 0x4b && bytes[at + 2] === 5 && bytes[at + 3] === 6) return at;
  }
  return -1;
}

/** The names in the zip's directory; nothing when it doesn't read cleanly or is of the large form. */
function zipEntryNames(bytes: Uint8Array, zipEnd: number): readonly string[] | undefined {
  if (zipEnd < 0) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const count = view.getUint16(zipEnd + 10, true);
  let at = view.getUint32(zipEnd + 16, true);
  if (count === 0xffff || at === 0xffffffff) return undefined;
  const names: string[] = [];
  for (let index = 0; index < count; index++) {
    if (at + 46 > zipEnd || view.getUint32(at, true) !== 0x02014b50) return undefined;
    const length = view.getUint16(at + 28, true);
    const next = at + 46 + length + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
    if (next > zipEnd) return undefined;
    names.push(meantName(new TextDecoder().decode(bytes.subarray(at + 46, at + 46 + length))));
    at = next;
  }
  return names;
}

/** Tells a package of another kind, or one that isn't an Office package at all. */
function otherPackageProblem(
  kind: OfficeKind,
  bytes: Uint8Array,
  zipEnd: number,
  name: string,
): string | undefined {
  const names = zipEntryNames(bytes, zipEnd);
  if (!names) return undefined;
  if (!names.includes('[Content_Types].xml')) return damagedText(name);
  if (names.some(entry => entry.startsWith(kindFolder(kind)))) return undefined;
  const kinds = Object.keys(OFFICE_MAIN_PARTS) as OfficeKind[];
  const other = kinds.find(each => each !== kind && names.includes(OFFICE_MAIN_PARTS[each]));
  if (!other) return undefined;
  return tr(
    "{name} can't be opened: it {isntKind} but {otherKind}. Rename it to .{other} and open it again, or open it in {app}.",
    { name, isntKind: isntKind(kind), otherKind: aKind(other), other, app: DOCUMENT_KINDS[other].app },
  );
}

const openDocumentTypes: Readonly<Record<string, string>> = {
  text: 'odt',
  spreadsheet: 'ods',
  presentation: 'odp',
};

/** An OpenDocument package begins with its media type, uncompressed. */
function openDocumentExtension(bytes: Uint8Array): string | undefined {
  if (bytes.length < 30 || !isZip(bytes)) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const latin = (from: number, to: number) => Buffer.from(bytes.subarray(from, to)).toString('latin1');
  const nameEnd = 30 + view.getUint16(26, true);
  if (latin(30, nameEnd) !== 'mimetype') return undefined;
  const start = nameEnd + view.getUint16(28, true);
  const type = /^application\/vnd\.oasis\.opendocument\.([a-z-]+)/.exec(latin(start, start + 80))?.[1];
  return type && (openDocumentTypes[type] ?? 'od*');
}
