// Starts the thread on which damaged workbooks are repaired and text files become workbooks, and workbooks text files:
// the main thread never waits for it.
import type { Repaired } from '#main/documents/opening/repair-workbook.ts';
import { startThread } from '#main/threads/thread-file.ts';
import { UserFacingError } from '#types/errors.ts';
import type { TextFile } from '#xlsx/text-files/text-into-workbook.ts';

export type ConvertRequest =
  | { readonly ask: 'repair'; readonly bytes: Uint8Array }
  | ({ readonly ask: 'read text' } & TextFile)
  | ({ readonly ask: 'write text' } & TextRequest);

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
  /** Why it can't be done, for the person. */
  readonly refused?: string;
}

/** How the person writes dates and numbers. */
export const regionalLocale = (): string => Intl.DateTimeFormat().resolvedOptions().locale;

/** What can be read of a damaged workbook; nothing when nothing that opens could be. */
export const repairXlsxOffThread = async (bytes: Uint8Array): Promise<Repaired | undefined> =>
  (await onThread({ ask: 'repair', bytes })).repair;

/** The workbook that shows a delimited text file. */
export const readTextOffThread = async (file: TextFile): Promise<Uint8Array> =>
  (await onThread({ ask: 'read text', ...file })).workbook!;

/** The sheet in front of a workbook as delimited text. */
export const writeTextOffThread = async (request: TextRequest): Promise<WrittenText> =>
  (await onThread({ ask: 'write text', ...request })).text!;

/** Each thread serves one request. Fails when it dies over it. */
async function onThread(request: ConvertRequest): Promise<ConvertReply> {
  const worker = startThread(new URL('./office-convert.thread.ts', import.meta.url));
  try {
    const reply = await new Promise<ConvertReply>((answered, fail) => {
      worker.once('message', answered);
      worker.once('error', fail);
      worker.once('exit', code => fail(new Error(`The conversion stopped (${code}).`)));
      worker.postMessage(request);
    });
    if (reply.refused !== undefined) throw new UserFacingError(reply.refused);
    return reply;
  } finally {
    void worker.terminate();
  }
}
