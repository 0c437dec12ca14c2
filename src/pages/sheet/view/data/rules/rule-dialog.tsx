// Asks for a conditional format: what it tests, and how cells look for which it holds.

import { Checkbox, Field, Input } from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { englishFormatCode } from '#formats/number-format/regional-code.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { Choices } from '#pages/shared/dialogs/choices.tsx';
import { NumberSpinner } from '#pages/shared/dialogs/number-spinner.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import { ColorField } from '#pages/shared/pickers/color-field.tsx';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { shownCode } from '#pages/sheet/view/dialogs/number-formats.ts';
import { tr } from '#types/tr.ts';
import type { RuleFormat } from '#xlsx/edit/data/formats/differential-formats.ts';
import type { RuleFormatChange } from '#xlsx/edit/data/rules/change-rule.ts';
import type { ListedRule } from '#xlsx/edit/data/rules/listed-rules.ts';
import type { GraphicRule, NewRule, RuleTest } from '#xlsx/edit/data/rules/new-rule.ts';
import { firstGraphic, GraphicFields, isGraphicComplete } from './graphic-fields.tsx';
import {
  averageId,
  averageTest,
  averageTests,
  comparisons,
  contentTests,
  rulePeriods,
  ruleTest,
  textTests,
} from './rule-names.ts';

/**
 * One id for each way to format that the dialog offers. The two families are handled apart
 * throughout: a test is stored together with a format, while a graphic is a whole rule by itself.
 */
type Kind = RuleTest['kind'] | GraphicRule['kind'];

/**
 * Goes by the keys of `firstGraphic`, so a graphic kind without a first value there would be taken
 * for a test.
 */
const isGraphic = (kind: Kind): kind is GraphicRule['kind'] => kind in firstGraphic;

/** For the selected cells, or in the place of a stored rule; `then` comes when it is closed, however that was. */
export async function openRuleDialog(
  view: SheetEditor,
  kind: Kind,
  edited?: ListedRule,
  then?: () => void,
): Promise<void> {
  // An edited rule keeps its own ranges whatever is selected now. Only a new rule asks the client
  // for the selection, and the dialog opens once that answer is there.
  const cells = edited?.ranges ?? (await view.client.run('selectedText'));
  view.openDialog(() => <RuleDialog view={view} kind={kind} cells={cells} edited={edited} then={then} />);
}

/**
 * The ids have to be the `kind` values of tests and graphics, because `choose` looks up the first
 * test or graphic by them.
 */
const kinds: readonly (readonly [Kind, string])[] = [
  ['cell', tr('Cell value')],
  ['text', tr('Text')],
  ['period', tr('Date')],
  ['content', tr('Duplicates, blanks and errors')],
  ['top', tr('Top or bottom values')],
  ['average', tr('Above or below average')],
  ['formula', tr('Formula')],
  ['scale', tr('Color scale')],
  ['bar', tr('Data bars')],
  ['icons', tr('Icon Set')],
];

/**
 * The mapped type asks for an entry of the matching shape for every kind of test. `cell` starts
 * with two empty values so that "between" has both of its fields; `withoutSpare` cuts the second
 * where the operator takes one. The "=" of `formula` still counts as empty in `isComplete`.
 */
const firstTests: { readonly [K in RuleTest['kind']]: Extract<RuleTest, { kind: K }> } = {
  cell: { kind: 'cell', operator: 'greaterThan', values: ['', ''] },
  text: { kind: 'text', test: 'containsText', text: '' },
  period: { kind: 'period', period: 'today' },
  content: { kind: 'content', test: 'duplicateValues' },
  top: { kind: 'top', rank: 10, percent: false, bottom: false },
  average: { kind: 'average', above: true },
  formula: { kind: 'formula', formula: '=' },
};

/**
 * The first entry is also the look that a new rule starts with, see `formatOf`. Clicking one of
 * them replaces the whole format, so a border, bold letters or a number format chosen before are
 * dropped.
 */
const looks: readonly (readonly [string, RuleFormat])[] = [
  [tr('Light red with dark red text'), { fill: '#FFC7CE', color: '#9C0006' }],
  [tr('Yellow with dark yellow text'), { fill: '#FFEB9C', color: '#9C5700' }],
  [tr('Green with dark green text'), { fill: '#C6EFCE', color: '#006100' }],
];

