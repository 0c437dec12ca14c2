// Tells the main process what the person sees in this window, when the agent asks for it.
import { kestro } from '#bridge/kestro.ts';
import type { SeenDocument } from '#shared/agent/user-view.ts';
import { IPC } from '#shared/channels.ts';
import { isUnsaved } from './tabs.ts';
import type { Workbench } from './workbench.ts';

/**
 * Replies carry the `requestId` of their request. Where reading the view's place fails, the list
 * is empty, so the main process still gets an answer.
 */
export function tellUserView(workbench: Workbench): void {
  const bridge = kestro();
  bridge.on(IPC.userViewRequest, async ({ requestId }) => {
    const documents = await seenDocuments(workbench).catch(() => []);
    bridge.message(IPC.userViewReply, { requestId, documents });
  });
}

async function seenDocuments(workbench: Workbench): Promise<readonly SeenDocument[]> {
  const tab = workbench.front();
  // Settings and the Start screen have no tab, and a loading, sleeping or failed one has no view:
  // all of them give an empty list.
  if (tab?.phase !== 'ready') return [];
  const { name, kind, filePath, view } = tab;
  const position = await view.place?.();
  return [{ name, kind, filePath, focused: true, dirty: isUnsaved(tab), ...(position && { position }) }];
}
