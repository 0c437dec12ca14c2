// Other workbooks that a formula names while it is typed: each is looked for beside the document and among the open ones, or
// else the person chooses it.
import { kestro } from '#bridge/kestro.ts';
import { fileNameOf } from '#core/linked-files/linked-file.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { EditedText } from '#pages/sheet/worker/actions/typing.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';

export interface LinkedText {
  /** As it was typed, with the names of the files that were chosen. */
  readonly text: string;
  readonly links: NonNullable<EditedText['links']>;
}

/** Whether an entry may name other workbooks. */
export const namesBooks = (typed: string): boolean => typed.startsWith('=') && typed.includes('[');

/** Nothing when the person doesn't want one of them to be read: the entry stays open then. */
export async function withLinks(
  client: SessionClient,
  docId: string,
  typed: string,
): Promise<LinkedText | undefined> {
  let text = typed;
  const links: LinkedText['links'][number][] = [];
  for (const { file, isLinked } of await client.run('filesToRead', typed)) {
    const target = isLinked ? file : encodeURI(file);
    let content = await kestro().request(IPC.readLinkedFile, { docId, target });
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
    if (isMissing) text = renamedFile(text, fileNameOf(file), name);
    links.push({ address, bytes });
  }
  return { text, links };
}

/** The folder that was typed before the old name goes. */
function renamedFile(text: string, old: string, name: string): string {
  const inPrefix = new RegExp(
    `('?)[^'"=,;(!]*\\[${old.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}\\]([^'!]*)'?!`,
    'gi',
  );
  return text.replace(inPrefix, (_, __, sheet: string) => `'[${name.replaceAll("'", "''")}]${sheet}'!`);
}
