// The dialog of Export, Print and Send as PDF: the pages as they will come out, which of them, which printer, then how far it is.
import {
  Button,
  Dropdown,
  Field,
  Input,
  Option,
  ProgressBar,
  Radio,
  RadioGroup,
} from '@fluentui/react-components';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import { useStore } from '#pages/shared/store.ts';
import { say } from '#pages/shared/surface/say.ts';
import type { PrinterChoice } from '#shared/channels/export.ts';
import { tr } from '#types/tr.ts';
import type { DocumentOutput } from './document-output.ts';
import { PagePreview } from './page-preview.tsx';
import { pagesCalled, parsePageRange } from './page-range.ts';
import { PaperFields, PrinterField } from './printer-fields.tsx';

/** Stands among the printers, as people know it, and is there without any. */
const toPdf = tr('Save as PDF');

/** What the dialog and its button say, by what comes of the pages. */
const outputWords = {
  print: { title: tr('Print'), action: tr('Print'), underWay: tr('Printing…') },
  save: { title: tr('Print'), action: tr('Save'), underWay: tr('Exporting…') },
  export: { title: tr('Export as PDF'), action: tr('Export'), underWay: tr('Exporting…') },
  mail: { title: tr('Send as PDF'), action: tr('Send'), underWay: tr('Exporting…') },
};

/**
 * Ties the choices to the output. `range` is undefined for all pages and a string, perhaps empty,
 * once the person wants to type; `choice` holds a printer only after one was picked. What is sent,
 * what the buttons say and whether they work is derived from these two and the store at each
 * drawing, so nothing has to be kept in step by hand.
 */
export function OutputDialog({ output }: { readonly output: DocumentOutput }) {
  const { kind, pageCount = 0, printers, isSending = false } = useStore(output);
  const [range, setRange] = useState<string>();
  const [choice, setChoice] = useState<PrinterChoice>({ copies: 1, collate: true, color: true });
  // Where pages are called by numbers of their own, a range ends at the last of these and not at
  // the count.
  const numbers = output.pages?.numbers;
  const last = numbers?.at(-1) ?? pageCount;
  // Three outcomes have to stay apart: undefined for text that can't be read, an empty list for
  // pages past the last, and the numbers otherwise.
  const written = range === undefined ? undefined : parsePageRange(range, last);
  // From numbers to places: with `numbers` [1, 2, 5], the text `5` gives `written` [5] and `pages`
  // [3]. It stays undefined when all pages are wanted, and the output is then called without a
  // list.
  const pages = written && pagesCalled(written, numbers);
  // `pages` is undefined both for all pages and for unreadable text, so `range` is asked first to
  // tell them apart. An empty list isn't ready either.
  const isReady = pageCount > 0 && !isSending && (range === undefined || !!pages?.length);
  const isPrint = kind === 'print';
  const { settings: Settings } = output;
  // The person's own choice wins, then the default printer, then the first one, and saving as PDF
  // where there is no printer.
  const printer = choice.printer ?? (printers.find(each => each.isDefault) ?? printers[0])?.name ?? toPdf;
  const isPrinted = isPrint && printer !== toPdf;
  // Print with the PDF entry chosen keeps the title of Print, but its button says Save.
  const words = isPrinted ? outputWords.print : outputWords[isPrint ? 'save' : kind];
  const start = () => {
    // `printer` is put in again because `choice.printer` is undefined until somebody picks one.
    if (isPrinted) return output.print({ ...choice, printer }, pages);
    return kind === 'mail' ? output.mail(pages) : output.exportPages(pages);
  };
  const close = () => output.close();
  const submit = useRef<HTMLButtonElement>(null);
  // Fields that can't be changed meanwhile would lose the keyboard.
  useLayoutEffect(() => {
    // The button lies outside the fieldset that is disabled while sending, and `disabledFocusable`
    // lets it take the focus even though `isReady` is false by then.
    if (isSending) submit.current?.focus();
  }, [isSending]);
  // Kept the same between drawings, because the preview's effect depends on it: a new function
  // each time would abort the page and paint it again.
  const failed = useCallback((error: unknown) => output.failed(error), [output]);
  const actions = (
    <>
      <Button onClick={close}>{tr('Cancel')}</Button>
      {/* Enter prints at once, as soon as the pages are there. */}
      <Button ref={submit} type="submit" appearance="primary" autoFocus disabledFocusable={!isReady}>
        {words.action}
      </Button>
    </>
  );
  // The submit handler asks `isReady` itself, so a submit that comes while sending or with an
  // unreadable range does nothing.
  return (
    <DialogFrame
      title={words.title}
      width="min(1000px, 92vw)"
      look="output"
      close={close}
      submit={() => isReady && void start()}
      actions={actions}
    >
      <fieldset className="output-choices" disabled={isSending}>
        {isPrint && (
          <PrinterField
            names={[...printers.map(({ name }) => name), toPdf]}
            chosen={printer}
            choose={name => setChoice({ ...choice, printer: name })}
          />
        )}
        {isPrinted && <PaperFields choice={choice} change={setChoice} />}
        <LayoutField output={output} />
        <RangeField
          output={output}
          range={range}
          isWrong={!pages?.length}
          hint={rangeHint(written, pages, last)}
          set={setRange}
        />
        {Settings && <Settings changed={() => void output.choose()} />}
        {isSending && (
          <Field label={words.underWay}>
            <SentShare progress={output.progress} />
          </Field>
        )}
      </fieldset>
      <PagePreview pages={pageCount ? output.pages : undefined} failed={failed} />
    </DialogFrame>
  );
}

