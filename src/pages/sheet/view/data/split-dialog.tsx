// Asks how the texts of a column are split, and shows what comes out.
import { Field } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';
import { delimiterOf } from '#xlsx/text-files/records.ts';
import { firstCuts, type Rows, splitOptions, type TextCuts, TextFields } from './text-fields.tsx';

/** Fails at once where several columns are selected. */
export async function openSplitDialog(view: SheetRooms): Promise<void> {
  // The delimiter is guessed from the texts first, because the preview and the formats both depend
  // on it. All three answers are awaited before the dialog opens, so it starts with filled rows.
  const cuts = { ...firstCuts, delimiters: probableDelimiter(await view.client.run('textsToSplit')) };
  const first = await view.client.run('previewSplit', splitOptions(cuts));
  const formats = await view.client.run('formatsToSplit', splitOptions(cuts));
  view.openDialog(() => <SplitDialog view={view} initial={{ ...cuts, formats }} first={first} />);
}

/** Words are parted where nothing else is. */
function probableDelimiter(texts: readonly string[]): string {
  // The trimmed texts decide: "Anna Berg" has a space inside and suggests the space, "Anna " does
  // not. This counts only where `delimiterOf` finds nothing.
  const usual = texts.some(text => text.trim().includes(' ')) ? ' ' : firstCuts.delimiters;
  return delimiterOf(texts.join('\n')) || usual;
}

/** A sign within numbers parts no fields. */
function withSigns(cuts: TextCuts): TextCuts {
  // With a decimal comma, the delimiters ",;" become ";", so that 1,5 stays one field. The rest of
  // the cuts is kept.
  const { decimal = '', thousands = '' } = cuts.signs.separators ?? {};
  const delimiters = [...cuts.delimiters].filter(each => each !== decimal && each !== thousands).join('');
  return { ...cuts, delimiters };
}

/**
 * Formats and signs are no part of the split options, so a change of these alone still counts as
 * the same cut.
 */
const isCutBy = (cuts: TextCuts, asked: string) => JSON.stringify(splitOptions(cuts)) === asked;

interface SplitProps {
  readonly view: SheetRooms;
  readonly initial: TextCuts;
  /**
   * The preview made before opening, shown until the effect has asked again.
   */
  readonly first: Rows;
}

function SplitDialog({ view, initial, first }: SplitProps) {
  const [cuts, setCuts] = useState(initial);
  const [destination, setDestination] = useState('');
  const [rows, setRows] = useState(first);
  const options = splitOptions(cuts);
  // As a string the options compare by value. The object is new with each render and would start
  // the effect each time.
  const asked = JSON.stringify(options);
  const change = (next: Partial<TextCuts>) => {
    const changed = withSigns({ ...cuts, ...next });
    // Formats belong to columns: cut otherwise, the texts have others.
    setCuts(isCutBy(changed, asked) ? changed : { ...changed, formats: [] });
  };
  // Runs on opening and whenever the cut changes. Changes of formats or signs leave `asked` as it
  // is and do not ask for a new preview, unless a new sign takes away a delimiter.
  useEffect(() => {
    const cutAnew = async () => {
      setRows(await view.client.run('previewSplit', JSON.parse(asked)));
      const formats = await view.client.run('formatsToSplit', JSON.parse(asked));
      // The answer may come late, so the newest cuts are checked. Formats are filled in only if
      // there are none and the cut is still the one asked about; a choice made meanwhile stays.
      setCuts(now => (now.formats.length === 0 && isCutBy(now, asked) ? { ...now, formats } : now));
    };
    view.do(cutAnew());
  }, [view, asked]);
  // Asks the worker whether cells would be overwritten before it changes any.
  const split = async () => {
    const target = { formats: cuts.formats, signs: cuts.signs, destination };
    if (await view.client.run('splitOverwrites', options, target)) {
      const answer = await view.host.ask({
        message: tr('There is already something in the cells where the fields go. Replace it?'),
        buttons: [tr('Replace'), tr('Cancel')],
        isExpected: true,
      });
      // The answer is the position of the button, and 0 is Replace. Anything else ends here,
      // before the split.
      if (answer !== 0) return;
    }
    await view.client.run('splitSelection', options, target);
  };
  return (
    <AskedDialog view={view} title={tr('Text to Columns')} width={640} agree={split}>
      <TextFields cuts={cuts} change={change} rows={rows} />
      <Field label={tr('Destination')}>
        <RangeInput value={destination} set={setDestination} placeholder={tr('The column itself')} />
      </Field>
    </AskedDialog>
  );
}
