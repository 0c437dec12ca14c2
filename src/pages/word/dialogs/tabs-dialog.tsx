// Asks where tabs lead: a row for each stop, and an empty one for the next.
import { Button, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import type { TabStop } from '#docx/model/paragraph.ts';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import { tr } from '#types/tr.ts';

/**
 * Edits tab stops as rows of text and gives them back as stops when the person agrees. The rows
 * are the only state: which of them count and whether they are valid is worked out at each render.
 * Every keystroke or choice goes through `change`, which also keeps an empty row at hand for the
 * next stop. Nothing reaches `take` before `agree`.
 */
const alignments: readonly (readonly [TabStop['alignment'], string])[] = [
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
  ['decimal', tr('Decimal')],
  ['bar', tr('Bar ¦tab')],
];
/**
 * The empty value means no leader; `agree` then leaves the property out of the stop.
 */
const leaders: readonly (readonly [NonNullable<TabStop['leader']> | '', string])[] = [
  ['', tr('No leader')],
  ['dot', '……'],
  ['hyphen', '- - - -'],
  ['underscore', '____'],
  ['middleDot', '· · · ·'],
];

/**
 * Holds the position as typed rather than as a number, so that a half-typed length can stand in
 * the field.
 */
interface Row {
  readonly key: number;
  readonly position: string;
  readonly alignment: string;
  readonly leader: string;
}

/**
 * Used with `map`, so the index becomes the key: three stops get 0 to 2 and the empty row gets 3,
 * which equals `stops.length` and so has the focus at first.
 */
const rowOf = (stop: TabStop | undefined, key: number): Row => ({
  key,
  position: stop ? lengthText(stop.position) : '',
  alignment: stop?.alignment ?? 'left',
  leader: stop?.leader ?? '',
});

/**
 * Text that can't be read as a length becomes NaN, which fails the comparison in `isValid`.
 */
const placeOf = ({ position }: Row) => readLength(position) ?? Number.NaN;

interface TabsProps {
  readonly view: AskingView;
  readonly stops: readonly TabStop[];
  readonly take: (stops: readonly TabStop[]) => void;
}

export function TabsDialog({ view, stops, take }: TabsProps) {
  // Read from `stops` only once, when the dialog mounts. The undefined at the end makes the empty
  // row.
  const [rows, setRows] = useState(() => [...stops, undefined].map(rowOf));
  // Rows without a position are skipped, so blanking a position deletes its stop.
  const named = rows.filter(row => row.position.trim() !== '');
  // A position may be up to 1584 on either side of zero. With no named rows this is true, so
  // agreeing after Clear All gives an empty list.
  const isValid = named.every(row => Math.abs(placeOf(row)) <= 1584);
  const change = (row: Row, changes: Partial<Row>) => {
    // The row is found by identity, so it must be one of the current `rows`, not a copy.
    const next = rows.map(each => (each === row ? { ...row, ...changes } : each));
    const isFull = next.every(each => each.position.trim() !== '');
    // The new key is one above the highest, so it can't clash with a row that is still there:
    // after keys 0 to 3 comes 4.
    setRows(isFull ? [...next, rowOf(undefined, Math.max(...next.map(each => each.key)) + 1)] : next);
  };
  // Stops are handed over in the order of the rows. `placeOf` gives real numbers here as long as
  // `isValid` holds.
  const agree = () =>
    take(
      named.map(row => ({
        position: placeOf(row),
        alignment: row.alignment as TabStop['alignment'],
        ...(row.leader && { leader: row.leader as NonNullable<TabStop['leader']> }),
      })),
    );
  return (
    <AskedDialog
      view={view}
      title={tr('Tabs')}
      width={460}
      valid={isValid}
      agree={agree}
      others={
        <Button disabled={named.length === 0} onClick={() => setRows([rowOf(undefined, 0)])}>
          {tr('Clear All')}
        </Button>
      }
    >
      {rows.map(row => (
        <div className="tab-row" key={row.key}>
          <Input
            size="small"
            autoFocus={row.key === stops.length}
            aria-label={tr('Position')}
            placeholder={tr('Position')}
            value={row.position}
            onChange={(_, { value }) => change(row, { position: value })}
          />
          <Select
            size="small"
            aria-label={tr('Alignment')}
            value={row.alignment}
            onChange={(_, { value }) => change(row, { alignment: value })}
          >
            {alignments.map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
          <Select
            size="small"
            aria-label={tr('Leader')}
            value={row.leader}
            onChange={(_, { value }) => change(row, { leader: value })}
          >
            {leaders.map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </div>
      ))}
    </AskedDialog>
  );
}
