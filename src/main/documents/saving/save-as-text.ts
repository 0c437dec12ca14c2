// Workbooks saved as delimited text: the person hears what such a file can't hold before it replaces anything.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import {
  type TextRequest,
  type WrittenText,
  writeTextOffThread,
} from '#main/documents/opening/converting/office-convert.ts';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { extensionOf, isDelimitedText } from '#shared/documents/file-kind.ts';
import { tr } from '#types/tr.ts';
import type { SaveTarget } from './save-target.ts';

interface TextSave {
  readonly bytes: Uint8Array;
  readonly target: SaveTarget;
  /**
   * When set, no question is put to the person; a save that would need one ends without bytes.
   */
  readonly automatic: boolean;
}

/** `workbook` when the person would rather keep everything. An automatic save never leaves anything out. */
export async function textOfWorkbook(
  desk: Desk,
  doc: DocumentRecord,
  { bytes, target: { path }, automatic }: TextSave,
): Promise<Uint8Array | 'workbook' | undefined> {
  const locale = desk.region();
  // The previous bytes go along only when a text file is saved over itself, not when the document
  // gets another path.
  const isOwn = path === doc.filePath && isDelimitedText(path);
  // Where the decimal sign is a comma, a .csv gets semicolons, elsewhere commas; other extensions
  // get tabs.
  const request: TextRequest = {
    bytes,
    ...(isOwn && { before: doc.fileBytes }),
    delimiter: extensionOf(path) === 'csv' ? delimiterIn(locale) : '\t',
    locale,
  };
  const text = await writeTextOffThread(request);
  // Has to come before both dialogs, as either of them would interrupt an automatic save.
  if (automatic && (text.lossy || text.leavesOut)) return undefined;
  // What the format leaves out is asked before the encoding, since choosing a workbook makes the
  // second question needless.
  const choice = text.leavesOut ? await askForFormat(desk, doc) : 'text';
  if (choice !== 'text') return choice;
  if (!text.lossy) return text.bytes;
  // Agreeing means that the text is written a second time; the lossy bytes of the first pass are
  // dropped. Declining gives undefined, as cancelling does.
  return (await agreesToUtf8(desk, doc)) ? (await utf8(request)).bytes : undefined;
}

/** Where numbers have a comma of their own, spreadsheets part fields by semicolons. */
const delimiterIn = (locale: string) => (punctuationOf(locale).decimal === ',' ? ';' : ',');

/**
 * Everything but the encoding is taken over, so the delimiter and the earlier bytes stay the same
 * in both passes.
 */
const utf8 = (request: TextRequest): Promise<WrittenText> => writeTextOffThread({ ...request, asUtf8: true });

async function askForFormat(desk: Desk, doc: DocumentRecord): Promise<'workbook' | 'text' | undefined> {
  const answer = await desk.dialogs.message(windowFor(desk, doc), {
    kind: 'warning',
    message: tr('A text file holds only what the sheet in front shows.'),
    detail: tr('Formulas and other sheets are lost when it is closed. A workbook keeps them.'),
    buttons: [tr('Save as Workbook'), tr('Save as Text'), tr('Cancel')],
    default: 0,
    cancel: 2,
  });
  // The order must match the buttons. Cancel is index 2, past the end of the list, and so becomes
  // undefined.
  return (['workbook', 'text'] as const)[answer];
}

async function agreesToUtf8(desk: Desk, doc: DocumentRecord): Promise<boolean> {
  const answer = await desk.dialogs.message(windowFor(desk, doc), {
    kind: 'warning',
    message: tr('The encoding of “{name}” lacks some of these characters.', { name: doc.name }),
    detail: tr('In UTF-8 the file can hold them all.'),
    buttons: [tr('Save in UTF-8'), tr('Cancel')],
    default: 0,
    cancel: 1,
  });
  return answer === 0;
}
