// New fields of older forms, and their properties.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { markRun, withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { recalculate, withCalculation } from './calculation.ts';
import { formFieldAt } from './fill-in.ts';
import { EMPTY_RESULT, type FormField, formData, isEmptyResult } from './form-fields.ts';

type FieldKind = FormField['kind'];

/**
 * Stands as the field's instruction between two blanks, so a text field is written as “ FORMTEXT
 * ”.
 */
const CODES: Readonly<Record<FieldKind, string>> = {
  text: 'FORMTEXT',
  checkbox: 'FORMCHECKBOX',
  dropdown: 'FORMDROPDOWN',
};
/**
 * The same pairs as KINDS in form-fields.ts, the other way round. They must agree, or fieldOf
 * would not recognise a field that was just inserted.
 */
const SETTINGS = { text: 'textInput', checkbox: 'checkBox', dropdown: 'ddList' } as const;
const STEMS: Readonly<Record<FieldKind, string>> = { text: 'Text', checkbox: 'Check', dropdown: 'Dropdown' };

/** A field at the caret, with a bookmark of its own by which formulas find it. */
export const insertFormField =
  (kind: FieldKind): WordCommand =>
  edit => {
    // Builds the field as a row of runs in the order a complex field needs: begin with its
    // settings, code, separator, result, end. The bookmark goes around them.
    const { prefix } = edit;
    const named = (local: string, attributes = {}, children: readonly (LosslessNode | string)[] = []) =>
      create(`${prefix}:${local}`, attributes, children);
    const says = (local: string, val: string | number) => named(local, { [`${prefix}:val`]: val });
    // One name serves both the settings and the bookmark, which is how renameBookmark can later
    // find the bookmark by the field's name.
    const name = freeName(edit.document, STEMS[kind]);
    // An element without a value counts as on in isOn, so the default of an unticked box has to be
    // written as 0.
    const box = kind === 'checkbox' ? [named('sizeAuto'), says('default', 0)] : [];
    const data = [
      says('name', name),
      named('enabled'),
      says('calcOnExit', 0),
      named(SETTINGS[kind], {}, box),
    ];
    // The settings hang on the begin mark, the place where formData looks for them.
    const begin = named('fldChar', { [`${prefix}:fldCharType`]: 'begin' }, [named('ffData', {}, data)]);
    // Taken once and used twice, since bookmarkStart and bookmarkEnd belong together by their id.
    const id = edit.nextId();
    const code = named('instrText', { 'xml:space': 'preserve' }, [escapeText(` ${CODES[kind]} `)]);
    // A text field needs something to show while it is empty. Boxes and lists keep their state in
    // the settings, so nothing stands between their separator and end.
    const result = kind === 'text' ? [named('r', {}, textNodes(prefix, EMPTY_RESULT))] : [];
    const content = [
      named('bookmarkStart', { [`${prefix}:id`]: id, [`${prefix}:name`]: name }),
      named('r', {}, [begin]),
      named('r', {}, [code]),
      markRun(undefined, 'separate', prefix),
      ...result,
      markRun(undefined, 'end', prefix),
      named('bookmarkEnd', { [`${prefix}:id`]: id }),
    ];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };

/**
 * Counts up from 1 and takes the first gap: with Text1 and Text3 in use it gives Text2. The names
 * of other bookmarks in the tree count too, not just those of fields.
 */
function freeName({ tree }: WordEditingDocument, stem: string): string {
  const taken = new Set(walkShared(tree, 'bookmarkStart').map(each => attribute(each, 'name')));
  let number = 1;
  while (taken.has(`${stem}${number}`)) number++;
  return `${stem}${number}`;
}

/** What isn't named stays as it is. */
export type FormFieldChange = Partial<
  Pick<
    FormField,
    | 'name'
    | 'enabled'
    | 'defaultText'
    | 'maxLength'
    | 'textType'
    | 'format'
    | 'checked'
    | 'entries'
    | 'calcOnExit'
    | 'formula'
    | 'helpText'
    | 'statusText'
  >
>;

/** What only fields of one kind have. */
const ofKind: { readonly [Name in keyof FormFieldChange]?: FieldKind } = {
  textType: 'text',
  maxLength: 'text',
  format: 'text',
  checked: 'checkbox',
  entries: 'dropdown',
};

/**
 * The checks come before edit.paragraph and the first write, so a refused change leaves the
 * settings as they were.
 */
export const setFormField =
  (change: FormFieldChange): WordCommand =>
  edit => {
    const field = formFieldAt(edit.document, edit.range);
    if (!field) throw new UserFacingError(tr('There is no form field here.'));
    if (change.entries?.some(entry => entry.trim() === ''))
      throw new UserFacingError(tr('Enter a display name for every choice'));
    // What counts is that the key is there, not its value: even “checked: undefined” is refused
    // for a text field. Callers must leave such keys out.
    for (const [name, kind] of Object.entries(ofKind))
      if (name in change && field.kind !== kind)
        throw new UserFacingError(tr('This form field has no “{name}”.', { name }));
    const node = edit.paragraph(field.paragraph);
    const items = flattenInline(node);
    // The number was counted over flattenInline of the same paragraph in form-fields.ts, so it
    // fits this list as long as nothing has been added or taken away before it.
    const item = items[field.item]!;
    const data = formData(item)!;
    writeSettings(data, change, edit.prefix);
    if (change.name !== undefined && change.name !== field.name)
      renameBookmark(node, items, field.name, change.name);
    // Here “field” is still the state read before the settings were written, and changedItem needs
    // the old default text from it.
    items[field.item] = changedItem(edit, item, field, change);
    rebuildInline(node, items, edit.nextId);
    if (change.formula !== undefined) recalculate(edit);
    return undefined;
  };

