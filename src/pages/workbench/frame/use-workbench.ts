// What every part of the frame shares: the window's documents, and all that can be done now.
import { createContext, useContext, useRef, useSyncExternalStore } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { DocumentView, DocumentViewState } from '#pages/shared/document-view.ts';
import { useStore } from '#pages/shared/store.ts';
import type { CommandsNow } from '#pages/workbench/state/commands-now.ts';
import { type DocumentTab, frontTab } from '#pages/workbench/state/tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';

interface Shared {
  readonly workbench: Workbench;
  readonly commands: CommandsNow;
}

const SharedContext = createContext<Shared | undefined>(undefined);
export const WorkbenchProvider = SharedContext.Provider;

function useShared(): Shared {
  const shared = useContext(SharedContext);
  if (!shared) throw new Error('The frame stands outside its workbench.');
  return shared;
}

export const useWorkbench = (): Workbench => useShared().workbench;

const noView: Pick<DocumentView, 'subscribe'> & { state(): undefined } = {
  state: () => undefined,
  subscribe: () => () => {},
};

/** What the document in front shows, or nothing on the Start screen. */
export function useFrontView(): DocumentViewState | undefined {
  const tab = useFrontTab();
  return useStore<DocumentViewState | undefined>(tab?.phase === 'ready' ? tab.view : noView);
}

export const useFrontTab = (): DocumentTab | undefined => frontTab(useStore(useWorkbench().tabs));

export const useCommands = (): ReadonlyMap<string, Command> => useStore(useShared().commands);

/** The commands as they are when somebody asks, for what is done later. */
export const useLaterCommands = (): CommandsNow['state'] => useShared().commands.state;

/**
 * The commands that a control shows, without those that aren't there. It is drawn anew only when one of them looks different,
 * so run them by their ids: what these records do may be out of date.
 */
export function useShownCommands(ids: readonly string[]): readonly Command[] {
  const { commands } = useShared();
  const shown = useRef<readonly Command[]>([]);
  return useSyncExternalStore(commands.subscribe, () => {
    const all = commands.state();
    const now = ids.flatMap(id => all.get(id) ?? []);
    const isSame =
      now.length === shown.current.length && now.every((each, at) => looksLike(each, shown.current[at]!));
    if (!isSame) shown.current = now;
    return shown.current;
  });
}

const look = ['id', 'label', 'icon', 'shortcut', 'enabled', 'checked', 'value', 'absent'] as const;
const looksLike = (one: Command, other: Command): boolean => look.every(key => one[key] === other[key]);
