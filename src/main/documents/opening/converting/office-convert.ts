// Starts the thread on which damaged documents are repaired, text files become workbooks, workbooks text files, and old
// files new ones: the main thread never waits for it.
import type { Converted } from '#legacy/shared/old-file.ts';
import type { DocumentRepair, Repaired } from '#main/documents/opening/repair-document.ts';
import { startThread } from '#main/threads/thread-file.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { TextFile } from '#xlsx/text-files/text-into-workbook.ts';
import type { LegacyConverter } from './convert-legacy.ts';

export type ConvertRequest =
  | { readonly ask: 'repair'; readonly kind: OfficeKind; readonly bytes: Uint8Array }
  | ({ readonly ask: 'read text' } & TextFile)
  | ({ readonly ask: 'write text' } & TextRequest)
  | {
      readonly ask: 'read old';
      readonly bytes: Uint8Array;
      readonly name: string;
      readonly locale: string;
      /** Of the desktop, for the page size and language of what the old file doesn't tell. */
      readonly languageTag: string;
    };

export interface TextRequest {
  readonly bytes: Uint8Array;
  /** The text file that this goes over, whose encoding and delimiter are kept. */
  readonly before?: Uint8Array | undefined;
  /** Of a new file. */
  readonly delimiter: string;
  readonly locale: string;
  /** In UTF-8, whatever the file was. */
  readonly asUtf8?: boolean;
}

export interface WrittenText {
  readonly bytes: Uint8Array;
  /** The file's encoding lacks characters of the text. */
  readonly lossy: boolean;
  /** The workbook holds formulas, or other sheets with content. */
  readonly leavesOut: boolean;
}

export interface ConvertReply {
  readonly repair?: Repaired | undefined;
  readonly workbook?: Uint8Array;
  readonly text?: WrittenText;
  readonly converted?: Converted;
  /** Why it can't be done, for the person. */
  readonly refused?: string;
}

/** What can be read of a damaged document; nothing when nothing that opens could be. */
export const repairOffThread: DocumentRepair = async (kind, bytes) =>
  (await onThread({ ask: 'repair', kind, bytes })).repair;

/** The workbook that shows a delimited text file. */
export const readTextOffThread = async (file: TextFile): Promise<Uint8Array> =>
  (await onThread({ ask: 'read text', ...file })).workbook!;

/** The sheet in front of a workbook as delimited text. */
export const writeTextOffThread = async (request: TextRequest): Promise<WrittenText> =>
  (await onThread({ ask: 'write text', ...request })).text!;

/** Turns files of the 97-2003 formats into packages. */
export const convertOldOffThread =
  (languageTag: string, region: () => string): LegacyConverter =>
  async ({ bytes, name }) =>
    (await onThread({ ask: 'read old', bytes, name, locale: region(), languageTag })).converted!;

/** What a file may take that was made to take for ever. */
const most = { minutes: 3, megabytes: 2048 };

const tooMuch = () =>
  new UserFacingError(
    tr('The file is too large or too damaged: converting it takes too long or too much memory.'),
  );

/** Each thread serves one request. Fails when it dies over it, or takes too much. */
async function onThread(request: ConvertRequest): Promise<ConvertReply> {
  const worker = startThread(new URL('./office-convert.thread.ts', import.meta.url), {
    resourceLimits: { maxOldGenerationSizeMb: most.megabytes },
  });
  let timer: NodeJS.Timeout | undefined;
  try {
    const reply = await new Promise<ConvertReply>((answered, fail) => {
      timer = setTimeout(() => fail(tooMuch()), most.minutes * 60_000);
      worker.once('message', answered);
      worker.once('error', error =>
        fail((error as NodeJS.ErrnoException).code === 'ERR_WORKER_OUT_OF_MEMORY' ? tooMuch() : error),
      );
      worker.once('exit', code => fail(new Error(`The conversion stopped (${code}).`)));
      worker.postMessage(request);
    });
    if (reply.refused !== undefined) throw new UserFacingError(reply.refused);
    return reply;
  } finally {
    clearTimeout(timer);
    void worker.terminate();
  }
}