function changedItem(
  edit: WordEdit,
  item: InlineItem,
  field: FormField,
  change: FormFieldChange,
): InlineItem {
  const { prefix } = edit;
  const isCalculated = (change.textType ?? field.textType) === 'calculated';
  // Undefined leaves the item's calculation alone. A field that stops being calculated but still
  // has a formula passes on an empty one. A formula given for a field that is not calculated is
  // not used.
  const formula = isCalculated ? change.formula : field.formula === undefined ? undefined : '';
  const calculated = formula === undefined ? item : withCalculation(item, formula, prefix);
  const { defaultText } = change;
  // With the default “Bonn” still showing, a new default “Rome” replaces it; a typed “Kiel” stays.
  const isUnfilled = isEmptyResult(field.shown) || field.shown === field.defaultText;
  if (field.kind !== 'text' || defaultText === undefined || !isUnfilled) return calculated;
  return withResult(calculated, defaultText || EMPTY_RESULT, prefix);
}

/** Settings stand in no certain order: each takes the place of the one before it. */
function writeSettings(data: LosslessNode, change: FormFieldChange, prefix: string): void {
  const own = elements(data).find(each => /^(?:textInput|checkBox|ddList)$/.test(localName(each)))!;
  // Undefined leaves a setting alone, an empty text removes it, and anything else, 0 included, is
  // written.
  const set = (parent: LosslessNode, local: string, val: string | number | undefined, more = {}) => {
    if (val === undefined) return;
    const old = first(parent, local);
    if (val === '') {
      if (old) remove(parent, old);
      return;
    }
    // A whole new element takes the old one's place, so attributes of the old one that are not
    // given here are lost.
    const element = create(`${prefix}:${local}`, { ...more, [`${prefix}:val`]: val });
    const { children } = opened(parent);
    // A new setting of the field as a whole goes right before the element of its kind; one inside
    // that element goes where placeIn says.
    if (old) children[children.indexOf(old)] = element;
    else children.splice(parent === data ? children.indexOf(own) : placeIn(parent, local), 0, element);
  };
  // Marks help as literal text. Without it a former autoText could not be told from a typed one,
  // and fieldOf reads autoText as empty.
  const typed = { [`${prefix}:type`]: 'text' };
  set(data, 'name', change.name);
  // Number(undefined) is NaN, which set would write instead of skipping, so undefined has to be
  // caught first.
  if (change.enabled !== undefined) set(data, 'enabled', Number(change.enabled));
  if (change.calcOnExit !== undefined) set(data, 'calcOnExit', Number(change.calcOnExit));
  set(data, 'helpText', change.helpText, typed);
  set(data, 'statusText', change.statusText, typed);
  // Regular is the lack of a type, just as a missing maxLength is read as 0; both are therefore
  // set by removing the element.
  set(own, 'type', change.textType === 'regular' ? '' : change.textType);
  set(own, 'default', change.defaultText);
  set(own, 'maxLength', change.maxLength === 0 ? '' : change.maxLength);
  set(own, 'format', change.format);
  if (change.checked !== undefined) set(own, 'checked', Number(change.checked));
  if (change.entries) {
    // Other children, such as the default and the result, stay in front, and the new entries
    // follow them. An empty list removes the entries.
    const kept = own.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'listEntry'));
    const entries = change.entries.map(entry => create(`${prefix}:listEntry`, { [`${prefix}:val`]: entry }));
    opened(own).children = [...kept, ...entries];
  }
}

const IN_ORDER = 'type default maxLength format size sizeAuto checked result listEntry'.split(' ');

/**
 * Goes behind the last child that ranks earlier: maxLength between type and format lands at 1.
 * Without such a child it is 0, the beginning. Names outside the list rank as -1 and so count as
 * earlier.
 */
const placeIn = ({ children }: LosslessNode, local: string): number =>
  children.findLastIndex(
    each => typeof each !== 'string' && IN_ORDER.indexOf(localName(each)) < IN_ORDER.indexOf(local),
  ) + 1;

/** The bookmark stands around the field, or begins within its code. */
function renameBookmark(node: LosslessNode, items: InlineItem[], from: string, to: string): void {
  const rename = (item: InlineItem): InlineItem => {
    // A field's parts are items themselves, so a bookmark that begins within the code is reached
    // by going down into them.
    if (item.parts) return { ...item, parts: item.parts.map(rename) };
    if (!hasLocalName(item.node, 'bookmarkStart') || attribute(item.node, 'name') !== from) return item;
    // The copy is renamed and put into a new item, so the node that the old item holds stays
    // unchanged.
    const renamed = cloneTree(item.node);
    // Swaps the local name and keeps the prefix: w:bookmarkStart becomes w:name.
    setAttribute(renamed, renamed.name.replace(/[^:]+$/, 'name'), to);
    return { ...item, node: renamed };
  };
  if (walkShared(node, 'bookmarkStart').length === 0) return;
  // Replaces the items in the caller's list, which setFormField then hands to rebuildInline.
  for (const [at, item] of items.entries()) items[at] = rename(item);
}
