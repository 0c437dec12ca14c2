// Asks which part of the copied cells is pasted, and how.
import { Checkbox, Field, Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { PastedPart, PasteOperation } from '#xlsx/edit/data/pasting/paste-special.ts';

/** Copied cells can be pasted in parts; what comes from other programs with its look or as plain text. */
export async function openPasteSpecial(view: SheetView): Promise<void> {
  const source = await view.clipboard.source();
  if (source === 'nothing') throw new UserFacingError(tr('There is nothing to paste. Copy something first.'));
  view.openDialog(() =>
    source === 'cells' ? <PasteSpecial view={view} /> : <PasteForeign view={view} source={source} />,
  );
}

function PasteForeign({ view, source }: { readonly view: SheetView; readonly source: 'table' | 'text' }) {
  const [kind, setKind] = useState(source);
  const { clipboard } = view;
  return (
    <AskedDialog
      view={view}
      title={tr('Paste Special')}
      width={360}
      agree={() => (kind === 'table' ? clipboard.paste() : clipboard.pasteText())}
    >
      <RadioGroup value={kind} onChange={(_, { value }) => setKind(value as 'table' | 'text')}>
        {source === 'table' && <Radio value="table" label={tr('Table with its look (HTML)')} />}
        <Radio value="text" label={tr('Text')} />
      </RadioGroup>
    </AskedDialog>
  );
}

const parts: readonly (readonly [PastedPart, string])[] = [
  ['all', tr('All')],
  ['formulas', tr('Formulas')],
  ['values', tr('Values')],
  ['formats', tr('Formats')],
  ['allButBorders', tr('All except borders')],
  ['widths', tr('Column widths')],
  ['notes', tr('Comments and notes')],
  ['validation', tr('Data validation')],
  ['formulasAndNumberFormats', tr('Formulas and number formats')],
  ['valuesAndNumberFormats', tr('Values and number formats')],
  ['links', tr('Links to the copied cells')],
];
const operations: readonly (readonly [PasteOperation, string])[] = [
  ['none', tr('None')],
  ['add', tr('Add')],
  ['subtract', tr('Subtract')],
  ['multiply', tr('Multiply')],
  ['divide', tr('Divide')],
];

function PasteSpecial({ view }: { readonly view: SheetView }) {
  const [part, setPart] = useState<PastedPart>('all');
  const [operation, setOperation] = useState<PasteOperation>('none');
  const [skipBlanks, setSkipBlanks] = useState(false);
  const [transpose, setTranspose] = useState(false);
  return (
    <AskedDialog
      view={view}
      title={tr('Paste Special')}
      agree={() => view.clipboard.pastePart({ part, operation, skipBlanks, transpose })}
    >
      <div className="asked-columns">
        <Field label={tr('Paste')}>
          <RadioGroup value={part} onChange={(_, { value }) => setPart(value as PastedPart)}>
            {parts.map(([id, label]) => (
              <Radio key={id} value={id} label={label} />
            ))}
          </RadioGroup>
        </Field>
        <Field label={tr('Operation')}>
          <RadioGroup value={operation} onChange={(_, { value }) => setOperation(value as PasteOperation)}>
            {operations.map(([id, label]) => (
              <Radio key={id} value={id} label={label} />
            ))}
          </RadioGroup>
        </Field>
      </div>
      <Checkbox
        label={tr('Skip blanks')}
        checked={skipBlanks}
        onChange={(_, { checked }) => setSkipBlanks(checked === true)}
      />
      <Checkbox
        label={tr('Transpose')}
        checked={transpose}
        onChange={(_, { checked }) => setTranspose(checked === true)}
      />
    </AskedDialog>
  );
}
