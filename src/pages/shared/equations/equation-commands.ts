// Commands of equations, alike in all editors.
import type { MathInput } from '#math/edit/apply-edit.ts';
import { always, type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import { readyEquations } from './equation-choices.ts';
import type { EquationEditor } from './equation-editor.ts';
import { chooseSyntax, mathSyntax } from './equation-syntax.ts';

/** How an equation stands in the text: on a line of its own, and where on that. */
export type EquationPlacement = 'inline' | 'left' | 'center' | 'right';

/** What the commands ask of an editor. */
export interface EquationSource {
  readonly readOnly: boolean;
  /** The caret is in a text that can't hold equations. */
  readonly isPlainText?: boolean;
  readonly editor: EquationEditor;
  /** Puts a new equation at the caret; without a formula on one line, one that is still to be written. */
  insert(formula?: string): void;
  write(input: MathInput): void;
  /** Nothing where equations always stand alone. */
  readonly placement?: EquationPlacement | undefined;
  place?(placement: EquationPlacement): void;
  /** After the person chose how to type. */
  changed(): void;
}

/** `shortcut` puts in a new equation. */
export const insertEquationCommands = (shortcut?: string): CommandTable<EquationSource> =>
  commandTable(
    source => ({ source, enabled: !source.readOnly && !source.isPlainText }),
    [
      {
        id: 'insert.equation',
        label: tr('Equation'),
        icon: 'MathFormula',
        ...(shortcut && { shortcut }),
        run: ({ source }) => source.insert(),
      },
      {
        id: 'insert.readyEquation',
        label: tr('Ready-Made Equations'),
        icon: 'MathFormatProfessional',
        run: ({ source }, formula = readyEquations[0]!.value) => source.insert(formula),
      },
    ],
  );

const placements: readonly (readonly [EquationPlacement, label: string, icon: string])[] = [
  ['inline', tr('Within the Text'), 'TextWrap'],
  ['left', tr('Own Line, Left'), 'TextAlignLeft'],
  ['center', tr('Own Line, Centered'), 'TextAlignCenter'],
  ['right', tr('Own Line, Right'), 'TextAlignRight'],
];

export const placementCommands = placements.map(([placement]) => `equation.${placement}`);

const offered = ['professional', 'linear', 'words', 'inline', 'center'].map(name => `equation.${name}`);

/** They mean something while the caret is in an equation. */
export const openEquationCommands: CommandTable<EquationSource> = commandTable(
  (source: EquationSource) => (source.editor.isOpen ? { source, enabled: !source.readOnly } : undefined),
  [
    {
      id: 'equation.structure',
      label: tr('Structures'),
      run: ({ source }, formula) => (formula ? source.write({ insert: formula }) : undefined),
    },
    {
      id: 'equation.sign',
      label: tr('Signs'),
      icon: 'Symbols',
      run: ({ source }, sign) => (sign ? source.write({ insert: `\\${sign}` }) : undefined),
    },
    {
      id: 'equation.professional',
      label: tr('Professional'),
      icon: 'MathFormatProfessional',
      run: ({ source }) => source.write({ form: 'professional' }),
    },
    {
      id: 'equation.linear',
      label: tr('Linear'),
      icon: 'MathFormatLinear',
      run: ({ source }) => source.write({ form: 'linear' }),
    },
    {
      id: 'equation.latex',
      label: tr('Type as LaTeX'),
      now: () => ({ ...always(), checked: mathSyntax() === 'latex' }),
      run: ({ source }) => {
        chooseSyntax(mathSyntax() === 'latex' ? 'linear' : 'latex');
        source.changed();
      },
    },
    {
      id: 'equation.words',
      label: tr('Normal Text'),
      icon: 'TextT',
      now: ({ source }) => ({ checked: source.editor.isInWords }),
      run: ({ source }) => source.write({ words: !source.editor.isInWords }),
    },
    ...placements.map(([placement, label, icon]) => ({
      id: `equation.${placement}`,
      label,
      icon,
      now: ({ source }: { readonly source: EquationSource }) => ({
        checked: source.placement === placement,
        absent: source.placement === undefined,
      }),
      run: ({ source }: { readonly source: EquationSource }) => source.place?.(placement),
    })),
  ],
  { menus: { text: offered, object: offered } },
);
