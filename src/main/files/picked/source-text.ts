// Reads the text files that sheets are filled from: those that a person chooses, and those that a workbook names, which
// are read only once the person agrees.
import { stat } from 'node:fs/promises';
import { dirname, isAbsolute } from 'node:path';
import { isOnShare } from '#main/files/on-share.ts';
import type { SourceText } from '#shared/channels/media/picked-files.ts';
import type { Dialogs, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { FileAccessCancelled, type FileConsent } from './file-consent.ts';
import { mailMergeSourcePath } from './mail-merge-source.ts';
import { readInsertFile } from './picked-files.ts';

const texts = { name: tr('Text Files'), extensions: ['csv', 'txt', 'tsv', 'tab', 'prn', 'asc'] };
const all = { name: tr('All Files'), extensions: ['*'] };

interface Chooser {
  readonly dialogs: Dialogs;
  readonly consent: FileConsent;
  readonly window: WindowId;
}

/** The chooser begins beside the document. Null when nothing was chosen. */
export async function chooseSourceText(
  { dialogs, consent, window }: Chooser,
  documentPath: string | null,
): Promise<SourceText | null> {
  const folder = documentPath === null ? {} : { folder: dirname(documentPath) };
  const [path] = await dialogs.open(window, { filters: [texts, all], ...folder });
  if (path === undefined) return null;
  await consent.given([path]);
  return read(path);
}

/** `target` is as the workbook has it. "missing" where no such file is, null when the person doesn't agree. */
export async function readSourceText(
  target: unknown,
  documentPath: string | null,
  consent: (path: string) => Promise<void>,
): Promise<SourceText | 'missing' | null> {
  const path = mailMergeSourcePath(target, documentPath);
  if (path === null || !isAbsolute(path)) return 'missing';
  try {
    // A file on another machine isn't even looked for before the person agrees; nobody is asked for one that isn't here.
    if (isOnShare(path)) await consent(path);
    if (!(await isFile(path))) return 'missing';
    if (!isOnShare(path)) await consent(path);
    return await read(path);
  } catch (error) {
    if (error instanceof FileAccessCancelled) return null;
    throw error;
  }
}

const isFile = (path: string) =>
  stat(path).then(
    file => file.isFile(),
    () => false,
  );

const read = async (path: string): Promise<SourceText> => ({ ...(await readInsertFile(path)), path });
