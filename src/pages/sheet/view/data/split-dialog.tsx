// Asks how the texts of a column are split, and shows what comes out.
import { Checkbox, Field, Input, Radio, RadioGroup, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { AskedDialog } from '#pages/shared/asked-dialog.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type { FieldFormat, SplitOptions } from '#xlsx/edit/data/tools/text-to-columns.ts';

type Rows = readonly (readonly string[])[];

const delimiterNames: readonly (readonly [string, string])[] = [
  ['\t', tr('Tab')],
  [';', tr('Semicolon')],
  [',', tr('Comma')],
  [' ', tr('Space')],
];
const firstOptions: SplitOptions = {
  kind: 'delimited',
  delimiters: ',',
  qualifier: '"',
  consecutive: false,
};

/** Fails at once where several columns are selected. */
export async function openSplitDialog(view: SheetView): Promise<void> {
  const first = await view.client.run('previewSplit', firstOptions);
  view.openDialog(() => <SplitDialog view={view} first={first} />);
}

function SplitDialog({ view, first }: { readonly view: SheetView; readonly first: Rows }) {
  const [isFixed, setFixed] = useState(false);
  const [delimiters, setDelimiters] = useState(',');
  const [consecutive, setConsecutive] = useState(false);
  const [places, setPlaces] = useState('');
  const [formats, setFormats] = useState<readonly FieldFormat[]>([]);
  const [rows, setRows] = useState(first);
  const options: SplitOptions = isFixed
    ? { kind: 'fixed', breaks: places.split(/\D+/).map(Number) }
    : { kind: 'delimited', delimiters, qualifier: '"', consecutive };
  const asked = JSON.stringify(options);
  useEffect(() => {
    view.do(view.client.run('previewSplit', JSON.parse(asked)).then(setRows));
  }, [view, asked]);
  const split = async () => {
    if (await view.client.run('splitOverwrites', options, formats)) {
      const answer = await view.host.ask({
        message: tr('There is already something in the cells beside the column. Replace it?'),
        buttons: [tr('Replace'), tr('Cancel')],
      });
      if (answer !== 0) return;
    }
    await view.client.run('splitSelection', options, formats);
  };
  const other = [...delimiters].find(each => !delimiterNames.some(([usual]) => usual === each)) ?? '';
  const usual = [...delimiters].filter(each => each !== other).join('');
  return (
    <AskedDialog view={view} title={tr('Text to Columns')} width={600} agree={split}>
      <RadioGroup
        layout="horizontal"
        value={isFixed ? 'fixed' : 'delimited'}
        onChange={(_, { value }) => setFixed(value === 'fixed')}
      >
        <Radio value="delimited" label={tr('Delimited')} />
        <Radio value="fixed" label={tr('Fixed width')} />
      </RadioGroup>
      {isFixed ? (
        <Field label={tr('Cut after so many characters')} hint={tr('Such as 8, 20')}>
          <Input value={places} onChange={(_, { value }) => setPlaces(value)} />
        </Field>
      ) : (
        <div className="condition-row">
          {delimiterNames.map(([character, name]) => (
            <Checkbox
              key={name}
              label={name}
              checked={delimiters.includes(character)}
              onChange={(_, { checked }) =>
                setDelimiters(checked ? delimiters + character : delimiters.replace(character, ''))
              }
            />
          ))}
          <Input
            aria-label={tr('Other')}
            placeholder={tr('Other')}
            style={{ width: 80 }}
            value={other}
            onChange={(_, { value }) => setDelimiters(usual + value.slice(-1))}
          />
          <Checkbox
            label={tr('Several in a row count as one')}
            checked={consecutive}
            onChange={(_, { checked }) => setConsecutive(checked === true)}
          />
        </div>
      )}
      <SplitPreview rows={rows} formats={formats} set={setFormats} />
    </AskedDialog>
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
  const count = rows.reduce((most, { length }) => Math.max(most, length), 1);
  const columns = Array.from({ length: count }, (_, at) => at);
  const choose = (at: number, format: FieldFormat) =>
    set(columns.map(each => (each === at ? format : (formats[each] ?? 'general'))));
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
