// How the ribbon's controls run their commands.
import { createContext, useContext } from 'react';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';

/** Called when somebody chose a command: the panel that holds the control closes. */
export const CommandChosen = createContext(() => {});

export function useRun(): (id: string, value?: string) => void {
  const workbench = useWorkbench();
  const chosen = useContext(CommandChosen);
  return (id, value) => {
    chosen();
    workbench.runCommand(id, value);
  };
}
