// Worksheets that are open in tabs of their own while their document gets other content, such as from a colleague.
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { tr } from '#types/tr.ts';
import type { ReadyTab } from './tabs.ts';
import type { Workbench } from './workbench.ts';

/**
 * To ask before the document `holder` shows its new content. The answer closes, after that, the tabs whose worksheets
 * aren't the same any more: their next save would bring the old numbers back over the new ones.
 */
export async function replacedWorksheets(
  workbench: Workbench,
  holder: ReadyTab,
): Promise<() => Promise<void>> {
  const { docId, name } = holder.document;
  const held = workbench.heldIn(docId);
  // One that can't be read counts as gone.
  const contentOf = async ({ document }: ReadyTab) => holder.view.heldContent?.(document.heldBy!.object);
  const contents = () => Promise.all(held.map(tab => contentOf(tab).catch(() => undefined)));
  const before = await contents();
  return async () => {
    const now = await contents();
    const replaced = held.filter((_, at) => {
      const [old, found] = [before[at], now[at]];
      return !old || !found || !sameBytes(old, found);
    });
    if (replaced.length === 0) return;
    const { front } = workbench.tabs.state();
    for (const { id } of replaced) await workbench.close(id);
    if (replaced.some(({ id }) => id === front)) workbench.showDocument(docId);
    workbench.questions.notify(
      tr('The worksheet’s tab was closed, since “{name}” holds another one now.', { name }),
    );
  };
}
