// The fields for a printer: which one, how many copies, and on what.
import { Checkbox, Dropdown, Field, Option } from '@fluentui/react-components';
import { NumberSpinner } from '#pages/shared/dialogs/number-spinner.tsx';
import type { PrinterChoice } from '#shared/channels/export.ts';
import { tr } from '#types/tr.ts';

/**
 * Keeps no state of its own: the list shows `chosen` until the owner passes another name. Names
 * also serve as keys, so they have to differ.
 */
export function PrinterField({
  names,
  chosen,
  choose,
}: {
  readonly names: readonly string[];
  readonly chosen: string;
  readonly choose: (name: string) => void;
}) {
  return (
    <Field label={tr('Printer')}>
      <Dropdown
        value={chosen}
        selectedOptions={[chosen]}
        onOptionSelect={(_, { optionValue }) => choose(optionValue!)}
      >
        {names.map(name => (
          <Option key={name} value={name}>
            {name}
          </Option>
        ))}
      </Dropdown>
    </Field>
  );
}

/**
 * The type asks for a label for each kind of `duplex`, so a new kind won't compile without one.
 * The order here is the order in the list.
 */
const sides: Readonly<Record<NonNullable<PrinterChoice['duplex']>, string>> = {
  simplex: tr('Print on one side'),
  longEdge: tr('Print on both sides, turned on the long edge'),
  shortEdge: tr('Print on both sides, turned on the short edge'),
};

/**
 * Each change hands over a whole new choice, copied from `choice` with one field replaced, so the
 * owner can store it as it comes.
 */
export function PaperFields({
  choice,
  change,
}: {
  readonly choice: PrinterChoice;
  readonly change: (choice: PrinterChoice) => void;
}) {
  // These defaults are only shown. A field that was missing stays missing in the choice until the
  // person changes it.
  const { copies = 1, duplex = 'simplex', collate = true, color = true } = choice;
  return (
    <>
      <Field label={tr('Copies')}>
        <NumberSpinner
          min={1}
          max={999}
          value={copies}
          onChange={(_, { value, displayValue }) => {
            // Without a number in `value` the typed text is read instead: "12.4" gives 12, an
            // empty text 0, and letters NaN.
            const wanted = Math.round(value ?? Number(displayValue));
            // NaN fails both comparisons, so unreadable text leaves the choice as it was, just
            // like 0 or 1000.
            if (wanted >= 1 && wanted <= 999) change({ ...choice, copies: wanted });
          }}
        />
      </Field>
      {copies > 1 && (
        <Checkbox
          label={tr('Copy by copy')}
          checked={collate}
          onChange={(_, { checked }) => change({ ...choice, collate: checked === true })}
        />
      )}
      <Field label={tr('Sides')}>
        <Dropdown
          value={sides[duplex]}
          selectedOptions={[duplex]}
          onOptionSelect={(_, { optionValue }) =>
            change({ ...choice, duplex: optionValue as keyof typeof sides })
          }
        >
          {Object.entries(sides).map(([id, label]) => (
            <Option key={id} value={id}>
              {label}
            </Option>
          ))}
        </Dropdown>
      </Field>
      <Checkbox
        label={tr('In color')}
        checked={color}
        onChange={(_, { checked }) => change({ ...choice, color: checked === true })}
      />
    </>
  );
}
