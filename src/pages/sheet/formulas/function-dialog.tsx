// Finds a function by what it does, and asks for its arguments.
import { Field, Input, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { families, familyLabels } from '#pages/sheet/typing/family-names.ts';
import { type WrittenCall, writtenCalls } from '#pages/sheet/typing/formula-text.ts';
import { argumentsOf, functionNames, purposeOf, shownArgument } from '#pages/sheet/typing/function-help.ts';
import { tr } from '#types/tr.ts';
import { englishFunctionName, localFunctionName } from '#xlsx/formula/localized/names.ts';
import { formulaSeparators } from '#xlsx/formula/localized/separators.ts';
import type { FunctionFamily } from '#xlsx/functions/contract.ts';
import { namesOfFamily } from '#xlsx/functions/registry.ts';
import { sessionWriting } from './writing.ts';

/** Shows the arguments of the function at hand; where there is none, one can be chosen. */
export function openFunctionDialog(view: SheetEditor): void {
  // Looked up before a dialog opens, so the offsets in `call` belong to the text as it stands at
  // that moment; `insertCall` cuts the same text by them later.
  const call = callAtHand(view);
  if (call) view.openDialog(() => <ArgumentsDialog view={view} name={call.called} call={call} />);
  else view.openDialog(() => <FunctionDialog view={view} />);
}

/**
 * The inherited `name` is the one written in the formula, maybe in another language; the help is
 * looked up by `called`.
 */
interface CallAtHand extends WrittenCall {
  /** The function's English name. */
  readonly called: string;
}

/** The innermost one around the caret, else the outermost one of the active cell's formula. */
function callAtHand({ typing, sheet }: SheetEditor): CallAtHand | undefined {
  const { locale, formulaLanguage } = sessionWriting();
  // An entry that is being typed wins over the cell's content. While typing is active without an
  // open entry, the text is empty, so no call is found and the list of functions opens.
  const text = typing.openEntry?.text ?? (typing.active ? '' : (sheet?.input ?? ''));
  const calls = writtenCalls(text, formulaSeparators(locale).list).flatMap(call => {
    const called = englishFunctionName(call.name, formulaLanguage).toUpperCase();
    // Calls without known arguments are passed over, since there would be nothing to ask: with the
    // caret in PI of `=ROUND(PI(),2)`, ROUND is found instead.
    return argumentsOf(called)?.length ? [{ ...call, called }] : [];
  });
  const caret = typing.openField?.caret;
  if (caret === undefined) return calls[0];
  // The caret must be behind the start of the name and before the end of the call. A call that is
  // still open at the end of the text counts too: in `=SUM(1` the caret at 6 equals `to` and is
  // inside, while in `=SUM(1)` the caret at 7 is outside.
  const isAround = ({ from, to }: WrittenCall) =>
    from < caret && (caret < to || (to === text.length && !text.endsWith(')')));
  return calls.findLast(isAround);
}

const shownName = (name: string) => localFunctionName(name, sessionWriting().formulaLanguage);

function FunctionDialog({ view }: { readonly view: SheetEditor }) {
  const [words, setWords] = useState('');
  const [family, setFamily] = useState<FunctionFamily | ''>('');
  const wanted = words.toLowerCase().split(/\s+/).filter(Boolean);
  // `filter` gives a new array, so sorting in place leaves the shared list of names alone. The
  // sort is stable: names of equal nearness keep the order of that list.
  const found = (family ? namesOfFamily(family) : functionNames)
    .filter(name => {
      // Each word may match anywhere in the English name, the shown name or the purpose, in any
      // order. Without words, every function passes.
      const text = `${name} ${shownName(name)} ${purposeOf(name)}`.toLowerCase();
      return wanted.every(word => text.includes(word));
    })
    .sort((one, other) => nearness(other, words) - nearness(one, words));
  const [picked, pick] = useState('');
  // A pick that the search has filtered out gives way to the first result, but it is kept in the
  // state and counts again once it is found again. Without results nothing is chosen and the
  // dialog can't be agreed to.
  const chosen = found.includes(picked) ? picked : found[0];
  return (
    <AskedDialog
      view={view}
      title={tr('Insert Function')}
      valid={chosen !== undefined}
      agree={() => askArguments(view, chosen)}
    >
      <Field label={tr('What should it do?')}>
        <Input autoFocus value={words} onChange={(_, { value }) => setWords(value)} />
      </Field>
      <Select
        aria-label={tr('Kind')}
        value={family}
        onChange={(_, { value }) => setFamily(value as FunctionFamily | '')}
      >
        <option value="">{tr('All functions')}</option>
        {families.map(each => (
          <option key={each} value={each}>
            {familyLabels[each]}
          </option>
        ))}
      </Select>
      <select
        className="function-list"
        size={10}
        aria-label={tr('Functions')}
        value={chosen}
        onChange={({ target }) => pick(target.value)}
        onDoubleClick={({ currentTarget }) => currentTarget.form?.requestSubmit()}
      >
        {found.map(name => (
          <option key={name} value={name}>
            {shownName(name)}
          </option>
        ))}
      </select>
      {chosen && <FunctionSummary name={chosen} />}
    </AskedDialog>
  );
}

/** A function that is called as it was typed comes first, then those whose names begin so. */
function nearness(name: string, typed: string): number {
  const wanted = typed.trim().toUpperCase();
  const names = [name, shownName(name)];
  if (wanted === '') return 0;
  // For `sum`, SUM gets 2, SUMIF 1, and a function found only by its purpose 0. The typed text is
  // compared as a whole here, not word by word.
  return names.includes(wanted) ? 2 : Number(names.some(each => each.startsWith(wanted)));
}

function FunctionSummary({ name }: { readonly name: string }) {
  const { list } = formulaSeparators(sessionWriting().locale);
  return (
    <div>
      <strong>{`${shownName(name)}(${argumentsOf(name)?.map(shownArgument).join(`${list} `)})`}</strong>
      <div>{purposeOf(name)}</div>
    </div>
  );
}

/** Functions without arguments go into the cell at once. */
function askArguments(view: SheetEditor, name: string): void {
  if (argumentsOf(name)?.length === 0) insertCall(view, name, []);
  else view.openDialog(() => <ArgumentsDialog view={view} name={name} />);
}

/** Arguments that may be repeated, singly or in pairs such as range1, criteria1, have a few fields more. */
function fieldsOf(name: string, given = 0): readonly string[] {
  const named = argumentsOf(name) ?? [];
  // Only a closing `…` marks arguments that repeat; other lists are used as they are, and an
  // unknown function has no fields.
  if (named.at(-1) !== '…') return named;
  const own = named.slice(0, -1);
  const countOf = (field: string | undefined) => Number(/\d+(?=\]?$)/.exec(field ?? '')?.[0] ?? 0);
  const count = countOf(own.at(-1));
  // The repeated group is the run at the end that shares the last number. For `range1, criteria1,
  // [range2], [criteria2]` that number is 2 and the run starts at index 2; without a number, only
  // the last argument repeats.
  const first = count === 0 ? own.length - 1 : own.findLastIndex(field => countOf(field) !== count) + 1;
  const repeated = own.slice(first);
  // At least three rounds, and enough for the given arguments plus a spare one: with `number1,
  // [number2]` and 7 given, ceil(5 / 1) + 1 = 6 rounds add `[number3]` to `[number8]`. The new
  // names must differ, as they serve as keys of the fields.
  const rounds = Math.max(3, Math.ceil((given - own.length) / repeated.length) + 1);
  const more = Array.from({ length: rounds }, (_, by) =>
    repeated.map(field => `[${field.replace(/[[\]]|\d+(?=\]?$)/g, '')}${count + by + 1}]`),
  ).flat();
  return [...own, ...more];
}

