// Asks how the first cells of a selection go on.

import { Field, Input, Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { region } from '#pages/shared/settings/settings.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';
import type { SeriesKind } from '#xlsx/edit/data/series/series.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';

export function openSeriesDialog(view: SheetRooms): void {
  // Guesses the direction from the shape of the selection: 1 row by 5 columns goes along the row,
  // while a square, or no selection at all, goes down. It is only the first choice and can be
  // changed.
  const selected = view.sheet?.selected;
  view.openDialog(() => <SeriesDialog view={view} down={!selected || selected.rows >= selected.columns} />);
}

/**
 * The ids are sent to the client as the `kind` of the series, and the labels are only for show.
 */
const kinds: readonly (readonly [SeriesKind, string])[] = [
  ['linear', tr('Linear')],
  ['growth', tr('Growth')],
  ['day', tr('Days')],
  ['weekday', tr('Weekdays')],
  ['month', tr('Months')],
  ['year', tr('Years')],
];

/** Numbers and dates as the person writes them. */
function typedNumber(text: string): number | undefined {
  // The text is read like an entry in a cell, by the rules of the region. Anything that isn't a
  // plain number value, such as words, gives undefined. Zero is a valid number, so callers must
  // compare with undefined and not test for truth.
  const read = parseCellInput(text, false, region());
  return read.kind === 'value' && typeof read.value === 'number' ? read.value : undefined;
}

function SeriesDialog({ view, down: first }: { readonly view: SheetRooms; readonly down: boolean }) {
  const [down, setDown] = useState(first);
  const [kind, setKind] = useState<SeriesKind>('linear');
  // Step and stop are kept as typed and read again on each render, so a half-written number stays
  // in its field as it is.
  const [stepText, setStep] = useState('1');
  const [stopText, setStop] = useState('');
  const step = typedNumber(stepText);
  const stop = typedNumber(stopText);
  // A step is required, but the stop may be blank. A stop with text that can't be read blocks the
  // dialog and isn't taken for "no stop". Because `valid` demands a step, `step!` holds when the
  // dialog is agreed to, and a blank stop is left out of the edit altogether.
  return (
    <AskedDialog
      view={view}
      title={tr('Series')}
      valid={step !== undefined && (stopText.trim() === '' || stop !== undefined)}
      agree={() =>
        view.client.edit({ op: 'fill_series', kind, down, step: step!, ...(stop !== undefined && { stop }) })
      }
    >
      <div className="asked-columns">
        <Field label={tr('Series in')}>
          <RadioGroup
            value={down ? 'columns' : 'rows'}
            onChange={(_, { value }) => setDown(value === 'columns')}
          >
            <Radio value="rows" label={tr('Rows')} />
            <Radio value="columns" label={tr('Columns')} />
          </RadioGroup>
        </Field>
        <Field label={tr('Type')}>
          <RadioGroup value={kind} onChange={(_, { value }) => setKind(value as SeriesKind)}>
            {kinds.map(([id, label]) => (
              <Radio key={id} value={id} label={label} />
            ))}
          </RadioGroup>
        </Field>
      </div>
      <div className="asked-columns">
        <Field label={tr('Step value')}>
          <Input value={stepText} onChange={(_, { value }) => setStep(value)} />
        </Field>
        <Field label={tr('Stop value')}>
          <Input value={stopText} onChange={(_, { value }) => setStop(value)} />
        </Field>
      </div>
    </AskedDialog>
  );
}
