// New fields, and what can be done with those that are there.
import { caretAt } from '#docx/edit/document/positions.ts';
import { isBalanced } from '#docx/edit/references/fields/code-pieces.ts';
import { fieldCodeAt, setFieldCode } from '#docx/edit/references/fields/field-commands.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { fieldValues } from './field-values.ts';

/** What Insert ▸ Field offers; whoever wants more types the code. */
const offered: readonly (readonly [code: string, label: string])[] = [
  ['AUTHOR', tr('Author')],
  ['CREATEDATE', tr('Date created')],
  ['SAVEDATE', tr('Date saved')],
  ['PRINTDATE', tr('Date printed')],
  ['DATE', tr('Date')],
  ['TIME', tr('Time')],
  ['FILENAME', tr('File name')],
  ['FILENAME \\p', tr('File name with its folder')],
  ['KEYWORDS', tr('Keywords')],
  ['LASTSAVEDBY', tr('Last saved by')],
  ['NUMCHARS', tr('Number of characters')],
  ['NUMPAGES', tr('Number of pages')],
  ['NUMWORDS', tr('Number of words')],
  ['PAGE', tr('Page')],
  ['SECTION', tr('Section')],
  // A number names a level of headings in every language.
  ['STYLEREF 1', tr('Chapter heading')],
  ['SUBJECT', tr('Subject')],
  ['TITLE', tr('Title')],
];

/** A field with its result, as one step. */
export function addField(view: WordRooms, code: string, name = tr('Field')): void {
  if (!isBalanced(code)) {
    view.host.notify(tr('Each brace needs its other one.'));
    return;
  }
  const step = { joins: 'field' };
  view.session.closeStep();
  if (!view.editOnce(name, insertField(code, '', view.format.changes), step)) return;
  view.editOnce(name, updateFields(fieldValues(view)), step);
  view.session.closeStep();
}

const keepsLook = /\\\*\s*MERGEFORMAT/i;

function openFieldForm(view: WordRooms): void {
  const fields: readonly FormField[] = [
    {
      id: 'name',
      label: tr('Field'),
      kind: 'choice',
      value: 'PAGE',
      choices: [
        ...offered.map(([value, label]) => ({ value, label: `${label} (${value})` })),
        { value: '', label: tr('Another one, by its code') },
      ],
    },
    {
      id: 'code',
      label: tr('Field codes'),
      kind: 'text',
      value: '',
      optional: true,
      when: ({ name }) => name === '',
    },
    { id: 'keep', label: tr('Preserve formatting during updates'), kind: 'switch', value: true },
  ];
  openForm(view, tr('Field'), [{ fields }], ({ name = 'PAGE', code = '', keep = true }) => {
    const typed = String(name || code).trim();
    if (typed === '') view.host.notify(tr('Type a field code'));
    else addField(view, keep && !keepsLook.test(typed) ? `${typed}  \\* MERGEFORMAT` : typed);
  });
}

/** Gives the field at the selection another code, and shows what it gives. */
export function setCode(view: WordRooms, code: string): void {
  const name = tr('Edit Field Code');
  const step = { joins: 'field' };
  view.session.closeStep();
  if (view.editOnce(name, setFieldCode(code), step))
    view.editOnce(name, updateFields(fieldValues(view)), step);
  view.session.closeStep();
}

/** Whether the code at the selection ends within a quoted text, because whoever typed it went for what comes there. */
export function awaitsMore(view: WordRooms): boolean {
  const code = fieldCodeAt(view.session, view.selection)?.code ?? '';
  return (code.match(/(?<!\\)"/g)?.length ?? 0) % 2 === 1;
}

/** Opens the code of the field at the selection, to be typed in its place; `more` stands at its end already. */
export function editFieldCode(view: WordRooms, more = ''): boolean {
  const found = fieldCodeAt(view.session, view.selection);
  if (!found) return false;
  const { paragraph, start: offset } = found;
  view.codes.open({ paragraph, offset }, found.code + more, code => {
    const caret = { paragraph, offset };
    view.select({ anchor: caret, focus: { paragraph, offset: found.end } });
    if (code.trim() !== found.code) setCode(view, code);
    // What is typed next comes behind the field, and not into its place.
    const { end } = fieldCodeAt(view.session, view.selection) ?? found;
    view.select(caretAt(paragraph, end));
  });
  return true;
}

export const fieldCommands = commandTable(editable, [
  { id: 'field.insert', label: tr('Field…'), icon: 'BracesVariable', run: ({ view }) => openFieldForm(view) },
  {
    id: 'field.empty',
    label: tr('Empty Field'),
    shortcut: 'Mod+F9',
    run: ({ view }) =>
      view.codes.open(view.selection.focus, '', code => code.trim() && addField(view, code.trim())),
  },
  {
    id: 'field.edit',
    label: tr('Edit Field Code'),
    now: ({ enabled, view }) => ({
      enabled: enabled && fieldCodeAt(view.session, view.selection) !== undefined,
    }),
    run: ({ view }) => void editFieldCode(view),
  },
  {
    id: 'field.unlink',
    label: tr('Unlink Field'),
    shortcut: 'Mod+Shift+F9',
    run: apply({ op: 'unlink_fields' }),
  },
  {
    id: 'field.lock',
    label: tr('Lock Field'),
    shortcut: 'Mod+F11',
    run: apply({ op: 'lock_fields', locked: true }),
  },
  {
    id: 'field.unlock',
    label: tr('Unlock Field'),
    shortcut: 'Mod+Shift+F11',
    run: apply({ op: 'lock_fields', locked: false }),
  },
]);
