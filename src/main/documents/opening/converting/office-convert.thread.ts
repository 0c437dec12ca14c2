// A thread that does one piece of heavy work and ends: repairing a damaged document, reading or writing a text file,
// turning an old file into a new one.
import { parentPort } from 'node:worker_threads';
import { type Rescued, rescueDocument } from '#core/rescue/rescue-document.ts';
import { convertOld } from '#legacy/convert-old.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { saveDeck } from '#pptx/saving/save-deck.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { repairWorkbook } from '#xlsx/read/repair/repair-workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { formatOfText, newText, sheetIntoText } from '#xlsx/text-files/sheet-into-text.ts';
import { textIntoWorkbook } from '#xlsx/text-files/text-into-workbook.ts';
import type { ConvertReply, ConvertRequest } from './office-convert.ts';

parentPort?.once('message', async (request: ConvertRequest) => {
  const reply = await answer(request);
  const made = reply.repair?.bytes ?? reply.workbook ?? reply.text?.bytes ?? reply.converted?.bytes;
  parentPort?.postMessage(reply, made ? [made.buffer as ArrayBuffer] : []);
});

async function answer(request: ConvertRequest): Promise<ConvertReply> {
  try {
    switch (request.ask) {
      case 'repair': {
        const { kind, bytes } = request;
        if (kind === 'xlsx') return { repair: repairWorkbook(bytes) };
        const repair = rescueDocument(kind, bytes);
        return { repair: repair && kind === 'pptx' ? await withoutGaps(repair) : repair };
      }
      case 'read text': {
        const blank = createBlankWorkbook({ sheetName: sheetNameOf(request.name) });
        return { workbook: textIntoWorkbook(request, blank) };
      }
      case 'read old': {
        const { bytes, name, locale, languageTag } = request;
        // Not the person's own design: the old document has its own.
        const blank = (kind: OfficeKind) => blankDocumentBytes(kind, { languageTag });
        return { converted: convertOld({ bytes, name, locale, blank }) };
      }
      case 'write text': {
        const { bytes, before, delimiter, locale, asUtf8 } = request;
        const stored = before ? formatOfText(before) : newText(delimiter);
        const format = asUtf8 ? { ...stored, encoding: 'utf-8' as const, bom: true } : stored;
        return { text: sheetIntoText(parseXlsx(bytes), format, locale) };
      }
    }
  } catch (error) {
    if (error instanceof UserFacingError) return { refused: error.message };
    throw error;
  }
}

/** A save mends a deck only with an edit: who saves a repaired one as it is shall have a sound file, too. */
async function withoutGaps(repair: Rescued): Promise<Rescued> {
  try {
    const { bytes } = await saveDeck(repair.bytes, () => {}, { at: new Date() });
    return { ...repair, bytes };
  } catch (error) {
    console.error('[repair] a deck keeps gaps that its saves have to mend', error);
    return repair;
  }
}

/** The file's name without its extension, as far as a sheet may bear it. */
const sheetNameOf = (file: string) =>
  file
    .replace(/(?<=.)\.[^.]*$/, '')
    .replace(/[\\/?*[\]:]/g, ' ')
    .replace(/^'+|'+$/g, '')
    .trim()
    .slice(0, 31) || 'Sheet1';
