// The package of a document as the main process hands it to its editor.
import { OfficePackage } from '#core/package/office-package.ts';
import { type FileWithGaps, fileWithGaps, type Gap } from '#core/zip/distant-data.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';

export type FileOfDocument = Pick<OpenedDocument, 'bytes' | 'file'>;

export const fileOf = ({ bytes, file }: FileOfDocument): FileOfDocument =>
  file ? { file } : { bytes: bytes ?? new Uint8Array() };

/** Its bytes belong to the package from now on. Photos come when somebody reads them. */
export const openedPackage = (document: FileOfDocument): OfficePackage => packageOfFile(openedFile(document));

export const openedFile = ({ bytes = new Uint8Array(), file }: FileOfDocument): FileWithGaps =>
  file ? fileWithGaps(file, readNow) : { bytes, gaps: new Map() };

export const packageOfFile = ({ bytes, gaps }: FileWithGaps): OfficePackage =>
  new OfficePackage(bytes, undefined, { keepBytes: true, gaps });

/** Engines read parts at once. Whoever can wait asks for the address itself. */
function readNow({ address }: Gap): Uint8Array {
  const call = new XMLHttpRequest();
  call.open('GET', address, false);
  call.withCredentials = true;
  // Where there is a document, a call that doesn't return gives text alone: one whose letters are the bytes.
  const isWorker = typeof document === 'undefined';
  if (isWorker) call.responseType = 'arraybuffer';
  else call.overrideMimeType('text/plain; charset=x-user-defined');
  call.send();
  if (call.status !== 200) throw new Error('A picture of the document can no longer be read.');
  if (isWorker) return new Uint8Array(call.response as ArrayBuffer);
  const text = call.responseText;
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}
