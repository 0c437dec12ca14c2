// Asks which part of the copied cells is pasted, and how.
import { Checkbox, Field, Radio, RadioGroup } from '@fluentui/react-components';
import { type KeyboardEvent, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { PastedPart, PasteOperation } from '#xlsx/edit/data/pasting/paste-special.ts';

/** Copied cells can be pasted in parts; what comes from other programs with its look or as plain text. */
export async function openPasteSpecial(view: SheetRooms): Promise<void> {
  // Waits for the clipboard before a dialog opens, since the answer decides which of the two it
  // is; with nothing to paste there is an error instead.
  const source = await view.clipboard.source();
  if (source === 'nothing') throw new UserFacingError(tr('There is nothing to paste. Copy something first.'));
  view.openDialog(() =>
    source === 'cells' ? <PasteSpecial view={view} /> : <PasteForeign view={view} source={source} />,
  );
}

/**
 * Starts with what the clipboard offers first: a table can still be taken as text, but plain text
 * has no other choice.
 */
function PasteForeign({ view, source }: { readonly view: SheetRooms; readonly source: 'table' | 'text' }) {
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

/** The letter beside each choice takes it, as people know it from other programs. */
type Choice<Id> = readonly [id: Id, label: string, key: string];

/**
 * The third entry is compared with a pressed key in upper case, so a translation has to be one
 * capital letter. It must also differ from the letters of the operations and of the two
 * checkboxes, since press looks through them all. The order here is the order on screen.
 */
const parts: readonly Choice<PastedPart>[] = [
  ['all', tr('All'), tr('A ¦key for All')],
  ['formulas', tr('Formulas'), tr('F ¦key for Formulas')],
  ['values', tr('Values'), tr('V ¦key for Values')],
  ['formats', tr('Formats'), tr('T ¦key for Formats')],
  ['allButBorders', tr('All except borders'), tr('X ¦key for All except borders')],
  ['widths', tr('Column widths'), tr('W ¦key for Column widths')],
  ['notes', tr('Comments and notes'), tr('C ¦key for Comments and notes')],
  ['validation', tr('Data validation'), tr('N ¦key for Data validation')],
  [
    'formulasAndNumberFormats',
    tr('Formulas and number formats'),
    tr('R ¦key for Formulas and number formats'),
  ],
  ['valuesAndNumberFormats', tr('Values and number formats'), tr('U ¦key for Values and number formats')],
  ['links', tr('Links to the copied cells'), tr('L ¦key for Links')],
];
/**
 * A letter shared with a part would change both groups at one press. “None” has its own letter, so
 * that an operation can be taken back from the keyboard.
 */
const operations: readonly Choice<PasteOperation>[] = [
  ['none', tr('None'), tr('O ¦key for None')],
  ['add', tr('Add'), tr('D ¦key for Add')],
  ['subtract', tr('Subtract'), tr('S ¦key for Subtract')],
  ['multiply', tr('Multiply'), tr('M ¦key for Multiply')],
  ['divide', tr('Divide'), tr('I ¦key for Divide')],
];
const [blanksKey, transposeKey] = [tr('B ¦key for Skip blanks'), tr('E ¦key for Transpose')];

/** The key's letter is underlined, or stands behind a label that lacks it. */
function Keyed({ label, letter }: { readonly label: string; readonly letter: string }) {
  // Searches in upper case but cuts the label as it is written. For “Column widths” and W the
  // index is 7: “Column ” stays plain, “w” is underlined and “idths” follows. The first match
  // counts, so in “Formats” T is the letter at index 5.
  const at = label.toLocaleUpperCase().indexOf(letter);
  // With the letter Q, “All” would become “All (Q)”, so a translated label needn't contain its
  // letter.
  if (at < 0) return `${label} (${letter})`;
  return (
    <span>
      {label.slice(0, at)}
      <u>{label[at]}</u>
      {label.slice(at + 1)}
    </span>
  );
}

/**
 * The four choices are independent of each other and go to the clipboard together when the person
 * agrees; until then nothing is pasted.
 */
function PasteSpecial({ view }: { readonly view: SheetRooms }) {
  const [part, setPart] = useState<PastedPart>('all');
  const [operation, setOperation] = useState<PasteOperation>('none');
  const [skipBlanks, setSkipBlanks] = useState(false);
  const [transpose, setTranspose] = useState(false);
  // Sits on the element around the fields and hears keys that bubble up from them, so a letter
  // works whichever field has the focus.
  const press = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    // Shortcuts such as Ctrl+C must not choose “Comments and notes” by the way. Shift isn't looked
    // at, because v and V mean the same here.
    if (ctrlKey || metaKey || altKey) return;
    const letter = key.toLocaleUpperCase();
    // The empty array stands in for no match and leaves the variable undefined. Named keys fall
    // through this way, too: “Tab” becomes “TAB”, which equals no single letter.
    const [chosen] = parts.find(each => each[2] === letter) ?? [];
    const [calculates] = operations.find(each => each[2] === letter) ?? [];
    if (chosen) setPart(chosen);
    if (calculates) setOperation(calculates);
    // The checkboxes have no second letter for off, so the same key switches back. The update
    // works from the latest state rather than from the one this render saw, and two quick presses
    // cancel out.
    if (letter === blanksKey) setSkipBlanks(on => !on);
    if (letter === transposeKey) setTranspose(on => !on);
  };
  return (
    <AskedDialog
      view={view}
      title={tr('Paste Special')}
      agree={() => view.clipboard.pastePart({ part, operation, skipBlanks, transpose })}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the letters are for the fields within */}
      <div className="asked-fields" onKeyDown={press}>
        <div className="asked-columns">
          <Field label={tr('Paste')}>
            <RadioGroup value={part} onChange={(_, { value }) => setPart(value as PastedPart)}>
              {parts.map(([id, label, letter]) => (
                <Radio key={id} value={id} label={<Keyed label={label} letter={letter} />} />
              ))}
            </RadioGroup>
          </Field>
          <Field label={tr('Operation')}>
            <RadioGroup value={operation} onChange={(_, { value }) => setOperation(value as PasteOperation)}>
              {operations.map(([id, label, letter]) => (
                <Radio key={id} value={id} label={<Keyed label={label} letter={letter} />} />
              ))}
            </RadioGroup>
          </Field>
        </div>
        <Checkbox
          label={<Keyed label={tr('Skip blanks')} letter={blanksKey} />}
          checked={skipBlanks}
          onChange={(_, { checked }) => setSkipBlanks(checked === true)}
        />
        <Checkbox
          label={<Keyed label={tr('Transpose')} letter={transposeKey} />}
          checked={transpose}
          onChange={(_, { checked }) => setTranspose(checked === true)}
        />
      </div>
    </AskedDialog>
  );
}
