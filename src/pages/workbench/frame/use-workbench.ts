// What every part of the frame shares: the window's documents, and all that can be done now.
import { createContext, useContext, useMemo } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { DocumentView, DocumentViewState } from '#pages/shared/document-view.ts';
import { useStore } from '#pages/shared/store.ts';
import { ribbonFolded } from '#pages/workbench/ribbon/folding.ts';
import { autoSaves } from '#pages/workbench/state/auto-save.ts';
import { chatSide } from '#pages/workbench/state/chat-side.ts';
import { frontTab } from '#pages/workbench/state/tabs.ts';
import { allCommands } from '#pages/workbench/state/window-commands.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';

const WorkbenchContext = createContext<Workbench | undefined>(undefined);
export const WorkbenchProvider = WorkbenchContext.Provider;

export function useWorkbench(): Workbench {
  const workbench = useContext(WorkbenchContext);
  if (!workbench) throw new Error('The frame stands outside its workbench.');
  return workbench;
}

const noView: Pick<DocumentView, 'subscribe'> & { state(): undefined } = {
  state: () => undefined,
  subscribe: () => () => {},
};

/** What the document in front shows, or nothing on the Start screen. */
export function useFrontView(): DocumentViewState | undefined {
  const tab = frontTab(useStore(useWorkbench().tabs));
  return useStore<DocumentViewState | undefined>(tab?.phase === 'ready' ? tab.view : noView);
}

export function useCommands(): ReadonlyMap<string, Command> {
  const workbench = useWorkbench();
  const tabs = useStore(workbench.tabs);
  const view = useFrontView();
  const appearance = useStore(workbench.appearance);
  const folded = useStore(ribbonFolded);
  const chat = useStore(chatSide);
  const autoSaved = useStore(autoSaves);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the commands also tell of the appearance and the ribbon
  return useMemo(
    () => allCommands(workbench, view),
    [workbench, tabs, view, appearance, folded, chat, autoSaved],
  );
}
