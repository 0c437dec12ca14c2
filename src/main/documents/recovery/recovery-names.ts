// How recovery files are called: after their document, so that a person finds them, and with a mark that tells
// them from anything else in the folder.
import { randomBytes } from 'node:crypto';
import { basename, extname } from 'node:path';
import { fittingName } from '#main/files/fitting-name.ts';

const mark = / \(AutoRecover [0-9a-f]{8}\)$/;

/** `extension` with its dot. */
export function autoRecoverName(name: string, extension: string): string {
  const stem = basename(name, extname(name))
    .replace(mark, '')
    .replace(/[\\/:*?"<>|]/g, '_');
  return `${fittingName(stem, 180)} (AutoRecover ${randomBytes(4).toString('hex')})${extension}`;
}

export const isRecoveryFile = (name: string): boolean => mark.test(basename(name, extname(name)));

/** The document's own name, as before the crash. */
export const recoveredName = (path: string): string =>
  basename(path, extname(path)).replace(mark, '') + extname(path);

/** The note beside a recovery file that tells which saved file the document came from. */
export const sourceNotePath = (path: string): string => `${path}.source`;

/** The note with the digest of what that file held. */
export const baseNotePath = (path: string): string => `${path}.base`;
