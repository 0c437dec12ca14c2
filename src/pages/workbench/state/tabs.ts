// The documents of a window, each a tab.
import type { DocumentView } from '#pages/shared/document-view.ts';
import type { DocumentKind, OpenedDocument } from '#shared/documents/documents.ts';

/** What lies over a document until the person deals with it. */
export type DocumentBar =
  | 'linked'
  | 'conflict'
  | 'replaced'
  | 'deleted'
  | 'unreadable'
  | 'damaged'
  | 'converted'
  | 'bounded'
  | 'save-waits'
  | 'unkept';

interface TabBase {
  readonly id: string;
  readonly name: string;
  readonly kind: DocumentKind;
  readonly filePath: string | null;
}

export type DocumentTab = TabBase &
  (
    | /** Kept from the last launch and not shown since. */ { readonly phase: 'asleep' }
    | {
        readonly phase: 'loading';
        readonly stage?: string;
        /** Once the main process has read the document. */
        readonly docId?: string;
      }
    | {
        readonly phase: 'failed';
        readonly error: string;
        /** What the file held before can be opened. */
        readonly hasVersions?: boolean;
      }
    | /** Opened, but no editor shows this kind. */ {
        readonly phase: 'unshown';
        readonly document: OpenedDocument;
      }
    | {
        readonly phase: 'ready';
        readonly document: OpenedDocument;
        readonly view: DocumentView;
        readonly bars: readonly DocumentBar[];
        /** The agent changed the file that is in conflict. */
        readonly agentChanged?: boolean;
        /** AutoSave failed: the file lacks the last changes. */
        readonly behind?: boolean;
        /** Why there are no recovery copies. */
        readonly unkept?: string;
        /** On its way to another window: it takes no more edits here. */
        readonly leaving?: boolean;
        /** Has no file, but a template holds what it was after this edit. */
        readonly inTemplate?: number;
      }
  );

export type ReadyTab = Extract<DocumentTab, { phase: 'ready' }>;

export type ShownDocument = Pick<ReadyTab, 'document' | 'view' | 'inTemplate'>;

/** Also work that came with the document: from another window, or from before a crash. */
export function isUnsaved({ document, view, inTemplate }: ShownDocument): boolean {
  const { editGeneration, unsaved } = view.state();
  return (document.dirty || unsaved) && editGeneration !== inTemplate;
}

/** The id of the document that a tab shows, or is about to. */
export function documentIn(tab: DocumentTab): string | undefined {
  if (tab.phase === 'loading') return tab.docId;
  return tab.phase === 'ready' || tab.phase === 'unshown' ? tab.document.docId : undefined;
}

/** Stands in front like a tab, without being one. */
export const settingsPage = 'settings';

export interface TabsState {
  readonly tabs: readonly DocumentTab[];
  /** The tab in front; `null` is the Start screen, `settingsPage` the Settings. */
  readonly front: string | null;
}

export function frontTab({ tabs, front }: TabsState): DocumentTab | undefined {
  return tabs.find(({ id }) => id === front);
}

/** Without the tab; the one beside it comes to the front where the closed one was. */
export function withoutTab(state: TabsState, id: string): TabsState {
  const at = state.tabs.findIndex(tab => tab.id === id);
  const tabs = state.tabs.filter(tab => tab.id !== id);
  const neighbor = tabs[Math.min(at, tabs.length - 1)]?.id ?? null;
  return { tabs, front: state.front === id ? neighbor : state.front };
}

/** The tab dragged to the place of another one. */
export function withTabMoved(state: TabsState, id: string, to: number): TabsState {
  const moved = state.tabs.find(tab => tab.id === id);
  if (!moved) return state;
  return { ...state, tabs: state.tabs.filter(tab => tab !== moved).toSpliced(to, 0, moved) };
}
