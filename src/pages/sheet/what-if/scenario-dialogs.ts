// What is asked about scenarios.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { ListedScenario } from './what-if-actions.ts';

/**
 * Run once a change has gone through; the Scenario Manager passes a function that opens it anew
 * with a fresh list.
 */
type Again = () => Promise<void>;

/** First which cells change, then their values. A new scenario begins with the addresses of its cells. */
export function openScenario(view: SheetEditor, from: ListedScenario | string, again: Again): void {
  // A string is the address text for a new scenario, an object is one to edit. `known` stays
  // undefined for a new one, and the title, the starting values and `replaces` all depend on that.
  const known = typeof from === 'string' ? undefined : from;
  const scenario = known ?? {
    name: '',
    cells: String(from),
    comment: '',
    locked: true,
    hidden: false,
  };
  const fields = [
    { id: 'name', label: tr('Scenario name'), kind: 'text', value: scenario.name, isWide: true },
    { id: 'cells', label: tr('Changing cells'), kind: 'range', value: scenario.cells, isWide: true },
    {
      id: 'comment',
      label: tr('Comment'),
      kind: 'text',
      value: scenario.comment,
      optional: true,
      lines: 3,
      isWide: true,
    },
    { id: 'locked', label: tr('Prevent changes'), kind: 'switch', value: scenario.locked },
    { id: 'hidden', label: tr('Hide'), kind: 'switch', value: scenario.hidden },
  ] as const;
  openForm(view, known ? tr('Edit Scenario') : tr('Add Scenario'), [{ fields }], changed => {
    // Answers go over the starting values, so untouched fields survive. Nothing is saved yet: this
    // only leads on to the second form.
    const next = { ...scenario, ...changed };
    return openValues(view, next as Omit<ListedScenario, 'values'>, known, again);
  });
}

async function openValues(
  view: SheetEditor,
  { name, cells, comment, locked, hidden }: Omit<ListedScenario, 'values'>,
  known: ListedScenario | undefined,
  again: Again,
): Promise<void> {
  // The worker turns the address text into cells, each with a label and a value. Their order is
  // the order of the fields, and later of the saved values.
  const changing = await view.client.run('scenarioCells', cells);
  // 32 cells still pass and 33 don't. The check comes before the second form opens, so nobody
  // types values in vain.
  if (changing.length > 32) throw new UserFacingError(tr('Too many changing cells. The maximum is 32.'));
  // Compares the address texts as written. Stored values belong to cells by position, so they are
  // offered only while the text is unchanged; otherwise the fields start with what `scenarioCells`
  // gave.
  const isSame = known?.cells === cells;
  const fields = changing.map(
    ({ label, value }, at) =>
      ({
        id: String(at),
        label,
        kind: 'text',
        value: isSame ? (known.values[at] ?? '') : value,
        optional: true,
      }) as const,
  );
  openForm(view, tr('Scenario Values'), [{ fields }], async changed => {
    // Field ids are positions as text, which is why `changed[at]` finds them. `replaces` carries
    // the name from before the edit, so a renamed scenario can still be matched to its old entry;
    // a new one sends none.
    await view.client.edit({
      op: 'save_scenario',
      name,
      cells,
      comment,
      locked,
      hidden,
      values: fields.map(({ value }, at) => String(changed[at] ?? value)),
      ...(known && { replaces: known.name }),
    });
    await again();
  });
}

export function openMerge(view: SheetEditor, again: Again): void {
  const { tabs = [], front } = view.sheet ?? {};
  // Without a sheet in view the list of tabs is empty, which ends in the same error as a workbook
  // with no other worksheet. Past that error `choices[0]` surely exists.
  const others = tabs.filter(({ id, kind }) => id !== front && kind === 'worksheet');
  if (others.length === 0) throw new UserFacingError(tr('There is no other sheet to merge scenarios from.'));
  const choices = others.map(({ name }) => ({ value: name, label: name }));
  const field = {
    id: 'from',
    label: tr('Sheet ¦of a workbook'),
    kind: 'choice',
    value: choices[0]!.value,
    choices,
  } as const;
  // The default covers a choice left as it was: the first sheet in the list is then merged from.
  openForm(view, tr('Merge Scenarios'), [{ fields: [field] }], async ({ from = field.value }) => {
    await view.client.edit({ op: 'merge_scenarios', from: String(from) });
    await again();
  });
}

export function openSummary(view: SheetEditor, results: string): void {
  const field = {
    id: 'results',
    label: tr('Result cells'),
    kind: 'range',
    value: results,
    isWide: true,
    optional: true,
  } as const;
  // The default applies to an untouched field only. An empty text goes through as it is, and
  // `summarizeScenarios` then leaves out the part on result cells.
  openForm(view, tr('Scenario Summary'), [{ fields: [field] }], ({ results: typed = results }) =>
    view.client.run('summarizeScenarios', String(typed)),
  );
}
