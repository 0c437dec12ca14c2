// The dialog of Export and Print: which pages, which printer, then how far it is.
import {
  Button,
  Checkbox,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
  Dropdown,
  Field,
  Input,
  Option,
  ProgressBar,
  Radio,
  RadioGroup,
  SpinButton,
} from '@fluentui/react-components';
import { useState } from 'react';
import { useStore } from '#pages/shared/store.ts';
import type { PrinterChoice } from '#shared/channels/export.ts';
import { tr } from '#types/tr.ts';
import type { DocumentOutput } from './document-output.ts';
import { parsePageRange } from './page-range.ts';

/** Stands among the printers, as people know it, and is there without any. */
const toPdf = tr('Save as PDF');

export function OutputDialog({ output }: { readonly output: DocumentOutput }) {
  const { kind, pageCount = 0, printers, progress, layout } = useStore(output);
  const [some, setSome] = useState(false);
  const [range, setRange] = useState('');
  const [choice, setChoice] = useState<PrinterChoice>({ copies: 1, collate: true, color: true });
  const pages = some ? parsePageRange(range, pageCount) : undefined;
  const isReady = pageCount > 0 && progress === undefined && (!some || !!pages?.length);
  const isPrint = kind === 'print';
  const { settings: Settings } = output;
  const printer = choice.printer ?? (printers.find(each => each.isDefault) ?? printers[0])?.name ?? toPdf;
  const isPrinted = isPrint && printer !== toPdf;
  const start = () => (isPrinted ? output.print({ ...choice, printer }, pages) : output.exportPages(pages));
  return (
    <Dialog open onOpenChange={() => output.close()}>
      <DialogSurface aria-describedby={undefined}>
        <form
          onSubmit={event => {
            event.preventDefault();
            if (isReady) void start();
          }}
        >
          <DialogBody>
            <DialogTitle action={null}>{isPrint ? tr('Print') : tr('Export as PDF')}</DialogTitle>
            <DialogContent>
              {progress === undefined ? (
                <>
                  <LayoutField output={output} chosen={layout} />
                  {Settings && <Settings changed={() => void output.choose()} />}
                  {isPrint && (
                    <PrinterField
                      names={[...printers.map(({ name }) => name), toPdf]}
                      chosen={printer}
                      choose={name => setChoice({ ...choice, printer: name })}
                    />
                  )}
                  {isPrinted && <PaperFields choice={choice} change={setChoice} />}
                  <Field label={tr('Pages')}>
                    <RadioGroup
                      value={some ? 'some' : 'all'}
                      onChange={(_, { value }) => setSome(value === 'some')}
                    >
                      <Radio
                        value="all"
                        label={pageCount ? tr('All ({count})', { count: pageCount }) : tr('All')}
                      />
                      <Radio value="some" label={tr('Some of them')} />
                    </RadioGroup>
                  </Field>
                  {some && (
                    <Field
                      validationState={range && !pages ? 'error' : 'none'}
                      validationMessage={range ? rangeHint(pages, pageCount) : undefined}
                    >
                      <Input
                        autoFocus
                        aria-label={tr('Page numbers')}
                        placeholder="1-3, 7"
                        value={range}
                        onChange={(_, { value }) => setRange(value)}
                      />
                    </Field>
                  )}
                </>
              ) : (
                <Field label={isPrinted ? tr('Printing…') : tr('Exporting…')}>
                  <ProgressBar value={progress} />
                </Field>
              )}
            </DialogContent>
            <DialogActions>
              <Button type="submit" appearance="primary" disabled={!isReady}>
                {isPrinted ? tr('Print') : isPrint ? tr('Save') : tr('Export')}
              </Button>
              <Button onClick={() => output.close()}>{tr('Cancel')}</Button>
            </DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
}

function rangeHint(pages: readonly number[] | undefined, count: number): string | undefined {
  if (!pages) return tr('Write page numbers such as 1-3, 7.');
  return pages.length === 0 ? tr('The last page is {count}.', { count }) : undefined;
}

function LayoutField({
  output,
  chosen,
}: {
  readonly output: DocumentOutput;
  readonly chosen: string | undefined;
}) {
  const { layouts } = output;
  const current = layouts.find(({ id }) => id === chosen) ?? layouts[0];
  if (!current) return null;
  return (
    <Field label={tr('Layout')}>
      <Dropdown
        value={current.label}
        selectedOptions={[current.id]}
        onOptionSelect={(_, { optionValue }) => void output.choose(optionValue!)}
      >
        {layouts.map(({ id, label }) => (
          <Option key={id} value={id}>
            {label}
          </Option>
        ))}
      </Dropdown>
    </Field>
  );
}

function PrinterField({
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

const sides: Readonly<Record<NonNullable<PrinterChoice['duplex']>, string>> = {
  simplex: tr('Print on one side'),
  longEdge: tr('Print on both sides, turned on the long edge'),
  shortEdge: tr('Print on both sides, turned on the short edge'),
};

function PaperFields({
  choice,
  change,
}: {
  readonly choice: PrinterChoice;
  readonly change: (choice: PrinterChoice) => void;
}) {
  const { copies = 1, duplex = 'simplex', collate = true, color = true } = choice;
  return (
    <>
      <Field label={tr('Copies')}>
        <SpinButton
          min={1}
          max={999}
          value={copies}
          onChange={(_, { value, displayValue }) => {
            const wanted = Math.round(value ?? Number(displayValue));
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
