// Commands of equations, alike in all editors.
import { type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import type { EquationEditor } from './equation-editor.ts';

/** What the commands ask of an editor. */
export interface EquationSource {
  readonly readOnly: boolean;
  readonly editor: EquationEditor;
  /** Puts a new equation at the caret; without a formula on one line, one that is still to be written. */
  insert(formula?: string): void;
}

/** `shortcut` puts in a new equation. */
export const insertEquationCommands = (shortcut?: string): CommandTable<EquationSource> =>
  commandTable(
    source => ({ source, enabled: !source.readOnly }),
    [
      {
        id: 'insert.equation',
        label: tr('Equation'),
        icon: 'MathFormula',
        ...(shortcut && { shortcut }),
        run: ({ source }, formula) => source.insert(formula),
      },
    ],
  );
