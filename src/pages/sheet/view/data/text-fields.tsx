// How a text is cut into fields and what becomes of each: for the texts of a column and for files alike.
import { Checkbox, Field, Input, Radio, RadioGroup, Select } from '@fluentui/react-components';
import { tr } from '#types/tr.ts';
import {
  dateOrders,
  type FieldFormat,
  type NumberSigns,
  usualSigns,
} from '#xlsx/edit/data/tools/entered-fields.ts';
import type { SplitOptions } from '#xlsx/text-files/split-text.ts';

/**
 * Rows of fields. They may differ in length, as a text with fewer delimiters gives fewer fields.
 */
export type Rows = readonly (readonly string[])[];

/**
 * Keeps the settings of both ways to cut side by side, so that switching between them and back
 * loses nothing typed.
 */
export interface TextCuts {
  readonly fixed: boolean;
  /**
   * Each character is a delimiter of its own: ";|" cuts at semicolons and at bars, not at the two
   * together.
   */
  readonly delimiters: string;
  readonly qualifier: string;
  readonly consecutive: boolean;
  /** As typed: counts of characters. */
  readonly places: string;
  /**
   * By position of the field. A missing entry is shown as `general`, so an empty list is valid and
   * means that nothing was chosen yet.
   */
  readonly formats: readonly FieldFormat[];
  readonly signs: NumberSigns;
}

/**
 * Where a dialog begins. The split dialog puts its guessed delimiter in place of the comma.
 */
export const firstCuts: TextCuts = {
  fixed: false,
  delimiters: ',',
  qualifier: '"',
  consecutive: false,
  places: '',
  formats: [],
  signs: usualSigns,
};

/**
 * Leaves out formats and signs, which do not change where a text is cut. The split dialog compares
 * these options to see whether its preview is still right.
 */
export const splitOptions = (cuts: TextCuts): SplitOptions => {
  const { fixed, delimiters, qualifier, consecutive, places } = cuts;
  // Anything but digits parts the places: "8, 20" gives the breaks 8 and 20.
  return fixed
    ? { kind: 'fixed', breaks: places.split(/\D+/).map(Number) }
    : { kind: 'delimited', delimiters, qualifier, consecutive };
};

/**
 * Delimiters with a checkbox of their own. One that is not listed here appears in the input for
 * others.
 */
const delimiterNames: readonly (readonly [string, string])[] = [
  ['\t', tr('Tab')],
  [';', tr('Semicolon')],
  [',', tr('Comma')],
  [' ', tr('Space')],
];

interface FieldsProps {
  readonly cuts: TextCuts;
  /**
   * Gets only what changed. The owner of the cuts merges it, as the components here hold no state.
   */
  readonly change: (next: Partial<TextCuts>) => void;
}

/**
 * Draws what it is given and reports each change upwards, so the owner decides what follows from
 * it. The rows come from outside as well: changing a cut here does not cut them anew.
 */
export function TextFields({ cuts, change, rows }: FieldsProps & { readonly rows: Rows }) {
  return (
    <>
      <RadioGroup
        layout="horizontal"
        value={cuts.fixed ? 'fixed' : 'delimited'}
        onChange={(_, { value }) => change({ fixed: value === 'fixed' })}
      >
        <Radio value="delimited" label={tr('Delimited')} />
        <Radio value="fixed" label={tr('Fixed width')} />
      </RadioGroup>
      {cuts.fixed ? (
        <Field label={tr('Cut after so many characters')} hint={tr('Such as 8, 20')}>
          <Input value={cuts.places} onChange={(_, { value }) => change({ places: value })} />
        </Field>
      ) : (
        <DelimiterFields cuts={cuts} change={change} />
      )}
      <SplitPreview rows={rows} formats={cuts.formats} set={formats => change({ formats })} />
      <SignFields signs={cuts.signs} set={signs => change({ signs })} />
    </>
  );
}

