// Where a chart's series come from: the whole range, or each series by itself.
import { Button, Checkbox, Field, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { rangeText } from '#charts/data/parted-range.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ShownSources } from '#charts/data/shown-sources.ts';
import { rangeUseOf } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import { unnamedSeries } from '#charts/read/texts.ts';
import { isPivot } from '#pages/charts/chart-commands.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { OpeningView } from '#pages/shared/dialogs/forms/open-form.ts';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import { tr } from '#types/tr.ts';

/** What the dialog holds while it is open. */
interface Typed {
  /**
   * An empty text stands for no range: it is neither looked up nor sent.
   */
  readonly range: string;
  /**
   * Compared by identity to find changes, so an edit has to make a new array and must not write
   * into this one.
   */
  readonly sources: readonly SeriesSource[];
  readonly gaps: ChartFacts['gaps'];
  /** The sources as the range gives them. */
  readonly ofRange?: readonly SeriesSource[];
}

/**
 * All that it takes to open the dialog, and to open it again with what was typed when the chart
 * refuses the change.
 */
interface Shown {
  readonly view: OpeningView;
  readonly editor: ChartEditor;
  /** As the chart was when the dialog opened. */
  readonly stored: Typed;
  /**
   * The same object as `stored` at first; it differs when the dialog comes back after a refusal.
   */
  readonly typed: Typed;
  /** What the series are called that were looked up last. */
  readonly named: ShownSources;
}

async function openSelectData(view: OpeningView, editor: ChartEditor): Promise<void> {
  // Its cells are pointed at.
  editor.host.data?.open();
  const named = await editor.host.sources();
  const { sources } = named;
  const { form, gaps = { blanks: 'gap' } } = editor.facts ?? {};
  // `stored` and `typed` start as one object, so an untouched dialog compares as equal throughout
  // and yields an empty edit.
  const stored = { range: rangeText(sources, form && rangeUseOf(form)), sources, gaps };
  show({ view, editor, stored, typed: stored, named });
}

/** The command belongs to the whole view, over which its dialog opens. */
export const selectDataTable = commandTable(
  ({ view, editor }: { readonly view: OpeningView; readonly editor: ChartEditor }) =>
    editor.facts && { view, editor, enabled: !editor.readOnly && !isPivot(editor.facts) },
  [
    {
      id: 'chart.select',
      label: tr('Select Data…'),
      icon: 'TableSettings',
      run: ({ view, editor }) => openSelectData(view, editor),
    },
  ],
);

const show = (shown: Shown) => shown.view.openDialog(() => <SelectData {...shown} />);

/** Cells that were pointed at are written as a reference. */
const asReference = (text: string) => (text.startsWith('=') ? text : `=${text}`);

/** Only what a person changed; a range says all of the series, unless one of them was changed behind it. */
function changeOf(stored: Typed, { range, sources, gaps, ofRange = stored.sources }: Typed): ChartEdit {
  // Three things make it a range: it differs, it isn't empty, and no series was edited since it
  // was looked up. Going from A1:C5 to A1:D5 sends the range; renaming a series afterwards makes a
  // new array, and the series are sent instead. If OK comes before the lookup has answered,
  // `ofRange` falls back to the stored sources, which are still in place, and the range is sent
  // all the same.
  const isRange = range !== stored.range && range !== '' && sources === ofRange;
  return {
    ...(isRange ? { range } : sources !== stored.sources && { series: sources }),
    ...(gaps.blanks !== stored.gaps.blanks && { blanks: gaps.blanks }),
    ...(gaps.showsHidden !== stored.gaps.showsHidden && { showsHidden: gaps.showsHidden === true }),
    ...(gaps.naIsBlank !== stored.gaps.naIsBlank && { naIsBlank: gaps.naIsBlank === true }),
  };
}

/**
 * Both lookups below wait this long after the last change, so typing a reference doesn't ask for
 * each letter.
 */
const typingPauseMs = 250;

/**
 * `typed` is what the person entered, `named` the last answer about names. The first effect turns
 * a new range into series, the second finds the names of series that were edited by hand; OK then
 * compares `typed` with `stored`.
 */
function SelectData({ view, editor, stored, typed: first, named: known }: Shown) {
  const [typed, setTyped] = useState(first);
  const [named, setNamed] = useState(known);
  const { range, sources, gaps } = typed;
  // Builds on the state of this render, which is enough for events. Answers that come later have
  // to use the function form of `setTyped`, or they would undo what was typed meanwhile.
  const put = (change: Partial<Typed>) => setTyped({ ...typed, ...change });
  useEffect(() => {
    if (range === '' || range === stored.range) return;
    const show = async () => {
      const found = await editor.host.sources({ range });
      // Further series are new ones.
      const ofRange = found.sources.map(({ from, ...source }) =>
        from !== undefined && from < stored.sources.length ? { ...source, from } : source,
      );
      // The same array goes into `named` and `typed`, so the second effect finds them equal and
      // doesn't ask for the names again.
      setNamed({ ...found, sources: ofRange });
      // The cleanup stops a waiting timer but not a request under way, so the sources of an answer
      // are dropped if the range has changed since.
      setTyped(now => (now.range === range ? { ...now, sources: ofRange, ofRange } : now));
    };
    // Half a reference gives none; whether it is meant, OK tells.
    const timer = setTimeout(() => show().catch(() => undefined), typingPauseMs);
    return () => clearTimeout(timer);
  }, [range, stored, editor]);
  useEffect(() => {
    // Also what ends the effect: storing the answer changes `named`, the effect runs again, and
    // now both hold the same array.
    if (sources === named.sources) return;
    const show = async () => {
      const { names } = await editor.host.sources({ series: sources });
      setNamed({ sources, names });
    };
    // If the lookup fails, the old names stay, and `nameOf` shows the typed texts of series it
    // can't find among them.
    const timer = setTimeout(() => show().catch(() => undefined), typingPauseMs);
    return () => clearTimeout(timer);
  }, [sources, named, editor]);
  const agree = async () => {
    const edit = changeOf(stored, typed);
    // Everything goes over in one call, as one change with one label; with nothing changed the
    // chart isn't touched.
    if (Object.keys(edit).length > 0) await editor.host.takeData(tr('Select Data'), edit);
  };
  // While the range is the stored one, each series needs values, so one that was just added blocks
  // OK until its cells are named. With another range the values aren't checked here.
  const isValid = range !== stored.range || sources.every(({ values }) => values.trim() !== '');
  return (
    <AskedDialog
      view={view}
      title={tr('Select Data')}
      width={560}
      valid={isValid}
      agree={agree}
      refused={() => show({ view, editor, stored, typed, named })}
    >
      <Field label={tr('Chart data range')}>
        <RangeInput value={range} set={next => put({ range: next })} written={asReference} parted autoFocus />
      </Field>
      <SeriesFields editor={editor} named={named} sources={sources} set={next => put({ sources: next })} />
      <GapFields editor={editor} gaps={gaps} set={next => put({ gaps: next })} />
    </AskedDialog>
  );
}

/**
 * Keeps only which series is chosen. The list belongs to the dialog, and each edit hands a new
 * array to `set`, by which the dialog notices the change.
 */
function SeriesFields({
  editor,
  named,
  sources,
  set,
}: {
  readonly editor: ChartEditor;
  /**
   * May lag behind `sources` until the next lookup has answered.
   */
  readonly named: ShownSources;
  readonly sources: readonly SeriesSource[];
  readonly set: (sources: readonly SeriesSource[]) => void;
}) {
  // A position and not the series itself, so moving, adding and removing have to set it along with
  // the list. If a new range gives fewer series, it can point past the end; `current` is then
  // undefined and the fields below are hidden.
  const [chosen, setChosen] = useState(0);
  const current = sources[chosen];
  const { form } = editor.facts ?? {};
  // Set for kinds whose series have X and Y values, which changes the labels and how categories
  // are written; `bubble` adds the sizes.
  const points = form && rangeUseOf(form).points;
  const put = (change: Partial<SeriesSource>) =>
    set(sources.map((source, at) => (at === chosen ? { ...source, ...change } : source)));
  const move = (by: number) => {
    const next = [...sources];
    // The inner splice runs first, so the target counts in the shortened list: moving A of [A, B,
    // C] down leaves [B, C] and inserts at 1, giving [B, A, C]. The buttons are disabled at the
    // ends, which keeps the target within the list.
    next.splice(chosen + by, 0, ...next.splice(chosen, 1));
    set(next);
    setChosen(chosen + by);
  };
  return (
    <>
      <Field label={tr('Series')}>
        <select
          className="chart-series-list"
          aria-label={tr('Series')}
          size={6}
          value={chosen}
          onChange={({ currentTarget }) => setChosen(Number(currentTarget.value))}
        >
          {sources.map((source, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a series has no other identity
            <option key={at} value={at}>
              {nameOf(named, source, at)}
            </option>
          ))}
        </select>
      </Field>
      <div className="chart-series-buttons">
        <Button
          size="small"
          onClick={() => {
            // The new series shares the categories of the first. It has no `from`, as it stems
            // from no series of the chart.
            set([...sources, { values: '', ...categoriesOf(sources) }]);
            setChosen(sources.length);
          }}
        >
          {tr('Add')}
        </Button>
        <Button
          size="small"
          disabled={sources.length < 2}
          onClick={() => {
            set(sources.toSpliced(chosen, 1));
            // The series before the removed one is chosen next: after removing 2 of 0 to 2 that is
            // 1, and after removing 0 it stays 0.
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
          <Field label={points ? tr('Series Y values') : tr('Series values')}>
            <RangeInput value={current.values} set={values => put({ values })} written={asReference} />
          </Field>
          <Field label={points ? tr('Series X values') : tr('Names of the categories')}>
            <RangeInput
              value={current.categories ?? ''}
              // Points have places of their own; all other series share their names.
              set={categories =>
                points ? put({ categories }) : set(sources.map(source => ({ ...source, categories })))
              }
              written={asReference}
            />
          </Field>
          {points === 'bubble' && (
            <Field label={tr('Sizes of the bubbles')}>
              <RangeInput value={current.sizes ?? ''} set={sizes => put({ sizes })} written={asReference} />
            </Field>
          )}
        </>
      )}
    </>
  );
}

function GapFields({
  editor,
  gaps,
  set,
}: {
  readonly editor: ChartEditor;
  readonly gaps: ChartFacts['gaps'];
  readonly set: (gaps: ChartFacts['gaps']) => void;
}) {
  // The younger kinds always leave them out.
  if (editor.facts?.isNewer) return null;
  const flag = (key: 'naIsBlank' | 'showsHidden', label: string) => (
    <Checkbox
      label={label}
      checked={gaps[key] === true}
      onChange={(_, { checked }) => {
        // Unticking takes the key out instead of storing false. `changeOf` still sees undefined
        // differ from a stored true and sends false.
        const { [key]: _before, ...others } = gaps;
        set(checked === true ? { ...others, [key]: true } : others);
      }}
    />
  );
  return (
    <>
      <Field label={tr('Empty cells are shown as')}>
        <Select
          value={gaps.blanks}
          onChange={(_, { value }) => set({ ...gaps, blanks: value as typeof gaps.blanks })}
        >
          <option value="gap">{tr('Gaps')}</option>
          <option value="zero">{tr('Zero')}</option>
          <option value="span">{tr('A line from point to point')}</option>
        </Select>
      </Field>
      {flag('naIsBlank', tr('Show #N/A as an empty cell'))}
      {flag('showsHidden', tr('Show data in hidden rows and columns'))}
    </>
  );
}

/**
 * An empty list or a first series without categories gives no key at all, so spreading the result
 * adds nothing.
 */
const categoriesOf = ([source]: readonly SeriesSource[]) =>
  source?.categories === undefined ? {} : { categories: source.categories };

/** What the legend calls it, as soon as that was looked up. */
function nameOf(named: ShownSources, { from, name, values }: SeriesSource, at: number): string {
  // Found by origin and name, not by position, so a series that was moved keeps its name while the
  // next lookup is pending. One that was just renamed isn't found and shows its typed name, then
  // its values, then the usual name for its position.
  const place = named.sources.findIndex(each => each.from === from && each.name === name);
  const usual = unnamedSeries(at);
  return place < 0 ? name || values || usual : named.names[place] || usual;
}