function RuleDialog({
  view,
  cells: first,
  edited,
  then,
  ...asked
}: {
  readonly view: SheetEditor;
  readonly kind: Kind;
  readonly cells: string;
  readonly edited: ListedRule | undefined;
  readonly then: (() => void) | undefined;
}) {
  // The kind lives apart from `test` and `graphic`, which both hold a value all the time. Only the
  // one that fits the kind goes into `rule`; the other waits unused.
  const [kind, setKind] = useState(asked.kind);
  const [cells, setCells] = useState(first);
  // Takes the test of the stored rule, else the first test of the asked kind. For a graphic kind
  // neither exists, and the cell test stands by until a kind with a test is chosen.
  const [test, setTest] = useState<RuleTest>(
    (edited && ruleTest(edited)) ?? firstTests[asked.kind as RuleTest['kind']] ?? firstTests.cell,
  );
  const [format, setFormat] = useState<RuleFormat>(() => formatOf(edited));
  const [graphic, setGraphic] = useState<GraphicRule>(
    edited?.graphic ?? firstGraphic[asked.kind as GraphicRule['kind']] ?? firstGraphic.scale,
  );
  // Another kind starts from its first values, so going from "text" to "top" and back loses the
  // typed text. The format stays, since all tests share it.
  const choose = (next: Kind) => {
    setKind(next);
    if (isGraphic(next)) setGraphic(firstGraphic[next]);
    else setTest(firstTests[next]);
  };
  // The `test` key tells the two shapes apart further down: with it the dialog shows the fields
  // for test and format, without it those of the graphic.
  const rule: NewRule = isGraphic(kind) ? graphic : { test: withoutSpare(test), format };
  // State without a setter keeps the values of the first render. `put` compares with them to find
  // out what somebody changed.
  const [start] = useState({ kind, test, format, graphic });
  // False during the first render only, as the effect sets it afterwards. The first value field
  // gets the focus when the dialog opens, but choosing another kind later doesn't pull the focus
  // away from that choice.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
  }, []);
  // Picks one of three ways: a new rule is put, a rule that is or becomes a graphic is put again
  // whole at its index, and a test that stays a test sends only its changes.
  const put = () => {
    const changesKind = isGraphic(kind) || isGraphic(start.kind);
    // Leaves out test and format, because the result only matters where a graphic is involved: the
    // same kind as at the start then means a graphic both times.
    const isSame = kind === start.kind && sameRecord(graphic, start.graphic) && cells === first;
    if (!edited || (changesKind && !isSame)) return view.client.run('putRule', cells, rule, edited?.index);
    // An untouched graphic is not written again.
    if (changesKind) return undefined;
    const looks = changedLooks(start.format, format);
    // Each part is sent only if it differs. Extending A1:A5 to A1:A9 and nothing else sends just
    // `cells`, so the stored test and format aren't restated from what the dialog could read of
    // them.
    return view.client.run('changeStoredRule', edited.index, {
      ...(cells !== first && { cells }),
      ...(!sameRecord(test, start.test) && { test: withoutSpare(test) }),
      ...(Object.keys(looks).length > 0 && { format: looks }),
    });
  };
  // The test is judged after `withoutSpare`, so an empty second value that "greater than" doesn't
  // use can't keep the dialog from being agreed to.
  return (
    <AskedDialog
      view={view}
      title={edited ? tr('Edit Rule') : tr('New Rule')}
      width={600}
      valid={'test' in rule ? isComplete(rule.test) : isGraphicComplete(rule)}
      agree={async () => {
        // The write has to end before `then` runs: the list of rules passes a function there that
        // reads the rules anew, and would otherwise show the old ones.
        await put();
        then?.();
      }}
      cancelled={then}
      refused={then}
    >
      <Field label={tr('Format cells by')}>
        <Choices choices={kinds} value={kind} choose={value => choose(value)} />
      </Field>
      {isGraphic(kind) && <GraphicFields rule={graphic} set={setGraphic} />}
      {'test' in rule && (
        <>
          <TestFields test={test} set={setTest} hasFocus={!isOpen.current} />
          <FormatFields format={format} set={setFormat} />
        </>
      )}
      <Field label={tr('Applies to')}>
        <RangeInput value={cells} set={setCells} />
      </Field>
    </AskedDialog>
  );
}

/**
 * Compares as text, so the order of the keys counts. Spreading a test and setting one of its keys
 * keeps that order, and `averageTest` and `ruleTest` add theirs in the same one.
 */
const sameRecord = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Only what somebody chose: a stored format may hold more than the dialog shows. */
function changedLooks(before: RuleFormat, now: RuleFormat): RuleFormatChange {
  // Needs the keys of both sides: a look that was taken away is only in `before`, and a new one
  // only in `now`.
  const looks = Object.keys({ ...before, ...now }) as (keyof RuleFormat)[];
  // A look that is gone becomes null, which sets it apart from one that wasn't touched and is left
  // out. From bold with fill #FFC7CE to fill #FFEB9C alone, the result is `bold: null` and `fill:
  // '#FFEB9C'`.
  return Object.fromEntries(
    looks.flatMap(look => (before[look] === now[look] ? [] : [[look, now[look] ?? null]])),
  );
}

