// Where a chart's series come from: the whole range, or each series by itself.
import { Button, Checkbox, Field, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { areaText } from '#charts/data/area.ts';
import { rangeOfSources } from '#charts/data/data-range.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { OpeningView } from '#pages/shared/dialogs/forms/open-form.ts';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';

/**
 * Lets the person change where a chart's series come from, and sends what was changed as one edit.
 * The host's sources are read before the dialog opens; a host without them gives an empty list.
 * `SelectData` then keeps drafts of the range, the series and the display settings in its own
 * state, so nothing reaches the chart before the dialog is agreed to. The buttons and inputs
 * change only these drafts, with `chosen` telling which series they work on.
 */
export async function openSelectData(view: OpeningView, editor: ChartEditor): Promise<void> {
  const sources = (await editor.host.sources?.()) ?? [];
  view.openDialog(() => <SelectData view={view} editor={editor} stored={sources} />);
}

/** Cells that were pointed at are written as a reference. */
const asReference = (text: string) => (text.startsWith('=') ? text : `=${text}`);

function SelectData({
  view,
  editor,
  stored,
}: {
  readonly view: OpeningView;
  readonly editor: ChartEditor;
  readonly stored: readonly SeriesSource[];
}) {
  const whole = rangeOfSources(stored);
  // Stays empty when the series don't form one range. It is also the mark against which `agree`
  // tells whether the range was changed.
  const first = whole ? `=${areaText(whole)}` : '';
  const [range, setRange] = useState(first);
  // `agree` compares this with `stored` by identity, so every change has to set a new array and
  // never write into the old one.
  const [sources, setSources] = useState(stored);
  const [chosen, setChosen] = useState(0);
  // Empty means that the person chose nothing, and the setting is then left out of the edit.
  const [blanks, setBlanks] = useState('');
  // Undefined until the box is clicked. It is shown as mixed meanwhile, and the edit doesn't
  // mention hidden cells.
  const [hidden, setHidden] = useState<boolean>();
  const current = sources[chosen];
  const put = (change: Partial<SeriesSource>) =>
    setSources(sources.map((source, at) => (at === chosen ? { ...source, ...change } : source)));
  // The inner `splice` is an argument, so it takes the series out before the outer one puts it
  // back. With A, B, C and the first chosen, moving by 1 leaves B, C and inserts A at 1: B, A, C.
  // The buttons are disabled at both ends, which keeps the target within the list.
  const move = (by: number) => {
    const next = [...sources];
    next.splice(chosen + by, 0, ...next.splice(chosen, 1));
    setSources(next);
    setChosen(chosen + by);
  };
  // A new range that isn't empty wins over changes to single series, which are then not sent.
  // Otherwise the series go along only if their array was replaced. Spreading `false` or an empty
  // string adds no key, so untouched settings are absent from the edit.
  const agree = () => {
    const edit: ChartEdit = {
      ...(range !== first && range !== '' ? { range } : sources !== stored && { series: sources }),
      ...(blanks && { blanks: blanks as NonNullable<ChartEdit['blanks']> }),
      ...(hidden !== undefined && { showsHidden: hidden }),
    };
    // Agreeing without a change leaves the host alone.
    if (Object.keys(edit).length > 0) editor.host.edit(tr('Select Data'), edit);
  };
  // A series that was just added has empty values and makes this false until they are filled in,
  // as long as the range is as it was.
  const isValid = range !== first || sources.every(({ values }) => values.trim() !== '');
  return (
    <AskedDialog view={view} title={tr('Select Data')} width={560} valid={isValid} agree={agree}>
      <Field label={tr('Chart data range')}>
        <RangeInput value={range} set={setRange} written={asReference} autoFocus />
      </Field>
      <Field label={tr('Series')}>
        <select
          className="chart-series-list"
          size={6}
          value={chosen}
          onChange={({ currentTarget }) => setChosen(Number(currentTarget.value))}
        >
          {sources.map((source, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a series has no other identity
            <option key={at} value={at}>
              {nameOf(editor, source, at)}
            </option>
          ))}
        </select>
      </Field>
      <div className="chart-series-buttons">
        <Button
          size="small"
          onClick={() => {
            // The new series takes over the categories of the first one, as all series share them
            // in this dialog.
            setSources([...sources, { values: '', ...categoriesOf(sources) }]);
            // The old length is the index of the series just added.
            setChosen(sources.length);
          }}
        >
          {tr('Add')}
        </Button>
        <Button
          size="small"
          disabled={sources.length < 2}
          onClick={() => {
            setSources(sources.toSpliced(chosen, 1));
            // The choice goes to the series before, or stays at 0 when the first was removed. The
            // button is disabled for a single series, so one is left to choose.
            setChosen(Math.max(chosen - 1, 0));
          }}
        >
          {tr('Remove')}
        </Button>
        <Button size="small" disabled={chosen === 0} onClick={() => move(-1)}>
          {tr('Move Up')}
        </Button>
        <Button size="small" disabled={chosen >= sources.length - 1} onClick={() => move(1)}>
          {tr('Move Down')}
        </Button>
      </div>
      {current && (
        <>
          <Field label={tr('Series name')}>
            <RangeInput value={current.name ?? ''} set={name => put({ name })} written={asReference} />
          </Field>
          <Field label={tr('Series values')}>
            <RangeInput value={current.values} set={values => put({ values })} written={asReference} />
          </Field>
          <Field label={tr('Names of the categories')}>
            <RangeInput
              value={current.categories ?? ''}
              set={categories => setSources(sources.map(source => ({ ...source, categories })))}
              written={asReference}
            />
          </Field>
        </>
      )}
      <Field label={tr('Empty cells are shown as')}>
        <Select value={blanks} onChange={(_, { value }) => setBlanks(value)}>
          <option value="">{tr('As they are now')}</option>
          <option value="gap">{tr('Gaps')}</option>
          <option value="zero">{tr('Zero')}</option>
          <option value="span">{tr('A line from point to point')}</option>
        </Select>
      </Field>
      <Checkbox
        label={tr('Show data in hidden rows and columns')}
        checked={hidden ?? 'mixed'}
        onChange={(_, { checked }) => setHidden(checked === true)}
      />
    </AskedDialog>
  );
}

/**
 * Leaves the key out instead of setting it to undefined.
 */
const categoriesOf = ([source]: readonly SeriesSource[]) =>
  source?.categories === undefined ? {} : { categories: source.categories };

/** What the legend calls it, where it was there before. */
function nameOf({ facts }: ChartEditor, { from, name, values }: SeriesSource, at: number): string {
  // `from` is the place in the chart as it was read, not in this list, so the label is still found
  // after series were moved or removed.
  const known = from === undefined ? undefined : facts?.series[from]?.label;
  return known ?? (name || values || tr('Series {number}', { number: at + 1 }));
}
