// Worksheets that are open in tabs of their own while their document gets other content, such as from a colleague.
import { kestro } from '#bridge/kestro.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import type { ReadyTab } from './tabs.ts';
import type { Workbench } from './workbench.ts';

/**
 * To ask before the document `holder` shows its new content. The answer closes, after that, the tabs whose worksheets
 * aren't the same any more, in all windows: their next save would bring the old numbers back over the new ones.
 */
export async function replacedWorksheets(
  workbench: Workbench,
  holder: ReadyTab,
): Promise<() => Promise<void>> {
  const { docId, name } = holder.document;
  const held = workbench.heldIn(docId);
  const elsewhere = await kestro().request(IPC.takeHeld, { docId });
  const objects = [...held.map(({ document }) => document.heldBy!.object), ...elsewhere];
  // One that can't be read counts as gone.
  const contentOf = async (object: string) => holder.view.heldContent?.(object);
  const contents = () => Promise.all(objects.map(object => contentOf(object).catch(() => undefined)));
  const before = await contents();
  return async () => {
    const now = await contents();
    const replaced = objects.filter((_, at) => {
      const [old, found] = [before[at], now[at]];
      return !old || !found || !sameBytes(old, found);
    });
    if (replaced.length === 0) return;
    const { front } = workbench.tabs.state();
    const tabs = held.filter(({ document }) => replaced.includes(document.heldBy!.object));
    for (const { id } of tabs) await workbench.close(id);
    if (tabs.some(({ id }) => id === front)) workbench.showDocument(docId);
    await kestro().request(IPC.leaveHeld, { docId, objects: replaced });
    workbench.questions.notify(
      tr('The worksheet’s tab was closed, since “{name}” holds another one now.', { name }),
    );
  };
}