/**
 * Reduces the stored format to the looks that the dialog can show. It serves as the start for
 * `changedLooks`, so whatever is left out here is missing on both sides and doesn't count as
 * changed.
 */
function formatOf(edited: ListedRule | undefined): RuleFormat {
  if (!edited) return looks[0][1];
  // A stored rule without a format must not get the first look of the list, or merely opening it
  // would show colors that it doesn't have.
  if (!edited.format) return {};
  const { font, fill, numberFormat, borders } = edited.format;
  const { bold, italic, strike, underline, color } = font ?? {};
  // Absent keys stay absent, as they mean that the cell keeps its own look, whereas a stored
  // `false` is carried over. Any underline other than `false` becomes true, a fill counts only if
  // it is solid, and the color of the top border stands for the whole border.
  return {
    ...(bold !== undefined && { bold }),
    ...(italic !== undefined && { italic }),
    ...(strike !== undefined && { strike }),
    ...(underline !== undefined && { underline: underline !== false }),
    ...(color && { color }),
    ...(fill?.kind === 'solid' && { fill: fill.color }),
    ...(numberFormat && { numberFormat }),
    ...(borders?.top?.color && { border: borders.top.color }),
  };
}

/** Only "between" has a second value. */
function withoutSpare(test: RuleTest): RuleTest {
  if (test.kind !== 'cell') return test;
  // With "greaterThan" the values ['5', '10'] become ['5'], while "between" and "notBetween" keep
  // both.
  const count = test.operator === 'between' || test.operator === 'notBetween' ? 2 : 1;
  return { ...test, values: test.values.slice(0, count) };
}

function isComplete(test: RuleTest): boolean {
  // Spaces alone don't count as a value here, but they do as text in the next case, since a cell
  // can be searched for a space.
  if (test.kind === 'cell') return test.values.every(value => value.trim() !== '');
  if (test.kind === 'text') return test.text !== '';
  // A lone "=" is what a new formula rule starts with and counts as nothing typed. The remaining
  // kinds consist of choices with a value from the start, so they are complete.
  return test.kind !== 'formula' || test.formula.replace(/^=/, '').trim() !== '';
}

/** With `hasFocus`, the value to compare with can be typed at once. */
function TestFields({
  test,
  set,
  hasFocus,
}: {
  readonly test: RuleTest;
  readonly set: (test: RuleTest) => void;
  readonly hasFocus: boolean;
}) {
  switch (test.kind) {
    case 'cell': {
      const { operator, values } = test;
      // Each change writes both places of `values`, filling a missing one with an empty string.
      // What was typed as the second value of "between" therefore survives a change to "equal" and
      // back.
      const value = (at: number) => (
        <Input
          aria-label={tr('Value')}
          autoFocus={hasFocus && at === 0}
          value={values[at] ?? ''}
          onChange={(_, change) =>
            set({
              ...test,
              values: [0, 1].map(index => (index === at ? change.value : (values[index] ?? ''))),
            })
          }
        />
      );
      return (
        <div className="condition-row">
          <Choices choices={comparisons} value={operator} choose={next => set({ ...test, operator: next })} />
          {value(0)}
          {(operator === 'between' || operator === 'notBetween') && value(1)}
        </div>
      );
    }
    case 'text':
      return (
        <div className="condition-row">
          <Choices choices={textTests} value={test.test} choose={next => set({ ...test, test: next })} />
          <Input
            aria-label={tr('Text')}
            autoFocus={hasFocus}
            value={test.text}
            onChange={(_, { value }) => set({ ...test, text: value })}
          />
        </div>
      );
    case 'period':
      return (
        <Choices choices={rulePeriods} value={test.period} choose={period => set({ ...test, period })} />
      );
    case 'content':
      return (
        <Choices choices={contentTests} value={test.test} choose={next => set({ ...test, test: next })} />
      );
    // Without a `value` from the spinner the typed text is read instead, and text that is no
    // number gives 1. The rank is then rounded and kept at 1 or more: 2.6 becomes 3, and 0 becomes
    // 1.
    case 'top':
      return (
        <div className="condition-row">
          <Choices
            choices={[
              ['top', tr('Top')],
              ['bottom', tr('Bottom')],
            ]}
            value={test.bottom ? 'bottom' : 'top'}
            choose={side => set({ ...test, bottom: side === 'bottom' })}
          />
          <NumberSpinner
            aria-label={tr('Number ¦how many')}
            autoFocus={hasFocus}
            min={1}
            max={test.percent ? 100 : 1000}
            value={test.rank}
            onChange={(_, { value, displayValue }) =>
              set({ ...test, rank: Math.max(Math.round(value ?? (Number(displayValue) || 1)), 1) })
            }
          />
          <Checkbox
            label={tr('Percent')}
            checked={test.percent}
            onChange={(_, { checked }) => set({ ...test, percent: checked === true })}
          />
        </div>
      );
    // Direction, equality and deviations are a single choice here. `averageId` turns the test into
    // the id of an entry, and `averageTest` builds a whole new test from the chosen id.
    case 'average':
      return <Choices choices={averageTests} value={averageId(test)} choose={id => set(averageTest(id))} />;
    case 'formula':
      return (
        <Field label={tr('Format cells for which this is true')}>
          <RangeInput autoFocus={hasFocus} value={test.formula} set={formula => set({ ...test, formula })} />
        </Field>
      );
  }
}

