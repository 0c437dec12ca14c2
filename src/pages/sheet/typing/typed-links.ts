// Other workbooks that a formula names while it is typed: each is looked for beside the document and among the open ones, or
// else the person chooses it.
import { kestro } from '#bridge/kestro.ts';
import type { FileToRead } from '#pages/sheet/formulas/links/link-actions.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { type RenamedFile, renamedFile } from './renamed-file.ts';

export interface LinkedText {
  /** As it was typed, with the names of the files that were chosen. */
  readonly text: string;
  readonly links: readonly ReadLink[];
}

/** Whether an entry may name other workbooks. */
export const namesBooks = (typed: string): boolean =>
  typed.startsWith('=') && /\[|\.(?:xl\w{1,2}|ods)'?!/i.test(typed);

/** Nothing when the person doesn't want one of them to be read: the entry stays open then. */
export async function withLinks(
  client: SessionClient,
  docId: string,
  typed: string,
): Promise<LinkedText | undefined> {
  const read = namesBooks(typed) && (await readBooks(docId, await client.run('filesToRead', typed)));
  if (read === undefined) return undefined;
  return read
    ? { text: read.renamed.reduce(renamedFile, typed), links: read.links }
    : { text: typed, links: [] };
}

interface ReadBooks {
  readonly links: readonly ReadLink[];
  readonly renamed: readonly RenamedFile[];
}

/** Nothing when the person doesn't want one of them to be read. */
export async function readBooks(docId: string, files: readonly FileToRead[]): Promise<ReadBooks | undefined> {
  const links: ReadLink[] = [];
  const renamed: RenamedFile[] = [];
  for (const { file, isLinked } of files) {
    const target = isLinked ? file : encodeURI(file);
    let content = await kestro().request(IPC.readLinkedFile, { docId, target, isTyped: !isLinked });
    if (isLinked) {
      // Without its source, the formula says that it doesn't know the cells.
      if (content && 'bytes' in content) links.push({ address: file, bytes: content.bytes });
      continue;
    }
    const isMissing = content !== null && 'error' in content;
    if (isMissing) content = await kestro().request(IPC.chooseLinkedFile, { docId });
    if (!content) return undefined;
    if ('error' in content) throw new UserFacingError(content.error);
    const { address, bytes, name } = content;
    if (isMissing) renamed.push([file, name]);
    links.push({ address, bytes });
  }
  return { links, renamed };
}
