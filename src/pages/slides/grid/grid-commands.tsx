// View ▸ Grid and Guides.
import { Field, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { lengthText } from '#pages/shared/settings/lengths.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { emuPerMillimeter } from '#types/units.ts';
import { setGuides } from './drag-guide.ts';
import { type GridSettings, gridOf, gridSettings, spacings, unitsPerMm } from './grid-settings.ts';
import { guidesSeen } from './guides.ts';

/**
 * An inch has 72 points and 25.4 millimeters, so 10 mm are about 28.3 points.
 */
const pointsPerMm = 72 / 25.4;

/**
 * The first entry is both the key in the settings and the end of the command's id, so renaming one
 * changes the other.
 */
const checks = [
  ['rulers', tr('Rulers'), 'Ruler', 'Shift+Alt+F9'],
  ['gridlines', tr('Gridlines'), 'Grid', 'Shift+F9'],
  ['guides', tr('Guides'), 'BorderInside', 'Alt+F9'],
  ['snapToGrid', tr('Snap to Grid'), undefined, undefined],
] as const;

function openGridOptions(view: SlideRooms): void {
  const before = gridOf(view.deck);
  view.openDialog(() => <GridOptions view={view} before={before} />);
}

/**
 * Settings are read through `gridOf`, so the check marks show the presentation's own grid where it
 * has one.
 */
export const gridCommands = commandTable(
  (view: SlideRooms) => ({ view, settings: gridOf(view.deck) }),
  [
    ...checks.map(
      ([name, label, icon, shortcut]): CommandRow<{
        readonly view: SlideRooms;
        readonly settings: GridSettings;
      }> => ({
        id: `view.${name}`,
        label,
        icon,
        shortcut,
        now: ({ settings }) => ({ checked: settings[name] }),
        // Snapping can be set by the presentation, which wins over the window's setting, so it is
        // written to both. The other three belong to the window alone.
        run: ({ view, settings }) =>
          name === 'snapToGrid'
            ? keepGrid(view, { ...settings, snapToGrid: !settings.snapToGrid }, label)
            : gridSettings.update({ [name]: !settings[name] }),
      }),
    ),
    { id: 'view.gridOptions', label: tr('Grid Options…'), run: ({ view }) => openGridOptions(view) },
  ],
);

/** They begin beside the middle, where they can be told from the guides that stand there. */
const addGuide = (view: SlideRooms, along: 'x' | 'y') => {
  const { width, height } = view.deck.dimensions;
  // On a slide 960 points wide, an upright guide starts at 480 + 28.3 = 508.3.
  const at = (along === 'x' ? width : height) / 2 + 10 * unitsPerMm;
  gridSettings.update({ guides: true });
  // The own guides include the two middle ones a presentation without any is shown with, so the
  // first added guide stores three.
  return setGuides(view, [...guidesSeen(view).own, { along, at }]);
};

export const guideCommands = commandTable(
  (view: SlideRooms) => ({ view, enabled: !view.readOnly }),
  [
    {
      id: 'guide.vertical',
      label: tr('Add Vertical Guide'),
      run: ({ view }) => addGuide(view, 'x'),
    },
    {
      id: 'guide.horizontal',
      label: tr('Add Horizontal Guide'),
      run: ({ view }) => addGuide(view, 'y'),
    },
    {
      id: 'guide.clear',
      label: tr('Remove All Guides'),
      // An empty list also turns the showing of guides off.
      run: ({ view }) => setGuides(view, []),
    },
  ],
);

/** New presentations have this grid from the start, and this one has it in other programs, too. */
function keepGrid(view: SlideRooms, { spacing, snapToGrid }: GridSettings, name: string): void {
  gridSettings.update({ spacing, snapToGrid });
  // Files count in whole EMU, 36,000 to the millimeter: a spacing of 5 mm becomes 180,000.
  const spacingEmu = Math.round(spacing * emuPerMillimeter);
  // Not awaited: a failure is shown, but the presentation is still edited.
  kestro()
    .request(IPC.setGridDefaults, { spacingEmu, snapToGrid })
    .catch(error => view.host.showError(error));
  // A presentation that is read-only stays as it is, though the window's settings and the defaults
  // have changed by now.
  if (view.readOnly) return;
  const gridSpacing = { cx: spacingEmu, cy: spacingEmu };
  void view.edit([{ type: 'presentation.viewState', slideIndex: 0, gridSpacing, snapToGrid }], { name });
}

function GridOptions({ view, before }: { readonly view: SlideRooms; readonly before: GridSettings }) {
  const [spacing, setSpacing] = useState(before.spacing);
  const title = tr('Grid Options');
  const shown = (millimeters: number) => lengthText(millimeters * pointsPerMm);
  // Compared as shown, so no label appears twice. The current spacing stays in the list with its
  // exact number, and agreeing without a choice doesn't round it.
  const others = spacings().filter(each => shown(each) !== shown(before.spacing));
  const offered = [...others, before.spacing].sort((one, other) => one - other);
  return (
    <AskedDialog
      view={view}
      title={title}
      width={320}
      agree={() => keepGrid(view, { ...before, spacing }, title)}
    >
      <Field label={tr('Spacing')}>
        <Select value={spacing} onChange={(_, { value }) => setSpacing(Number(value))}>
          {offered.map(each => (
            <option key={each} value={each}>
              {shown(each)}
            </option>
          ))}
        </Select>
      </Field>
    </AskedDialog>
  );
}
