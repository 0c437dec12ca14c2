// What the person chooses for the next prints, beside the preview. The sheets' own setup stays as it is.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { usualPapers } from '#xlsx/print/paper-sizes.ts';
import type { PrintSettings } from '#xlsx/print/print-settings.ts';
import { marginPresets } from './margin-presets.ts';
import { openPageSetupOfPreview } from './page-setup.ts';

/**
 * Offers the print settings as drop-down fields and hands each change on at once. Every table
 * below pairs an id and a label with the value that goes into `PrintSettings`, where `undefined`
 * leaves the matter to the sheet. `PrintSettingsFields` turns the current values into ids for the
 * fields and a chosen id back into a whole new settings object. `ChosenPrintSettings` keeps that
 * object for display, stores it in the view and then has the pages laid out.
 */
type Chosen<Value> = readonly (readonly [id: string, label: string, value: Value | undefined])[];

const asSheets = tr('Sheet’s own setting');

const papers: Chosen<number> = [
  ['', asSheets, undefined],
  ...usualPapers.map(([size, name]) => [String(size), name, size] as const),
];
const orientations: Chosen<boolean> = [
  ['', asSheets, undefined],
  ['portrait', tr('Portrait'), false],
  ['landscape', tr('Landscape'), true],
];
const margins: Chosen<PrintSettings['margins']> = [
  ['', asSheets, undefined],
  ...marginPresets.map(({ id, label, margins: inches }) => [id, label, inches] as const),
];
/**
 * `null` is a choice of its own, no scaling, while `undefined` keeps what the sheet says, so the
 * two must not be merged. A 0 leaves that direction free: width 1 with height 0 holds all columns
 * on one page and lets the rows run on.
 */
const fits: Chosen<PrintSettings['fit']> = [
  ['', asSheets, undefined],
  ['none', tr('No scaling'), null],
  ['page', tr('Fit sheet on one page'), { width: 1, height: 1 }],
  ['columns', tr('Fit all columns on one page'), { width: 1, height: 0 }],
  ['rows', tr('Fit all rows on one page'), { width: 0, height: 1 }],
];
const whats: readonly (readonly [PrintSettings['what'], string])[] = [
  ['activeSheets', tr('Active sheets')],
  ['entireWorkbook', tr('Entire workbook')],
  ['selection', tr('Selection')],
];

function PrintSettingsFields({
  settings,
  change,
}: {
  readonly settings: PrintSettings;
  readonly change: (settings: PrintSettings) => void;
}) {
  const choice = <Value,>(
    label: string,
    choices: Chosen<Value>,
    chosen: Value | undefined,
    set: (value: Value | undefined) => PrintSettings,
  ) => {
    // Margins and fits are objects, so they are compared by content, not identity: `{ width: 1,
    // height: 0 }` finds 'columns'. The text depends on the order of the keys, which has to be the
    // same in the tables and in the settings. `undefined` matches the first row; a value that no
    // row has shows as '' too.
    const same = choices.find(([, , value]) => JSON.stringify(value) === JSON.stringify(chosen));
    return (
      <ChoiceField
        label={label}
        choices={choices.map(([id, name]) => [id, name] as const)}
        value={same?.[0] ?? ''}
        choose={chosenId => change(set(choices.find(([id]) => id === chosenId)?.[2]))}
      />
    );
  };
  return (
    <div className="print-settings">
      <ChoiceField
        label={tr('Print')}
        choices={whats}
        value={settings.what}
        choose={what => change({ ...settings, what })}
      />
      {choice(tr('Paper'), papers, settings.paperSize, paperSize => ({ ...settings, paperSize }))}
      {choice(tr('Orientation'), orientations, settings.landscape, landscape => ({ ...settings, landscape }))}
      {choice(tr('Margins'), margins, settings.margins, chosen => ({ ...settings, margins: chosen }))}
      {choice(tr('Scaling'), fits, settings.fit, fit => ({ ...settings, fit }))}
    </div>
  );
}

/** The same in the dialogs of Print and Export: `changed` lays the pages out anew. */
export function ChosenPrintSettings({
  view,
  changed,
}: {
  readonly view: SheetEditor;
  readonly changed: () => void;
}) {
  const [settings, setSettings] = useState(view.printSettings);
  // The view has to hold the new settings before `changed` runs, since that lays out the pages.
  // The state here only redraws the fields.
  const change = (next: PrintSettings) => {
    setSettings(next);
    view.setPrintSettings(next);
    changed();
  };
  const front = view.sheet?.tabs.find(({ id }) => id === view.sheet?.front);
  return (
    <>
      <PrintSettingsFields settings={settings} change={change} />
      {front?.kind !== 'macro' && front?.kind !== 'dialog' && (
        <Button onClick={() => view.do(openPageSetupOfPreview(view))}>{tr('Page Setup…')}</Button>
      )}
    </>
  );
}
