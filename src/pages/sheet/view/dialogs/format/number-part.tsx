// The page of number formats: a kind with its settings, and how the active cell looks with it.
import { Button, Field, Input } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { englishFormatCode } from '#formats/number-format/regional-code.ts';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import { NumberSpinner } from '#pages/shared/dialogs/number-spinner.tsx';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import { decimalSign } from '#pages/shared/settings/lengths.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { shownCode } from '#pages/sheet/view/dialogs/number-formats.ts';
import { tr } from '#types/tr.ts';
import { Check, type PartProps } from './fields.tsx';
import {
  categories,
  choiceOf,
  codeOf,
  listedCodes,
  type NumberCategory,
  type NumberChoice,
  negatives,
  symbolsFor,
} from './number-categories.ts';

/**
 * The kinds for which `codeOf` puts `decimals` into the code; the others show no spinner.
 */
const withDecimals: readonly NumberCategory[] = [
  'number',
  'currency',
  'accounting',
  'percentage',
  'scientific',
];

/**
 * The settings shown depend on the category, and each of them goes through `set`, while the lists
 * of codes call `change` directly and leave `choice` as it is. The spinner may report no value but
 * only its text; that is rounded and kept within 0 to 30, so '2.6' gives 3, '45' gives 30 and
 * 'abc' gives 0.
 */
export function NumberPart({ view, style, patch, change }: PartProps & { readonly view: SheetEditor }) {
  // A format already picked in the dialog goes before the one the cell has.
  const code = patch.numberFormat ?? style.numberFormat;
  const { locale } = sessionWriting();
  // Worked out from the code once and then kept as state, since a code does not tell every choice
  // apart. Currency without a sign gives the same code as a plain number with thousands, and
  // '0.00' typed as a custom code would be found as a number; deriving the choice on each render
  // would switch the category under the person's hands.
  const [choice, setChoice] = useState(() => choiceOf(code, locale));
  // Merges one setting into the choice and hands on the resulting code. The current code goes
  // along as `before`: choosing custom keeps it, and choosing date, time or fraction keeps it if
  // it is in that list and otherwise takes the list's first entry.
  const set = (next: Partial<NumberChoice>) => {
    const chosen = { ...choice, ...next };
    setChoice(chosen);
    change({ numberFormat: codeOf(chosen, code, locale) });
  };
  const { category } = choice;
  // Undefined for kinds that are not chosen from a list, and then no `CodeList` is rendered.
  const codes = listedCodes(category, locale);
  return (
    <div className="number-part">
      <OptionList className="format-list" aria-label={tr('Category')}>
        {categories.map(([id, label]) => (
          <button
            key={id}
            type="button"
            role="option"
            aria-selected={id === category}
            onClick={() => set({ category: id })}
          >
            {label}
          </button>
        ))}
      </OptionList>
      <div className="number-settings">
        <Sample view={view} code={code} />
        {withDecimals.includes(category) && (
          <Field label={tr('Decimal places')}>
            <NumberSpinner
              min={0}
              max={30}
              value={choice.decimals}
              onChange={(_, { value, displayValue }) =>
                set({ decimals: Math.min(Math.max(Math.round(value ?? (Number(displayValue) || 0)), 0), 30) })
              }
            />
          </Field>
        )}
        {category === 'number' && (
          <Check
            label={tr('Thousands separator')}
            on={choice.thousands}
            set={thousands => set({ thousands })}
          />
        )}
        {(category === 'currency' || category === 'accounting') && (
          <ChoiceField
            label={tr('Symbol')}
            value={choice.symbol}
            choices={symbolsFor(regionalMoney(locale))}
            choose={symbol => set({ symbol })}
          />
        )}
        {(category === 'number' || category === 'currency') && (
          <Negatives chosen={choice.negative} choose={negative => set({ negative })} />
        )}
        {codes && (
          <CodeList view={view} codes={codes} chosen={code} choose={each => change({ numberFormat: each })} />
        )}
        {category === 'custom' && (
          <CustomCodes view={view} code={code} choose={each => change({ numberFormat: each || 'General' })} />
        )}
      </div>
    </div>
  );
}