const letterLooks = [
  ['bold', tr('Bold')],
  ['italic', tr('Italic')],
  ['underline', tr('Underline')],
  ['strike', tr('Strikethrough')],
] as const;

function FormatFields({
  format,
  set,
}: {
  readonly format: RuleFormat;
  readonly set: (format: RuleFormat) => void;
}) {
  const { fill, color, border, numberFormat } = format;
  // Takes the key out altogether instead of setting it to undefined or false, so that the format
  // no longer speaks about this look.
  const without = (look: keyof RuleFormat) =>
    Object.fromEntries(Object.entries(format).filter(([each]) => each !== look)) as RuleFormat;
  /** What isn't chosen stays as the cell has it. */
  const paint = (look: 'fill' | 'color' | 'border', none: string) => ({
    none,
    // "none" is the value that `Color` shows for a missing look, so it is turned back into a
    // missing key here and doesn't get into the format as a color.
    set: (next: string) => set(next === 'none' ? without(look) : { ...format, [look]: next }),
  });
  return (
    <>
      <div className="condition-row">
        {looks.map(([name, look]) => (
          <button
            key={name}
            type="button"
            className="rule-look"
            title={name}
            style={{ background: look.fill, color: look.color }}
            onClick={() => set(look)}
          >
            <span aria-hidden="true">123</span>
          </button>
        ))}
        <span className="rule-look" style={{ ...shownLook(format) }}>
          {tr('Preview')}
        </span>
      </div>
      <div className="condition-row">
        <Color label={tr('Fill')} value={fill} {...paint('fill', tr('No Fill'))} />
        <Color label={tr('Text')} value={color} {...paint('color', tr('Color of the Cell'))} />
        <Color label={tr('Border')} value={border} {...paint('border', tr('No Border'))} />
      </div>
      <div className="condition-row">
        {letterLooks.map(([look, label]) => (
          <Checkbox
            key={look}
            label={label}
            checked={format[look] === true}
            onChange={(_, { checked }) => set(checked ? { ...format, [look]: true } : without(look))}
          />
        ))}
      </div>
      <div className="condition-row">
        <FormatCode
          code={numberFormat ?? ''}
          set={code => set(code === '' ? without('numberFormat') : { ...format, numberFormat: code })}
        />
      </div>
    </>
  );
}

/** The code is typed as the region writes it, and stored as all programs read it. */
function FormatCode({ code, set }: { readonly code: string; readonly set: (code: string) => void }) {
  // Holds the text just as it was typed. It is shown as long as it still stands for `code`; once
  // the format changes elsewhere, as by a click on one of the looks, the field shows the code of
  // the format instead.
  const [typed, setTyped] = useState('');
  const stored = (text: string) => englishFormatCode(text, sessionWriting().locale);
  return (
    <Input
      aria-label={tr('Number format')}
      placeholder={tr('Number format')}
      value={stored(typed) === code ? typed : shownCode(code)}
      onChange={(_, { value }) => {
        // Both have to be set together: with the new code alone, the old text would no longer
        // match, and the field could rewrite what is being typed.
        setTyped(value);
        set(stored(value));
      }}
    />
  );
}

/** The format as a style of the page. */
export const shownLook = ({ fill, color, bold, italic, underline, strike, border }: RuleFormat) => ({
  ...(border && { border: `1px solid ${border}` }),
  background: fill,
  color: color ?? '#000000',
  fontWeight: bold ? 700 : 400,
  fontStyle: italic ? 'italic' : 'normal',
  textDecoration: [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ') || 'none',
});

function Color({
  label,
  value = 'none',
  none,
  set,
}: {
  readonly label: string;
  readonly value: string | undefined;
  readonly none: string;
  readonly set: (color: string) => void;
}) {
  return (
    <div className="rule-color">
      {label}
      <ColorField label={label} value={value} none={none} choose={set} />
    </div>
  );
}
