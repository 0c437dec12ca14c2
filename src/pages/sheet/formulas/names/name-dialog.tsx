// Asks for a defined name and what it stands for.
import { Field, Input, Select, Textarea } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { withLinks } from '#pages/sheet/typing/typed-links.ts';
import { tr } from '#types/tr.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { ListedName, NameList } from './name-actions.ts';

/** A new name for what is selected. */
export async function openNewName(view: SheetEditor): Promise<void> {
  // The list is fetched before the form opens, because its reference to the selection fills
  // "Refers to" and its sheets fill the scope choices. With no `edited` name the scope can be
  // chosen, and nothing follows a successful save.
  openNameDialog(view, await view.client.run('listNames'), undefined, async () => {});
}

/** `edited` keeps its sheet. `then` runs when the name is there; a refused one stays to be corrected. */
export function openNameDialog(
  view: SheetEditor,
  list: NameList,
  edited: ListedName | undefined,
  then: (saved: ListedName) => Promise<void>,
  start: ListedName = edited ?? { name: '', refersTo: list.selected, comment: '', value: '' },
): void {
  // The stored name stays untouched until the worker takes the new one, so each way of failing
  // leads back to the form with the typed text.
  const save = async (name: ListedName) => {
    // The key holds the name and scope from before the edit, since that is how `saveName` finds
    // the stored entry. Renaming Tax to Rate sends Rate with the key Tax.
    const key = edited && { name: edited.name, ...(edited.sheet !== undefined && { sheet: edited.sheet }) };
    const again = () => openNameDialog(view, list, edited, then, name);
    try {
      // The equals sign is optional here: A1 and =A1 both go on as =A1.
      const linked = await withLinks(view.client, view.docId, `=${name.refersTo.replace(/^=/, '')}`);
      if (!linked) return again();
      const given = { ...name, refersTo: linked.text };
      // `title` is declared further down, which works because `save` can't run before the dialog
      // below is open.
      await view.client.runLinked({ step: title, links: linked.links }, 'saveName', given, key);
    } catch (error) {
      await view.host.showError(error);
      return again();
    }
    // Outside the `try`, so that a failure in what follows doesn't bring back the form for a name
    // that is already saved.
    await then(name);
  };
  const title = edited ? tr('Edit Name') : tr('New Name');
  view.openDialog(() => (
    <NameDialog view={view} title={title} list={list} start={start} save={save} keepsScope={!!edited} />
  ));
}

/** A name means the same cells wherever it is used, so it has their sheet and no relative part. */
function fixedReference({ sheet }: SheetEditor, reference: string): string {
  // Without an exclamation mark `lastIndexOf` gives -1, so the slice starts at 0 and keeps the
  // whole reference.
  const cells = reference.slice(reference.lastIndexOf('!') + 1);
  const front = sheet?.tabs.find(({ id }) => id === sheet.front)?.name ?? '';
  // In the replacement, `$$` is a literal dollar sign and `$&` the matched letters or digits:
  // B2:C10 becomes $B$2:$C$10. The reference must come without dollar signs, or they would be
  // doubled.
  return `${sheetPrefixText(front)}!${cells.replace(/[A-Z]+|\d+/g, '$$$&')}`;
}

function NameDialog({
  view,
  title,
  list,
  start,
  save,
  keepsScope,
}: {
  readonly view: SheetEditor;
  readonly title: string;
  readonly list: NameList;
  readonly start: ListedName;
  readonly save: (name: ListedName) => Promise<void>;
  readonly keepsScope: boolean;
}) {
  const [name, set] = useState(start);
  // A lone equals sign or blanks don't count as something to refer to.
  const isValid = name.name.trim() !== '' && name.refersTo.replace(/^=/, '').trim() !== '';
  const scoped = (id: string): ListedName => {
    // `sheet` is taken out rather than set to undefined, so a name for the whole workbook has no
    // such property. Options carry ids as text, hence the conversion back to a number.
    const { sheet, ...rest } = name;
    return id === '' ? rest : { ...rest, sheet: Number(id) };
  };
  return (
    <AskedDialog
      view={view}
      title={title}
      valid={isValid}
      agree={() => save({ ...name, name: name.name.trim() })}
    >
      <Field label={tr('Name')}>
        <Input autoFocus value={name.name} onChange={(_, { value }) => set({ ...name, name: value })} />
      </Field>
      <Field label={tr('Scope')}>
        <Select
          disabled={keepsScope}
          value={name.sheet === undefined ? '' : String(name.sheet)}
          onChange={(_, { value }) => set(scoped(value))}
        >
          <option value="">{tr('Workbook')}</option>
          {list.sheets.map(({ id, name: sheet }) => (
            <option key={id} value={id}>
              {sheet}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Refers to')}>
        <RangeInput
          value={name.refersTo}
          set={refersTo => set({ ...name, refersTo })}
          written={reference => `=${fixedReference(view, reference)}`}
        />
      </Field>
      <Field label={tr('Comment')}>
        <Textarea value={name.comment} onChange={(_, { value }) => set({ ...name, comment: value })} />
      </Field>
    </AskedDialog>
  );
}
