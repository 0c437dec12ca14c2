// Reads the files again from which cells were filled. A path in a workbook is only a proposal: the main process asks
// before it reads a file that the person never chose.
import { kestro } from '#bridge/kestro.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { RefreshedFile } from '#pages/sheet/worker/actions/lists/imported-texts.ts';
import type { SourceText } from '#shared/channels/media/picked-files.ts';
import { IPC } from '#shared/channels.ts';
import { failedEditText, textForPerson } from '#shared/text-for-person.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { FreshText } from '#xlsx/edit/data/imports/refresh/refresh-texts.ts';
import { fileName } from '#xlsx/edit/data/imports/text-source.ts';

/** All that could be read comes in as one step. What can't is named, and keeps nothing else from being refreshed. */
export async function refreshTexts(view: SheetRooms, which: 'here' | 'all'): Promise<void> {
  const files = await view.client.run('filesToRefresh', which);
  const hasPivots = which === 'all' ? await view.client.run('hasPivots') : view.sheet?.pivot !== undefined;
  if (files.length === 0 && hasPivots) {
    await refreshPivots(view, which);
    return;
  }
  if (files.length === 0 && view.readsFiles()) return;
  if (files.length === 0) {
    const others = which === 'all' && (await view.client.run('hasOtherSources'));
    view.host.notify(
      others
        ? tr('Only text files can be read again. Data from other sources stays as it is.')
        : tr('Nothing here comes from a text file.'),
    );
    return;
  }
  const read = new Map<string, Promise<SourceText | null>>();
  const fresh: NamedText[] = [];
  const failures: string[] = [];
  for (const { part, ...file } of files) {
    // Several ranges may come from one file.
    const known = read.get(file.path) ?? freshText(view, file);
    read.set(file.path, known);
    const text = await known;
    if (!text) continue;
    const name = fileName(text.path);
    if ('error' in text) failures.push(failureOf(name, text.error));
    else fresh.push({ name, part, bytes: text.bytes, ...(text.path !== file.path && { path: text.path }) });
  }
  failures.push(...(await bringIn(view, fresh)));
  // PivotTables come last: they may show what was just read.
  if (hasPivots) await refreshPivots(view, which);
  if (failures.length > 0) throw new UserFacingError(failures.join('\n\n'));
}

async function refreshPivots({ client, host }: SheetRooms, which: 'here' | 'all'): Promise<void> {
  await client.run('editPivot', { op: 'refresh_pivot', all: which === 'all' });
  const left = which === 'all' ? await client.run('pivotsLeftOut') : [];
  if (left.length > 0) host.notify(left.join('\n'));
}

type NamedText = FreshText & { readonly name: string };

const failureOf = (name: string, reason: string) =>
  tr('“{name}” wasn’t refreshed. {reason}', { name, reason });

/** Gives what went wrong. Where it can't be done at once, each file comes in alone, so that one doesn't stop the others. */
async function bringIn(view: SheetRooms, fresh: readonly NamedText[]): Promise<readonly string[]> {
  if (fresh.length === 0) return [];
  try {
    await view.client.run(
      'refreshTexts',
      fresh.map(({ name, ...text }) => text),
    );
    return [];
  } catch (error) {
    const [{ name }, ...others] = fresh as readonly [NamedText, ...NamedText[]];
    if (others.length === 0) return [failureOf(name, textForPerson(error, failedEditText()))];
    const failures: string[] = [];
    for (const each of fresh) failures.push(...(await bringIn(view, [each])));
    return failures;
  }
}

/** Null when the person wants to leave the cells as they are. */
async function freshText(
  view: SheetRooms,
  { path, asks }: Omit<RefreshedFile, 'part'>,
): Promise<SourceText | null> {
  const { docId } = view;
  const choose = () => kestro().request(IPC.chooseSourceText, { docId });
  if (asks) return choose();
  const text = await kestro().request(IPC.readSourceText, { docId, target: path });
  if (text !== 'missing') return text;
  const name = fileName(path);
  const answer = await view.host.ask({
    message: tr('“{name}” isn’t there any more.', { name }),
    detail: tr('The cells were filled from {path}. If the file was moved or renamed, choose it.', { path }),
    buttons: [tr('Choose File…'), tr('Cancel')],
    isExpected: true,
  });
  return answer === 0 ? choose() : null;
}
