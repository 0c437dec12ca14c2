// View ▸ Grid and Guides.
import { Field, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { command } from '#pages/shared/commands/command.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { lengthText } from '#pages/shared/lengths.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { emuPerMillimeter } from '#types/units.ts';
import { type GridSettings, gridSettings, spacings } from './grid-settings.ts';

const pointsPerMm = 72 / 25.4;

const checks = {
  rulers: { label: tr('Rulers'), icon: 'Ruler', shortcut: 'Shift+Alt+F9' },
  gridlines: { label: tr('Gridlines'), icon: 'Grid', shortcut: 'Shift+F9' },
  guides: { label: tr('Guides'), icon: 'BorderInside', shortcut: 'Alt+F9' },
  snapToGrid: { label: tr('Snap to Grid') },
} as const;

export const gridCommands: CommandArea = view => [
  ...Object.entries(checks).map(([name, { label, ...more }]) => {
    const checked = gridSettings.state()[name as keyof typeof checks];
    const change = () => gridSettings.update({ [name]: !checked });
    return command(`view.${name}`, label, change, { checked, ...more });
  }),
  command('view.gridOptions', tr('Grid Options…'), () =>
    view.openDialog(() => <GridOptions view={view} before={gridSettings.state()} />),
  ),
];

/** New presentations have this grid from the start, also in other programs. */
function keepSpacing(view: SlidesView, spacing: number): void {
  gridSettings.update({ spacing });
  const { snapToGrid } = gridSettings.state();
  kestro()
    .request(IPC.setGridDefaults, { spacingEmu: Math.round(spacing * emuPerMillimeter), snapToGrid })
    .catch(error => view.host.showError(error));
}

function GridOptions({ view, before }: { readonly view: SlidesView; readonly before: GridSettings }) {
  const [spacing, setSpacing] = useState(before.spacing);
  return (
    <AskedDialog view={view} title={tr('Grid Options')} width={320} agree={() => keepSpacing(view, spacing)}>
      <Field label={tr('Spacing')}>
        <Select value={spacing} onChange={(_, { value }) => setSpacing(Number(value))}>
          {spacings.map(each => (
            <option key={each} value={each}>
              {lengthText(each * pointsPerMm)}
            </option>
          ))}
        </Select>
      </Field>
    </AskedDialog>
  );
}
