// Word files of the 97-2003 formats, and of Word 6 and 95, as new documents.

import type { LeftOut } from '#legacy/shared/left-out.ts';
import { hasMacros } from '#legacy/shared/macros.ts';
import type { OldFile } from '#legacy/shared/old-file.ts';
import { damagedOldFile, protectedOldFile, tooOldFile } from '#legacy/shared/refusals.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { writeWordPackage } from '#legacy/word/write/parts/word-package.ts';
import { UserFacingError } from '#types/errors.ts';
import { isEncrypted, isWord2Document, isWord6Document } from './read/file-information.ts';
import { readText } from './read/text.ts';
import { WordDocument } from './read/word-document.ts';
import { docxFromText, wordParagraphs } from './text-only.ts';
import { textutilDocx } from './textutil.ts';

const WORD_97 = 0xa5ec;
const leastVersion = 192;

/** The stream of a file that can be converted; refuses any other with the reason. */
function checkWordDocument(streams: Streams, name: string): Uint8Array {
  const stream = streams.read('WordDocument');
  if (stream && isWord2Document(stream)) throw tooOldFile(name, 'docx', 'Word 2');
  const view = stream && stream.length >= 32 ? new DataView(stream.buffer, stream.byteOffset) : undefined;
  const isWord97 = view?.getUint16(0, true) === WORD_97 && view.getUint16(2, true) >= leastVersion;
  if (!stream || !view || !(isWord97 || isWord6Document(stream))) throw damagedOldFile(name, 'docx');
  if (isEncrypted(stream)) throw protectedOldFile(name, 'docx');
  return stream;
}

/** A file whose formatting is damaged opens with what other programs make of it, or else as plain text. */
export function convertWord(streams: Streams, file: OldFile, leftOut: LeftOut): Uint8Array {
  const stream = checkWordDocument(streams, file.name);
  if (hasMacros(streams, 'Macros')) leftOut.add('macros');
  try {
    const doc = new WordDocument(stream, streams);
    if (!doc.isFormatted) throw new Error('Nothing tells how the text looks');
    return writeWordPackage(doc, streams, file.blank('docx'), leftOut, file.converted);
  } catch (error) {
    if (error instanceof UserFacingError) throw error;
    const made = textutilDocx(file.bytes);
    if (made) return made;
    leftOut.add('formatting');
    return docxFromText(wordParagraphs(readText(stream, streams).text), file.blank('docx'));
  }
}