/** The active cell with that format, as the grid would show it. */
function useSamples(view: SheetEditor, codes: readonly string[]): readonly string[] {
  // Empty until the first answer arrives, so callers need something to show for a missing text.
  const [texts, setTexts] = useState<readonly string[]>([]);
  // The effect depends on this string because `Sample` passes a new array on each render; with the
  // array itself as dependency, every render would ask again.
  const key = codes.join('\n');
  useEffect(() => {
    // Answers may arrive late or out of order. Once the codes change or the component goes away,
    // the cleanup clears this flag and the old answer is dropped instead of overwriting the newer
    // texts.
    let isCurrent = true;
    // Splitting the key restores the list, which holds as long as no code contains a line break.
    const asked = view.client.run('sampleTexts', key.split('\n'));
    view.do(asked.then(next => isCurrent && setTexts(next)));
    return () => {
      isCurrent = false;
    };
  }, [view, key]);
  return texts;
}

function Sample({ view, code }: { readonly view: SheetEditor; readonly code: string }) {
  // Undefined until the answer comes; the no-break space then keeps the output from being empty.
  const [text] = useSamples(view, [code]);
  return (
    <Field label={tr('Sample')}>
      <output className="format-sample">{text || '\u00a0'}</output>
    </Field>
  );
}

/**
 * Works with places, not texts, since the third and fourth entries read the same. Odd places are
 * shown in red, matching the `[Red]` in the second and fourth of `negativeForms`, so the order of
 * both lists must stay in step.
 */
function Negatives({
  chosen,
  choose,
}: {
  readonly chosen: number;
  readonly choose: (negative: number) => void;
}) {
  return (
    <Field label={tr('Negative numbers')}>
      <OptionList className="format-list">
        {negatives.map((text, at) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: two of them differ in their color only
            key={at}
            type="button"
            role="option"
            aria-selected={at === chosen}
            style={{ color: at % 2 === 1 ? '#D13438' : undefined }}
            onClick={() => choose(at)}
          >
            {text.replace('.', decimalSign.state())}
          </button>
        ))}
      </OptionList>
    </Field>
  );
}

/**
 * The chosen entry is found by comparing codes exactly. This works for a code that `codeOf`
 * picked, because it takes it from the same list.
 */
function CodeList({
  view,
  codes,
  chosen,
  choose,
}: {
  readonly view: SheetEditor;
  readonly codes: readonly string[];
  readonly chosen: string;
  readonly choose: (code: string) => void;
}) {
  // Matched to `codes` by position; a button shows the code itself while its sample is missing or
  // empty.
  const samples = useSamples(view, codes);
  return (
    <Field label={tr('Type')}>
      <OptionList className="format-list">
        {codes.map((code, at) => (
          <button
            key={code}
            type="button"
            role="option"
            aria-selected={code === chosen}
            title={shownCode(code)}
            onClick={() => choose(code)}
          >
            {samples[at] || code}
          </button>
        ))}
      </OptionList>
    </Field>
  );
}

/** The codes of the workbook, which can be deleted, and a field for any other; all are written as in the region. */
function CustomCodes({
  view,
  code,
  choose,
}: {
  readonly view: SheetEditor;
  readonly code: string;
  readonly choose: (code: string) => void;
}) {
  const [codes, setCodes] = useState<readonly string[]>([]);
  // Holds the text just as it was typed. Deriving it from `code` would rewrite the field during
  // typing, as the code is converted on its way out.
  const [typed, setTyped] = useState(() => shownCode(code));
  const type = (text: string) => {
    setTyped(text);
    // The field is written as in the region, but the format is passed on in its English form. An
    // empty result becomes 'General' in `NumberPart`.
    choose(englishFormatCode(text, sessionWriting().locale));
  };
  const load = () => view.client.run('customFormats').then(setCodes);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is read once, and again after a deletion
  useEffect(() => view.do(load()), []);
  // The list is read again only after the deletion has finished, so it does not still contain the
  // deleted code.
  const remove = () => view.do(view.client.run('deleteFormat', code).then(load));
  return (
    <>
      <Field label={tr('Format code')}>
        <Input value={typed} onChange={(_, { value }) => type(value)} />
      </Field>
      {codes.length > 0 && (
        <OptionList className="format-list" aria-label={tr('Formats of this workbook')}>
          {codes.map(each => (
            <button
              key={each}
              type="button"
              role="option"
              aria-selected={each === code}
              onClick={() => {
                // Only the field gets the regional writing; the code from the list is passed on
                // unchanged, without a conversion there and back.
                setTyped(shownCode(each));
                choose(each);
              }}
            >
              <code>{shownCode(each)}</code>
            </button>
          ))}
        </OptionList>
      )}
      <Button disabled={!codes.includes(code)} onClick={remove}>
        {tr('Delete Format')}
      </Button>
    </>
  );
}
