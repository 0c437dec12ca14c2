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

export function OutputDialog({ output }: { readonly output: DocumentOutput }) {
  const { kind, pageCount = 0, printers, progress, layout } = useStore(output);
  const [some, setSome] = useState(false);
  const [range, setRange] = useState('');
  const [choice, setChoice] = useState<PrinterChoice>({ copies: 1, collate: true, color: true });
  const pages = some ? parsePageRange(range, pageCount) : undefined;
  const isReady = pageCount > 0 && progress === undefined && (!some || pages !== undefined);
  const isPrint = kind === 'print';
  const start = () => (isPrint ? output.print(choice, pages) : output.exportPages(pages));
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
                  {isPrint && <PrinterFields printers={printers} choice={choice} change={setChoice} />}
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
                      validationMessage={
                        range && !pages ? tr('Write page numbers such as 1-3, 7.') : undefined
                      }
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
                <Field label={isPrint ? tr('Printing…') : tr('Exporting…')}>
                  <ProgressBar value={progress} />
                </Field>
              )}
            </DialogContent>
            <DialogActions>
              <Button type="submit" appearance="primary" disabled={!isReady}>
                {isPrint ? tr('Print') : tr('Export')}
              </Button>
              <Button onClick={() => output.close()}>{tr('Cancel')}</Button>
            </DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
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

function PrinterFields({
  printers,
  choice,
  change,
}: {
  readonly printers: readonly { readonly name: string; readonly isDefault: boolean }[];
  readonly choice: PrinterChoice;
  readonly change: (choice: PrinterChoice) => void;
}) {
  const usual = printers.find(printer => printer.isDefault) ?? printers[0];
  const printer = choice.printer ?? usual?.name ?? '';
  return (
    <>
      <Field
        label={tr('Printer')}
        validationState={printers.length ? 'none' : 'warning'}
        validationMessage={printers.length ? undefined : tr('No printer was found.')}
      >
        <Dropdown
          value={printer}
          selectedOptions={[printer]}
          onOptionSelect={(_, { optionValue }) => change({ ...choice, printer: optionValue! })}
        >
          {printers.map(({ name }) => (
            <Option key={name} value={name}>
              {name}
            </Option>
          ))}
        </Dropdown>
      </Field>
      <Field label={tr('Copies')}>
        <SpinButton
          min={1}
          max={999}
          value={choice.copies ?? 1}
          onChange={(_, { value, displayValue }) => {
            const copies = Math.round(value ?? Number(displayValue));
            if (copies >= 1 && copies <= 999) change({ ...choice, copies });
          }}
        />
      </Field>
      <Checkbox
        label={tr('Print on both sides')}
        checked={choice.duplex === 'longEdge'}
        onChange={(_, { checked }) => change({ ...choice, duplex: checked ? 'longEdge' : 'simplex' })}
      />
      <Checkbox
        label={tr('In color')}
        checked={choice.color ?? true}
        onChange={(_, { checked }) => change({ ...choice, color: checked === true })}
      />
    </>
  );
}
