// Brings a text file into the cells from the active one on, or onto a new sheet. How it is cut is found out, and can be
// changed.
import { Field, Input, Radio, RadioGroup } from '@fluentui/react-components';
import { useMemo, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { proposedFormats } from '#xlsx/edit/data/tools/proposed-formats.ts';
import { cutText } from '#xlsx/text-files/cut-text.ts';
import { codePageOf, type DecodedText, decodeText } from '#xlsx/text-files/encoding.ts';
import { proposeFixedWidthBreaks } from '#xlsx/text-files/fixed-width.ts';
import { guessSeparators } from '#xlsx/text-files/number-signs.ts';
import { delimiterOf } from '#xlsx/text-files/records.ts';
import { readSeparatorLine } from '#xlsx/text-files/separator-line.ts';
import { firstCuts, splitOptions, type TextCuts, TextFields } from './text-fields.tsx';

/**
 * The path and the encoding travel on with the import as its origin, while the name is shown in
 * the dialog's title.
 */
interface ReadText extends DecodedText {
  readonly name: string;
  readonly path: string;
}

/** The person chooses the file first. */
export async function openImport(view: SheetRooms): Promise<void> {
  // An empty reply ends here without a dialog, and a file that couldn't be read becomes an error
  // for the person before anything opens.
  const file = await kestro().request(IPC.chooseSourceText, { docId: view.docId });
  if (!file) return;
  if ('error' in file) throw new UserFacingError(file.error);
  const text: ReadText = { ...decodeText(file.bytes), name: file.name, path: file.path };
  view.openDialog(() => <ImportDialog view={view} file={text} />);
}

/**
 * Both bound the preview, so that it can be cut again at every change: at most 50 rows, out of the
 * first 100,000 characters.
 */
const shownLines = 50;
const shownCharacters = 100_000;

/**
 * The order matters: signs can be guessed only from fields that are cut already, and formats are
 * judged last, by the columns of the final cut.
 */
function proposed(whole: string): TextCuts {
  const { delimiter, rows: text } = readSeparatorLine(whole);
  // A separator named by the text itself wins; the text is searched for one only where none is
  // named.
  const delimiters = delimiter ?? delimiterOf(text);
  const places = proposeFixedWidthBreaks(text).join(', ');
  // Fixed widths are the last resort, for text without a delimiter in which column breaks were
  // found. The comma below is then just what the field holds if the person switches to delimiters.
  const fixed = delimiters === '' && places !== '';
  const cuts = { ...firstCuts, delimiters: delimiters || ',', places, fixed };
  const separators = guessSeparators(cutText(text.slice(0, shownCharacters), splitOptions(cuts)));
  return withFormats(text, { ...cuts, signs: { ...cuts.signs, ...(separators && { separators }) } });
}

/** Enough to find columns of codes, which may begin after some lines, while the person waits. */
const judgedCharacters = 2_000_000;

/**
 * Takes the text with its separator line, which is dropped here so that it isn't judged as data.
 */
function withFormats(whole: string, cuts: TextCuts): TextCuts {
  const text = readSeparatorLine(whole).rows;
  return { ...cuts, formats: proposedFormats(cutText(text.slice(0, judgedCharacters), splitOptions(cuts))) };
}

function ImportDialog({ view, file }: { readonly view: SheetRooms; readonly file: ReadText }) {
  const { text, name, path, encoding } = file;
  const [cuts, setCuts] = useState(() => proposed(text));
  const [place, setPlace] = useState('here');
  // A separator line counts as row 1, so that the data begin at row 2. The state stays text, so
  // that the field can be empty while somebody types.
  const [start, setStart] = useState(readSeparatorLine(text).line ? '2' : '1');
  // What isn't a usable number becomes row 1: “abc”, an empty field, 0 and -3 all give 1, and 2.7
  // gives 2.
  const firstLine = Math.max(1, Math.trunc(Number(start)) || 1);
  // Cutting comes before slicing, so firstLine counts cut rows: 3 shows the rows at index 2 to 51.
  const rows = useMemo(
    () =>
      cutText(text.slice(0, shownCharacters), splitOptions(cuts)).slice(
        firstLine - 1,
        firstLine - 1 + shownLines,
      ),
    [text, cuts, firstLine],
  );
  const change = (next: Partial<TextCuts>) => {
    const changed = { ...cuts, ...next };
    // Formats belong to columns: cut otherwise, the text has others.
    const isSame = 'formats' in next || 'signs' in next;
    // Proposing anew overwrites formats that were picked by hand, which is why a change of formats
    // or signs alone must not get there.
    setCuts(isSame ? changed : withFormats(text, changed));
  };
  // The first try never replaces: the worker answers “occupied” instead, and the same import is
  // sent again with leave to replace if the person picks the first button.
  const bring = async () => {
    const { formats, signs } = cuts;
    const origin = { path, codePage: codePageOf(encoding), firstLine, asks: false };
    const source = { ...origin, cuts: splitOptions(cuts), formats, signs };
    const given = { text, source, onNewSheet: place === 'sheet' };
    const done = await view.client.run('importText', { ...given, replaces: false });
    if (done !== 'occupied') return;
    const answer = await view.host.ask({
      message: tr('There is already something in the cells where the text goes. Replace it?'),
      buttons: [tr('Replace'), tr('Cancel')],
      isExpected: true,
    });
    if (answer === 0) await view.client.run('importText', { ...given, replaces: true });
  };
  return (
    <AskedDialog view={view} title={tr('Import “{name}”', { name })} width={640} agree={bring}>
      <TextFields cuts={cuts} change={change} rows={rows} />
      <Field label={tr('Start import at row')} orientation="horizontal">
        <Input style={{ width: 80 }} value={start} onChange={(_, { value }) => setStart(value)} />
      </Field>
      <RadioGroup layout="horizontal" value={place} onChange={(_, { value }) => setPlace(value)}>
        <Radio value="here" label={tr('From the selected cell on')} />
        <Radio value="sheet" label={tr('On a new sheet')} />
      </RadioGroup>
    </AskedDialog>
  );
}
