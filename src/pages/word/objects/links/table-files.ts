// The workbooks that linked tables come from.
import { kestro } from '#bridge/kestro.ts';
import { fileNameOf, linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { readMarkedPath } from '#core/linked-files/path-beside.ts';
import type { LinkedTable } from '#docx/edit/references/linked/linked-tables.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';

/** Whether it begins at a disk and not at the document's folder. */
export const isWholePath = (file: string) => /^(?:[a-z]:)?[\\/]/i.test(file);

/**
 * The addresses of the tables' workbooks, as charts name them, so that one file is listed once. A workbook beside the
 * document comes first where it did when the table was made, else where the other one is gone.
 */
export async function tableTargets(view: WordRooms, tables: readonly LinkedTable[]): Promise<string[]> {
  const { docId, addressedFrom } = view;
  const places = tables.map(({ file }) => {
    if (!isWholePath(file)) return { own: encodeURI(file) };
    const { path, beside } = readMarkedPath(file);
    const own = linkedFileAddress(path, addressedFrom);
    return { own, beside: encodeURI(beside ?? fileNameOf(path)), isMarked: beside !== undefined };
  });
  const isElsewhere = places.some(({ own, beside }) => beside && own !== beside);
  if (!addressedFrom || !isElsewhere) return places.map(({ own }) => own);
  const targets = places.flatMap(({ own, beside = own }) => [own, beside]);
  const states = await kestro().request(IPC.linkedFileStates, { docId, targets });
  return places.map(({ own, beside, isMarked }, at) => {
    const isThere = /^(?:open|there)$/.test(states[2 * at + 1]!);
    return beside && isThere && (isMarked || states[2 * at] === 'missing') ? beside : own;
  });
}