function DelimiterFields({ cuts: { delimiters, qualifier, consecutive }, change }: FieldsProps) {
  // The first delimiter without a checkbox: for ";|" the input shows the bar, and `usual` keeps
  // the semicolon.
  const other = [...delimiters].find(each => !delimiterNames.some(([usual]) => usual === each)) ?? '';
  const usual = [...delimiters].filter(each => each !== other).join('');
  // The input for others holds one character. Typing x behind a bar gives "|x", of which the last
  // character is kept, so the new one replaces the old without deleting it first. Clearing the
  // input leaves just the usual ones.
  return (
    <>
      <div className="condition-row">
        {delimiterNames.map(([character, name]) => (
          <Checkbox
            key={name}
            label={name}
            checked={delimiters.includes(character)}
            onChange={(_, { checked }) =>
              change({ delimiters: checked ? delimiters + character : delimiters.replace(character, '') })
            }
          />
        ))}
        <Input
          aria-label={tr('Other')}
          placeholder={tr('Other')}
          style={{ width: 80 }}
          value={other}
          onChange={(_, { value }) => change({ delimiters: usual + value.slice(-1) })}
        />
      </div>
      <div className="condition-row">
        <span>{tr('Text qualifier')}</span>
        <Select
          aria-label={tr('Text qualifier')}
          value={qualifier}
          onChange={(_, { value }) => change({ qualifier: value })}
        >
          <option value={'"'}>"</option>
          <option value="'">'</option>
          <option value="">{tr('None')}</option>
        </Select>
        <Checkbox
          label={tr('Several in a row count as one')}
          checked={consecutive}
          onChange={(_, { checked }) => change({ consecutive: checked === true })}
        />
      </div>
    </>
  );
}

/** Numbers of a text may have other signs than the person's region. */
function SignFields({
  signs: { separators, trailingMinus },
  set,
}: {
  readonly signs: NumberSigns;
  readonly set: (signs: NumberSigns) => void;
}) {
  const { decimal = '', thousands = '' } = separators ?? {};
  // The new sign is laid over the two current ones, so changing one keeps the other. Only when
  // both are cleared is `separators` left out altogether, rather than given with two empty signs.
  const change = (next: { readonly decimal?: string; readonly thousands?: string }) => {
    const signs = { decimal, thousands, ...next };
    set({ trailingMinus, ...((signs.decimal || signs.thousands) && { separators: signs }) });
  };
  // Keeps the last character typed, so that a new sign replaces the old one at once.
  const sign = (label: string, value: string, take: (value: string) => void) => (
    <Input
      aria-label={label}
      style={{ width: 60 }}
      value={value}
      onChange={(_, data) => take(data.value.slice(-1))}
    />
  );
  // Trailing minus passes the separators on as they are, and leaves the property out if there was
  // none.
  return (
    <div className="condition-row">
      <span>{tr('Decimal separator')}</span>
      {sign(tr('Decimal separator'), decimal, value => change({ decimal: value }))}
      <span>{tr('Thousands separator')}</span>
      {sign(tr('Thousands separator'), thousands, value => change({ thousands: value }))}
      <Checkbox
        label={tr('Trailing minus')}
        checked={trailingMinus}
        onChange={(_, { checked }) =>
          set({ ...(separators && { separators }), trailingMinus: checked === true })
        }
      />
    </div>
  );
}

function SplitPreview({
  rows,
  formats,
  set,
}: {
  readonly rows: Rows;
  readonly formats: readonly FieldFormat[];
  readonly set: (formats: readonly FieldFormat[]) => void;
}) {
  // The longest row decides: rows of 2, 4 and 3 fields make 4 columns. Beginning at 1 keeps one
  // column even where there are no rows.
  const count = rows.reduce((most, { length }) => Math.max(most, length), 1);
  const columns = Array.from({ length: count }, (_, at) => at);
  // Fills the gaps with `general`, so the result has one format for each column shown. With three
  // columns and no formats, choosing text for the second gives general, text, general. As that is
  // no longer empty, the split dialog does not replace it with formats that arrive later.
  const choose = (at: number, format: FieldFormat) =>
    set(columns.map(each => (each === at ? format : (formats[each] ?? 'general'))));
  // The header row comes from the same positions as the cells, so each select stands above its
  // field. Shorter rows end in empty cells.
  return (
    <div className="split-preview">
      <table>
        <thead>
          <tr>
            {columns.map(at => (
              <th key={at}>
                <Select
                  size="small"
                  aria-label={tr('Format of field {number}', { number: at + 1 })}
                  value={formats[at] ?? 'general'}
                  onChange={(_, { value }) => choose(at, value as FieldFormat)}
                >
                  <option value="general">{tr('General')}</option>
                  <option value="text">{tr('Text')}</option>
                  {dateOrders.map(order => (
                    <option key={order} value={order}>
                      {tr('Date: {order}', { order })}
                    </option>
                  ))}
                  <option value="skip">{tr('Leave out')}</option>
                </Select>
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((fields, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have nothing else that tells them apart
            <tr key={row}>
              {columns.map(at => (
                <td key={at}>{fields[at]}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
