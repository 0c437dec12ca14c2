// Asks for one or two conditions on a column.
import { Input, Radio, RadioGroup, Select } from '@fluentui/react-components';
import { Fragment, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { FilterMenu } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';
import type { Condition, Operator } from '#xlsx/filters/column-filter.ts';

/**
 * Lets people build a custom filter from two rows, each a condition and a text, joined by And or
 * Or. A stored condition goes through rowOf to become a row, and conditionOf turns the rows back
 * into conditions at each render. The table of choices serves both directions, so an entry changed
 * there alters how stored filters are read as well as how new ones are written. The menu of a
 * column takes its named conditions from the same table and passes their ids in as `first`.
 */
interface Asked extends Pick<FilterMenu, 'title' | 'place' | 'filter' | 'holds'> {
  /** The conditions to begin with; without them, those of the filter. */
  readonly first?: readonly string[];
}

export function openCustomFilter(view: SheetEditor, asked: Asked): void {
  view.openDialog(() => <CustomFilter view={view} {...asked} />);
}

/** Beside the stored operators, words for patterns: "begins with" stands for a text and an asterisk. */
const choices: readonly {
  /**
   * The id tells choices apart, as the operator cannot: "equals", "begins with" and "contains" all
   * share `equal`.
   */
  readonly id: string;
  readonly name: string;
  readonly operator: Operator;
  /**
   * Put in front of the typed text, as `after` is put behind it: "contains" with ab gives *ab*.
   */
  readonly before?: string;
  readonly after?: string;
}[] = [
  { id: 'equal', name: tr('equals'), operator: 'equal' },
  { id: 'notEqual', name: tr('does not equal'), operator: 'notEqual' },
  { id: 'greaterThan', name: tr('is greater than'), operator: 'greaterThan' },
  { id: 'greaterThanOrEqual', name: tr('is greater than or equal to'), operator: 'greaterThanOrEqual' },
  { id: 'lessThan', name: tr('is less than'), operator: 'lessThan' },
  { id: 'lessThanOrEqual', name: tr('is less than or equal to'), operator: 'lessThanOrEqual' },
  { id: 'begins', name: tr('begins with'), operator: 'equal', after: '*' },
  { id: 'notBegins', name: tr('does not begin with'), operator: 'notEqual', after: '*' },
  { id: 'ends', name: tr('ends with'), operator: 'equal', before: '*' },
  { id: 'notEnds', name: tr('does not end with'), operator: 'notEqual', before: '*' },
  { id: 'contains', name: tr('contains'), operator: 'equal', before: '*', after: '*' },
  { id: 'notContains', name: tr('does not contain'), operator: 'notEqual', before: '*', after: '*' },
];

/** The same conditions as people say them of days. */
const dateNames: Readonly<Record<string, string>> = {
  greaterThan: tr('is after'),
  greaterThanOrEqual: tr('is after or equal to'),
  lessThan: tr('is before'),
  lessThanOrEqual: tr('is before or equal to'),
};

/**
 * Dates have their own words for four ids and fall back to the general ones for the rest: lessThan
 * reads "is before", equal stays "equals". The id has to be one of `choices`, or the lookup fails.
 */
const nameOf = (id: string, holds: FilterMenu['holds']): string =>
  (holds === 'dates' && dateNames[id]) || choices.find(each => each.id === id)!.name;

const atLeast = 'greaterThanOrEqual';
const atMost = 'lessThanOrEqual';
const amounts = ['equal', 'notEqual', 'greaterThan', atLeast, 'lessThan', atMost];
/**
 * These ids are the short list of the menu; the dialog itself offers all choices. Each one must
 * exist in `choices`, where nameOf looks it up.
 */
const offered: Readonly<Record<FilterMenu['holds'], readonly string[]>> = {
  texts: ['equal', 'notEqual', 'begins', 'ends', 'contains', 'notContains'],
  numbers: amounts,
  dates: ['equal', 'lessThan', 'greaterThan'],
};

/** The conditions that the menu of a column offers by name, for the dialog to begin with. */
export function offeredConditions(
  holds: FilterMenu['holds'],
): readonly { readonly name: string; readonly first: readonly string[] }[] {
  // Two ids fill both rows of the dialog, and rows that begin this way are joined by And. Both
  // bounds belong to the range: between 5 and 10 lets 5 and 10 through.
  const between = { name: tr('is between'), first: [atLeast, atMost] };
  const single = offered[holds].map(id => ({ name: nameOf(id, holds), first: [id] }));
  const all = holds === 'texts' ? single : [...single, between];
  // The names are written for the middle of a sentence, so the menu raises the first letter: "is
  // between" becomes "Is between…".
  return all.map(({ name, first }) => ({ name: `${name[0]!.toLocaleUpperCase()}${name.slice(1)}…`, first }));
}

/**
 * An empty id means that the row asks nothing. The text is what people type, without the asterisks
 * that a choice adds.
 */
interface Row {
  readonly id: string;
  readonly text: string;
}

function CustomFilter({ view, title, place, filter, holds, first }: Asked & { readonly view: SheetEditor }) {
  // A condition picked by name in the menu begins afresh, even where the column has a custom
  // filter already.
  const stored = filter?.kind === 'custom' && !first ? filter : undefined;
  const usual = first ?? [holds === 'texts' ? 'contains' : 'greaterThan'];
  // There are two rows whatever is stored. One stored condition fills the first, and the second
  // gets an empty id; with `first` or the usual choice the texts start empty.
  const [rows, setRows] = useState<readonly Row[]>(() =>
    [0, 1].map(at => rowOf(stored?.conditions[at]) ?? { id: usual[at] ?? '', text: '' }),
  );
  const [and, setAnd] = useState(stored?.and ?? true);
  const set = (at: number, next: Partial<Row>) =>
    setRows(rows.map((row, index) => (index === at ? { ...row, ...next } : row)));
  // Rows that ask nothing drop out here, so one filled row is enough to agree, whichever of the
  // two it is.
  const conditions = rows.flatMap(row => conditionOf(row) ?? []);
  return (
    <AskedDialog
      view={view}
      title={title ? tr('Show rows where “{column}”', { column: title }) : tr('Show rows where')}
      valid={conditions.length > 0}
      agree={() => view.client.run('filterColumn', place, { kind: 'custom', and, conditions })}
    >
      {rows.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: there are always two
        <Fragment key={at}>
          <div className="condition-row in-one-line">
            <Select
              aria-label={tr('Condition')}
              value={row.id}
              onChange={(_, { value }) => set(at, { id: value })}
            >
              <option value="" />
              {choices.map(({ id }) => (
                <option key={id} value={id}>
                  {nameOf(id, holds)}
                </option>
              ))}
            </Select>
            <Input
              autoFocus={at === 0}
              aria-label={tr('Value')}
              value={row.text}
              onChange={(_, { value }) => set(at, { text: value })}
            />
          </div>
          {at === 0 && (
            <RadioGroup
              layout="horizontal"
              value={and ? 'and' : 'or'}
              onChange={(_, { value }) => setAnd(value === 'and')}
            >
              <Radio value="and" label={tr('And')} />
              <Radio value="or" label={tr('Or')} />
            </RadioGroup>
          )}
        </Fragment>
      ))}
      <p>{tr('? stands for one character, * for any text.')}</p>
    </AskedDialog>
  );
}

function conditionOf({ id, text }: Row): Condition | undefined {
  const choice = choices.find(each => each.id === id);
  if (!choice) return undefined;
  const { operator, before = '', after = '' } = choice;
  // Without a text the pattern would be asterisks alone and stand for any text, so such a row
  // counts as unfilled. The plain operators keep an empty value as a condition of its own.
  if (before || after) return text ? { operator, value: before + text + after } : undefined;
  return { operator, value: text };
}

function rowOf(condition: Condition | undefined): Row | undefined {
  if (!condition) return undefined;
  const { operator, value } = condition;
  // The middle part is lazy, so that a closing asterisk falls to the last group: *ab* splits into
  // *, ab and *, which is "contains". As each part may be empty, any text matches, and the s flag
  // lets it run over line breaks.
  const asterisks = /^(\*?)(.*?)(\*?)$/s.exec(value)!;
  const [, before, text, after] = asterisks;
  const found = choices.find(
    each => each.operator === operator && (each.before ?? '') === before && (each.after ?? '') === after,
  );
  // Where no choice has this operator with these asterisks, such as greaterThan with *5, the value
  // is shown whole under the plain operator. This relies on the plain choices having the
  // operator's name as their id.
  return found ? { id: found.id, text } : { id: operator, text: value };
}