/** With a `call`, its arguments are changed in the formula where it stands. */
function ArgumentsDialog({
  view,
  name,
  call,
}: {
  readonly view: SheetEditor;
  readonly name: string;
  readonly call?: WrittenCall;
}) {
  const { args = [] } = call ?? {};
  const fields = fieldsOf(name, args.length);
  const [texts, setTexts] = useState<readonly string[]>(fields.map((_, at) => args[at] ?? ''));
  // Optional fields are in brackets, the added ones too. The check below takes the first `needed`
  // texts, so it relies on required arguments standing before optional ones.
  const needed = fields.filter(field => !field.startsWith('[')).length;
  // An argument that the call already had goes back exactly as it was written; only other texts
  // are read anew.
  const read = async (text: string) => (args.includes(text) ? text : view.client.run('readArgument', text));
  // Agreeing waits for every text to be read, in the order of the fields, and inserts nothing if
  // one fails. Leaving a field reads it as well, but the answer is taken only if that field still
  // holds the text that was sent, so that later typing isn't overwritten.
  return (
    <AskedDialog
      view={view}
      title={tr('Function Arguments')}
      width={560}
      valid={texts.slice(0, needed).every(text => text.trim() !== '')}
      agree={async () => insertCall(view, name, await Promise.all(texts.map(read)), call)}
    >
      <FunctionSummary name={name} />
      <div className="function-arguments">
        {fields.map((field, at) => (
          <ArgumentField
            key={field}
            view={view}
            label={shownArgument(field)}
            text={texts[at]}
            isFirst={at === 0}
            set={text => setTexts(texts.with(at, text))}
            leave={() =>
              view.do(
                read(texts[at]!).then(text =>
                  setTexts(now => (now[at] === texts[at] ? now.with(at, text) : now)),
                ),
              )
            }
          />
        ))}
      </div>
      <span>
        {tr('Result')} <Preview view={view} formula={callText(name, texts)} />
      </span>
    </AskedDialog>
  );
}