/** By itself: nothing else of the dialog is drawn anew for it. */
const SentShare = ({ progress }: Pick<DocumentOutput, 'progress'>) => (
  <ProgressBar value={useStore(progress)} />
);

/**
 * `range` alone decides which radio is marked. Choosing the second one sets an empty string, and
 * typing into the input sets its text, which marks that radio as well.
 */
function RangeField({
  output,
  range,
  isWrong,
  hint,
  set,
}: {
  /**
   * Read with `useStore` here too, for the page count.
   */
  readonly output: DocumentOutput;
  /** Nothing for all of them. */
  readonly range: string | undefined;
  /** No page can be told from it. */
  readonly isWrong: boolean;
  /**
   * Shown only once something is typed or the second radio is chosen, and only if the document has
   * pages.
   */
  readonly hint: string | undefined;
  readonly set: (range: string | undefined) => void;
}) {
  const { pageCount } = useStore(output);
  // No default of 0 here, unlike in the dialog: an undefined count means that the pages aren't
  // known yet, and only a true 0 may be announced as nothing to print.
  const nothing = pageCount === 0 ? tr('There is nothing here to print.') : undefined;
  // Depends on the text, so it is said once when the count becomes 0 and not again at each
  // drawing.
  useEffect(() => {
    if (nothing) say(nothing);
  }, [nothing]);
  const name = output.chosenLayout?.pages ?? tr('Pages');
  const isTyped = range !== undefined;
  // `isWrong` is true for an empty input and for all pages as well, so the error state also needs
  // some text. An empty input shows its hint without being marked as an error.
  return (
    <Field
      label={name}
      validationState={range && isWrong ? 'error' : 'none'}
      validationMessage={nothing ?? (isTyped ? hint : undefined)}
    >
      <RadioGroup
        value={isTyped ? 'typed' : 'all'}
        onChange={(_, { value }) => set(value === 'all' ? undefined : '')}
      >
        <Radio value="all" label={pageCount ? tr('All ({count})', { count: pageCount }) : tr('All')} />
        <div className="output-range">
          <Radio value="typed" label={name} />
          <Input
            aria-label={tr('Page numbers')}
            placeholder="1-3, 7"
            value={range ?? ''}
            onChange={(_, { value }) => set(value)}
          />
        </div>
      </RadioGroup>
    </Field>
  );
}

/**
 * The order matters, from text that can't be read to pages that don't exist. With 9 as the last
 * page, `all` asks for numbers, and `12-15` reads as an empty list and names page 9 as the last.
 */
function rangeHint(
  written: readonly number[] | undefined,
  pages: readonly number[] | undefined,
  last: number,
): string | undefined {
  if (!written) return tr('Write page numbers such as 1-3, 7.');
  if (written.length === 0) return tr('The last page is {count}.', { count: last });
  // The numbers were within the range, but no page is called by them: `3` where the pages are
  // called 1, 2 and 5.
  return pages?.length === 0 ? tr('There is nothing here to print.') : undefined;
}

/**
 * Draws nothing without a chosen layout. It doesn't subscribe to `output` itself, but is drawn
 * anew along with the dialog, which does.
 */
function LayoutField({ output }: { readonly output: DocumentOutput }) {
  const current = output.chosenLayout;
  if (!current) return null;
  return (
    <Field label={tr('Layout')}>
      <Dropdown
        value={current.label}
        selectedOptions={[current.id]}
        onOptionSelect={(_, { optionValue }) => void output.choose(optionValue!)}
      >
        {output.layouts.map(({ id, label }) => (
          <Option key={id} value={id}>
            {label}
          </Option>
        ))}
      </Dropdown>
    </Field>
  );
}
