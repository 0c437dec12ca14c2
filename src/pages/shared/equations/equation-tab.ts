// The ribbon's tab while the caret is in an equation.
import type { RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { equationSigns, readyEquations, structureGalleries } from './equation-choices.ts';
import { placementCommands } from './equation-commands.ts';

/** New equations on the Insert tab. */
export const insertEquationControls: readonly RibbonControl[] = [
  large('insert.equation'),
  {
    kind: 'gallery',
    command: 'insert.readyEquation',
    choices: readyEquations,
    button: tr('Ready-Made'),
    large: true,
  },
];

/** It comes to the front for a new equation. `more` are controls that only one kind of document has. */
export const equationTab = (isNew: boolean, more: readonly RibbonControl[] = []): RibbonTab => ({
  id: 'equation',
  label: tr('Equation'),
  contextual: true,
  opens: isNew,
  groups: [
    {
      label: tr('Conversions'),
      rank: 1,
      controls: [
        large('equation.professional'),
        large('equation.linear'),
        toggle('equation.words', true),
        ...more,
        rows,
        toggle('equation.latex', true),
      ],
    },
    {
      label: tr('Symbols'),
      rank: 2,
      controls: [{ kind: 'gallery', command: 'equation.sign', choices: equationSigns, smallTiles: true }],
    },
    {
      label: tr('Structures'),
      rank: 3,
      controls: structureGalleries.map(({ label, choices }) => ({
        kind: 'gallery',
        command: 'equation.structure',
        choices,
        button: label,
      })),
    },
  ],
});

/** For documents in which equations may stand within the text. */
export const placementControl = menu(tr('Placement'), 'TextAlignCenter', placementCommands);