function ArgumentField({
  view,
  label,
  text,
  isFirst,
  set,
  leave,
}: {
  readonly view: SheetEditor;
  readonly label: string;
  readonly text: string;
  readonly isFirst: boolean;
  readonly set: (text: string) => void;
  readonly leave: () => void;
}) {
  return (
    <>
      <span>{label}</span>
      <RangeInput autoFocus={isFirst} aria-label={label} value={text} set={set} onBlur={leave} />
      <Preview view={view} formula={text} />
    </>
  );
}

/** What the text gives in the active cell, while it can be read. */
function Preview({ view, formula }: { readonly view: SheetEditor; readonly formula: string }) {
  const [value, setValue] = useState('');
  useEffect(() => {
    // Answers may come late or out of order. The cleanup runs before the next formula is sent, so
    // an answer for an older one is dropped; until the new one comes, the previous value stays.
    let isCurrent = true;
    view.do(view.client.run('previewFormula', formula).then(text => isCurrent && setValue(text)));
    return () => {
      isCurrent = false;
    };
  }, [view, formula]);
  return <output>{value && `= ${value}`}</output>;
}

function callText(name: string, texts: readonly string[]): string {
  // Empty texts at the end are left out, but gaps before the last filled one keep their
  // separators, since arguments count by position: `A1`, empty, `3`, empty gives `A1,,3` between
  // the parentheses. With all empty, the parentheses stay empty.
  const last = texts.findLastIndex(text => text.trim() !== '');
  const { list } = formulaSeparators(sessionWriting().locale);
  return `${shownName(name)}(${texts.slice(0, last + 1).join(list)})`;
}

/** In place of `replaced`, or into the formula that is being typed, else into the active cell. */
function insertCall(view: SheetEditor, name: string, texts: readonly string[], replaced?: WrittenCall): void {
  const { typing, sheet } = view;
  const call = callText(name, texts);
  if (!replaced) {
    // An open entry gets the bare call at its caret; a new one needs the equals sign.
    if (typing.active) typing.insert(call);
    else view.do(typing.enter(`=${call}`));
    return;
  }
  const { from, to } = replaced;
  const formula = typing.openEntry?.text ?? sheet?.input ?? '';
  // With `=1+SUM(A1)*2`, `from` 3 and `to` 10, the new call `SUM(A1,B1)` gives `=1+SUM(A1,B1)*2`,
  // and the caret goes to 13, right behind the call.
  const text = formula.slice(0, from) + call + formula.slice(to);
  // Braces mark an area with one formula; it has to be committed as an array again.
  const isArray = sheet?.formulas.array?.text.startsWith('{') === true;
  // Asked before `start`, which itself begins an entry. An entry that was open already stays open
  // for more typing; otherwise the change is committed at once.
  const isOpen = typing.active;
  typing.start(text, from + call.length);
  if (!isOpen) view.do(typing.commit('stay', isArray ? 'array' : 'one'));
}
