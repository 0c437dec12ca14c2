// The rooms of documents with a desktop in memory and a real folder, for tests that speak as a page does.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DocumentsHost } from '#main/documents/document-rooms.ts';
import { installDocuments } from '#main/documents/install-documents.ts';
import { guardedMessages } from '#main/pages/messages/guard.ts';
import { MenuStates } from '#main/pages/messages/menu-states.ts';
import { Happened } from '#main/windows/happened.ts';
import { sendersOf } from '#main/windows/send.ts';
import { Workbench } from '#main/windows/workbench.ts';
import { IPC } from '#shared/channels.ts';
import { memoryShell } from './memory-shell.ts';

type Page = ReturnType<typeof memoryShell>['page'];

/** The page hands over its documents with this unsaved work in them. */
export function giveCopies(page: Page, work: () => Uint8Array): void {
  page.on(IPC.copyAsked, ({ requestId, docId }) =>
    page.tell(IPC.copyGiven, { requestId, copy: { docId, editGeneration: 0, bytes: work() } }),
  );
}

const entryUrl = 'kestro-app://app/workbench.html';

/** Window 1 stands open, and `page` speaks for it; `folder` is empty, and `data` the application's own. */
export function documentsRoom(options: Partial<DocumentsHost> & { readonly data?: string } = {}) {
  const root = mkdtempSync(join(tmpdir(), 'documents-'));
  const folder = mkdtempSync(join(root, 'files-'));
  const data = options.data ?? mkdtempSync(join(root, 'data-'));
  const shell = memoryShell();
  const workbench = new Workbench();
  workbench.add(1, 1);
  const pages = { isWorkbench: (window: number) => workbench.has(window), entryUrl };
  const messages = guardedMessages(shell.messages, pages, new MenuStates(() => workbench.frontId()));
  const happened = new Happened();
  const documents = installDocuments({
    happened,
    shell: {
      dialogs: shell.dialogs,
      system: shell.system,
      schemes: shell.schemes,
      clipboard: { readFileAddress: async () => '', holdsManyFiles: async () => false },
      application: { languageTag: 'en-US' },
      windows: { bringToFront: async () => {} },
    },
    messages,
    workbench,
    senders: sendersOf(messages, workbench),
    dataFolder: data,
    tabWindows: {
      async windowFor(from) {
        const other = workbench.ids().find(window => window !== from) ?? from + 1;
        if (!workbench.has(other)) workbench.add(other, workbench.freeSlot());
        return other;
      },
    },
    ...options,
  });
  return {
    ...shell,
    /** For rooms beside those of documents. */
    guarded: messages,
    documents,
    happened,
    workbench,
    folder,
    data,
    remove: () => rmSync(root, { recursive: true, force: true }),
  };
}
