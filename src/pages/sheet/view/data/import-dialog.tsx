// Brings a text file into the cells from the active one on. How it is cut is found out, and can be changed.
import { useMemo, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import { splitText } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { decodeText } from '#xlsx/text-files/encoding.ts';
import { fixedWidthRows, proposeFixedWidthBreaks } from '#xlsx/text-files/fixed-width.ts';
import { delimiterOf, splitLongFields, splitRecords } from '#xlsx/text-files/records.ts';
import { firstCuts, type Rows, splitOptions, type TextCuts, TextFields } from './text-fields.tsx';

/** The person chooses the file first. */
export function importText(view: SheetView): void {
  const chooser = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: '.csv,.txt,.tsv,.tab,.prn,text/*',
  });
  chooser.addEventListener('change', () => {
    const [file] = chooser.files ?? [];
    if (file) view.do(openImport(view, file));
  });
  chooser.click();
}

async function openImport(view: SheetView, file: File): Promise<void> {
  const { text } = decodeText(new Uint8Array(await file.arrayBuffer()));
  view.openDialog(() => <ImportDialog view={view} name={file.name} text={text} />);
}

const shownLines = 50;
const shownCharacters = 100_000;

function proposed(text: string): TextCuts {
  const delimiters = delimiterOf(text);
  const places = proposeFixedWidthBreaks(text).join(', ');
  return { ...firstCuts, delimiters: delimiters || ',', places, fixed: delimiters === '' && places !== '' };
}

/** Quoted fields may hold line ends where one sign alone parts them. */
function recordsOf(text: string, cuts: TextCuts): Rows {
  const options = splitOptions(cuts);
  if (options.kind === 'fixed') return fixedWidthRows(text, options.breaks);
  const { delimiters, qualifier, consecutive } = options;
  if (delimiters.length === 1 && qualifier === '"' && !consecutive) return splitRecords(text, delimiters);
  const lines = text.split(/\r\n|\r|\n/);
  return (lines.at(-1) === '' ? lines.slice(0, -1) : lines).map(line => splitText(line, options));
}

function ImportDialog({
  view,
  name,
  text,
}: {
  readonly view: SheetView;
  readonly name: string;
  readonly text: string;
}) {
  const [cuts, setCuts] = useState(() => proposed(text));
  const rows = useMemo(
    () => recordsOf(text.slice(0, shownCharacters), cuts).slice(0, shownLines),
    [text, cuts],
  );
  const { formats, signs } = cuts;
  return (
    <AskedDialog
      view={view}
      title={tr('Import “{name}”', { name })}
      width={640}
      agree={() => {
        const records = recordsOf(text, cuts).map(fields => [...fields]);
        return view.client.run('importRecords', splitLongFields(records), { formats, signs });
      }}
    >
      <TextFields cuts={cuts} change={next => setCuts({ ...cuts, ...next })} rows={rows} />
    </AskedDialog>
  );
}
